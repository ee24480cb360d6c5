#include "audio/equalizer/soft_saturation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// sin(x pi / 2) within the last bit of a float, for -1 to 1.
float SineCurve(float x) {
    const float u = x * std::numbers::pi_v<float> / 2;
    const float s = u * u;
    return u * (1 + s * (-1.0f / 6 + s * (1.0f / 120 + s * (-1.0f / 5040 + s * (1.0f / 362880 - s / 39916800)))));
}

}  // namespace

float YSoftSaturationGain(float amount) { return std::lerp(1.0f, std::numbers::pi_v<float> / 2, amount); }

// The square of what the curve adds brings even harmonics, as tubes do. Beyond full scale the curve stays at its ends.
void YSaturateSoftly(std::span<float> samples, float from, float to) {
    constexpr float kEven = 0.8f;
    if (from <= 0 && to <= 0) return;
    const auto count = static_cast<int32_t>(samples.size());
    const float step = (to - from) / static_cast<float>(count);
    for (int32_t i = 0; i < count; ++i) {
        const float amount = from + static_cast<float>(i) * step;
        const float x = std::clamp(samples[i], -1.0f, 1.0f), y = SineCurve(x);
        samples[i] = ((y - x) * (y - x) * kEven + y) * amount + samples[i] * (1 - amount);
    }
}
