#include "audio/product/soft_saturation.h"

#include <algorithm>
#include <numbers>

namespace {

// sin(x pi / 2) within the last bit of a float, for -1 to 1; beyond, the curve stays at its ends.
float SineCurve(float x) {
    const float u = std::clamp(x, -1.0f, 1.0f) * std::numbers::pi_v<float> / 2;
    const float s = u * u;
    return u * (1 + s * (-1.0f / 6 + s * (1.0f / 120 + s * (-1.0f / 5040 + s * (1.0f / 362880 - s / 39916800)))));
}

}  // namespace

// The square of what the curve adds brings even harmonics, as tubes do.
void YSaturateSoftly(std::span<float> samples, float amount) {
    constexpr float kEven = 0.8f;
    if (amount <= 0) return;
    for (float& sample : samples) {
        const float x = sample, y = SineCurve(x);
        sample = ((y - x) * (y - x) * kEven + y) * amount + x * (1 - amount);
    }
}
