#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "audio/plugin/processing/channel_groups.h"
#include "audio/plugin/processing/channel_mode.h"
#include "base/dsp/delay.h"
#include "base/dsp/spectral/real_fft.h"

// What the last part of a sound consists of, as an effect gets it, so that one can tell what the effect will do to it.
// Soft pink noise lies below, which stands for the sound until there is any. The constructor allocates; nothing else does.
class YRecentSpectrum {
public:
    // Which part of the sound the effect gets
    struct Split {
        YChannelMode mode = YChannelMode::LeftRight;
        std::array<bool, kYGroupSize> surround_enabled = {};

        bool Passes(int32_t channel) const;  // the effect by, in the order that the mode gives them
    };
    YRecentSpectrum(int32_t channels, const Split& split, double sample_rate);

    void Clear();
    void Feed(const float* const* channels, int32_t count);

    std::span<const double> Frequencies() const { return frequencies_; }
    // The factor by which the energy changes, if the effect changes that of each frequency by the power there, and something
    // else that of what passes the effect by.
    double ChangeThrough(std::span<const double> powers, double passing_power);

private:
    Split split_;
    std::vector<YAudioFilters::Delay> rings_;
    YRealFFT fft_;
    std::vector<float> window_;  // older sound counts less
    std::vector<std::vector<float>> blocks_;
    std::vector<int32_t> end_bins_;    // of each band
    std::vector<double> frequencies_;  // the middle of each
};
