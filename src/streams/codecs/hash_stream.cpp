/*
 * Turns the digest into hex text by way of a memory stream.
 */
#include "streams/codecs/hash_stream.h"

#include "streams/memory_stream.h"

YString YHashStream::GetDigestHex() {
    YMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadHex();
}
