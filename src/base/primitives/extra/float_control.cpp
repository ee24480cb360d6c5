#include "base/primitives/extra/float_control.h"

#include <limits>
#include <span>

#include "base/primitives/status.h"

namespace {

struct Bit {
    uint32_t portable, x87;
};
// clang-format off
constexpr Bit kExceptions[] = {
    {kYFloatInvalid,        0x0001},
    {kYFloatDenormal,       0x0002},
    {kYFloatDivisionByZero, 0x0004},
    {kYFloatOverflow,       0x0008},
    {kYFloatUnderflow,      0x0010},
    {kYFloatInexact,        0x0020},
};
constexpr Bit kModes[] = {
    {kYFloatRoundDown,      0x0400},
    {kYFloatRoundUp,        0x0800},
    {kYFloatAffineInfinity, 0x1000},
};
// clang-format on
constexpr uint32_t kX87Precision = 0x0300, kX87Bits64 = 0x0300, kX87Bits53 = 0x0200, kX87Bits24 = 0;

uint32_t ToPortable(uint32_t word, std::span<const Bit> bits) {
    uint32_t portable = 0;
    for (const Bit& bit : bits) portable |= word & bit.x87 ? bit.portable : 0;
    return portable;
}

uint32_t ToX87(uint32_t portable, std::span<const Bit> bits) {
    uint32_t word = 0;
    for (const Bit& bit : bits) word |= portable & bit.portable ? bit.x87 : 0;
    return word;
}

uint32_t PrecisionToPortable(uint32_t word) {
    if ((word & kX87Precision) == kX87Bits24) return kYFloatPrecision24;
    if ((word & kX87Precision) == kX87Bits53) return kYFloatPrecision53;
    return 0;
}

uint32_t PrecisionToX87(uint32_t portable) {
    if (portable & kYFloatPrecision24) return kX87Bits24;
    return portable & kYFloatPrecision53 ? kX87Bits53 : kX87Bits64;
}

constexpr uint32_t Merge(uint32_t previous, uint32_t value, uint32_t mask) {
    return (previous & ~mask) | (value & mask);
}

}  // namespace

// The memory clobbers keep the caller's loads and stores, and so its arithmetic, on their side of the instruction.
uint32_t YSignal_GetMXCSR() {
    uint32_t value;
    asm volatile("stmxcsr %0" : "=m"(value) : : "memory");
    return value;
}

void YSignal_SetMXCSR(uint32_t value) { asm volatile("ldmxcsr %0" : : "m"(value) : "memory"); }

uint32_t YSignal_ResetMXCSR() { return YSignal_SetMXCSRMasked(kYMXCSRDefault, ~0u); }

uint32_t YSignal_SetMXCSRMasked(uint32_t value, uint32_t mask) {
    const uint32_t previous = YSignal_GetMXCSR();
    YSignal_SetMXCSR(Merge(previous, value, mask));
    return previous;
}

uint32_t YSignal_SetMXCSRRounding(uint32_t rounding) {
    const uint32_t previous = YSignal_GetMXCSR();
    if ((previous & kYMXCSRRounding) != rounding) YSignal_SetMXCSR((previous & ~kYMXCSRRounding) | rounding);
    return previous;
}

uint16_t YSignal_GetX87ControlWord() {
    uint16_t word;
    asm volatile("fnstcw %0" : "=m"(word) : : "memory");
    return word;
}

void YSignal_SetX87ControlWord(uint32_t value) {
    const auto word = static_cast<uint16_t>(value);
    asm volatile("fldcw %0" : : "m"(word) : "memory");
}

uint16_t YSignal_SetX87ControlWordMasked(uint32_t value, uint32_t mask) {
    const uint16_t previous = YSignal_GetX87ControlWord();
    YSignal_SetX87ControlWord(Merge(previous, value, mask));
    return previous;
}

uint16_t YSignal_UpdateX87ControlWord(uint32_t value, uint32_t mask) {
    const uint16_t previous = YSignal_GetX87ControlWord();
    if ((previous & mask) != value) YSignal_SetX87ControlWord((previous & ~mask) | value);
    return previous;
}

uint16_t YSignal_GetX87StatusWord() {
    uint16_t word;
    asm volatile("fnstsw %0" : "=m"(word) : : "memory");
    return word;
}

uint16_t YSignal_GetAndClearX87StatusWord() {
    const uint16_t word = YSignal_GetX87StatusWord();
    asm volatile("fnclex" : : : "memory");
    return word;
}

uint32_t YSignal_SetX87ControlPortable(uint32_t value, uint32_t mask) {
    const uint16_t word = YSignal_GetX87ControlWord();
    const uint32_t current = ToPortable(word, kExceptions) | ToPortable(word, kModes) | PrecisionToPortable(word);
    const uint32_t wanted = Merge(current, value, mask);
    YSignal_SetX87ControlWord(ToX87(wanted, kExceptions) | ToX87(wanted, kModes) | PrecisionToX87(wanted));
    return wanted;
}

uint32_t YSignal_GetX87StatusPortable() {
    asm volatile("fwait");
    return ToPortable(YSignal_GetX87StatusWord(), kExceptions);
}

uint32_t YSignal_GetAndClearX87StatusPortable() { return ToPortable(YSignal_GetAndClearX87StatusWord(), kExceptions); }

void YSignal_RaiseFloatingPointFlag(int32_t status) {
    // Volatile, or the compiler would compute the result itself, or not at all.
    volatile double zero = 0, huge = std::numeric_limits<double>::max(), tiny = 0x1.0000000000001p-1022;
    [[maybe_unused]] volatile double result;
    switch (status) {
        case kYSignalDomain: result = zero / zero; break;
        case kYSignalPole: result = 1 / zero; break;
        case kYSignalOverflow: result = huge * huge; break;
        case kYSignalUnderflow: result = tiny * tiny; break;
    }
}
