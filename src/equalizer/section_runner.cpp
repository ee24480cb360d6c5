#include "equalizer/section_runner.h"

void YSectionRunner::Prepare(int32_t channels) {
    channels_ = channels;
    const size_t count = static_cast<size_t>(channels) * YSectionSet::kCapacity;
    states_ = std::vector<YAudioFilters::FilterState>(count);
    for (auto& state : states_) state.Update({});
    chain_.resize(count);
}

void YSectionRunner::Reset() {
    for (auto& state : states_) state.Reset();
}

void YSectionRunner::Process(const YSectionSet& set, const float* const* sources, float* const* destinations,
                             int32_t count) {
    auto link = chain_.begin();
    for (int32_t channel = 0; channel < channels_; ++channel) {
        auto* states = &states_[static_cast<size_t>(channel) * YSectionSet::kCapacity];
        for (int32_t i = 0; i < set.Count(); ++i) {
            states[i].Update(set[i]);
            *link++ = states[i].Double();
        }
    }
    YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, channels_, chain_.data(), set.Count(), 1e-15f);
}
