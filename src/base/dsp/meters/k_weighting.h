#pragma once

#include <array>

#include "base/dsp/filters/filter_state.h"

// The ear's frequency response as ITU-R BS.1770 models it, for all channels at once. Only SetFormat allocates.
class YKWeighting {
public:
    static constexpr int kMaxChannels = 8;

    // What a channel's energy counts for loudness: what comes from behind seems louder.
    static constexpr double ChannelWeight(int channel) { return channel < 3 ? 1 : 1.41; }

    void SetFormat(int channels, double sample_rate);  // starts from silence
    void Reset();
    // A destination may be its source.
    void Process(const float* const* sources, float* const* destinations, int count);

private:
    static constexpr int kSections = 2;

    int channels_ = 0;
    std::array<YAudioFilters::FilterState, kSections * kMaxChannels> states_;
};
