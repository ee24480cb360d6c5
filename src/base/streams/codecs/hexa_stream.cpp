/*
 * Converts bytes to pairs of hexadecimal digits on their way to the target and back again when
 * reading, in pieces that fit a buffer of fixed size on the stack.
 */
#include "base/streams/codecs/hexa_stream.h"

#include <algorithm>

namespace {

constexpr int32_t kPiece = 1024;  // bytes converted at once

}  // namespace

void YHexaStream::Write(const void* data, int32_t count) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    char digits[2 * kPiece];
    while (count > 0) {
        const int32_t piece = std::min(count, kPiece);
        for (int32_t i = 0; i < piece; ++i) {
            // 0x3F gives "3" from its upper four bits, then "F" from the lower ones.
            digits[2 * i] = "0123456789ABCDEF"[bytes[i] >> 4];
            digits[2 * i + 1] = "0123456789ABCDEF"[bytes[i] & 15];
        }
        target_->Write(digits, 2 * piece);
        bytes += piece;
        count -= piece;
    }
}

int32_t YHexaStream::Read(void* buffer, int32_t count) {
    auto* bytes = static_cast<uint8_t*>(buffer);
    char digits[2 * kPiece];
    int32_t total = 0;
    while (total < count) {
        const int32_t wanted = std::min(count - total, kPiece);
        // Five digits make two bytes; a piece shorter than wanted ends the loop below.
        const int32_t piece = target_->Read(digits, 2 * wanted) / 2;
        for (int32_t i = 0; i < piece; ++i) {
            const int value = YHexDigitValue(digits[2 * i]) * 16 + YHexDigitValue(digits[2 * i + 1]);
            bytes[total + i] = static_cast<uint8_t>(value);
        }
        total += std::max(piece, 0);
        if (piece < wanted) break;
    }
    return total;
}
