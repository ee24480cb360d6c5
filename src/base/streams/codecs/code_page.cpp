/*
 * Keeps the table of code pages and finds the byte of a character by searching the upper half of a
 * page.
 */
#include "base/streams/codecs/code_page.h"

#include <algorithm>

namespace {

constinit const YCodePage kCodePages[] = {
#include "base/streams/codecs/code_pages.inc"
};

}  // namespace

std::span<const YCodePage> YCodePages() { return kCodePages; }

uint8_t YCodePage::Encode(char16_t character) const {
    if (character < 0x80) return static_cast<uint8_t>(character);
    if (character == 0xFFFD) return unknown;
    const auto* found = std::find(std::begin(upper), std::end(upper), character);
    // A match at index 5 gives 0x85.
    return found == std::end(upper) ? 0 : static_cast<uint8_t>(0x80 + (found - upper));
}
