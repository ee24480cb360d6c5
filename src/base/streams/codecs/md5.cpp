/*
 * Computes the MD5 digest of the bytes written. Write gathers them in block_ and calls Compress
 * whenever 64 are there, which mixes them into state_. Finish sends the padding through the same
 * Write, after which state_ is the digest. Another message needs a Reset first, because Finish
 * leaves the count and the state in place.
 */
#include "base/streams/codecs/md5.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little);  // the words of MD5 are copied as they lie

namespace {

// 2^32 * |sin(i)| for i from 1, in radians
constexpr uint32_t kSines[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
};

constexpr int kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

}  // namespace

void YMD5Stream::Reset() {
    size_ = 0;
    state_[0] = 0x67452301;
    state_[1] = 0xEFCDAB89;
    state_[2] = 0x98BADCFE;
    state_[3] = 0x10325476;
}

void YMD5Stream::Write(const void* data, int32_t count) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    while (count > 0) {
        // The total also tells how full the block is: after 70 bytes, 6 are waiting in it.
        const auto used = static_cast<int32_t>(size_ % sizeof block_);
        const int32_t piece = std::min<int32_t>(count, sizeof block_ - used);
        std::copy_n(bytes, piece, block_ + used);
        bytes += piece;
        count -= piece;
        size_ += piece;
        if (size_ % sizeof block_ == 0) Compress();
    }
}

void YMD5Stream::Finish() {
    // Taken first, because the padding written below counts in size_ too.
    const uint64_t bits = size_ * 8;
    Write("\x80", 1);
    // Leaves just the 8 bytes of the length free in the last block. A message of 3 bytes has size_
    // 4 after the mark: (128 - 8 - 4) % 64 = 52, and 4 + 52 + 8 = 64.
    WriteFiller(static_cast<int32_t>((2 * sizeof block_ - sizeof bits - size_ % sizeof block_) % sizeof block_));
    Write(&bits, sizeof bits);
}

void YMD5Stream::Compress() {
    uint32_t words[16];
    std::memcpy(words, block_, sizeof words);
    auto [a, b, c, d] = state_;
    for (int i = 0; i < 64; ++i) {
        uint32_t mixed;
        int word;
        switch (i / 16) {
            case 0:
                mixed = (b & c) | (~b & d);
                word = i;
                break;
            case 1:
                mixed = (b & d) | (c & ~d);
                // Reduced modulo 16 below: step 17 gives 86, hence word 6.
                word = 5 * i + 1;
                break;
            case 2:
                mixed = b ^ c ^ d;
                word = 3 * i + 5;
                break;
            default:
                mixed = c ^ (b | ~d);
                word = 7 * i;
                break;
        }
        mixed += a + kSines[i] + words[word % 16];
        a = d;
        d = c;
        c = b;
        b += std::rotl(mixed, kRotations[i / 16][i % 4]);
    }
    // Adding to the former state makes the digest depend on all blocks so far.
    state_[0] += a;
    state_[1] += b;
    state_[2] += c;
    state_[3] += d;
}
