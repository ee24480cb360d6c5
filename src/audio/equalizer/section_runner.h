#pragma once

#include <vector>

#include "audio/equalizer/section_set.h"
#include "base/dsp/filters/filter_state.h"

// Runs a set of sections over all channels at once, while the set is being redesigned between blocks: a section goes on
// without a click for as long as it stays in use and of its type. Prepare allocates; nothing else does.
class YSectionRunner {
public:
    // What loading a set would change. `Sections`: some come, go or become of another type, or the set has another
    // variant.
    enum class Change { None, Coefficients, Sections };

    void Prepare(int32_t channels, int32_t capacity);
    void Reset() {  // no sections, no memory; needed before a second set is loaded
        running_.clear();
        passing_sections_ = 0;
    }

    Change Compare(const YSectionSet& set) const;
    bool WasSwitched(const YSectionSet& set) const { return variant_.switches != set.variant.switches; }
    void Load(const YSectionSet& set);
    void Imitate(const YSectionRunner& other);  // goes on exactly as the other would

    // `destinations` may be `sources` unless the set mixes them. Without sections it copies.
    void Process(const float* const* sources, float* const* destinations, int32_t count);

private:
    struct Loaded {
        int32_t slot;  // in the set
        YSectionSet::Section section;
    };

    void Retune(const float* const* sources, int32_t count);
    void LinkChain();
    size_t StateIndex(int32_t slot, int32_t channel) const { return static_cast<size_t>(slot * channels_ + channel); }

    int32_t channels_ = 0;
    YSectionSet::Variant variant_;
    std::vector<Loaded> running_, previous_;  // in the order of their slots
    std::vector<YAudioFilters::FilterState> states_;
    bool retuned_ = false;                  // sections that go on may have new coefficients, for the next block
    YAudioFilters::FilterState old_state_;  // of the one that gets them
    int32_t passing_sections_ = 0;          // all-pass ones, for the signal that passes the others by
    // The states of what is running, channel after channel
    std::vector<YSignal_IIRState*> chain_, passing_chain_;
};
