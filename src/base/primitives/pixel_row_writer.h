#pragma once

#include <emmintrin.h>

#include <cstring>

#include "base/primitives/levels.h"

// Writes a row of 16 bytes or more: unaligned at both ends, aligned between them. `sixteen_from` gives the row's 16
// bytes from an offset on. `streaming` writes past the caches, and leaves the store fence to the caller.
template <typename Bytes>
YSIGNAL_INLINE void YWriteRow(std::byte* row, size_t bytes, bool streaming, Bytes sixteen_from) {
    const auto vector = [row](size_t i) YSIGNAL_LAMBDA { return reinterpret_cast<__m128i*>(row + i); };
    const size_t last = bytes - 16;
    _mm_storeu_si128(vector(0), sixteen_from(0));
    size_t i = 16 - YOffset(row, 16);
    if (streaming) {
        for (; i <= last; i += 16) _mm_stream_si128(vector(i), sixteen_from(i));
    } else {
        for (; i <= last; i += 16) _mm_store_si128(vector(i), sixteen_from(i));
    }
    _mm_storeu_si128(vector(last), sixteen_from(last));
}

// Repeats a pixel of up to 16 bytes over a row.
template <size_t PixelBytes>
YSIGNAL_INLINE void YRepeatPixel(const void* value, void* row, size_t bytes, bool streaming) {
    std::byte pixels[(32 + PixelBytes - 1) / PixelBytes * PixelBytes];
    for (size_t i = 0; i < sizeof(pixels); i += PixelBytes) std::memcpy(pixels + i, value, PixelBytes);
    if (bytes <= sizeof(pixels)) {
        std::memcpy(row, pixels, bytes);
        return;
    }
    YWriteRow(static_cast<std::byte*>(row), bytes, streaming, [&](size_t offset) YSIGNAL_LAMBDA {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels + offset % PixelBytes));
    });
}
