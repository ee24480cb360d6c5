/*
 * Converts between YString and UTF-8. Both directions reserve room for the longest possible
 * result, write through a moving pointer and then cut the storage to what was written. Surrogate
 * pairs are joined on the way out; on the way in, the decoder takes single bytes and reports a
 * character once it is complete.
 */
#include "base/core/memory/buffer.h"
#include "base/core/text/string.h"
#include "base/core/text/utf8.h"

namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool IsHighSurrogate(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsLowSurrogate(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

// Every character becomes its own bytes and nothing else: what was escaped before stays escaped.
char* PutText(const char16_t* unit, const char16_t* end, char* out) {
    while (unit != end) {
        char32_t code = *unit++;
        if (IsHighSurrogate(code) && unit != end && IsLowSurrogate(*unit)) {
            // Each surrogate carries 10 bits: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 =
            // 0x1F600.
            code = 0x10000 + ((code - 0xD800) << 10) + (*unit++ - 0xDC00);
        } else if (IsHighSurrogate(code) || IsLowSurrogate(code)) {
            // Half a pair has no valid UTF-8 form.
            code = kReplacement;
        }
        out = YPutUTF8(code, out);
    }
    return out;
}

}  // namespace

YCHARBuffer YString::ToUTF8(bool terminate) const {
    return Visit([&](const auto* units) {
        if constexpr (sizeof(*units) == 1) {  // literals are ASCII and end in a 0
            return YCHARBuffer(YBuffer::Refer(units, length_ + terminate));
        } else {
            YCHARBuffer buffer;
            // A single unit takes at most 3 bytes and a pair 4 for its two units; the extra byte
            // is for the 0.
            char* const first = reinterpret_cast<char*>(buffer.Resize(3 * length_ + 1));
            char* const end = PutText(units, units + length_, first);
            *end = 0;
            buffer.Resize(static_cast<int32_t>(end - first) + terminate);
            return buffer;
        }
    });
}

std::string YString::UTF8() const { return std::string(ToUTF8().Bytes()); }

YString YString::FromUTF8(std::string_view bytes) {
    YString text;
    if (bytes.empty()) return text;
    // Valid UTF-8 never needs more units than bytes: 4 bytes become 2 units, shorter sequences 1.
    char16_t* const first = text.Extend(bytes.size());
    char16_t* end = first;
    YUTF8Decoder decoder;
    for (const char byte : bytes) {
        const char32_t code = decoder.Take(static_cast<uint8_t>(byte));
        // The text ends at the first 0, as with the other 8-bit sources. A sequence cut off by the
        // end of the bytes adds nothing.
        if (code == 0) break;
        if (code != YUTF8Decoder::kNone) end = YPutUTF16(code, end);
    }
    text.Truncate(static_cast<int32_t>(end - first));
    return text;
}
