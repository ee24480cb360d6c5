/*
 * Turns one band into filter sections at the slots reserved for it. A band heard alone that isn't
 * a pass band becomes the difference between its filter and the untouched signal. Otherwise its
 * own section is followed by copies: harmonics for a peak or shelf, stages at the same frequency
 * for the rest.
 */
#include "audio/equalizer/band_design.h"

#include <algorithm>
#include <cmath>

#include "base/core/decibels.h"

using YAudioFilters::FilterType;

namespace {

// The band's filter minus the signal that it is applied to.
void RemoveDirectSignal(YSectionSet::Section& section) {
    // H - 1 is (B - A) / A: the denominator stays, and the a coefficients are stored negated, so
    // subtracting them means adding.
    section.b0 -= 1;
    section.b1 += section.minus_a1;
    section.b2 += section.minus_a2;
}

// The frequency of copy `number` (from 1) of a band at `frequency`, when the one before it lies at `previous`.
double HarmonicFrequency(const BandPoint& band, int32_t number, double frequency, double previous) {
    const double ratio = std::exp2(band.HarmonicsSemitones / 12);  // exactly 2 for 12
    if (!band.HarmonicsLinear) return previous * ratio;
    // With 12 semitones from 1000 Hz the exponent is 1, which gives 2000, 3000 and 4000 Hz; the
    // branch above gives 2000, 4000 and 8000.
    return frequency * std::pow(number + 1, ratio - 1);
}

}  // namespace

void YDesignBand(const BandPoint& band, const YBandQScale& scale, const YBandDesign& design, bool alone,
                 double sample_rate, int32_t first_slot, YSectionSet& set) {
    const double frequency = std::pow(10, band.X);
    double q = scale.ToFilterQ(band.q);
    double gain = design.gain_db;

    const bool pass = band.type >= FilterType::LowPass && band.type <= FilterType::BandPass;
    if (alone && !pass) {
        // One is added here because one is subtracted below: a peak of 6 dB, about 2 times, is
        // designed as 3 times, and 2 remain at its centre.
        gain = YGainToDecibels(YDecibelsToGain(gain) + 1);
        set.SkipTo(first_slot + kYSlotsPerBand - (design.doubled_alone ? 2 : 1));
        for (int32_t i = 0; i <= design.doubled_alone; ++i) {
            if (auto* section = set.Append(band.type, gain, frequency, sample_rate, q)) RemoveDirectSignal(*section);
        }
        return;
    }

    const bool has_all_pass =  // of the others no all-pass section has the phase
        band.type == FilterType::LowPass || band.type == FilterType::HighPass || band.type == FilterType::Notch;
    const bool harmonics = YIsPeakOrShelf(band.type);
    const int32_t copies = std::min(harmonics ? band.HarmonicsMaxCount : band.Order, BandPoint::kMaxHarmonics);
    double f = frequency;
    for (int32_t k = 0; k <= copies; ++k) {
        if (k == 0 || alone || band.HarmonicsOn[k - 1]) {
            set.SkipTo(first_slot + 2 * k);
            set.Append(band.type, gain, f, sample_rate, q);
            if (alone ? design.doubled_alone : design.doubled) set.Append(band.type, gain, f, sample_rate, q);
            if (design.with_all_pass && has_all_pass) set.Append(FilterType::AllPass, 0, f, sample_rate, q);
        }
        if (!harmonics) continue;
        // A harmonic that is off still hands its reduced gain on: 6 dB at a depth of 0.5 gives 3,
        // then 1.5.
        gain *= band.HarmonicsDepth;
        if (std::fabs(gain) < 0.001) return;
        f = HarmonicFrequency(band, k + 1, frequency, f);
        if (band.HarmonicsLinear) q += (20 - q) * 0.1;
        if (f >= sample_rate * 0.5) return;
    }
}
