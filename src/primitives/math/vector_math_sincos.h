#pragma once

#include <array>

#include "primitives/math/vector_math_frame.h"
#include "primitives/math/vector_math_tables.h"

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
