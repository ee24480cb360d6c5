#pragma once

#include "base/streams/codecs/hash_stream.h"

// MD5, for servers that expect it; nothing may rely on it for secrecy.
class YMD5Stream : public YHashStream {
public:
    YMD5Stream() { Reset(); }

    void Write(const void* data, int32_t count) override;
    void Reset() override;
    void Finish() override;
    void WriteDigest(YStream& target) override { target.Write(state_, sizeof state_); }
    int32_t GetDigestSize() override { return sizeof state_; }

private:
    void Compress();

    uint64_t size_;  // bytes written
    uint8_t block_[64];
    uint32_t state_[4];
};
