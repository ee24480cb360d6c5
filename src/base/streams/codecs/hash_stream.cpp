/*
 * Turns the digest into hexadecimal text through a memory stream.
 */
#include "base/streams/codecs/hash_stream.h"

#include "base/streams/memory_stream.h"

YString YHashStream::GetDigestHex() {
    YMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadHex();
}
