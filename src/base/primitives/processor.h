#pragma once

#include <cstdint>

// The processor level that every primitive runs at: 0 SSE2, 1 SSE3, 2 SSSE3, 3 SSE4.1, 4 AVX. Chosen once while the
// library loads, before any static object is made, and never changed afterwards: filter states and transform records
// belong to the level that made them.
extern int32_t YSignal_ProcessorLevel;

enum YSignalFeature : uint64_t {
    kYFeatureMMX = 0x1,
    kYFeatureSSE = 0x2,
    kYFeatureSSE2 = 0x4,
    kYFeatureSSE3 = 0x8,
    kYFeatureSSSE3 = 0x10,
    kYFeatureMOVBE = 0x20,
    kYFeatureSSE41 = 0x40,
    kYFeatureSSE42 = 0x80,
    kYFeatureAVX = 0x100,
    kYFeatureAVXEnabled = 0x200,  // the operating system saves the AVX registers
    kYFeatureAES = 0x400,
    kYFeaturePCLMULQDQ = 0x800,
};

// Chooses the level. The library calls it by itself while it loads; nobody else needs to.
void YSignal_InitLevel();
int32_t YSignal_LevelOf(uint64_t features);

void YSignal_GetFeatureMask(uint64_t* features);  // asks the processor once
uint32_t YGetCPUIDFeaturesEDX();                  // leaf 1: bit 25 SSE, bit 26 SSE2
int32_t YSignal_CpuHasAVXEnabled();               // 1 when the operating system saves the AVX registers

// CPUID: `registers` receives EAX, EBX, ECX and EDX.
void YSignal_CPUID(uint32_t* registers, int32_t leaf, int32_t subleaf);

// Whether the answer to leaf 0 names the vendor whose description of its caches is understood.
constexpr bool YSignal_IsKnownVendor(const uint32_t* registers) {
    return registers[1] == 0x756E6547 && registers[3] == 0x49656E69 && registers[2] == 0x6C65746E;
}

// Bytes of the largest data cache. Asks the processor once; then kYSignalOk, kYSignalUnsupported or
// kYSignalNoCacheSize (the last two with a size of 0).
int32_t YSignal_GetMaxCacheSize(int32_t* bytes);

// The same from the answers of any CPUID reader, without remembering them.
int32_t YSignal_FindMaxCacheSize(void (*cpuid)(uint32_t* registers, int32_t leaf, int32_t subleaf), int32_t* bytes);
