#pragma once

#include <cstdint>

// Blocks for filter states, transform records and work buffers. They start at a multiple of 64 bytes, a cache
// line, so that vectors of any width lie within one. Null when `bytes` is below 1 or memory is exhausted; not cleared.
void* YSignal_Malloc(int32_t bytes);
void YSignal_Free(void* block);  // null is ignored
