#pragma once

#include <string_view>

#include "base/core/text/string.h"
#include "ui/gui/names.h"

// What the style wizard shows. The texts are mark-up.

YString YWizardIntroduction();
YString YWizardTips();
YString YDescribeEditorMode(YEditorMode mode);

extern const std::string_view kYDemonstrationWindow;  // XML, with many kinds of controls
