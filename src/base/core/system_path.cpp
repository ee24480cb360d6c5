#include "base/core/system_path.h"

#include <algorithm>

#include "base/core/text/utf8.h"

namespace {

constexpr char16_t kByteBase = 0xDC00;  // an invalid byte is added to this

// The length of the UTF-8 sequence that begins with this byte; 0 when none does.
size_t SequenceLength(unsigned char lead) {
    if (lead < 0x80) return 1;
    if (lead < 0xC2) return 0;
    if (lead < 0xE0) return 2;
    if (lead < 0xF0) return 3;
    return lead < 0xF5 ? 4 : 0;
}

// Reads the character at the front; returns its length in bytes, 0 when they are no valid UTF-8.
size_t ReadUTF8(std::string_view bytes, char32_t& code) {
    const unsigned char lead = bytes[0];
    const size_t length = SequenceLength(lead);
    if (length == 0 || length > bytes.size()) return 0;
    code = length == 1 ? lead : lead & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        const unsigned char next = bytes[i];
        if ((next & 0xC0) != 0x80) return 0;
        code = code << 6 | (next & 0x3F);
    }
    constexpr char32_t kMinCode[] = {0, 0, 0x80, 0x800, 0x10000};  // for a sequence of that length
    const bool is_surrogate = code >= 0xD800 && code < 0xE000;
    const bool is_valid = code >= kMinCode[length] && code <= 0x10FFFF && !is_surrogate;
    return is_valid ? length : 0;
}

}  // namespace

std::string YToSystemPath(const YString& path) {
    std::string out;
    const int32_t length = path.Length();
    out.reserve(length);
    for (int32_t i = 0; i < length; ++i) {
        char32_t code = path[i];
        if (code >= kByteBase + 0x80 && code <= kByteBase + 0xFF) {
            out += static_cast<char>(code);
            continue;
        }
        if (code >= 0xD800 && code < 0xDC00 && i + 1 < length && (path[i + 1] & 0xFC00) == 0xDC00) {
            code = 0x10000 + ((code - 0xD800) << 10) + (path[++i] - 0xDC00);
        }
        char bytes[4];
        out.append(bytes, YPutUTF8(code, bytes));
    }
    return out;
}

YString YFromSystemPath(std::string_view path) {
    std::u16string out;
    out.reserve(path.size());
    while (!path.empty()) {
        char32_t code = 0;
        const size_t length = ReadUTF8(path, code);
        if (length == 0) code = kByteBase + static_cast<unsigned char>(path[0]);
        char16_t units[2];
        out.append(units, YPutUTF16(code, units));
        path.remove_prefix(std::max<size_t>(length, 1));
    }
    return YString(out);
}
