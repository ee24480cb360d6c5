#pragma once

#include "ui/gui/content.h"

enum class YKeyImage { Keyboard, Enter, Backspace };

// One of the small pictures of the on-screen keyboard, which are the same in every style; left of the text, if any.
YContent YKeyImageContent(YKeyImage image, const YString& text = {});
