/*
 * Implements the Blowfish cipher on blocks of 8 bytes, handled as two 32-bit words. Each way of
 * setting a key fills key_ and then runs ScheduleKey, which derives the tables that Encrypt and
 * Decrypt read; this must happen before the first block.
 */
#include "base/streams/codecs/blowfish.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <random>

static_assert(std::endian::native == std::endian::little);  // blocks are copied into words

namespace {

constexpr uint32_t kPi[18 + 4 * 256] = {
#include "base/streams/codecs/blowfish_pi.inc"
};

}  // namespace

void YBlowfishStream::GenerateKey() {
    std::random_device random;
    for (uint8_t& byte : key_) byte = static_cast<uint8_t>(random());
    ScheduleKey();
}

void YBlowfishStream::ReadKey(YStream& source) {
    source.ReadRequired(key_.data(), kKeySize);
    ScheduleKey();
}

void YBlowfishStream::SetKey(const YString& key) {
    const std::string bytes = key.Narrow();
    // Clears what a longer earlier key left behind. Bytes beyond the size of key_ are ignored.
    key_.fill(0);
    std::copy_n(bytes.begin(), std::min(bytes.size(), key_.size()), key_.begin());
    ScheduleKey();
}

void YBlowfishStream::ScheduleKey() {
    static_assert(sizeof schedule_ == sizeof kPi);
    // Starts afresh from the constants, since the steps below change the tables in place.
    std::memcpy(&schedule_, kPi, sizeof kPi);
    for (int i = 0; i < 18; ++i) {
        // Key bytes enter each word highest first and repeat from the start when they run out.
        for (int byte = 0; byte < 4; ++byte) schedule_.p[i] ^= key_[(4 * i + byte) % kKeySize] << (24 - 8 * byte);
    }
    uint32_t left = 0;
    uint32_t right = 0;
    const auto fill = [&](uint32_t* words, int count) {
        for (int i = 0; i < count; i += 2) {
            // Each result is the next input, and Encrypt already uses the words replaced so far,
            // so p must be filled before the boxes. That takes 9 + 512 = 521 encryptions.
            Encrypt(left, right);
            words[i] = left;
            words[i + 1] = right;
        }
    };
    fill(schedule_.p, 18);
    for (uint32_t(&box)[256] : schedule_.s) fill(box, 256);
}

// For 0x01020304 the entries are s[0][1], s[1][2], s[2][3] and s[3][4]. The sums wrap at 32 bits.
uint32_t YBlowfishStream::Mix(uint32_t half) const {
    const auto& s = schedule_.s;
    return ((s[0][half >> 24] + s[1][half >> 16 & 255]) ^ s[2][half >> 8 & 255]) + s[3][half & 255];
}

void YBlowfishStream::Encrypt(uint32_t& left, uint32_t& right) const {
    const auto& p = schedule_.p;
    // Two rounds a pass, with the halves trading roles instead of being swapped.
    for (int i = 0; i < 16; i += 2) {
        left ^= p[i];
        right ^= Mix(left) ^ p[i + 1];
        left ^= Mix(right);
    }
    std::swap(left, right);
    left ^= p[17];
    right ^= p[16];
}

// The same network with the words of p in reverse order, from 17 down to 0.
void YBlowfishStream::Decrypt(uint32_t& left, uint32_t& right) const {
    const auto& p = schedule_.p;
    for (int i = 17; i > 1; i -= 2) {
        left ^= p[i];
        right ^= Mix(left) ^ p[i - 1];
        left ^= Mix(right);
    }
    std::swap(left, right);
    left ^= p[0];
    right ^= p[1];
}

void YBlowfishStream::EncodeBlock(const uint8_t* plain, uint8_t* encoded) {
    // The copy needs no alignment and lets both pointers name the same block.
    uint32_t halves[2];
    std::memcpy(halves, plain, sizeof halves);
    Encrypt(halves[0], halves[1]);
    std::memcpy(encoded, halves, sizeof halves);
}

void YBlowfishStream::DecodeBlock(const uint8_t* encoded, uint8_t* plain) {
    uint32_t halves[2];
    std::memcpy(halves, encoded, sizeof halves);
    Decrypt(halves[0], halves[1]);
    std::memcpy(plain, halves, sizeof halves);
}
