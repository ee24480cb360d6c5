#pragma once

#include <cstdint>

// The random choices of the whole library: one sequence, begun anew with each start of the host. Any thread.
class YRandomGenerator {
public:
    static uint32_t Next();  // 0 to 65535
    // For a generator with a sequence of its own, such as those of the signal generator.
    static uint64_t NextSeed();
    static double NextFraction() { return (Next() & 0x7FFF) / 32767.0; }  // 0 to 1, both included
};
