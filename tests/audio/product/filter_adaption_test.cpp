/*
 * Checks that YFilterAdaption turns a target curve into a few filter bands that follow it closely.
 * Wanted builds a curve in dB from known filter sections or a tilt, Adapt chooses the bands, and
 * Left subtracts their response and measures what remains. Both helpers work on the points of
 * MatchingAxis and at 44100 Hz, the rate that Adapt is given too, so the levels can be compared
 * point by point. Further tests cover pass filters and a curve with a NaN.
 */
#include "audio/product/filter_adaption.h"

#include <gtest/gtest.h>

#include <cmath>

#include "audio/product/edition.h"
#include "base/core/exception.h"
#include "base/dsp/filters/filter_response.h"

namespace {

using YAudioFilters::FilterType;

struct Section {
    FilterType type;
    double gain, frequency, q;
};

// What an equalizer must add to undo the sections, or to follow a tilt.
YSpectrum Wanted(const std::vector<Section>& colouring, double db_per_octave = 0) {
    YSpectrum curve;
    for (int i = 0; i < kYSpectrumPoints; ++i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        // The tilt crosses 0 dB at 632 Hz: with -3 dB per octave, 1264 Hz gets -3 dB and 316 Hz
        // gets +3 dB.
        double level = db_per_octave * std::log2(frequency / 632);
        for (const auto& s : colouring) {
            YAudioFilters::Filter<double> filter;
            YAudioFilters::Design(filter, s.type, s.gain, s.frequency, 44100, s.q);
            const double sine_square = YAudioFilters::SquaredMagnitude::SineSquareOf(frequency, 44100);
            // The quotient is a squared magnitude, hence 10 and not 20 before the logarithm: a
            // quotient of 4 is about 6 dB. It is subtracted because the curve has to cancel the
            // section.
            level -= 10 * std::log10(NumeratorOf(filter)(sine_square) / DenominatorOf(filter)(sine_square));
        }
        curve[i] = static_cast<float>(level);
    }
    return curve;
}

struct Distance {
    double rms, largest;
};

// Between a curve and the bands, from 40 Hz to 16 kHz.
Distance Left(YSpectrum curve, const std::vector<YAdaptedBand>& bands) {
    double sum = 0, largest = 0;
    int count = 0;
    for (int i = 0; i < kYSpectrumPoints; ++i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        if (frequency < 40 || frequency > 16000) continue;
        // Starts from the curve itself, so that an empty list of bands yields the size of the
        // uncorrected curve.
        double left = curve[i];
        for (const auto& band : bands) {
            YAudioFilters::Filter<double> filter;
            YAudioFilters::Design(filter, band.type, band.gain, band.frequency, 44100, band.q);
            const double sine_square = YAudioFilters::SquaredMagnitude::SineSquareOf(frequency, 44100);
            // In the linear-phase edition, types that come after HighShelf in the enumeration
            // count with double their level, 12 dB instead of 6 for a quotient of 4. This depends
            // on the order of FilterType.
            const bool twice = kLinearPhaseEdition && band.type > FilterType::HighShelf;
            left -=
                (twice ? 20 : 10) * std::log10(NumeratorOf(filter)(sine_square) / DenominatorOf(filter)(sine_square));
        }
        sum += left * left;
        largest = std::max(largest, std::fabs(left));
        ++count;
    }
    return {std::sqrt(sum / count), largest};
}

TEST(FilterAdaption, ExplainsACurveWithFewBands) {
    const std::vector<Section> two = {{FilterType::Peak, 6, 1000, 1}, {FilterType::HighShelf, -6, 6000, 0.7071}};
    const std::vector<Section> six = {{FilterType::Peak, 5, 70, 1.2}, {FilterType::Peak, -6, 180, 1.5},
                                      {FilterType::Peak, 4, 420, 2},  {FilterType::Peak, -5, 1100, 1.4},
                                      {FilterType::Peak, 6, 2900, 2}, {FilterType::Peak, -4, 7500, 1}};
    // Each curve comes with 4 and with 10 bands, and the limits get tighter with more bands: for
    // the six peaks the permitted rms falls from 1.7 to 1.05 dB.
    const struct {
        const char* name;
        YSpectrum curve;
        int bands;
        Distance at_most;
    } cases[] = {
        {"peak and shelf", Wanted(two), 4, {0.52, 1.2}}, {"peak and shelf", Wanted(two), 10, {0.3, 1}},
        {"six peaks", Wanted(six), 4, {1.7, 3.9}},       {"six peaks", Wanted(six), 10, {1.05, 2.3}},
        {"tilt", Wanted({}, -3), 4, {0.3, 0.65}},        {"tilt", Wanted({}, -3), 10, {0.16, 0.4}},
    };
    YFilterAdaption adaption;
    for (const auto& c : cases) {
        const auto bands = adaption.Adapt(c.curve, 44100, c.bands, false, YFAAlgorithm::Default);
        ASSERT_EQ(bands.size(), static_cast<size_t>(c.bands));
        const auto left = Left(c.curve, bands);
        EXPECT_LE(left.rms, c.at_most.rms) << c.name << ", " << c.bands << " bands";
        EXPECT_LE(left.largest, c.at_most.largest) << c.name << ", " << c.bands << " bands";
        for (const auto& band : bands) {
            EXPECT_LE(band.type, FilterType::HighShelf);
            EXPECT_LE(std::fabs(band.gain), 24);
        }
        const auto optimized = adaption.Adapt(c.curve, 44100, c.bands, false, YFAAlgorithm::Optimized);
        // The baseline is the curve without any bands. A curve with an rms of 3 dB may keep at
        // most 1.8 dB.
        EXPECT_LE(Left(c.curve, optimized).rms, 0.6 * Left(c.curve, {}).rms) << c.name;
    }
}

TEST(FilterAdaption, FindsAPassFilterWhenItMay) {
    YFilterAdaption adaption;
    YSpectrum curve = Wanted({{FilterType::HighPass, 0, 200, 0.7071}});
    // Wanted gives the inverse of the high-pass, so the sign is turned to get the response of the
    // filter itself. The factor 2 matches the doubled level in Left: where the filter has -3 dB,
    // the linear-phase edition is asked for -6 dB.
    for (float& value : curve) value *= kLinearPhaseEdition ? -2 : -1;
    const auto bands = adaption.Adapt(curve, 44100, 1, true, YFAAlgorithm::Default);
    EXPECT_EQ(bands[0].type, FilterType::HighPass);
    EXPECT_NEAR(bands[0].frequency, 200, 10);
    EXPECT_EQ(bands[0].gain, 0);
}

TEST(FilterAdaption, RefusesACurveWithGaps) {
    YFilterAdaption adaption;
    YSpectrum curve = {};
    // One NaN in an otherwise flat curve must be enough for an exception instead of bands.
    curve[700] = NAN;
    EXPECT_THROW(adaption.Adapt(curve, 44100, 4, true, YFAAlgorithm::Default), YException);
}

}  // namespace
