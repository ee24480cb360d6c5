#pragma once

#include <bit>
#include <cstdint>

// The floating-point environment of the calling thread. What these change stays changed: the caller restores it.

// The SSE control and status register. The setters that return something return its previous value.
constexpr uint32_t kYMXCSRInvalid = 0x0001, kYMXCSRDenormalsAreZero = 0x0040, kYMXCSRDefault = 0x1F80;
constexpr uint32_t kYMXCSRRounding = 0x6000;
constexpr uint32_t kYMXCSRToNearest = 0, kYMXCSRDown = 0x2000, kYMXCSRUp = 0x4000, kYMXCSRTowardZero = 0x6000;
uint32_t YSignal_GetMXCSR();
void YSignal_SetMXCSR(uint32_t value);
uint32_t YSignal_ResetMXCSR();
uint32_t YSignal_SetMXCSRMasked(uint32_t value, uint32_t mask);
uint32_t YSignal_SetMXCSRRounding(uint32_t rounding);

// The x87 unit, which computes long double.
uint16_t YSignal_GetX87ControlWord();
void YSignal_SetX87ControlWord(uint32_t value);
uint16_t YSignal_SetX87ControlWordMasked(uint32_t value, uint32_t mask);
uint16_t YSignal_UpdateX87ControlWord(uint32_t value, uint32_t mask);  // writes only what differs
uint16_t YSignal_GetX87StatusWord();
uint16_t YSignal_GetAndClearX87StatusWord();

// The same in an encoding that belongs to no processor. An exception's bit means "masked" in the control word and
// "raised" in the status word.
enum YPortableFloatBits : uint32_t {
    kYFloatInexact = 0x1,
    kYFloatUnderflow = 0x2,
    kYFloatOverflow = 0x4,
    kYFloatDivisionByZero = 0x8,
    kYFloatInvalid = 0x10,
    kYFloatDenormal = 0x80000,
    kYFloatRoundDown = 0x100,  // with the next: toward zero
    kYFloatRoundUp = 0x200,
    kYFloatPrecision53 = 0x10000,  // with neither: 64 bits
    kYFloatPrecision24 = 0x20000,
    kYFloatAffineInfinity = 0x40000,
};
uint32_t YSignal_SetX87ControlPortable(uint32_t value, uint32_t mask);  // returns the new word
uint32_t YSignal_GetX87StatusPortable();
uint32_t YSignal_GetAndClearX87StatusPortable();

// Raises the exception flag that belongs to a warning of base/primitives/status.h; other values raise none.
void YSignal_RaiseFloatingPointFlag(int32_t status);

// These look at bits, and so raise no flag even for a signalling NaN.
constexpr bool YIsNaNByBits(float x) { return std::bit_cast<uint32_t>(x) << 1 > uint32_t{0xFF} << 24; }
constexpr bool YIsNaNByBits(double x) { return std::bit_cast<uint64_t>(x) << 1 > uint64_t{0x7FF} << 53; }
constexpr int32_t YSignal_IsNaN_F64(double x) { return YIsNaNByBits(x); }
constexpr int32_t YSignal_IsFinite_F64(double x) { return std::bit_cast<uint64_t>(x) << 1 < uint64_t{0x7FF} << 53; }
