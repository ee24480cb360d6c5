#pragma once

#include <vector>

#include "dsp/filters/filter_state.h"
#include "equalizer/section_set.h"

// Runs a set of sections over all channels at once, while the set is being redesigned between blocks: a section keeps
// its memory for as long as it stays in use and of its type. Prepare allocates; nothing else does.
class YSectionRunner {
public:
    void Prepare(int32_t channels, int32_t capacity);
    void Reset() { ++run_; }  // silence; needed before another set is run, and after blocks that were left out

    // `destinations` may be `sources`. An empty set copies.
    void Process(const YSectionSet& set, const float* const* sources, float* const* destinations, int32_t count);

private:
    // What last ran in a place of the set.
    struct Place {
        int64_t run = -1;
        uint32_t version = 0;
        YAudioFilters::FilterType type = {};
        double low_damping = 0, high_damping = 0;  // its denominator at 0 Hz and at half the sample rate
    };

    void Load(int32_t place, const YSectionSet::Section& section, bool continues);
    YAudioFilters::FilterState& StateOf(int32_t place, int32_t channel) { return states_[place * channels_ + channel]; }

    int32_t channels_ = 0;
    int64_t run_ = 1;  // counts the blocks
    std::vector<Place> places_;
    std::vector<YAudioFilters::FilterState> states_;
    std::vector<YSignal_IIRState*> chain_;
};
