#include "product/output_stage.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/vector_block.h"

namespace {

// sin(x pi / 2) within the last bit of a float, for -1 to 1; beyond, the curve stays at its ends.
float SineCurve(float x) {
    const float u = std::clamp(x, -1.0f, 1.0f) * std::numbers::pi_v<float> / 2;
    const float s = u * u;
    return u * (1 + s * (-1.0f / 6 + s * (1.0f / 120 + s * (-1.0f / 5040 + s * (1.0f / 362880 - s / 39916800)))));
}

// The square of what the curve adds brings even harmonics, as tubes do.
void Saturate(float* samples, int32_t count, float amount) {
    constexpr float even = 0.8f;
    for (int32_t i = 0; i < count; ++i) {
        const float x = samples[i], y = SineCurve(x);
        samples[i] = ((y - x) * (y - x) * even + y) * amount + x * (1 - amount);
    }
}

}  // namespace

void YOutputStage::Process(float* const* channels, int32_t channel_count, int32_t count, double gain_db,
                           double saturation) {
    const auto start = static_cast<float>(std::pow(10, last_gain_db_ / 20));
    const auto end = gain_db == last_gain_db_ ? start : static_cast<float>(std::pow(10, gain_db / 20));
    last_gain_db_ = gain_db;
    for (int32_t c = 0; c < channel_count; ++c) {
        YApplyGainRamp(channels[c], channels[c], count, start, (end - start) / static_cast<float>(count));
        if (saturation > 0) Saturate(channels[c], count, static_cast<float>(saturation));
    }
}
