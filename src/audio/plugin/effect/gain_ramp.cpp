#include "audio/plugin/effect/gain_ramp.h"

#include "audio/plugin/parameters/parameter_info.h"
#include "base/core/decibels.h"
#include "base/dsp/vector_block.h"
#include "base/values/units.h"

void YGainRamp::Line::Apply(float* samples, int32_t count) const {
    if (start != 1 || step != 0) YApplyGainRamp(samples, samples, count, start, step);
}

double YGainRamp::FactorOf(double value) const {
    if (gain_.value_text == &kYVolumeText) return value;
    if (gain_.value_text == &kYPowerGainText) return value * value;
    return YDecibelsToGain(value);
}

YGainRamp::Line YGainRamp::ComputeGainRamp(int32_t count, double scale) {
    const double value = gain_.GetEffectiveValue(), before = last_value_.value_or(value);
    last_value_ = value;
    const double start = FactorOf(before) * scale;
    const double step = value == before ? 0 : (FactorOf(value) * scale - start) / count;
    return {static_cast<float>(start), static_cast<float>(step)};
}

void YGainRamp::ApplyGainParameter(std::span<float* const> channels, int32_t count, double scale) {
    const Line line = ComputeGainRamp(count, scale);
    for (float* samples : channels) line.Apply(samples, count);
}
