#pragma once

#include "audio/equalizer/band.h"
#include "audio/equalizer/section_set.h"

// The slots of a band in a set: two each for itself and its harmonics, and one more. Heard alone, a peak, shelf
// or notch has the last of them; doubled, the last two.
inline constexpr int32_t kYSlotsPerBand = 2 * (1 + BandPoint::kMaxHarmonics) + 1;
static_assert(3 * (1 + BandPoint::kMaxOrder) <= kYSlotsPerBand, "A doubled pass band with its all-pass sections fits.");

// How a band becomes sections.
struct YBandDesign {
    double gain_db;              // of the first section
    bool doubled = false;        // each section is there twice
    bool doubled_alone = false;  // also when the band is heard alone
    bool with_all_pass = false;  // which gives the dry signal the phase that a doubled pass or notch band has
};

// Appends the band's sections to the set from `first_slot` on. `alone`: it is heard without the signal around it.
void YDesignBand(const BandPoint& band, const YBandQScale& scale, const YBandDesign& design, bool alone,
                 double sample_rate, int32_t first_slot, YSectionSet& set);
