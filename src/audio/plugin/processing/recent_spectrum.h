#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "audio/plugin/processing/channel_groups.h"
#include "audio/plugin/processing/channel_mode.h"
#include "base/dsp/delay.h"
#include "base/dsp/spectral/real_fft.h"

// What the last part of the input consists of, as the effect gets it: the energy in narrow bands, and the energy of what
// passes the effect by. Feed only remembers the samples, and Update computes. The constructor allocates; nothing else does.
class YRecentSpectrum {
public:
    // Which part of the sound the effect gets
    struct Split {
        YChannelMode mode = YChannelMode::LeftRight;
        std::array<bool, kYGroupSize> surround_enabled = {};

        bool Passes(int32_t channel) const;  // the effect by, in the order that the mode gives them
        bool operator==(const Split&) const = default;
    };
    YRecentSpectrum(int32_t channels, const Split& split, double sample_rate, double seconds);

    void Feed(int32_t channel, const float* samples, int32_t count) {
        rings_[channel].Write(samples, count);
        up_to_date_ = std::max(up_to_date_ - count, 0);
    }
    void Recall(const YRecentSpectrum& other) {  // of the same channels and sample rate
        rings_ = other.rings_;
        up_to_date_ = 0;
    }
    void Update();  // costs time only if much was fed since the last one, since every block calls it while a band moves

    // Then the rest tells, roughly, of a moment only, until the next Update. The newest one is 0.
    static constexpr int32_t kMoments = 18;
    int32_t MomentLength() const { return moment_fft_.Size() - Overlap(); }
    void LookAt(int32_t moment);

    std::span<const double> Frequencies() const { return frequencies_; }  // the middle of each band
    // The energy of the output of an effect with these powers at the frequencies and this gain behind them
    double EnergyThrough(std::span<const double> powers, double gain) const;
    double Energy() const { return energy_; }  // of the input

private:
    int32_t Overlap() const { return moment_fft_.Size() / 8; }  // of a moment with the next one
    void Analyse(YRealFFT& fft, int32_t ago, int32_t fade);  // `fade`: samples at each end

    Split split_;
    std::vector<YAudioFilters::Delay> rings_;
    YRealFFT fft_, moment_fft_;
    std::vector<std::vector<float>> blocks_;
    std::vector<int32_t> end_bins_;  // of each band
    std::vector<double> frequencies_, energies_;
    double energy_ = 0, passing_ = 0;
    int32_t up_to_date_ = 0;  // samples of all channels until Update computes again
};
