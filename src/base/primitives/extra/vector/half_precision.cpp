/*
 * Converts between half precision and floats or 16-bit integers. Toward the half, a multiplication
 * by 2^-112 shifts the exponent and Pack cuts or rounds the fraction; toward the float, the same
 * steps run backward. The way to integers counts in units of 2^-24 instead, in double.
 */
#include "base/primitives/extra/vector/half_precision.h"

#include <cmath>

#include "base/primitives/extra/rounding.h"

// A float times 2^-112 has the exponent field of the half, and 13 more bits of fraction.
namespace {

constexpr uint32_t kSign = 0x8000, kMagnitude = 0x7FFF, kExponent = 0x7C00, kFraction = 0x03FF;
constexpr int kMoreBits = 13;

YHalf Pack(bool negative, uint32_t rebiased, bool nearest) {
    // For 1.0 the exponent field is 127 - 112 = 15, and 15 << 23 shifted right by 13 is 0x3C00. A
    // carry out of the rounded fraction moves into the exponent. The minimum keeps a NaN from
    // running into the sign bit.
    const uint32_t magnitude = nearest ? std::min<int64_t>(YScaleRounded(rebiased, kMoreBits), kMagnitude)
                                       : rebiased >> kMoreBits & kMagnitude;
    return static_cast<YHalf>((negative ? kSign : 0) | magnitude);
}

}  // namespace

void YSignal_Convert_I16ToF16_Kernel(const int16_t* source, YHalf* destination, int32_t count, int32_t rounding) {
    YMapElements(source, destination, count, [rounding](int16_t x) {
        return Pack(x < 0, std::bit_cast<uint32_t>(static_cast<float>(std::abs(x)) * 0x1p-112f), rounding);
    });
}

void YSignal_Convert_F16ToF32_Kernel(const YHalf* source, float* destination, int32_t count) {
    YMapElements(source, destination, count, [](YHalf x) {
        const auto half = static_cast<uint32_t>(x);
        // Without this an infinite half would come out as 65536.
        const uint32_t not_finite = (half & kExponent) == kExponent ? 0x7F800000 : 0;
        return std::bit_cast<float>((half & kSign) << 16 | (half & kMagnitude) << kMoreBits | not_finite) * 0x1p112f;
    });
}

void YSignal_Convert_F32ToF16_Kernel(const float* source, YHalf* destination, int32_t count, int32_t rounding) {
    YMapElements(source, destination, count, [rounding](float x) {
        // 65536 becomes exactly the infinity of the half. The other limit is the float just below
        // it, which truncates to 65504, the largest finite half.
        const float limit = rounding || !std::isfinite(x) ? 65536.0f : 65535.99609375f;
        return Pack(std::signbit(x), std::bit_cast<uint32_t>(YLesser(limit, std::fabs(x)) * 0x1p-112f), rounding);
    });
}

void YSignal_ConvertScaled_F16ToI16_Kernel(const YHalf* source, int16_t* destination, int32_t count, int32_t rounding,
                                           int32_t scale) {
    constexpr int32_t kAllSaturate = -40, kLastWithResults = 16;
    // At 17 even 65504 falls below one half; at -40 even 2^-24 becomes 65536 and saturates.
    const double unit =
        scale > kLastWithResults ? 0 : 0x1p-24 * YScaleMultiplier<double>(std::max(scale, kAllSaturate));
    YMapElements(source, destination, count, [=](YHalf x) -> int16_t {
        const auto half = static_cast<uint32_t>(x);
        const int64_t exponent = (half & kExponent) >> 10, fraction = half & kFraction;
        const bool negative = half & kSign;
        if (exponent == 31) {
            if (fraction) return 0;
            return negative ? INT16_MIN : INT16_MAX;
        }
        // Exact in units of 2^-24: 1.0 has exponent 15 and gives 1024 << 14 = 2^24.
        const int64_t units = exponent ? (fraction + 1024) << (exponent - 1) : fraction;
        const double value = static_cast<double>(negative ? -units : units) * unit;
        return YRoundSaturated<int16_t>(rounding ? value : std::trunc(value));
    });
}
