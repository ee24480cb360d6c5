#pragma once

#include <bit>
#include <cstdint>

// Writes a code point as UTF-8, at most four bytes; returns where the next one goes.
inline char* YPutUTF8(char32_t code, char* out) {
    const auto put = [&out](char32_t byte) { *out++ = static_cast<char>(byte); };
    if (code < 0x80) {
        put(code);
        return out;
    }
    if (code < 0x800) {
        put(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            put(0xE0 | code >> 12);
        } else {
            put(0xF0 | code >> 18);
            put(0x80 | (code >> 12 & 0x3F));
        }
        put(0x80 | (code >> 6 & 0x3F));
    }
    put(0x80 | (code & 0x3F));
    return out;
}

// Writes a code point as UTF-16, one unit or a surrogate pair; returns where the next one goes.
inline char16_t* YPutUTF16(char32_t code, char16_t* out) {
    if (code > 0xFFFF) {
        *out++ = static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
        code = 0xDC00 + (code & 0x3FF);
    }
    *out++ = static_cast<char16_t>(code);
    return out;
}

// Reads UTF-8 a byte at a time, as every document of the system has always been read: a broken sequence becomes U+0001
// and takes the byte that broke it along, stray bytes and byte-order marks vanish.
class YUTF8Decoder {
public:
    static constexpr char32_t kNone = UINT32_MAX;

    // The code point that the byte completes, else kNone.
    char32_t Take(uint8_t byte) {
        if (missing_ == 0) {
            if (byte < 0x80) return byte;
            const int length = std::countl_one(byte);  // of the sequence; 1: a stray byte
            missing_ = length <= 4 ? length - 1 : 0;
            code_ = byte & (0x3F >> missing_);
            return kNone;
        }
        if ((byte & 0xC0) != 0x80) {
            missing_ = 0;
            return 1;
        }
        code_ = code_ << 6 | (byte & 0x3F);
        return --missing_ > 0 || code_ == 0xFEFF ? kNone : code_;
    }

private:
    char32_t code_ = 0;
    int missing_ = 0;  // bytes that the sequence still needs
};
