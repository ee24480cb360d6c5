/*
 * Filters blocks of audio through a set of sections whose coefficients may change from one block
 * to the next. Process compares each section with what last ran in its place, loads what is new,
 * and hands one chain of states per channel to the signal library. The run counter links the
 * blocks: a place whose number lags behind starts from silence. Prepare must come first.
 */
#include "equalizer/section_runner.h"

#include <algorithm>
#include <cmath>

using YAudioFilters::FilterType;

void YSectionRunner::Prepare(int32_t channels, int32_t capacity) {
    channels_ = channels;
    places_.assign(static_cast<size_t>(capacity), {});
    states_ = std::vector<YAudioFilters::FilterState>(places_.size() * static_cast<size_t>(channels));
    for (auto& state : states_) state.Update({});
    chain_.resize(states_.size());
}

void YSectionRunner::Process(const YSectionSet& set, const float* const* sources, float* const* destinations,
                             int32_t count) {
    for (int32_t i = 0; i < set.Count(); ++i) {
        const int32_t index = set.PlaceOf(i);
        Place& place = places_[index];
        // True only if the place ran in the block just before. Reset raises run_ by one, so no
        // place matches any more and each is cleared when next loaded.
        const bool continues = place.run == run_ && place.type == set[i].type;
        if (!continues || place.version != set[i].version) Load(index, set[i], continues);
        place.run = run_ + 1;
        // Channel by channel: with three sections, the last one of channel 1 is at 1 * 3 + 2 = 5.
        for (int32_t c = 0; c < channels_; ++c) chain_[c * set.Count() + i] = StateOf(index, c).Double();
    }
    ++run_;
    YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, channels_, chain_.data(), set.Count(), 1e-15f);

    // A recursive filter keeps feeding back an infinity or NaN, so the last sample is enough to
    // tell.
    const auto overflowed = [count](const float* samples) { return !std::isfinite(samples[count - 1]); };
    if (count > 0 && std::any_of(destinations, destinations + channels_, overflowed)) Reset();
}

// A biquad's memory is a level and a slope. Poles that move towards an end of the spectrum would turn the old slope
// into a swing many times the signal, so it is scaled down as far as they have slowed.
void YSectionRunner::Load(int32_t index, const YSectionSet::Section& section, bool continues) {
    Place& place = places_[index];
    const double low = 1 - section.minus_a1 - section.minus_a2, high = 1 + section.minus_a1 - section.minus_a2;
    // A damping that falls from 0.04 to 0.01 gives sqrt(0.25) = 0.5; one that rises leaves the
    // memory alone.
    const auto slowed = [](double now, double before) { return now < before ? std::sqrt(now / before) : 1; };
    const bool one_pole = section.type == FilterType::OnePoleLowPass || section.type == FilterType::OnePoleHighPass;
    for (int32_t c = 0; c < channels_; ++c) {
        YAudioFilters::FilterState& state = StateOf(index, c);
        if (!continues) {
            state.Reset();
        } else if (!one_pole) {
            YSignal_IIRScaleMemoryDoubleTaps_F32(slowed(low, place.low_damping), slowed(high, place.high_damping),
                                                 state.Double());
        }
        state.Update(section);
    }
    place = {place.run, section.version, section.type, low, high};
}
