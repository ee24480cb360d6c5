#pragma once

#include <array>

#include "base/streams/buffering_stream.h"

// A cipher over another stream: set the key before the first byte passes.
class YCryptoStream : public YBufferingStream {
public:
    using YBufferingStream::YBufferingStream;

    virtual void SetKeyLength(int32_t bytes) = 0;
    virtual void GenerateKey() = 0;  // a random one
    virtual void WriteKey(YStream& target) = 0;
    virtual void ReadKey(YStream& source) = 0;
    virtual void SetKey(const YString& key) = 0;
};

// The Blowfish cipher: Initialize(8, 8). Two conventions of stored files differ from the usual ones: the key is always
// 56 bytes, a shorter text being filled with zeros, and the halves of a block are little-endian words.
class YBlowfishStream : public YCryptoStream {
public:
    explicit YBlowfishStream(YStream* target) : YCryptoStream(target) {}

    void SetKeyLength(int32_t) override { ThrowNotProvided("set crypto key length"); }
    void GenerateKey() override;
    void WriteKey(YStream& target) override { target.Write(key_.data(), kKeySize); }
    void ReadKey(YStream& source) override;
    void SetKey(const YString& key) override;  // the low byte of each character

protected:
    void EncodeBlock(const uint8_t* plain, uint8_t* encoded) override;
    void DecodeBlock(const uint8_t* encoded, uint8_t* plain) override;

private:
    static constexpr int32_t kKeySize = 56;

    struct Schedule {
        uint32_t p[18];
        uint32_t s[4][256];
    };

    void ScheduleKey();
    uint32_t Mix(uint32_t half) const;
    void Encrypt(uint32_t& left, uint32_t& right) const;
    void Decrypt(uint32_t& left, uint32_t& right) const;

    std::array<uint8_t, kKeySize> key_{};
    Schedule schedule_{};
};
