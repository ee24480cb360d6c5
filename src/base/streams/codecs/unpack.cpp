/*
 * Inflates a stream into memory block by block and checks the total after each, so the target can
 * exceed max_bytes by up to one block.
 */
#include "base/streams/codecs/unpack.h"

#include "base/streams/codecs/zlib_stream.h"

void YUnpack(YStream& source, YMemoryStream& target, int64_t max_bytes) {
    YZLibStream inflater(&source, false);
    char block[4096];
    while (const int32_t count = inflater.Read(block, sizeof block)) {
        target.Write(block, count);
        if (inflater.GetPosition() > max_bytes) {
            throw YException(YTranslate("Source compressed stream is too large."), YErrorCategory::StreamData);
        }
    }
}
