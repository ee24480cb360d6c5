#pragma once

#include <string>
#include <string_view>

#include "base/core/text/string.h"

// The system's own names for files are bytes, mostly UTF-8 but not always. A byte that is no valid UTF-8 becomes one
// of U+DC80 to U+DCFF in a text and the same byte again on the way back, so every file can be listed and opened.
std::string YToSystemPath(const YString& path);
YString YFromSystemPath(std::string_view path);
