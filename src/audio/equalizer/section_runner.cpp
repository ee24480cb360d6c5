#include "audio/equalizer/section_runner.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "base/dsp/denormal_guard.h"

using YAudioFilters::FilterType;

void YSectionRunner::Prepare(int32_t channels, int32_t capacity) {
    channels_ = channels;
    running_.reserve(static_cast<size_t>(capacity));
    previous_.reserve(static_cast<size_t>(capacity));
    states_ = std::vector<YAudioFilters::FilterState>(static_cast<size_t>(capacity * channels));
    for (auto& state : states_) state.Update({});
    old_state_.Update({});
    chain_.reserve(states_.size());
    passing_chain_.reserve(states_.size());
    Reset();
}

YSectionRunner::Change YSectionRunner::Compare(const YSectionSet& set) const {
    if (set.Count() != std::ssize(running_) || set.variant != variant_) return Change::Sections;
    Change change = Change::None;
    for (int32_t i = 0; i < set.Count(); ++i) {
        if (running_[i].slot != set.SlotOf(i) || running_[i].section.type != set[i].type) return Change::Sections;
        if (running_[i].section.version != set[i].version) change = Change::Coefficients;
    }
    return change;
}

void YSectionRunner::Load(const YSectionSet& set) {
    std::swap(running_, previous_);
    running_.clear();
    if (WasSwitched(set)) previous_.clear();  // nothing of another sound goes on
    variant_ = set.variant;
    auto before = previous_.begin();
    for (int32_t i = 0; i < set.Count(); ++i) {
        const int32_t slot = set.SlotOf(i);
        while (before != previous_.end() && before->slot < slot) ++before;
        const bool continues = before != previous_.end() && before->slot == slot && before->section.type == set[i].type;
        for (int32_t c = 0; !continues && c < channels_; ++c) {
            states_[StateIndex(slot, c)].Reset();
            states_[StateIndex(slot, c)].Update(set[i]);
        }
        running_.push_back({slot, set[i]});
    }
    retuned_ = true;
    LinkChain();
}

// A filter's memory means another sound under other coefficients. So each section gets the one that fits its new ones.
void YSectionRunner::Retune(const float* const* sources, int32_t count) {
    for (int32_t c = 0; c < channels_; ++c) {
        std::array<double, 2> filtered = {sources[c][0], sources[c][count > 1 ? 1 : 0]}, passing = filtered;
        for (const auto& [slot, section] : running_) {
            YAudioFilters::FilterState& state = states_[StateIndex(slot, c)];
            old_state_.Imitate(state);
            state.Update(section);
            auto& samples = section.type == FilterType::AllPass ? passing : filtered;
            YSignal_IIRContinueDoubleTaps_F32(old_state_.Double(), samples.data(), state.Double());
        }
    }
}

void YSectionRunner::Imitate(const YSectionRunner& other) {
    running_ = other.running_;
    variant_ = other.variant_;
    retuned_ = other.retuned_;
    for (const Loaded& loaded : running_) {
        for (int32_t c = 0; c < channels_; ++c) {
            const size_t index = StateIndex(loaded.slot, c);
            states_[index].Imitate(other.states_[index]);
        }
    }
    LinkChain();
}

void YSectionRunner::LinkChain() {
    const auto type = [](const Loaded& loaded) { return loaded.section.type; };
    passing_sections_ = static_cast<int32_t>(std::ranges::count(running_, FilterType::AllPass, type));
    chain_.clear();
    passing_chain_.clear();
    for (int32_t c = 0; c < channels_; ++c) {
        for (const Loaded& loaded : running_) {
            auto& chain = type(loaded) == FilterType::AllPass ? passing_chain_ : chain_;
            chain.push_back(states_[StateIndex(loaded.slot, c)].Double());
        }
    }
}

void YSectionRunner::Process(const float* const* sources, float* const* destinations, int32_t count) {
    if (count > 0 && std::exchange(retuned_, false)) Retune(sources, count);
    YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, channels_, chain_.data(),
                                         static_cast<int32_t>(running_.size()) - passing_sections_, kYDenormalGuard);
    const auto overflowed = [count](const float* samples) { return !std::isfinite(samples[count - 1]); };
    if (count > 0 && std::any_of(destinations, destinations + channels_, overflowed)) {
        std::ranges::for_each(chain_, YSignal_IIRResetDoubleTaps_F32);
    }
    if (variant_.mix == 1) return;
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
