#pragma once

#include <vector>

#include "audio/equalizer/section_set.h"
#include "base/dsp/filters/filter_state.h"

// Runs a set of sections over all channels at once, while the set is being redesigned between blocks: a section keeps
// its memory for as long as it stays in use and of its type. Prepare allocates; nothing else does.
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
    // A section as it was loaded from a slot of the set.
    struct Loaded {
        int32_t slot;
        uint32_t version;
        YAudioFilters::FilterType type;
        double low_damping, high_damping;  // its denominator at 0 Hz and at half the sample rate
    };

    Loaded LoadSection(int32_t slot, const YSectionSet::Section& section, const Loaded* before);
    void MixPassing(const float* const* sources, float* const* destinations, int32_t count);
    void LinkChain();
    size_t StateIndex(int32_t slot, int32_t channel) const { return static_cast<size_t>(slot * channels_ + channel); }

    int32_t channels_ = 0;
    YSectionSet::Variant variant_;
    std::vector<Loaded> running_, previous_;  // in the order of their slots
    std::vector<YAudioFilters::FilterState> states_;
    int32_t passing_sections_ = 0;  // all-pass ones, for the signal that passes the others by
    // The states of what is running, channel after channel
    std::vector<YSignal_IIRState*> chain_, passing_chain_;
};
