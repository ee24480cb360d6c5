#pragma once

#include <array>
#include <cmath>

#include "base/primitives/math/vector_math_frame.h"
#include "base/primitives/math/vector_math_tables.h"

// What the angle j pi/64 gives to the sine of an angle nearby: its own sine in two parts, and its cosine as a power of
// two, whose products are exact, and the rest.
struct YSinCosEntry {
    double cosine_rest, sine, sine_rest, cosine_power;
};

inline constexpr std::array<YSinCosEntry, 128> kYSinCosTable = [] {
    struct Parts {
        double high, low;
    };
    constexpr auto sine = [](int j) -> Parts {
        const double sign = j & 64 ? -1 : 1;
        const int k = (j & 63) <= 32 ? j & 63 : 64 - (j & 63);
        return {sign * kYSineTable[k][0], sign * kYSineTable[k][1]};
    };
    std::array<YSinCosEntry, 128> table{};
    for (int j = 0; j < 128; ++j) {
        const Parts s = sine(j), c = sine(j + 32);
        const double magnitude = c.high < 0 ? -c.high : c.high;
        double power = magnitude > 0 ? 1 : 0;
        while (magnitude < 0.75 * power) power /= 2;
        if (c.high < 0) power = -power;
        table[j] = {(c.high - power) + c.low, s.high, s.low, power};
    }
    return table;
}();

// Sine and cosine of any double, within 0.52 units in the last place. Infinities and NaN give NaN.
void YSignal_SinCosElementCore(double x, double& sine, double& cosine);

// From the sine `s` and the cosine `c` of an angle, those of the angle that is `quadrant` right angles larger.
YSIGNAL_INLINE void YTurnByQuadrants(uint32_t quadrant, float s, float c, float& sine, float& cosine) {
    const bool odd = quadrant & 1;
    sine = YBits<float>(YBits<uint32_t>(YSelect(odd, c, s)) ^ (quadrant & 2) << 30);
    cosine = YBits<float>(YBits<uint32_t>(YSelect(odd, s, c)) ^ ((quadrant + 1) & 2) << 30);
}

// One other angle sends its whole group the long way, where the last bit can come out differently.
template <typename Method, int Size, typename T>
YSIGNAL_INLINE void YSinCosOfGroup(const T* source, T* sines, T* cosines, int32_t& status) {
    bool ordinary = true;
    for (int i = 0; i < Size; ++i) ordinary &= Method::IsOrdinary(source[i]);
    if (ordinary) {
        YSIGNAL_INDEPENDENT
        for (int i = 0; i < Size; ++i) Method::SinCos(source[i], sines[i], cosines[i]);
        return;
    }
    for (int i = 0; i < Size; ++i) {
        const double x = source[i];
        double sine, cosine;
        YSignal_SinCosElementCore(x, sine, cosine);
        if (std::isinf(x)) status = kYSignalDomain;
        sines[i] = static_cast<T>(sine);
        cosines[i] = static_cast<T>(cosine);
    }
}

// `Method::SinCos(x, sine, cosine)` serves the angles that satisfy `Method::IsOrdinary(x)`. Returns the status.
template <typename Method, typename T>
YSIGNAL_INLINE int32_t YSinCosOfVector(const T* source, T* sines, T* cosines, int32_t count) {
    constexpr int kGroup = 32 / sizeof(T);
    int32_t status = kYSignalOk, i = 0;
    for (; i <= count - kGroup; i += kGroup) YSinCosOfGroup<Method, kGroup>(source + i, sines + i, cosines + i, status);
    for (; i < count; ++i) YSinCosOfGroup<Method, 1>(source + i, sines + i, cosines + i, status);
    return status;
}
