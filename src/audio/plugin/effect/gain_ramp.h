#pragma once

#include <cstdint>
#include <optional>
#include <span>

struct YParameterInfo;

// Applies one of an effect's parameters as a gain, which glides over the block in which its value has changed. The
// parameter's text tells its unit: kYVolumeText a factor, kYPowerGainText the root of one, anything else decibels.
// On the audio thread.
class YGainRamp {
public:
    struct Line {
        float start = 1, step = 0;  // the step is for one sample, and 0 while the gain stands still

        float At(int32_t sample) const { return start + static_cast<float>(sample) * step; }
        Line From(int32_t sample) const { return {At(sample), step}; }
        void Apply(float* samples, int32_t count) const;
    };

    explicit YGainRamp(const YParameterInfo& gain) : gain_(gain) {}

    void Reset() { last_value_.reset(); }  // the next block begins with its own value

    // One of the two for each block. The scale is a further factor.
    Line ComputeGainRamp(int32_t count, double scale = 1);
    void ApplyGainParameter(std::span<float* const> channels, int32_t count, double scale = 1);

private:
    double FactorOf(double value) const;

    const YParameterInfo& gain_;
    std::optional<double> last_value_;  // of the block before
};
