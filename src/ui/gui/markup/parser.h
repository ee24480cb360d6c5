#pragma once

#include "base/core/text/string.h"

class YSTMLContainer;

// Appends the items that the mark-up describes. See YSTML::Parse.
void YParseSTML(const YString& text, bool single_line, YSTMLContainer& document);
