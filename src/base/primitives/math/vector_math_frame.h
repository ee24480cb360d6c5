#pragma once

#include <xmmintrin.h>

#include <cstring>
#include <type_traits>

#include "base/primitives/levels.h"
#include "base/primitives/math/vector_math.h"
#include "base/primitives/status.h"

// What the vector-math primitives share.

YSIGNAL_DECLARE_LEVELS(YSignal_Exp_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Ln_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Sqrt_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_PowerConstant_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SinCos_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SinCos_F64);
YSIGNAL_DECLARE_LEVELS(YSignal_Reciprocal_F64);

// Rounding to nearest and full denormals while it lives, then the caller's mode again. The exception masks stay, and so
// do the exception flags where the mode was right from the start.
class YDefaultFloatMode {
public:
    YSIGNAL_LAMBDA YDefaultFloatMode() : caller_(_mm_getcsr()) {
        if (caller_ & kModes) _mm_setcsr(caller_ & ~kModes);
        KeepInside();
    }
    YSIGNAL_LAMBDA ~YDefaultFloatMode() {
        KeepInside();
        if (caller_ & kModes) _mm_setcsr(caller_);
    }
    YDefaultFloatMode(const YDefaultFloatMode&) = delete;
    YDefaultFloatMode& operator=(const YDefaultFloatMode&) = delete;

private:
    static constexpr unsigned kModes = 0xE040;  // rounding control, flush to zero, denormals are zero

    // The compiler takes arithmetic for free of side effects and would move it out; what it loads and stores it can't.
    YSIGNAL_LAMBDA static void KeepInside() { asm volatile("" : : : "memory"); }

    unsigned caller_;
};

// std::bit_cast, forced into the code of its caller's level.
template <typename To, typename From>
YSIGNAL_INLINE To YBits(From value) {
    static_assert(sizeof(To) == sizeof(From));
    To result;
    std::memcpy(&result, &value, sizeof(To));
    return result;
}

// `condition ? a : b` without a jump, which would keep a loop from becoming a vector loop.
template <typename T>
YSIGNAL_INLINE T YSelect(bool condition, T a, T b) {
    using Bits = std::conditional_t<sizeof(T) == 4, uint32_t, uint64_t>;
    const Bits mask = Bits{0} - condition;
    return YBits<T>((YBits<Bits>(a) & mask) | (YBits<Bits>(b) & ~mask));
}

// Calls `ordinary(i)` for whole groups of elements that all satisfy `is_ordinary(source[i])`, which makes a vector
// loop, and `any(i)` for all others one by one. The two must agree on ordinary elements.
template <typename T, typename IsOrdinary, typename Ordinary, typename Any>
YSIGNAL_INLINE void YForEachElement(const T* source, int32_t count, IsOrdinary is_ordinary, Ordinary ordinary,
                                    Any any) {
    constexpr int32_t kGroup = 16;
    for (int32_t i = 0; i < count;) {
        const bool whole = count - i >= kGroup;
        const int32_t end = whole ? i + kGroup : count;
        int32_t others = !whole;
        if (whole) {
            for (int32_t k = 0; k < kGroup; ++k) others |= !is_ordinary(source[i + k]);
        }
        if (others) {
            for (; i < end; ++i) any(i);
        } else {
            YSIGNAL_INDEPENDENT
            for (int32_t k = 0; k < kGroup; ++k) ordinary(i + k);
            i = end;
        }
    }
}
