#pragma once

#include <span>
#include <vector>

#include "base/dsp/filters/filter.h"

// Filter sections in the order in which they run. Each has a slot that stays its own from one design to the next,
// whatever comes and goes around it, so that its filter states can follow it. Only the constructor allocates;
// assigning a set of the same capacity doesn't.
class YSectionSet {
public:
    using Section = YAudioFilters::Filter<double>;

    YSectionSet() = default;
    explicit YSectionSet(int32_t capacity)
        : sections_(static_cast<size_t>(capacity)), slots_(static_cast<size_t>(capacity)) {}

    int32_t Capacity() const { return static_cast<int32_t>(sections_.size()); }
    int32_t Count() const { return count_; }
    const Section& operator[](int32_t index) const { return sections_[slots_[index]]; }
    int32_t SlotOf(int32_t index) const { return slots_[index]; }

    // What all sections depend on. When it changes, the old design fades into the new one; new coefficients alone count at
    // once, since they are taken for a step of a glide.
    struct Variant {
        double value = 0;       // that may jump, but glides as well, as "Dry/wet" does
        uint32_t switches = 0;  // counts the times that everything may have changed
        double mix = 1;         // the share of the filtered signal; the rest passes by

        bool operator==(const Variant&) const = default;
    };
    Variant variant;

    void Clear() { count_ = next_slot_ = 0; }
    void SkipTo(int32_t slot);  // for the next section; never backwards
    // Null when no slot is left.
    Section* Append(YAudioFilters::FilterType type, double gain_db, double frequency, double sample_rate, double q);
    void AppendAgain(std::span<const int32_t> slots);  // sections that were designed before, as they are
    std::span<const int32_t> Slots() const { return {slots_.data(), static_cast<size_t>(count_)}; }

    // The squared magnitude of all sections in a row.
    double Power(double frequency, double sample_rate) const;

private:
    std::vector<Section> sections_;  // by slot
    std::vector<int32_t> slots_;     // of the first `count_` sections
    int32_t count_ = 0, next_slot_ = 0;
};
