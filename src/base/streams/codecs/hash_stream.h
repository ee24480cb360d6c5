#pragma once

#include "base/streams/stream.h"

// Takes the digest of everything written to it: write, Finish, then fetch the digest. Reset starts the next one.
class YHashStream : public YStream {
public:
    virtual void Reset() = 0;
    virtual void Finish() = 0;
    virtual void WriteDigest(YStream& target) = 0;
    virtual int32_t GetDigestSize() = 0;  // in bytes

    YString GetDigestHex();  // upper-case digits
};
