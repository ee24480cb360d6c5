/*
 * Filters all channels through a row of recursive sections whose memory survives a redesign. Load
 * matches the new set with what ran before, slot by slot, updates the filter states and has
 * LinkChain rebuild the pointer lists that Process hands to the filter routine. All-pass sections
 * are kept out of the main chain and run only in MixPassing, on the unfiltered share. Prepare must
 * come first, since states and lists get their room there.
 */
#include "audio/equalizer/section_runner.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/dsp/denormal_guard.h"

using YAudioFilters::FilterType;

void YSectionRunner::Prepare(int32_t channels, int32_t capacity) {
    channels_ = channels;
    running_.reserve(static_cast<size_t>(capacity));
    previous_.reserve(static_cast<size_t>(capacity));
    states_ = std::vector<YAudioFilters::FilterState>(static_cast<size_t>(capacity * channels));
    for (auto& state : states_) state.Update({});
    chain_.reserve(states_.size());
    passing_chain_.reserve(states_.size());
    Reset();
}

YSectionRunner::Change YSectionRunner::Compare(const YSectionSet& set) const {
    if (set.Count() != std::ssize(running_) || set.variant != variant_) return Change::Sections;
    Change change = Change::None;
    for (int32_t i = 0; i < set.Count(); ++i) {
        if (running_[i].slot != set.SlotOf(i) || running_[i].type != set[i].type) return Change::Sections;
        if (running_[i].version != set[i].version) change = Change::Coefficients;
    }
    return change;
}

void YSectionRunner::Load(const YSectionSet& set) {
    variant_ = set.variant;
    std::swap(running_, previous_);
    running_.clear();
    // Both lists ascend by slot, so one pass pairs them. With slots 0, 2, 5 before and 0, 3, 5
    // now, slot 3 starts from silence, while 0 and 5 go on if their types are the same.
    auto before = previous_.begin();
    for (int32_t i = 0; i < set.Count(); ++i) {
        const int32_t slot = set.SlotOf(i);
        while (before != previous_.end() && before->slot < slot) ++before;
        const bool continues = before != previous_.end() && before->slot == slot && before->type == set[i].type;
        running_.push_back(LoadSection(slot, set[i], continues ? &*before : nullptr));
    }
    LinkChain();
}

// A biquad's memory is a level and a slope. Poles that move towards an end of the spectrum would turn the old slope
// into a swing many times the signal, so it is scaled down as far as they have slowed.
YSectionRunner::Loaded YSectionRunner::LoadSection(int32_t slot, const YSectionSet::Section& section,
                                                   const Loaded* before) {
    // The denominator at z = 1 and at z = -1. A value near 0 means a pole close to that end of the
    // spectrum.
    const double low = 1 - section.minus_a1 - section.minus_a2, high = 1 + section.minus_a1 - section.minus_a2;
    // Damping that falls from 0.04 to 0.01 gives sqrt(0.25) = 0.5; where it grows or stays, the
    // factor is 1.
    const auto slowed = [](double now, double then) { return now < then ? std::sqrt(now / then) : 1; };
    const bool one_pole = section.type == FilterType::OnePoleLowPass || section.type == FilterType::OnePoleHighPass;
    for (int32_t c = 0; c < channels_; ++c) {
        YAudioFilters::FilterState& state = states_[StateIndex(slot, c)];
        if (!before) {
            // The slot may still hold the memory of a section that left it earlier.
            state.Reset();
        } else if (!one_pole && (low < before->low_damping || high < before->high_damping)) {
            YSignal_IIRScaleMemoryDoubleTaps_F32(slowed(low, before->low_damping), slowed(high, before->high_damping),
                                                 state.Double());
        }
        state.Update(section);
    }
    return {slot, section.version, section.type, low, high};
}

void YSectionRunner::Imitate(const YSectionRunner& other) {
    running_ = other.running_;
    variant_ = other.variant_;
    for (const Loaded& section : running_) {
        for (int32_t c = 0; c < channels_; ++c) {
            const size_t index = StateIndex(section.slot, c);
            states_[index].Imitate(other.states_[index]);
        }
    }
    // The pointers have to lead to this runner's own states, so the chains are built anew and not
    // copied.
    LinkChain();
}

void YSectionRunner::LinkChain() {
    passing_sections_ = static_cast<int32_t>(std::ranges::count(running_, FilterType::AllPass, &Loaded::type));
    chain_.clear();
    passing_chain_.clear();
    // With 2 channels and 3 sections, one of them all-pass, `chain_` gets 4 pointers, two per
    // channel, and `passing_chain_` gets 2.
    for (int32_t c = 0; c < channels_; ++c) {
        for (const Loaded& section : running_) {
            auto& chain = section.type == FilterType::AllPass ? passing_chain_ : chain_;
            chain.push_back(states_[StateIndex(section.slot, c)].Double());
        }
    }
}

void YSectionRunner::Process(const float* const* sources, float* const* destinations, int32_t count) {
    YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, channels_, chain_.data(),
                                         static_cast<int32_t>(running_.size()) - passing_sections_, kYDenormalGuard);
    // The sources are read a second time here, after the destinations are written, so a mix needs
    // separate buffers for them.
    if (variant_.mix != 1) MixPassing(sources, destinations, count);
    // Infinity or NaN stays in a recursive filter's memory, so the last sample of a block gives it
    // away. One bad channel clears the memory of all; the block itself stays as it is.
    const auto overflowed = [count](const float* samples) { return !std::isfinite(samples[count - 1]); };
    if (count > 0 && std::any_of(destinations, destinations + channels_, overflowed)) {
        std::ranges::for_each(chain_, YSignal_IIRResetDoubleTaps_F32);
        std::ranges::for_each(passing_chain_, YSignal_IIRResetDoubleTaps_F32);
    }
}

void YSectionRunner::MixPassing(const float* const* sources, float* const* destinations, int32_t count) {
    constexpr int32_t kChunk = 256;
    const auto mix = static_cast<float>(variant_.mix);
    for (int32_t c = 0; c < channels_; ++c) {
        for (int32_t start = 0, run; start < count; start += run) {
            run = std::min(kChunk, count - start);
            const float* source = sources[c] + start;
            float* samples = destinations[c] + start;
            std::array<float, kChunk> passing;
            float* result = passing.data();
            YSignal_IIRFilterChainDoubleTaps_F32(&source, &result, run, 1,
                                                 passing_chain_.data() + c * passing_sections_, passing_sections_,
                                                 kYDenormalGuard);
            for (int32_t i = 0; i < run; ++i) samples[i] = passing[i] + mix * (samples[i] - passing[i]);
        }
    }
}
