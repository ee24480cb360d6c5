#pragma once

#include "base/core/text/string.h"

// Names one font file and says what is in it.
struct YFontDescriptor {
    YString path;
    YString family;  // with what the face's style name tells beyond bold and italic: "Arial Black"
    bool bold = false;
    bool italic = false;
};
