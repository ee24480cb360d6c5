/*
 * Fills and copies rectangles of 4-byte pixels, past the caches when the block is large. Set and
 * Copy check their arguments, let Rows join gapless rows, ask OutgrowCaches once for the whole
 * block and hand it on row by row. The row functions leave out the store fence, so it follows once
 * after the last row.
 */
#include "base/primitives/pixel_blocks.h"

#include <emmintrin.h>

#include <cstring>

#include "base/primitives/pixel_row_writer.h"
#include "base/primitives/processor.h"
#include "base/primitives/status.h"

namespace {

// A block, with rows that follow each other without a gap taken as one.
struct Rows {
    size_t bytes;
    int32_t count;

    // A block of 100 by 50 pixels with steps of 400 becomes one row of 20000 bytes. Both steps
    // have to match, or a copy would run through the padding of one side; a negative step never
    // matches and keeps its rows apart.
    Rows(YSignal_Size2D size, int32_t step, int32_t other_step) : bytes(size.width * size_t{4}), count(size.height) {
        if (step != other_step || static_cast<int64_t>(bytes) != step) return;
        bytes *= size.height;
        count = 1;
    }
    size_t Total() const { return bytes * count; }
};

// If the cache size can't be found, the answer is no and ordinary stores are used.
bool OutgrowCaches(size_t bytes) {
    constexpr size_t kSmall = 512 * 1024;  // not worth the question
    int32_t cache;
    return bytes > kSmall && YSignal_GetMaxCacheSize(&cache) == kYSignalOk && bytes >= static_cast<size_t>(cache);
}

YSIGNAL_BODY int32_t Set(const void* value, void* destination, int32_t step, YSignal_Size2D size) {
    if (!destination || !value) return kYSignalNullPointer;
    if (size.width < 1 || size.height < 1) return kYSignalBadLength;
    const Rows rows(size, step, step);
    const bool streaming = OutgrowCaches(rows.Total());
    // 64 bits, because row * step can pass 2^31: 40000 rows of 60000 bytes make 2.4 billion.
    for (int64_t row = 0; row < rows.count; ++row) {
        YSignal_FillRow_Pixel32(value, static_cast<std::byte*>(destination) + row * step, rows.bytes, streaming);
    }
    if (streaming) _mm_sfence();
    return kYSignalOk;
}

YSIGNAL_BODY int32_t Copy(const void* source, int32_t source_step, void* destination, int32_t step,
                          YSignal_Size2D size) {
    if (!source || !destination) return kYSignalNullPointer;
    if (size.width < 1 || size.height < 1) return kYSignalBadLength;
    const Rows rows(size, step, source_step);
    // Source and destination both pass through the caches, so a copy of 300 KB counts as 600 KB.
    const bool streaming = OutgrowCaches(2 * rows.Total());
    for (int64_t row = 0; row < rows.count; ++row) {
        YSignal_CopyRow_Pixel8(static_cast<const std::byte*>(source) + row * source_step,
                               static_cast<std::byte*>(destination) + row * step, rows.bytes, streaming);
    }
    if (streaming) _mm_sfence();
    return kYSignalOk;
}

}  // namespace

void YSignal_FillRow_Pixel32(const void* value, void* row, size_t bytes, bool streaming) {
    YRepeatPixel<4>(value, row, bytes, streaming);
}

void YSignal_CopyRow_Pixel8(const void* source, void* row, size_t bytes, bool streaming) {
    // YWriteRow computes bytes - 16 without a sign and can't take fewer than 16; short rows go to
    // memcpy.
    if (!streaming || bytes < 64) {
        std::memcpy(row, source, bytes);
        return;
    }
    // Only the destination gets aligned, so the source has to be loaded unaligned.
    YWriteRow(static_cast<std::byte*>(row), bytes, true, [source](size_t offset) YSIGNAL_LAMBDA {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(static_cast<const std::byte*>(source) + offset));
    });
}

YSIGNAL_LEVELS(YSignal_Set2D_Pixel32, Set,
               (const void* value, void* destination, int32_t destination_step, YSignal_Size2D size),
               (value, destination, destination_step, size))
YSIGNAL_LEVELS(YSignal_Copy2D_Pixel32, Copy,
               (const void* source, int32_t source_step, void* destination, int32_t destination_step,
                YSignal_Size2D size),
               (source, source_step, destination, destination_step, size))
