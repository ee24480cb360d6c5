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
// passes the effect by. The whole tells the notes apart, also in the bass, and its moments tell when they came. The
// constructor allocates; nothing else does.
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

    void Feed(const float* const* channels, int32_t count);
    void Recall(const YRecentSpectrum& other);  // of the same channels and sample rate
    // Before its energies are asked for. Every block calls it while a band moves, so the whole may be a bit older, unless it
    // is wanted anew.
    void Update(bool anew);

    static constexpr int32_t kMoments = 19;  // the first is the newest, and still grows
    struct Energies {
        double whole = 0;
        std::array<double, kMoments> moments = {};
    };
    Energies Input() const;
    // Of the output of an effect with these powers at the frequencies and this gain behind them
    Energies Through(std::span<const double> powers, double gain) const;
    std::span<const double> Frequencies() const { return frequencies_; }  // the middle of each band

    // By how much more than the whole each moment gets louder, if what passed the effect like `from` passes like `to`
    std::array<double, kMoments> ChangesOfMoments(const Energies& from, const Energies& to) const;
    int32_t StartOf(int32_t moment) const { return growing_ + moment * MomentLength(); }  // samples ago

private:
    struct Analysis {
        std::vector<double> bands;
        double input = 0, passing = 0;

        double Through(std::span<const double> powers, double gain) const;
    };
    int32_t Overlap() const { return moment_fft_.Size() / 8; }  // of a moment with the next one
    int32_t MomentLength() const { return moment_fft_.Size() - Overlap(); }
    void Analyse(YRealFFT& fft, int32_t end, int32_t count, Analysis& result);  // samples that ended so long ago

    Split split_;
    std::vector<YAudioFilters::Delay> rings_;
    YRealFFT fft_, moment_fft_;
    std::vector<std::vector<float>> blocks_;
    std::vector<int32_t> end_bins_;  // of each band
    std::vector<double> frequencies_;
    Analysis whole_;
    std::array<Analysis, kMoments> moments_;
    int32_t whole_age_ = 0;  // samples since it was analysed
    int32_t growing_ = 0;    // samples of the newest moment
};
