#pragma once

#include <array>
#include <cstdint>

#include "base/core/text/string.h"

// The built-in shapes of the signal generator. Their tables are built on first use, by whichever thread comes first.

inline constexpr int32_t kYPeriodLength = 8192;
using YPeriod = std::array<float, kYPeriodLength>;

// The shapes of a whole period, each of which blends into the next.
inline constexpr int32_t kYShapeCount = 16;
const YPeriod& YGetShapeTable(int32_t shape);
const YString& YGetShapeName(int32_t shape);
YString YGetShapeText(double position);  // 5.25 is "75% Sine, 25% Harmonics"

// The shapes of one step of the step sequencer, from 0 to 1.
inline constexpr int32_t kYStepShapeCount = 37;
using YStepShape = std::array<float, 1024>;
const YStepShape& YGetStepShapeTable(int32_t shape);
const YString& YGetStepShapeName(int32_t shape);

// The period at a position counted in samples, between its samples and beyond its ends.
inline float YReadPeriod(const YPeriod& period, double position) {
    auto index = static_cast<int64_t>(position);
    if (position < static_cast<double>(index)) --index;
    const auto fraction = static_cast<float>(position - static_cast<double>(index));
    constexpr int32_t kLast = kYPeriodLength - 1;
    return (1 - fraction) * period[index & kLast] + fraction * period[(index + 1) & kLast];
}
