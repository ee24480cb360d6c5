#pragma once

#include "base/primitives/math/vector_math_frame.h"

// A logarithm over a vector: `of_normal(x)` serves the positive normal floats, `of_other(x)` the positive subnormal
// ones, infinity and NaN. The last zero or negative element decides the status.
template <typename OfNormal, typename OfOther>
YSIGNAL_INLINE int32_t YLogarithms(const float* source, float* destination, int32_t count, OfNormal of_normal,
                                   OfOther of_other) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    int32_t status = kYSignalOk;
    const auto is_normal = [](float x) YSIGNAL_LAMBDA { return YBits<uint32_t>(x) - 0x00800000 < 0x7F000000; };
    const auto of_any = [&](float x) YSIGNAL_LAMBDA {
        if (is_normal(x)) return of_normal(x);
        if (!__builtin_islessequal(x, 0.0f)) return of_other(x);
        status = x == 0 ? kYSignalPole : kYSignalDomain;
        return YBits<float>(x == 0 ? 0xFF800000 : 0xFFC00000);
    };
    YForEachElement(
        source, count, is_normal, [&](int32_t i) YSIGNAL_LAMBDA { destination[i] = of_normal(source[i]); },
        [&](int32_t i) YSIGNAL_LAMBDA { destination[i] = of_any(source[i]); });
    return status;
}
