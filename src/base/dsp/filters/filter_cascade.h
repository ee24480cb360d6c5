#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/filters/filter_state.h"

namespace YAudioFilters {

// The quality factor of section `index` (from 0, largest first) of a Butterworth filter of order 2 * sections.
inline double ButterworthQ(int32_t sections, int32_t index) {
    const double q = 1 / (2 * std::cos((2 * (sections - index) - 1) * std::numbers::pi / (4 * sections)));
    return std::round(q * 1e10) / 1e10;
}

// Up to N sections in a row. One design serves all channels; each channel has an array of states.
template <int N>
class FilterCascade {
public:
    using States = std::array<FilterState, N>;

    // `destination` may be `source`; without sections nothing is written.
    void Process(States& states, const float* source, float* destination, int32_t samples) const {
        if (count < 1) return;
        std::array<YSignal_IIRState*, N> chain;
        for (int32_t i = 0; i < count; ++i) {
            states[i].Update(sections[i]);
            chain[i] = states[i].Double();
        }
        YSignal_IIRFilterChainDoubleTaps_F32(&source, &destination, samples, 1, chain.data(), count, kYDenormalGuard);
    }

    void DesignButterworth(FilterType type, double frequency, double sample_rate, int32_t order) {
        count = std::clamp(order, 1, N);
        for (int32_t i = 0; i < count; ++i) {
            Design(sections[i], type, 0, frequency, sample_rate, ButterworthQ(count, i));
        }
    }
    // `order` sections, 12 dB per octave each; 0 is a single one-pole filter.
    void DesignLowPass(double frequency, double sample_rate, int32_t order) {
        DesignPass(FilterType::LowPass, FilterType::OnePoleLowPass, frequency, sample_rate, order);
    }
    void DesignHighPass(double frequency, double sample_rate, int32_t order) {
        DesignPass(FilterType::HighPass, FilterType::OnePoleHighPass, frequency, sample_rate, order);
    }

    std::array<Filter<double>, N> sections;
    int32_t count = 0;

private:
    void DesignPass(FilterType biquad, FilterType one_pole, double frequency, double sample_rate, int32_t order) {
        if (order > 0) return DesignButterworth(biquad, frequency, sample_rate, order);
        Design(sections[0], one_pole, 0, frequency, sample_rate, std::numbers::sqrt2 / 2);
        count = 1;
    }
};

// The pre-filter of loudness measurement (ITU-R BS.1770) for any sample rate.
inline void DesignKWeighting(FilterCascade<2>& cascade, double sample_rate) {
    Design(cascade.sections[0], FilterType::HighShelf, 4, 1501.5, sample_rate, 0.7072);
    auto& high_pass = cascade.sections[1];
    Design(high_pass, FilterType::HighPass, 0, 38.05, sample_rate, 0.5);
    const double level = std::pow(10, 0.00216);
    high_pass.b0 *= level;
    high_pass.b1 *= level;
    high_pass.b2 *= level;
    cascade.count = 2;
}

}  // namespace YAudioFilters
