/*
 * Converts arrays from float to double, from double to float, and from either to saturated
 * integers with an optional power of two as a factor. The integer kernel forms its multiplier,
 * sets the rounding mode if it must, and converts every element through ToInteger. The processor's
 * "invalid" flag then tells whether a second pass has to look for NaN.
 */
#include "base/primitives/extra/vector/convert.h"

#include <cmath>

#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/rounding.h"
#include "base/primitives/status.h"

namespace {

// By repeated products, so that it ends in 0 or infinity as the caller's floating-point mode has it.
float ScaleMultiplier(int32_t scale) {
    // The loop stops once the product no longer changes, at 0 or infinity, so a huge scale costs
    // few steps. The 64-bit count allows for the lowest int32_t, whose magnitude doesn't fit in 32
    // bits. A scale of 3 gives 0.125.
    const float step = scale > 0 ? 0.5f : 2.0f;
    float multiplier = 1;
    for (int64_t left = std::abs(int64_t{scale}); left > 0 && multiplier * step != multiplier; --left) {
        multiplier *= step;
    }
    return multiplier;
}

// The processor's conversion gives the lowest 32-bit integer for all that doesn't fit, and raises "invalid".
template <typename To>
To ToInteger(float value, bool nearest) {
    constexpr To kHighest = std::numeric_limits<To>::max();
    const auto convert = [nearest](__m128 x) { return nearest ? _mm_cvtss_si32(x) : _mm_cvttss_si32(x); };
    const __m128 x = _mm_set_ss(value);
    if constexpr (std::same_as<To, int32_t>) {
        constexpr auto kLargestThatFits = std::bit_cast<int32_t>(2147483520.0f);
        // Compared as integers, the bits of negative floats are negative, so only values that are
        // too large are flipped, from 0x80000000 to 0x7FFFFFFF.
        return convert(x) ^ -int32_t{std::bit_cast<int32_t>(value) > kLargestThatFits};
    } else if constexpr (std::same_as<To, uint16_t>) {
        // The maximum turns negative values and NaN into 0. Read as unsigned, the result for a
        // value too large is 2^31, which saturates to 65535.
        return YSaturate<To>(static_cast<uint32_t>(convert(_mm_max_ss(x, _mm_setzero_ps()))));
    } else {
        // Only the upper side needs a limit before the conversion: a value far too low already
        // converts to the lowest integer. NaN becomes kHighest here, and 0 later.
        return YSaturate<To>(convert(_mm_min_ss(x, _mm_set_ss(kHighest))));
    }
}

template <std::same_as<int32_t> To>
To ToInteger(double value, bool nearest) {
    const __m128d x = _mm_min_sd(_mm_set_sd(value), _mm_set_sd(std::numeric_limits<To>::max()));
    return nearest ? _mm_cvtsd_si32(x) : _mm_cvttsd_si32(x);
}

YSIGNAL_BODY int32_t ToDouble(const float* source, double* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    YSignal_Widen_Kernel(source, destination, count);
    return kYSignalOk;
}

}  // namespace

void YSignal_Convert_F64ToF32_Kernel(const double* source, float* destination, int32_t count) {
    constexpr double kBound = 3.402823466e+38;  // just below the largest float, to which it rounds
    YMapElements(source, destination, count,
                 [](double x) { return static_cast<float>(YGreater(YLesser(x, +kBound), -kBound)); });
}

template <typename From, typename To>
void YSignal_ConvertScaled_Kernel(const From* source, To* destination, int32_t count, int32_t rounding, int32_t scale) {
    const uint32_t entry = YSignal_GetMXCSR();
    const volatile From multiplier = ScaleMultiplier(scale);  // volatile: formed before the mode changes
    // Truncation ignores the rounding mode, so the mode changes only for rounding to nearest, and
    // only if it isn't set already.
    if (rounding && entry & kYMXCSRRounding) YSignal_SetMXCSR(entry & ~(kYMXCSRRounding | kYMXCSRDenormalsAreZero));
    YMapElements(source, destination, count,
                 [=, factor = From{multiplier}](From x) { return ToInteger<To>(scale ? x * factor : x, rounding); });
    const uint32_t exit = YSignal_GetMXCSR();
    // Writing back the entry value also withdraws an "invalid" flag that this loop raised.
    if ((exit ^ entry) & (kYMXCSRRounding | kYMXCSRInvalid)) YSignal_SetMXCSR(entry & ~kYMXCSRDenormalsAreZero);
    // The flag is sticky: one set before the call costs a needless pass but changes no result.
    if (!(exit & kYMXCSRInvalid)) return;
    for (int32_t i = 0; i < count; ++i) {
        if (YIsNaNByBits(YLoadElement(source, i))) YStoreElement<To>(destination, i, 0);
    }
}

// The template is defined in this file, so another pair of types needs its own line here to link.
template void YSignal_ConvertScaled_Kernel(const float*, int8_t*, int32_t, int32_t, int32_t);
template void YSignal_ConvertScaled_Kernel(const float*, uint8_t*, int32_t, int32_t, int32_t);
template void YSignal_ConvertScaled_Kernel(const float*, int16_t*, int32_t, int32_t, int32_t);
template void YSignal_ConvertScaled_Kernel(const float*, uint16_t*, int32_t, int32_t, int32_t);
template void YSignal_ConvertScaled_Kernel(const float*, int32_t*, int32_t, int32_t, int32_t);
template void YSignal_ConvertScaled_Kernel(const double*, int32_t*, int32_t, int32_t, int32_t);

YSIGNAL_LEVELS(YSignal_Convert_F32ToF64, ToDouble, (const float* source, double* destination, int32_t count),
               (source, destination, count))
