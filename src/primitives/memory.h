#pragma once

#include <cstdint>

// Blocks for filter states, transform records and work buffers: 32-byte aligned, so that every processor level may
// use its widest aligned loads on them. Null when `bytes` is below 1 or memory is exhausted; not cleared.
void* YSignal_Malloc(int32_t bytes);
void YSignal_Free(void* block);  // null is ignored
