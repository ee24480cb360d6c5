#include "audio/equalizer/section_set.h"

#include <algorithm>

#include "base/dsp/filters/filter_response.h"

void YSectionSet::SkipTo(int32_t place) { next_place_ = std::max(next_place_, place); }

YSectionSet::Section* YSectionSet::Append(YAudioFilters::FilterType type, double gain_db, double frequency,
                                          double sample_rate, double q) {
    if (next_place_ >= Capacity()) return nullptr;
    Section& section = sections_[next_place_];
    YAudioFilters::Design(section, type, gain_db, frequency, sample_rate, q);
    places_[count_++] = next_place_++;
    return &section;
}

double YSectionSet::Power(double frequency, double sample_rate) const {
    const double place = YAudioFilters::SquaredMagnitude::SineSquareOf(frequency, sample_rate);
    double power = 1;
    for (int32_t i = 0; i < count_; ++i) power *= NumeratorOf((*this)[i])(place) / DenominatorOf((*this)[i])(place);
    return std::max(power, 0.0);  // rounding, at the bottom of a notch
}
