#pragma once

#include <vector>

#include "dsp/filters/filter_state.h"
#include "equalizer/section_set.h"

// Runs a set of sections over all channels at once. Prepare allocates; nothing else does, whatever the set.
class YSectionRunner {
public:
    void Prepare(int32_t channels);
    void Reset();  // silence; needed before another set is run

    // `destinations` may be `sources`. An empty set copies.
    void Process(const YSectionSet& set, const float* const* sources, float* const* destinations, int32_t count);

private:
    int32_t channels_ = 0;
    std::vector<YAudioFilters::FilterState> states_;  // kCapacity a channel
    std::vector<YSignal_IIRState*> chain_;
};
