/*
 * Checks how the processor's level and its largest data cache are found, and that loading the
 * plug-ins has no side effect on floating-point arithmetic. The level is tested twice, from
 * made-up feature masks and against the compiler's own detection on the running machine. The cache
 * search asks for processor registers through a function, so the tests hand it one that answers
 * from a table and can play processors that aren't there.
 */
#include "base/primitives/processor.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <map>
#include <utility>

#include "base/primitives/status.h"
#include "support/paths.h"

namespace {

TEST(Processor, TheLevelFollowsFromTheFeatures) {
    constexpr uint64_t kBaseline = kYFeatureMMX | kYFeatureSSE | kYFeatureSSE2;
    constexpr uint64_t kSSSE3 = kBaseline | kYFeatureSSE3 | kYFeatureSSSE3;
    // A level needs its own feature bit: MOVBE leaves level 2 as it is, and SSE4.1 reaches 3
    // without SSE4.2.
    const struct {
        uint64_t features;
        int level;
    } cases[] = {
        {kBaseline, 0},
        {kBaseline | kYFeatureSSE3, 1},
        {kSSSE3, 2},
        {kSSSE3 | kYFeatureMOVBE, 2},
        {kSSSE3 | kYFeatureSSE41 | kYFeatureSSE42 | kYFeatureAES | kYFeaturePCLMULQDQ, 3},
        {kSSSE3 | kYFeatureSSE41 | kYFeatureAVX, 3},  // the operating system doesn't save the AVX registers
        {kSSSE3 | kYFeatureSSE41 | kYFeatureAVX | kYFeatureAVXEnabled, 4},
    };
    for (const auto& [features, level] : cases) EXPECT_EQ(YSignal_LevelOf(features), level) << std::hex << features;
}

TEST(Processor, IsRecognisedAsByTheCompiler) {
    __builtin_cpu_init();
    const int level = __builtin_cpu_supports("avx")      ? 4
                      : __builtin_cpu_supports("sse4.1") ? 3
                      : __builtin_cpu_supports("ssse3")  ? 2
                      : __builtin_cpu_supports("sse3")   ? 1
                                                         : 0;
    EXPECT_EQ(YSignal_ProcessorLevel, level);
}

// Answers of other processors, by leaf and sub-leaf: EAX, EBX, ECX, EDX.
using Registers = std::array<uint32_t, 4>;
std::map<std::pair<int, int>, Registers> answers;

// A leaf missing from the table is inserted as four zeros, which for leaf 4 means that no further
// cache follows.
void Answer(uint32_t* registers, int32_t leaf, int32_t subleaf) {
    std::ranges::copy(answers[{leaf, subleaf}], registers);
}

TEST(Processor, LargestCache) {
    constexpr uint32_t kVendor[] = {0x756E6547, 0x6C65746E, 0x49656E69};
    const auto vendor = [&](uint32_t leaves) { return Registers{leaves, kVendor[0], kVendor[1], kVendor[2]}; };
    // Ways, line size and sets are stored less one, and their product is the size: 16 ways * 64
    // bytes * 8192 sets = 8 MiB.
    const auto cache = [](uint32_t type, uint32_t ways, uint32_t sets) {
        return Registers{type, (ways - 1) << 22 | 63, sets - 1, 0};  // lines of 64 bytes
    };
    // The 128 MiB instruction cache would win if it were counted. In the descriptor rows the low
    // byte of EAX is a count, not a descriptor, and a register with its top bit set is passed
    // over.
    const struct {
        const char* processor;
        std::map<std::pair<int, int>, Registers> answers;
        int32_t status, bytes;
    } cases[] = {
        {"another vendor", {{{0, 0}, {16, 0x68747541, 0x444D4163, 0x69746E65}}}, kYSignalUnsupported, 0},
        {"no cache leaf", {{{0, 0}, vendor(1)}}, kYSignalUnsupported, 0},
        {"an instruction cache is not for data",
         {{{0, 0}, vendor(13)}, {{4, 0}, cache(3, 16, 8192)}, {{4, 1}, cache(2, 32, 65536)}, {{4, 2}, cache(1, 8, 64)}},
         kYSignalOk,
         8 << 20},
        {"no cache told", {{{0, 0}, vendor(13)}}, kYSignalNoCacheSize, 0},
        {"descriptors", {{{0, 0}, vendor(3)}, {{2, 0}, {0x2C000001, 0, 0, 0x7D}}}, kYSignalOk, 2 << 20},
        {"descriptors of an invalid register",
         {{{0, 0}, vendor(3)}, {{2, 0}, {1, 0x800000EC, 0, 0x43}}},
         kYSignalOk,
         512 << 10},
        {"a descriptor that points elsewhere",
         {{{0, 0}, vendor(3)}, {{2, 0}, {0xFF01, 0, 0, 0}}},
         kYSignalNoCacheSize,
         0},
        {"descriptors in two parts", {{{0, 0}, vendor(3)}, {{2, 0}, {2, 0, 0, 0x7D}}}, kYSignalNoCacheSize, 0},
    };
    for (const auto& processor : cases) {
        answers = processor.answers;
        // Starting from -1 proves that a failing search stores 0 instead of leaving the variable
        // alone.
        int32_t bytes = -1;
        EXPECT_EQ(YSignal_FindMaxCacheSize(Answer, &bytes), processor.status) << processor.processor;
        EXPECT_EQ(bytes, processor.bytes) << processor.processor;
    }
    EXPECT_EQ(YSignal_GetMaxCacheSize(nullptr), kYSignalNullPointer);
}

// A linker option like -ffast-math would let the plug-in flush small numbers to zero in the whole host.
TEST(Processor, LoadingThePlugInLeavesTheFloatingPointModeOfTheHost) {
    for (const char* name : {"Veltrim.so", "VeltrimLinearPhase.so"}) {
        const auto plugin = std::filesystem::path(PLUGINS) / name;
        if (!exists(plugin)) GTEST_SKIP() << plugin << " is not built";
        // Start-up code of a library runs inside dlopen, so the control register is read right
        // before and after it.
        const unsigned before = _mm_getcsr();
        EXPECT_NE(dlopen(plugin.c_str(), RTLD_NOW | RTLD_LOCAL), nullptr) << dlerror();
        EXPECT_EQ(_mm_getcsr(), before) << name;
    }
}

}  // namespace
