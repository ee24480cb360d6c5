#pragma once

#include "base/core/text/string.h"

// The help text of a topic such as "F_Panic", from the documentation that is installed for all users or else built
// in. Empty when there is none.
YString YLoadDocumentation(const YString& topic);
