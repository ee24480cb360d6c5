#pragma once

#include <array>

#include "dsp/filters/filter.h"
#include "equalizer/band.h"

// The filter sections that an equalizer's bands come to, in the order in which they run. A fixed array: designing
// allocates nothing.
class YSectionSet {
public:
    using Section = YAudioFilters::Filter<double>;

    // Ten bands of seventeen sections, each of which may be doubled.
    static constexpr int32_t kCapacity = 376;

    int32_t Count() const { return count_; }
    const Section& operator[](int32_t index) const { return sections_[index]; }
    void Clear() { count_ = 0; }
    // Null when the set is full.
    Section* Append(YAudioFilters::FilterType type, double gain_db, double frequency, double sample_rate, double q);

private:
    std::array<Section, kCapacity> sections_;
    int32_t count_ = 0;
};

// How a band becomes sections.
struct YBandDesign {
    double gain_db;      // of the first section
    bool doubled;        // each section is there twice
    bool alone;          // the band is heard without the signal around it
    double sample_rate;
};
void YDesignBand(const BandPoint& band, const YBandQScale& scale, const YBandDesign& design, YSectionSet& set);

inline bool YIsPeakOrShelf(YAudioFilters::FilterType type) { return type <= YAudioFilters::FilterType::HighShelf; }
