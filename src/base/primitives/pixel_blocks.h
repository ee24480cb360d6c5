#pragma once

#include <cstddef>
#include <cstdint>

// Fills and copies rectangles of 4-byte pixels. A step leads from the start of a row to the start of the next: in
// bytes, negative for images that are stored upwards. Any thread may call them on blocks that don't overlap. They
// return a YSignalStatus: null pointers are refused first, then a width or height below 1; nothing is written then.
struct YSignal_Size2D {
    int32_t width, height;  // in pixels
};

// `value` are the pixel's 4 bytes.
int32_t YSignal_Set2D_Pixel32(const void* value, void* destination, int32_t destination_step, YSignal_Size2D size);
int32_t YSignal_Copy2D_Pixel32(const void* source, int32_t source_step, void* destination, int32_t destination_step,
                               YSignal_Size2D size);

// One row of these. `streaming` writes past the caches, for blocks that would push everything else out of them; other
// threads are sure to see the pixels after a store fence.
void YSignal_FillRow_Pixel32(const void* value, void* row, size_t bytes, bool streaming);
void YSignal_CopyRow_Pixel8(const void* source, void* row, size_t bytes, bool streaming);
