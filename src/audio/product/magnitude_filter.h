#pragma once

#include <vector>

#include "audio/equalizer/section_set.h"
#include "base/dsp/filters/filter_response.h"
#include "base/dsp/spectral/fft_processor.h"

// The magnitude response of an equalizer's sections over the bins of a transform. Computed when a frame asks for it:
// while a band is automated, the set changes many times between two frames. Each band's own response is kept until its
// sections change.
class YMagnitudeTable {
public:
    static constexpr int32_t kFrame = 32768;

    void Prepare(int32_t capacity);  // of the set
    // The set must outlive its use here. `mix` is the share of the filtered signal.
    void Set(const YSectionSet& set, double mix) {
        set_ = &set;
        mix_ = mix;
        valid_ = false;
    }
    // Factors for a packed spectrum: each bin's gain stands twice.
    const float* Gains();

    struct Section {  // what it does to a bin's power
        YAudioFilters::SquaredMagnitude numerator, denominator;

        bool operator==(const Section&) const = default;
    };
    struct Band {
        std::vector<Section> sections;
        std::vector<float> powers;  // squared magnitudes of all sections together, by bin
        bool changed = false;       // these are still those of former sections
    };

private:
    void TakeSections();

    const YSectionSet* set_ = nullptr;
    double mix_ = 1;
    bool valid_ = false;
    std::vector<Band> bands_;  // and one for the sections behind them
    std::vector<Section> taken_;
    std::vector<double> sine_squares_;  // sin^2(w / 2) of each bin
    std::vector<float> gains_;
};

// Filters a channel by its spectrum alone, without phase shift; lags by one frame.
class YMagnitudeFilter : public YAudioFFTProcessor {
public:
    void Prepare() { SetFrame(YMagnitudeTable::kFrame, 16); }
    void Process(const float* source, float* destination, int32_t count, YMagnitudeTable& table) {
        table_ = &table;
        YAudioFFTProcessor::Process(source, destination, count);
    }

private:
    void OnSpectrum(int32_t size, float* spectrum) override;

    YMagnitudeTable* table_ = nullptr;
};
