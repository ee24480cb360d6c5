/*
 * Fills a set of filter sections slot by slot and tells how strongly the whole row passes a
 * frequency. Append designs into the next free slot; AppendAgain only lists slots that already
 * hold a design. Power multiplies over the listed sections.
 */
#include "audio/equalizer/section_set.h"

#include <algorithm>
#include <tuple>

#include "base/dsp/filters/filter_response.h"

// From 3, SkipTo(8) leaves slots 3 to 7 unused, and SkipTo(2) changes nothing.
void YSectionSet::SkipTo(int32_t slot) { next_slot_ = std::max(next_slot_, slot); }

YSectionSet::Section* YSectionSet::Append(YAudioFilters::FilterType type, double gain_db, double frequency,
                                          double sample_rate, double q) {
    if (next_slot_ >= Capacity()) return nullptr;
    Section& section = sections_[next_slot_];
    YAudioFilters::Design(section, type, gain_db, frequency, sample_rate, q);
    slots_[count_++] = next_slot_++;
    return &section;
}

void YSectionSet::AppendAgain(std::span<const int32_t> slots) {
    // `count_` plus the new slots must stay within the capacity. `next_slot_` stays where it is.
    std::ranges::copy(slots, slots_.begin() + count_);
    count_ += static_cast<int32_t>(slots.size());
}

double YSectionSet::Power(double frequency, double sample_rate) const {
    if (count_ == 0) return 1;
    const double sine_square = YAudioFilters::SquaredMagnitude::SineSquareOf(frequency, sample_rate);
    const auto coefficients = [](const Section& section) {
        return std::tie(section.b0, section.b1, section.b2, section.minus_a1, section.minus_a2);
    };
    double power = 1, factor = 1;
    const Section* before = nullptr;
    for (int32_t i = 0; i < count_; ++i) {
        const Section& section = (*this)[i];
        // An all-pass has a magnitude of 1 at every frequency, so it would not change the product.
        if (section.type == YAudioFilters::FilterType::AllPass) continue;
        if (!before || coefficients(section) != coefficients(*before)) {  // a steep band has the same one many times
            factor = NumeratorOf(section)(sine_square) / DenominatorOf(section)(sine_square);
        }
        power *= factor;
        before = &section;
    }
    return std::max(power, 0.0);  // rounding can make it negative at the bottom of a notch
}
