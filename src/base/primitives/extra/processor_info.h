#pragma once

#include <cstdint>

// What the processor says of itself, beyond base/primitives/processor.h. Every question executes CPUID anew; a test
// answers 0 or 1.

// One bit of an answer of CPUID; calling it asks the processor.
struct YCpuIdBit {
    enum Register { kEax, kEbx, kEcx, kEdx };
    uint32_t leaf;
    Register in;
    int bit;

    int32_t operator()() const;
};

// clang-format off
inline constexpr YCpuIdBit YSignal_CpuHasTSC   {1, YCpuIdBit::kEdx, 4};
inline constexpr YCpuIdBit YSignal_CpuHasMMX   {1, YCpuIdBit::kEdx, 23};
inline constexpr YCpuIdBit YSignal_CpuHasSSE   {1, YCpuIdBit::kEdx, 25};
inline constexpr YCpuIdBit YSignal_CpuHasSSE2  {1, YCpuIdBit::kEdx, 26};
inline constexpr YCpuIdBit YSignal_CpuHasSSE3  {1, YCpuIdBit::kEcx, 0};
inline constexpr YCpuIdBit YSignal_CpuHasSSSE3 {1, YCpuIdBit::kEcx, 9};
inline constexpr YCpuIdBit YSignal_CpuHasSSE41 {1, YCpuIdBit::kEcx, 19};
inline constexpr YCpuIdBit YSignal_CpuHasSSE42 {1, YCpuIdBit::kEcx, 20};
inline constexpr YCpuIdBit YSignal_CpuHasMOVBE {1, YCpuIdBit::kEcx, 22};
// clang-format on

constexpr int32_t YSignal_CpuHasCpuId() { return 1; }  // every 64-bit processor does
int32_t YSignal_CpuMaxBasicLeaf();
int32_t YSignal_CpuIsKnownVendor();  // the one whose description of its caches is understood
int32_t YSignal_CpuHasHyperThreading();
int32_t YSignal_CpuHasLongMode();
int32_t YSignal_CpuHasDenormalsAreZero();
int32_t YSignal_CpuCoresPerPackage();
uint64_t YSignal_ReadTimeStampCounter();

struct YSignal_CpuInfo {
    uint32_t family, stepping, model, type;
    uint32_t features;                       // EDX of leaf 1
    uint32_t descriptors, more_descriptors;  // EAX and EDX of leaf 2
    uint32_t mmx;
    uint32_t reserved;  // never written
    uint32_t sse, sse2, hyper_threading, sse3, long_mode, ssse3;
    uint32_t cores_per_package;
    uint32_t sse41, sse42;
    uint32_t extended_family, extended_model;
    uint32_t movbe, avx, os_saves_state;
};
void YSignal_CpuGetInfo(YSignal_CpuInfo* info);
