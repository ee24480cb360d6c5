/*
 * Presents the bands of an equalizer to a host as a flat list of parameters from 0 to 1, where
 * band b owns the indices from b * kKinds on. Read and Write convert between a band's fields and
 * that range. SetParameter changes a band under the design lock, while edits made elsewhere arrive
 * through the observer calls, of which OnBandEdited passes them on to the host. parameters_ caches
 * what GetParameters gives out, and Publish refreshes it from the bands.
 */
#include "audio/equalizer/band_automation.h"

#include <algorithm>

#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/core/text/unit_texts.h"
#include "base/core/text/value_texts.h"
#include "base/values/units.h"

namespace {

constexpr double kRange = BandPoint::kMaxX - BandPoint::kMinX;
constexpr double kSemitoneRange = BandPoint::kMaxSemitones - BandPoint::kMinSemitones;
constexpr int32_t kLastType = YAudioFilters::kBandFilterTypes - 1;

// 1 kHz has the logarithm 3, so it becomes (3 - 1.301) / 3 = 0.566.
double NormaliseFrequency(double logarithm) { return (logarithm - BandPoint::kMinX) / kRange; }
// -24 dB is 0, 0 dB is 0.5 and 12 dB is 0.75.
double NormaliseGain(double gain) { return (gain + BandPoint::kMaxGain) / (2 * BandPoint::kMaxGain); }
double NormaliseSemitones(double semitones) { return (semitones - BandPoint::kMinSemitones) / kSemitoneRange; }

}  // namespace

YBandAutomation::YBandAutomation(YEqualizerBase& equalizer)
    : YAutomationAdapter(kKinds * equalizer.Kind().band_count), equalizer_(equalizer) {
    const std::vector<BandPoint> defaults = equalizer.DefaultBands();
    for (int32_t i = 0; i < Count(); ++i) {
        parameters_.push_back({Read(BandOf(i), KindOf(i)), Read(defaults[i / kKinds], KindOf(i))});
    }
    // Comes last, as the observer calls use parameters_.
    equalizer.SetObserver(this);
}

// Write has to turn each result back into the same field, so a change to one conversion belongs in
// the other, and in ParseParameterValueName.
double YBandAutomation::Read(const BandPoint& band, Kind kind) {
    switch (kind) {
        case Enable: return band.Enabled;
        case Frequency: return NormaliseFrequency(band.X);
        case Gain: return NormaliseGain(band.Y);
        case Q: return band.q;
        case Type: return static_cast<double>(band.type) / kLastType;
        case Harmonics: return (band.HarmonicsDepth + 1) / 2;
        default: return NormaliseSemitones(band.HarmonicsSemitones);
    }
}

void YBandAutomation::Write(BandPoint& band, Kind kind, double value) {
    value = std::clamp(std::isfinite(value) ? value : 0, 0.0, 1.0);
    switch (kind) {
        case Enable: band.Enabled = value >= 0.5; break;
        case Frequency: band.X = BandPoint::kMinX + value * kRange; break;
        case Gain: band.Y = (2 * value - 1) * BandPoint::kMaxGain; break;
        case Q: band.q = value; break;
        case Type:
            // Rounds to the nearest type: type 3 reads as 3 / kLastType and returns as 3.5, cut to
            // 3, even if the division was inexact.
            band.type = static_cast<YAudioFilters::FilterType>(static_cast<int32_t>(value * kLastType + 0.5));
            break;
        case Harmonics: band.HarmonicsDepth = 2 * value - 1; break;
        default: band.HarmonicsSemitones = kSemitoneRange * value + BandPoint::kMinSemitones;
    }
}

YString YBandAutomation::TextOf(const BandPoint& band, Kind kind) const {
    switch (kind) {
        case Enable: return band.Enabled ? YString("On") : YString("Off");
        case Frequency: return YFormatFrequencyLog(band.X);
        case Gain: return YFormat("{+0.2} dB", band.Y);
        case Q: return YString::FromDouble(equalizer_.QScale().ToFilterQ(band.q), 6);
        case Type: return GetFilterTypeText(band.type, 1, " ");
        case Harmonics: return YFormatPercent(band.HarmonicsDepth);
        default: return YFormat("{0.02}", band.HarmonicsSemitones);
    }
}

void YBandAutomation::SetParameter(int32_t index, double value, bool) {
    const YLockGuard lock(equalizer_.DesignLock());
    const BandPoint before = BandOf(index);
    Write(BandOf(index), KindOf(index), value);
    // Reads the band back, so that unless the parameter is gliding, the cache has the value that
    // took effect: 0.7 for Enable becomes 1. The equalizer hears of the change only if the band
    // now differs.
    Publish(index);
    if (BandOf(index) != before) equalizer_.NoteBandChange();
}

void YBandAutomation::GetParameters(double* values) {
    for (const Parameter& parameter : parameters_) *values++ = parameter.value;
}

void YBandAutomation::Publish(int32_t index) {
    // While a parameter is gliding, its cached value doesn't follow the band.
    if (!parameters_[index].gliding) parameters_[index].value = Read(BandOf(index), KindOf(index));
}

// Only refreshes the cache; nothing is sent to the host.
void YBandAutomation::OnBandsChanged() {
    for (int32_t i = 0; i < Count(); ++i) Publish(i);
}

void YBandAutomation::OnBandEdited(int32_t index, const BandPoint& before, const BandPoint& after) {
    bool sent = false;
    for (int32_t i = index * kKinds; i < (index + 1) * kKinds; ++i) {
        const double value = Read(after, KindOf(i));
        // Compared after normalising, so an edit that moves frequency and gain sends just these
        // two.
        if (value == Read(before, KindOf(i))) continue;
        SendAutomationValue(i, value);
        sent = true;
    }
    if (!sent && before != after) ReportValuesChanged();  // what the host has no parameter for is in the project, too
}

YString YBandAutomation::GetParameterName(int32_t index) {
    // In the order of Kind, which indexes it. Parameter 0 is called "Equalizer band 1 - Enable 1".
    static constexpr YString kPrefixes[] = {"Enable ",    "Frequency ",          "Gain ", "Q ", "Type ",
                                            "Harmonics ", "Harmonics semitones "};
    const YString number = YString::FromInt(index / kKinds + 1);
    return "Equalizer band " + number + " - " + kPrefixes[KindOf(index)] + number;
}

YString YBandAutomation::GetParameterValueNameFrom01(int32_t index, double value) {
    BandPoint band;
    // Goes through a scratch band, so that the equalizer's own stays untouched and the text shows
    // the value as rounded and limited: 0.75 of gain gives 12 dB.
    Write(band, KindOf(index), value);
    return TextOf(band, KindOf(index));
}

double YBandAutomation::ParseParameterValueName(int32_t index, const YString& text) {
    const double number = text.ToDouble();
    const auto normalised = [&] {
        switch (KindOf(index)) {
            // A text other than "On" counts by its number, and the clamping at the end brings 2 to
            // 1.
            case Enable: return YCompareNoCase(text, "On") == 0 ? 1.0 : static_cast<double>(text.ToInteger());
            case Frequency: return NormaliseFrequency(kYFrequencyLogText.parse(text));
            case Gain: return NormaliseGain(number);
            case Q: return equalizer_.QScale().FromFilterQ(number);
            case Type:
                // Stops above 0, because the first type and an unknown name both give 0.
                for (int32_t type = kLastType; type > 0; --type) {
                    const auto name = GetFilterTypeText(static_cast<YAudioFilters::FilterType>(type), 1, " ");
                    if (YCompareNoCase(text, name) == 0) return static_cast<double>(type) / kLastType;
                }
                return 0.0;
            // 50 percent is a depth of 0.5 and gives 0.75.
            case Harmonics: return (number / 100 + 1) / 2;
            default: return NormaliseSemitones(number);
        }
    };
    const double value = normalised();
    return std::isnan(value) ? 0 : std::clamp(value, 0.0, 1.0);
}
