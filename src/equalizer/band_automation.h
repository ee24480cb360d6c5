/*
 * Presents an equalizer's bands to the host as one flat list of parameters. An index splits into a
 * band and a kind of value, and the accessors work on the equalizer's own bands through a
 * reference, so the equalizer must outlive this object.
 */
#pragma once

#include "equalizer/equalizer_base.h"
#include "plugin/automation.h"

// Gives the host seven parameters for each band of an equalizer. Their order and names are part of every project that
// a host has saved.
class YBandAutomation final : public YAutomationAdapter {
public:
    // The number of parameters is fixed here, so the bands must not become fewer afterwards.
    explicit YBandAutomation(YEqualizerBase& equalizer)
        : YAutomationAdapter(kKinds * static_cast<int32_t>(equalizer.Bands().size())), equalizer_(equalizer) {}

    void SetParameter(int32_t index, double value, bool quiet) override;
    double GetParameter(int32_t index) override;
    void GetParameters(double* values) override;
    YString GetParameterName(int32_t index) override;
    YString GetParameterValueNameFrom01(int32_t index, double value) override;
    double ParseParameterValueName(int32_t index, const YString& text) override;
    bool IsParameterInterpolated(int32_t index) override { return KindOf(index) != Enable && KindOf(index) != Type; }

private:
    // An eighth kind, even at the end, would move the parameters of all bands but the first.
    enum Kind : int32_t { Enable, Frequency, Gain, Q, Type, Harmonics, HarmonicsSemitones };
    static constexpr int32_t kKinds = 7;

    // Index 16 is the gain of the third band: 16 % 7 = 2 and 16 / 7 = 2.
    static Kind KindOf(int32_t index) { return static_cast<Kind>(index % kKinds); }
    BandPoint& BandOf(int32_t index) { return equalizer_.Bands()[index / kKinds]; }

    static double Read(const BandPoint& band, Kind kind);  // 0 to 1
    static void Write(BandPoint& band, Kind kind, double value);
    YString TextOf(const BandPoint& band, Kind kind) const;

    YEqualizerBase& equalizer_;
};
