/*
 * Converts paths between UTF-16 strings and the bytes that the system uses, without losing names
 * that aren't valid UTF-8. A byte that can't be decoded becomes a lone low surrogate, 0xDC80 to
 * 0xDCFF, which valid UTF-8 never yields, and the way back turns that unit into the same byte.
 */
#include "core/system_path.h"

namespace {

constexpr char16_t kByteBase = 0xDC00;

void AppendUTF8(std::string& out, char32_t code) {
    if (code < 0x80) {
        out += static_cast<char>(code);
        return;
    }
    // For 0x20AC two bytes follow the lead, which gives E2 82 AC.
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr unsigned char kLead[] = {0, 0xC0, 0xE0, 0xF0};
    out += static_cast<char>(kLead[following] | (code >> (6 * following)));
    for (int shift = 6 * (following - 1); shift >= 0; shift -= 6) {
        out += static_cast<char>(0x80 | ((code >> shift) & 0x3F));
    }
}

// Reads the character at the front; returns its length in bytes, 0 when they are no valid UTF-8.
size_t ReadUTF8(std::string_view bytes, char32_t& code) {
    const unsigned char lead = bytes[0];
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms, and
    // from 0xF5 on the code would exceed 0x10FFFF.
    const size_t length = lead < 0x80 ? 1 : lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 0;
    if (length == 0 || length > bytes.size()) return 0;
    // The mask keeps the payload of the lead byte: 0x1F for two bytes, 0x0F for three, 0x07 for
    // four.
    code = length == 1 ? lead : lead & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        const unsigned char next = bytes[i];
        if ((next & 0xC0) != 0x80) return 0;
        code = code << 6 | (next & 0x3F);
    }
    // Refuses overlong forms: E0 80 80 decodes to 0, but three bytes must give at least 0x800.
    constexpr char32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = code >= 0xD800 && code < 0xE000;
    return code < kLeast[length] || code > 0x10FFFF || surrogate ? 0 : length;
}

}  // namespace

std::string YToSystemPath(const YString& path) {
    std::string out;
    const int32_t length = path.Length();
    out.reserve(length);
    for (int32_t i = 0; i < length; ++i) {
        const char16_t unit = path[i];
        // Pairs are tried first, as the second half of a real one may look like an escaped byte.
        // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600.
        if (unit >= 0xD800 && unit < 0xDC00 && i + 1 < length && (path[i + 1] & 0xFC00) == 0xDC00) {
            AppendUTF8(out, 0x10000 + ((unit - 0xD800) << 10) + (path[++i] - 0xDC00));
        } else if (unit >= kByteBase + 0x80 && unit <= kByteBase + 0xFF) {
            out += static_cast<char>(unit & 0xFF);
        } else {
            AppendUTF8(out, unit);
        }
    }
    return out;
}

YString YFromSystemPath(std::string_view path) {
    std::u16string out;
    out.reserve(path.size());
    while (!path.empty()) {
        char32_t code = 0;
        const size_t length = ReadUTF8(path, code);
        if (length == 0) {
            out += static_cast<char16_t>(kByteBase + static_cast<unsigned char>(path[0]));
        } else if (code >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, so 0x1F600 gives D83D here and DE00 below.
            out += static_cast<char16_t>(0xD7C0 + (code >> 10));
            out += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
        } else {
            out += static_cast<char16_t>(code);
        }
        // After a bad byte only that byte is skipped, so a valid character right behind it is
        // still read.
        path.remove_prefix(length ? length : 1);
    }
    return YString(out);
}
