/*
 * Finds out what the processor and the operating system support and condenses it into a level from
 * 0 to 4. YSignal_InitLevel runs as a constructor during loading: it fetches the feature mask,
 * which ReadFeatures builds at the first request, and stores what YSignal_LevelOf makes of it in
 * the global.
 */
#include "base/primitives/processor.h"

#include <cpuid.h>

// A constant initializer takes effect before any constructor runs, so it can't overwrite the level
// chosen later.
int32_t YSignal_ProcessorLevel = 0;

void YSignal_CPUID(uint32_t* registers, int32_t leaf, int32_t subleaf) {
    __cpuid_count(leaf, subleaf, registers[0], registers[1], registers[2], registers[3]);
}

uint32_t YGetCPUIDFeaturesEDX() {
    uint32_t registers[4];
    YSignal_CPUID(registers, 1, 0);
    return registers[3];
}

int32_t YSignal_CpuHasAVXEnabled() {
    uint32_t registers[4];
    YSignal_CPUID(registers, 1, 0);
    constexpr uint32_t kOsSavesAndAvx = 1u << 27 | 1u << 28;
    if ((registers[2] & kOsSavesAndAvx) != kOsSavesAndAvx) return 0;  // XGETBV would fault
    uint32_t low, high;
    asm volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
    // Bits 1 and 2 are the SSE and AVX register states, and AVX needs both: 7 passes, 3 doesn't.
    return (low & 6) == 6;
}

namespace {

uint64_t ReadFeatures() {
    struct Source {
        uint64_t feature;
        int reg, bit;  // of leaf 1
    };
    constexpr int kEcx = 2, kEdx = 3;
    constexpr Source kSources[] = {
        {kYFeatureMMX, kEdx, 23},   {kYFeatureSSE, kEdx, 25},      {kYFeatureSSE2, kEdx, 26},
        {kYFeatureSSE3, kEcx, 0},   {kYFeatureSSSE3, kEcx, 9},     {kYFeatureMOVBE, kEcx, 22},
        {kYFeatureSSE41, kEcx, 19}, {kYFeatureSSE42, kEcx, 20},    {kYFeatureAVX, kEcx, 28},
        {kYFeatureAES, kEcx, 25},   {kYFeaturePCLMULQDQ, kEcx, 1},
    };
    uint32_t registers[4];
    YSignal_CPUID(registers, 1, 0);
    uint64_t features = 0;
    for (const auto& source : kSources) {
        if (registers[source.reg] >> source.bit & 1) features |= source.feature;
    }
    if (YSignal_CpuHasAVXEnabled()) features |= kYFeatureAVXEnabled;
    return features;
}

}  // namespace

void YSignal_GetFeatureMask(uint64_t* features) {
    // Later calls reuse the mask; threads that arrive during the first one wait for it.
    static const uint64_t mask = ReadFeatures();
    *features = mask;
}

int32_t YSignal_LevelOf(uint64_t features) {
    // AVX without the system's support falls through to the SSE levels: a mask of 0x140 gives 3,
    // 0x340 gives 4.
    constexpr uint64_t kUsableAvx = kYFeatureAVX | kYFeatureAVXEnabled;
    if ((features & kUsableAvx) == kUsableAvx) return 4;
    if (features & kYFeatureSSE41) return 3;
    if (features & kYFeatureSSSE3) return 2;
    if (features & kYFeatureSSE3) return 1;
    return 0;
}

// 101 is the earliest priority open to programs: before every static object of the library, in any link order.
__attribute__((constructor(101))) void YSignal_InitLevel() {
    uint64_t features;
    YSignal_GetFeatureMask(&features);
    YSignal_ProcessorLevel = YSignal_LevelOf(features);
}
