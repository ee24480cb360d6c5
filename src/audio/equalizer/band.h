#pragma once

#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "audio/analyzer/spectrum.h"
#include "base/dsp/filters/filter.h"
#include "base/streams/xml/storable.h"

// A band's width is edited on a scale from 0 (the narrowest) to 1 (Q 0.05). The scale depends on the equalizer: the
// linear-phase one runs its filters twice and stops at Q 10. Stored and shown is the filter's own Q, so that both
// editions read each other's bands.
struct YBandQScale {
    double maximum;

    double ToFilterQ(double q) const { return maximum - (maximum - kMinimum) * std::pow(q, 0.25); }
    double FromFilterQ(double filter_q) const;  // clamps to the scale
    double Default() const { return FromFilterQ(std::numbers::sqrt2 / 2); }

    static constexpr double kMinimum = 0.05;
};

// One band of an equalizer.
struct BandPoint {
    static constexpr double kMinX = kYLog20Hz, kMaxX = kYLog20kHz;
    static constexpr double kMaxGain = 24;
    static constexpr int32_t kMaxHarmonics = 16;
    static constexpr double kMinSemitones = 1, kMaxSemitones = 48;  // between harmonics
    static constexpr int32_t kMaxOrder = 9;

    void Store(const YStoreContext& context, const YBandQScale& scale);  // both ways; a loaded band is clamped
    void Clamp(const YBandQScale& scale);  // into the ranges below; what isn't finite gets its default
    bool operator==(const BandPoint&) const = default;

    double X = 3;  // log10 of the frequency in Hz
    double Y = 0;  // gain in dB
    bool Enabled = true;
    double q = 0;  // 0 to 1, see YBandQScale
    YAudioFilters::FilterType type = YAudioFilters::FilterType::Peak;
    int32_t Order = 0;        // 0 to 9 further sections of the pass and notch types
    bool L = true, R = true;  // stored, but without effect

    // Copies of a peak or shelf at higher frequencies, each with the gain of the one before times the depth.
    double HarmonicsDepth = 0;  // -1 to 1
    int32_t HarmonicsMaxCount = kMaxHarmonics;
    double HarmonicsSemitones = 12;
    std::array<bool, kMaxHarmonics> HarmonicsOn = AllOn();
    bool HarmonicsLinear = false;  // along the harmonic series, not in equal steps

private:
    void StoreHarmonicSwitches(const YStoreContext& context);
    static constexpr std::array<bool, kMaxHarmonics> AllOn() {
        std::array<bool, kMaxHarmonics> on;
        on.fill(true);
        return on;
    }
};

// As "point" subitems of the context's item, both ways. Bands without one keep what they are.
void YStoreBands(const YStoreContext& context, std::span<BandPoint> bands, const YBandQScale& scale);

// The types that have a gain and harmonics; the others have an order.
inline bool YIsPeakOrShelf(YAudioFilters::FilterType type) { return type <= YAudioFilters::FilterType::HighShelf; }
inline bool YHasQ(YAudioFilters::FilterType type) {
    return type != YAudioFilters::FilterType::OnePoleLowPass && type != YAudioFilters::FilterType::OnePoleHighPass;
}
