#pragma once

#include "base/primitives/pixel_row_writer.h"

// Kernels for one row of pixels of 1, 2, 3, 4, 6, 8, 12 or 16 bytes, at any address. A mask has one byte for each pixel
// and selects it unless that is 0.

// `streaming` writes past the caches; other threads see the pixels when it returns.
template <size_t PixelBytes>
void YSignal_FillRow(const void* value, void* row, size_t bytes, bool streaming) {
    YRepeatPixel<PixelBytes>(value, row, bytes, streaming);
    if (streaming) _mm_sfence();
}

template <size_t PixelBytes>
void YSignal_SetMaskedRow(const void* value, uint8_t* row, size_t pixels, const uint8_t* mask) {
    for (size_t i = 0; i < pixels; ++i) {
        if (mask[i]) std::memcpy(row + i * PixelBytes, value, PixelBytes);
    }
}

template <size_t PixelBytes>
void YSignal_CopyMaskedRow(const uint8_t* source, uint8_t* row, size_t pixels, const uint8_t* mask) {
    for (size_t i = 0; i < pixels; ++i) {
        if (mask[i]) std::memcpy(row + i * PixelBytes, source + i * PixelBytes, PixelBytes);
    }
}

// Copies the first three of each pixel's four channels. `channels` counts all four.
template <size_t PixelBytes>
void YSignal_CopyColorRow(const uint8_t* source, uint8_t* row, size_t channels) {
    for (size_t i = 0; i < channels / 4; ++i) {
        std::memcpy(row + i * PixelBytes, source + i * PixelBytes, PixelBytes / 4 * 3);
    }
}

// `channel` points at the wanted byte of the row's first pixel.
inline void YSignal_InsertChannelRow_Pixel32(const uint8_t* plane, uint8_t* channel, size_t pixels) {
    for (size_t i = 0; i < pixels; ++i) channel[4 * i] = plane[i];
}

inline void YSignal_ExtractChannelRow_Pixel32(const uint8_t* channel, uint8_t* plane, size_t pixels) {
    for (size_t i = 0; i < pixels; ++i) plane[i] = channel[4 * i];
}
