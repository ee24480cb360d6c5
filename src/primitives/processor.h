#pragma once

#include <cstdint>

// The processor level that every primitive runs at: 0 SSE2, 1 SSE3, 2 SSSE3, 3 SSE4.1, 4 AVX. Chosen once while the
// library loads, before any static object is made, and never changed afterwards: filter states and transform records
// belong to the level that made them.
extern int32_t YSignal_ProcessorLevel;
