#pragma once

#include <span>

#include "base/core/text/string.h"

// A single-byte encoding: bytes below 0x80 are ASCII, the others have a table.
struct YCodePage {
    char16_t Decode(uint8_t byte) const { return byte < 0x80 ? byte : upper[byte - 0x80]; }
    uint8_t Encode(char16_t character) const;  // 0: the code page lacks it

    YString names[6];  // its own name first; unused ones are empty
    uint8_t unknown;   // stands for U+FFFD, which several bytes decode to; 0: no byte does
    char16_t upper[128];
};

std::span<const YCodePage> YCodePages();
