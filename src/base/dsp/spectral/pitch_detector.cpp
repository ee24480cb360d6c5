#include "base/dsp/spectral/pitch_detector.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/primitives/vector/vector.h"

void YPitchDetectorFFT::SetFormat(double sample_rate, double overlap_fraction) {
    constexpr int32_t kFrame = 4096;
    SetFrame(kFrame, overlap_fraction);
    correlation_fft_.SetSize(2 * kFrame);
    correlation_.resize(2 * kFrame);
    magnitudes_.resize(kFrame / 2);
    phases_.resize(kFrame / 2);
    last_phases_.assign(kFrame / 2, 0);
    sample_rate_ = sample_rate;
    pitch_ = last_estimate_ = 0;
    frames_to_hold_ = 0;
}

void YPitchDetectorFFT::OnFrame(int32_t size, float* frame) {
    float energy = 0;
    YSignal_DotProduct_F32(frame, frame, size, &energy);
    is_silent_ = energy <= 1e-5f;
    // Shorter periods are too few samples for it.
    rough_bin_ = !is_silent_ && max_frequency < 2200 ? size / EstimatePeriod(frame, size) : -1;
}

// In samples: where the autocorrelation is largest once it has been negative.
int32_t YPitchDetectorFFT::EstimatePeriod(const float* frame, int32_t size) {
    std::copy_n(frame, size, correlation_.begin());
    std::fill(correlation_.begin() + size, correlation_.end(), 0.0f);
    correlation_fft_.Forward(correlation_.data());
    correlation_[0] *= correlation_[0];
    correlation_[1] *= correlation_[1];
    for (size_t i = 2; i < correlation_.size(); i += 2) {
        correlation_[i] = correlation_[i] * correlation_[i] + correlation_[i + 1] * correlation_[i + 1];
        correlation_[i + 1] = 0;
    }
    correlation_fft_.InverseScaled(correlation_.data());

    const auto end = correlation_.begin() + size;
    const auto negative = std::find_if(correlation_.begin() + 1, end, [](float value) { return value < 0; });
    const auto positive = std::find_if(negative, end, [](float value) { return value > 0; });
    return static_cast<int32_t>(std::max_element(positive, end) - correlation_.begin());
}

void YPitchDetectorFFT::OnSpectrum(int32_t size, float* spectrum) {
    const int32_t bins = size / 2;
    std::swap(phases_, last_phases_);
    YSignal_Phase_CF32(spectrum, phases_.data(), bins);
    YSignal_Magnitude_CF32(spectrum, magnitudes_.data(), bins);
    float largest = 0;
    int32_t loudest_bin = 0;
    YSignal_MaxIndex_F32(magnitudes_.data(), bins, &largest, &loudest_bin);
    if (is_silent_ || bins * threshold > largest) return;

    // Up the slope to the nearest peak. At high pitches the period may be that of several waves; there is no partial
    // where it points to then, only what leaks from the others.
    int32_t peak = std::clamp(rough_bin_, 0, bins - 1);
    while (0 < peak && peak < bins - 1) {
        const int32_t neighbour = magnitudes_[peak + 1] > magnitudes_[peak - 1] ? peak + 1 : peak - 1;
        if (magnitudes_[neighbour] <= magnitudes_[peak]) break;
        peak = neighbour;
    }
    if (peak == 0 || magnitudes_[peak] < 1e-5f * largest) peak = loudest_bin;
    if (peak == 0) return;

    // A tone in the middle of its bin moves on by this much from frame to frame; the rest tells how far off it is.
    const double step = 2 * std::numbers::pi * (size - OverlapSamples()) / size;
    const double moved = double{phases_[peak]} - last_phases_[peak] - peak * step;
    const double frequency = (peak + std::remainder(moved, 2 * std::numbers::pi) / step) * sample_rate_ / size;
    if (frequency >= min_frequency && frequency <= max_frequency) Accept(frequency);
}

void YPitchDetectorFFT::Accept(double frequency) {
    const double frame_rate = sample_rate_ / (FrameSize() - OverlapSamples());
    const auto hold = static_cast<int32_t>(std::floor(frame_rate * hold_time + 0.5));
    if (hold <= 0) return GlideTo(frequency, 1);

    const bool lasts = frequency >= 0.8 * last_estimate_ && frequency <= 1.25 * last_estimate_;
    last_estimate_ = frequency;
    if (lasts && --frames_to_hold_ > 0) return;
    if (lasts) GlideTo(frequency, hold);
    frames_to_hold_ = hold;
}

// As far as the speed allows within this number of frames.
void YPitchDetectorFFT::GlideTo(double frequency, int32_t frames) {
    if (speed >= 1 || pitch_ < 1) {
        pitch_ = frequency;
        return;
    }
    const double seconds = frames * (FrameSize() - OverlapSamples()) / sample_rate_;
    const double reach = std::pow(10, seconds * (20 * std::pow(speed, 4) + 0.01));
    pitch_ = std::clamp(frequency, pitch_ / reach, pitch_ * reach);
}
