#include "audio/product/linear_phase_filter.h"

#include <algorithm>

void YLinearPhaseFilter::Prepare(int32_t channels, int32_t capacity) {
    zero_phase_.Prepare(channels, capacity);
    magnitude_filters_ = std::vector<YMagnitudeFilter>(static_cast<size_t>(channels));
    for (auto& filter : magnitude_filters_) filter.Prepare();
    magnitudes_.Prepare(capacity);
    set_ = YSectionSet(capacity);
    mix_ = {};
}

void YLinearPhaseFilter::Enter(YPhaseMode mode) {
    mode_ = mode;
    zero_phase_.Reset();
    for (auto& filter : magnitude_filters_) filter.Reset();
    mix_ = {};
}

void YLinearPhaseFilter::SetDesign(const YSectionSet& set, double mix) {
    set_ = set;
    wet_ = static_cast<float>(mix);
    magnitudes_.Set(set_, mix);
}

void YLinearPhaseFilter::Process(const float* const* inputs, const float* const* delayed, float* const* outputs,
                                 int32_t count) {
    if (mode_ == YPhaseMode::LinearPhaseFFT) {
        for (size_t c = 0; c < magnitude_filters_.size(); ++c) {
            magnitude_filters_[c].Process(inputs[c], outputs[c], count, magnitudes_);
        }
        return;
    }
    constexpr int32_t kMixFade = 512;  // samples
    zero_phase_.Process(set_, inputs, outputs, count);
    mix_.Follow(wet_, kMixFade, count);
    if (!mix_.IsFading() && wet_ >= 1) return;
    const YShareFade mix = mix_;  // a copy: no loop is vectorised whose samples might overwrite what it reads
    for (size_t c = 0; c < magnitude_filters_.size(); ++c) {
        const float* dry = delayed[c];
        float* samples = outputs[c];
        for (int32_t i = 0; i < count; ++i) samples[i] = dry[i] + mix.At(i) * (samples[i] - dry[i]);
    }
}
