/*
 * Checks the processor and floating-point helpers against independent witnesses: /proc/cpuinfo for
 * the former, the C library's fenv calls for the latter. The control word test changes state that
 * outlives it, so it saves the environment first and restores it last. Its steps build on each
 * other: each expected word contains what the calls before it set.
 */
#include "base/primitives/extra/processor_info.h"

#include <cfenv>
#include <fstream>

#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/status.h"

namespace {

// What the kernel says of the first processor.
std::string Described(const std::string& key) {
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);) {
        // The tab keeps "model" from matching "model name". With a space after the colon and one
        // added at the end, each flag stands between two spaces, so "sse" is not found inside
        // "sse2".
        if (line.starts_with(key + "\t")) return line.substr(line.find(':') + 1) + " ";
    }
    return {};
}

TEST(ProcessorInfo, AgreesWithTheOperatingSystem) {
    YSignal_CpuInfo info{};
    info.reserved = 77;
    YSignal_CpuGetInfo(&info);
    const std::pair<std::string, uint32_t> flags[] = {
        {"tsc", YSignal_CpuHasTSC()}, {"mmx", info.mmx},     {"sse", info.sse},      {"sse2", info.sse2},
        {"pni", info.sse3},           {"ssse3", info.ssse3}, {"sse4_1", info.sse41}, {"sse4_2", info.sse42},
        {"movbe", info.movbe},        {"lm", info.long_mode}};
    for (const auto& [name, has] : flags) {
        // A bool is compared with a uint32_t, so a present feature must read exactly 1, not just
        // nonzero.
        EXPECT_EQ(Described("flags").find(" " + name + " ") != std::string::npos, has) << name;
    }
    EXPECT_EQ(std::stoul(Described("cpu family")), info.family + info.extended_family);
    // Model 85, for example, is 5 + 16 * 5.
    EXPECT_EQ(std::stoul(Described("model")), info.model + 16 * info.extended_model);
    EXPECT_EQ(info.reserved, 77u);
    EXPECT_EQ(YSignal_CpuHasDenormalsAreZero(), 1);
}

TEST(FloatControl, ThePortableWordIsWhatTheCLibrarySees) {
    std::fenv_t before;
    std::fegetenv(&before);
    EXPECT_EQ(YSignal_SetX87ControlPortable(0, 0), 0x8001Fu);
    // The mask 0x30300 limits what changes: 0x8001F gains 0x10200 and becomes 0x9021F, the word
    // after the change.
    EXPECT_EQ(YSignal_SetX87ControlPortable(kYFloatRoundUp | kYFloatPrecision53, 0x30300), 0x9021Fu);
    EXPECT_EQ(std::fegetround(), FE_UPWARD);
    // This call returns the word it replaces: 0x800 is still the upward rounding and 0x200 the
    // 53-bit precision set above.
    EXPECT_EQ(YSignal_UpdateX87ControlWord(FE_DOWNWARD, 0xC00) & 0x1F3F, 0xA3F);
    EXPECT_EQ(std::fegetround(), FE_DOWNWARD);

    YSignal_GetAndClearX87StatusWord();
    // Volatile keeps the division from being folded at compile time; long double sends it through
    // the x87 unit, whose status is read next.
    volatile long double quotient = 0;
    quotient = 1 / quotient;
    EXPECT_EQ(YSignal_GetX87StatusPortable(), kYFloatDivisionByZero);
    EXPECT_EQ(YSignal_GetAndClearX87StatusPortable(), kYFloatDivisionByZero);
    EXPECT_EQ(YSignal_GetX87StatusPortable(), 0u);
    std::fesetenv(&before);
}

TEST(FloatControl, EachWarningRaisesItsFlag) {
    constexpr std::pair<int32_t, int> kFlags[] = {{kYSignalDomain, FE_INVALID},
                                                  {kYSignalPole, FE_DIVBYZERO},
                                                  {kYSignalOverflow, FE_OVERFLOW | FE_INEXACT},
                                                  {kYSignalUnderflow, FE_UNDERFLOW | FE_INEXACT},
                                                  {kYSignalOk, 0}};
    for (const auto& [status, flags] : kFlags) {
        // Flags are sticky, so without this a row would also see those of the row before.
        std::feclearexcept(FE_ALL_EXCEPT);
        YSignal_RaiseFloatingPointFlag(status);
        EXPECT_EQ(std::fetestexcept(FE_ALL_EXCEPT), flags) << status;
    }
    for (const double x : {0.0, -5e-324, 1.7e308, double{kInf}, double{-kInf}, double{kNaN}, double{-kNaN}}) {
        EXPECT_EQ(YSignal_IsNaN_F64(x), std::isnan(x));
        EXPECT_EQ(YSignal_IsFinite_F64(x), std::isfinite(x));
    }
}

}  // namespace
