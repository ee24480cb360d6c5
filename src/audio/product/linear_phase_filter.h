#pragma once

#include <vector>

#include "audio/product/magnitude_filter.h"
#include "audio/product/zero_phase.h"
#include "base/dsp/share_fade.h"

enum class YPhaseMode : int32_t { Normal, LinearPhase, LinearPhaseFFT };

// The two modes without phase shift. Both work on long frames of the signal: all that comes out follows a new design only
// after kLatency samples. Prepare allocates; nothing else does.
class YLinearPhaseFilter {
public:
    static constexpr int32_t kLatency = YZeroPhaseFilter::kLatency;

    void Prepare(int32_t channels, int32_t capacity);  // of the set
    void Enter(YPhaseMode mode);  // from silence. Normal: there is nothing to do until the next one
    YPhaseMode Mode() const { return mode_; }

    void SetDesign(const YSectionSet& set, double mix);  // `mix`: the share of the filtered signal
    // `delayed` are the inputs as late as the result.
    void Process(const float* const* inputs, const float* const* delayed, float* const* outputs, int32_t count);

private:
    YPhaseMode mode_ = YPhaseMode::Normal;
    YSectionSet set_;
    float wet_ = 1;
    YZeroPhaseFilter zero_phase_;
    YShareFade mix_;  // the share of what it has filtered
    std::vector<YMagnitudeFilter> magnitude_filters_;
    YMagnitudeTable magnitudes_;
};
