/*
 * Answers questions about the processor, mostly by executing CPUID and cutting bit fields out of
 * the four registers it returns. Ask fetches a leaf, Field extracts the bits, and a YCpuIdBit
 * joins the two when called. YSignal_CpuGetInfo collects the answers in one structure. Support for
 * "denormals are zero" is read from the saved FXSAVE state instead.
 */
#include "base/primitives/extra/processor_info.h"

#include <x86intrin.h>

#include <array>

#include "base/primitives/processor.h"

namespace {

using enum YCpuIdBit::Register;

constexpr uint32_t kHighestExtendedLeaf = 0x80000000;
constexpr YCpuIdBit kLongMode{0x80000001, kEdx, 29}, kSeveralThreads{1, kEdx, 28};
constexpr YCpuIdBit kOsSavesState{1, kEcx, 27}, kAvx{1, kEcx, 28};

std::array<uint32_t, 4> Ask(uint32_t leaf) {
    std::array<uint32_t, 4> registers;
    YSignal_CPUID(registers.data(), static_cast<int32_t>(leaf), 0);
    return registers;
}

// `bits` must stay below 32 for the shift to be defined. Field(0x306A9, 4, 4) is 0xA.
constexpr uint32_t Field(uint32_t word, int first_bit, int bits) { return word >> first_bit & ((1u << bits) - 1); }

}  // namespace

int32_t YCpuIdBit::operator()() const { return Field(Ask(leaf)[in], bit, 1); }

int32_t YSignal_CpuMaxBasicLeaf() { return Ask(0)[kEax]; }

int32_t YSignal_CpuIsKnownVendor() { return YSignal_IsKnownVendor(Ask(0).data()); }

// The count in EBX has a meaning only if the flag is set, so the flag is tested first.
int32_t YSignal_CpuHasHyperThreading() { return kSeveralThreads() && Field(Ask(1)[kEbx], 16, 8) > 1; }

// The range of extended leaves is checked first, because a leaf beyond it gives no meaningful
// answer.
int32_t YSignal_CpuHasLongMode() { return Ask(kHighestExtendedLeaf)[kEax] >= kLongMode.leaf && kLongMode(); }

int32_t YSignal_CpuHasDenormalsAreZero() {
    constexpr int kWritableModes = 7;  // the word of the saved state that holds the mask of MXCSR
    // FXSAVE needs 512 bytes aligned to 16. A mask of zero means that the processor reports none,
    // and gives the answer 0.
    alignas(16) uint32_t state[128] = {};
    _fxsave(state);
    return Field(state[kWritableModes], 6, 1);
}

// The field holds the number of core identifiers less one: 3 stands for 4.
int32_t YSignal_CpuCoresPerPackage() { return YSignal_CpuMaxBasicLeaf() < 4 ? 1 : Field(Ask(4)[kEax], 26, 6) + 1; }

uint64_t YSignal_ReadTimeStampCounter() { return __rdtsc(); }

void YSignal_CpuGetInfo(YSignal_CpuInfo* info) {
    const auto first = Ask(1), second = Ask(2);
    // Reads the stored answer of leaf 1 and ignores feature.leaf, so it serves features of that
    // leaf only.
    const auto has = [&](YCpuIdBit feature) { return Field(first[feature.in], feature.bit, 1); };
    const uint32_t signature = first[kEax];
    info->stepping = Field(signature, 0, 4);
    info->model = Field(signature, 4, 4);
    info->family = Field(signature, 8, 4);
    info->type = Field(signature, 12, 2);
    info->extended_model = Field(signature, 16, 4);
    info->extended_family = Field(signature, 20, 8);
    info->features = first[kEdx];
    info->descriptors = second[kEax];
    info->more_descriptors = second[kEdx];
    info->mmx = has(YSignal_CpuHasMMX);
    info->sse = has(YSignal_CpuHasSSE);
    info->sse2 = has(YSignal_CpuHasSSE2);
    info->sse3 = has(YSignal_CpuHasSSE3);
    info->ssse3 = has(YSignal_CpuHasSSSE3);
    info->sse41 = has(YSignal_CpuHasSSE41);
    info->sse42 = has(YSignal_CpuHasSSE42);
    info->movbe = has(YSignal_CpuHasMOVBE);
    info->avx = has(kAvx);
    info->os_saves_state = has(kOsSavesState);
    info->hyper_threading = YSignal_CpuHasHyperThreading();
    info->long_mode = YSignal_CpuHasLongMode();
    info->cores_per_package = YSignal_CpuCoresPerPackage();
}
