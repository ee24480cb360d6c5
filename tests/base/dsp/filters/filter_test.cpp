/*
 * Checks filter designs by computing their frequency response from the coefficients and comparing
 * it in decibels with known values. A design call fills a single section or a cascade, and a
 * helper evaluates the resulting transfer function at one frequency. The last test runs audio
 * through a cascade instead, because what it checks is the state kept between calls.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

#include "base/core/exception.h"
#include "base/dsp/filters/filter_cascade.h"

using namespace YAudioFilters;

namespace {

double ResponseDb(const Filter<double>& filter, double frequency) {
    // This is the unit delay, z to the power -1, at the given frequency. The feedback coefficients
    // are stored negated, hence the minus signs in the denominator below.
    const auto z = std::polar(1.0, -2 * std::numbers::pi * frequency / filter.sample_rate);
    return 20 * std::log10(std::abs((filter.b0 + filter.b1 * z + filter.b2 * z * z) /
                                    (1.0 - filter.minus_a1 * z - filter.minus_a2 * z * z)));
}

TEST(Filter, HasTheGainItsTypePromisesAtTheFrequenciesThatMatter) {
    // Shelves reach half their decibel gain at the design frequency, so 6 gives 3. With a Q of
    // 1/sqrt(2) the second-order passes have half the power there, 10 * log10(0.5) = -3.0103, and
    // a decade into the stop band they are 40 dB down.
    const struct {
        FilterType type;
        double gain, q, frequency, expected;
    } cases[] = {
        {FilterType::Peak, 6, 2, 1000, 6},
        {FilterType::Peak, 6, 2, 20, 0},
        {FilterType::Peak, -12, 0.7, 1000, -12},
        {FilterType::LowShelf, 6, 0.7071, 10, 6},
        {FilterType::LowShelf, 6, 0.7071, 1000, 3},
        {FilterType::LowShelf, 6, 0.7071, 20000, 0},
        {FilterType::HighShelf, -8, 0.7071, 10, 0},
        {FilterType::HighShelf, -8, 0.7071, 1000, -4},
        {FilterType::HighShelf, -8, 0.7071, 22000, -8},
        {FilterType::LowPass, 0, std::numbers::sqrt2 / 2, 1000, -3.0103},
        {FilterType::HighPass, 0, std::numbers::sqrt2 / 2, 1000, -3.0103},
        {FilterType::HighPass, 0, std::numbers::sqrt2 / 2, 100, -40},
        {FilterType::BandPass, 0, 3, 1000, 0},
        {FilterType::AllPass, 0, 3, 700, 0},
        {FilterType::OnePoleLowPass, 0, 1, 10, 0},
        {FilterType::OnePoleHighPass, 0, 1, 20000, 0},
    };
    for (const auto& c : cases) {
        Filter<double> filter;
        Design(filter, c.type, c.gain, 1000, 48000, c.q);
        EXPECT_NEAR(ResponseDb(filter, c.frequency), c.expected, 0.05)
            << "type " << static_cast<int>(c.type) << " at " << c.frequency << " Hz";
    }
}

TEST(Filter, OnePoleTypesHaveNoBiquadForm) {
    Filter<double> filter;
    filter.type = FilterType::OnePoleLowPass;
    EXPECT_THROW(filter.DesignBiquad(1), YException);
}

TEST(FilterCascade, ButterworthQualityFactorsAreThePublishedOnes) {
    // The comparison is exact, so the function must return these ten-decimal values; 1/sqrt(2) in
    // full double precision would fail. Index 0 has the sharpest section.
    EXPECT_EQ(ButterworthQ(1, 0), 0.7071067812);
    EXPECT_EQ(ButterworthQ(3, 0), 1.9318516526);
    EXPECT_EQ(ButterworthQ(3, 2), 0.5176380902);
    EXPECT_EQ(ButterworthQ(10, 0), 6.3727474216);
    EXPECT_EQ(ButterworthQ(10, 9), 0.5015460992);
}

TEST(FilterCascade, KWeightingFollowsThePublishedCoefficientsAt48kHz) {
    FilterCascade<2> cascade;
    DesignKWeighting(cascade, 48000);
    Filter<double> published[2];
    // The published feedback coefficients appear with their signs turned, to suit minus_a1 and
    // minus_a2.
    published[0] = {.sample_rate = 48000,
                    .b0 = 1.53512485958697,
                    .b2 = 1.19839281085285,
                    .minus_a2 = -0.73248077421585,
                    .b1 = -2.69169618940638,
                    .minus_a1 = 1.69065929318241};
    published[1] = {
        .sample_rate = 48000, .b0 = 1, .b2 = 1, .minus_a2 = -0.99007225036621, .b1 = -2, .minus_a1 = 1.99004745483398};
    for (const double frequency : {20.0, 100.0, 997.0, 3000.0, 10000.0, 20000.0}) {
        // Sections in series multiply their gains, so their decibels add.
        EXPECT_NEAR(ResponseDb(cascade.sections[0], frequency) + ResponseDb(cascade.sections[1], frequency),
                    ResponseDb(published[0], frequency) + ResponseDb(published[1], frequency), 0.04)
            << frequency;
    }
}

TEST(FilterCascade, NewCoefficientsKeepTheSoundGoing) {
    FilterCascade<4> cascade;
    FilterCascade<4>::States states;
    cascade.DesignLowPass(200, 48000, 2);
    std::vector<float> block(4800, 1.0f);
    cascade.Process(states, block.data(), block.data(), 4800);
    EXPECT_NEAR(block.back(), 1, 1e-4);

    cascade.DesignLowPass(220, 48000, 2);
    // The states still hold the settled output of 1, and a low pass leaves a constant unchanged,
    // so only a small disturbance is allowed after the redesign.
    std::fill(block.begin(), block.end(), 1.0f);
    cascade.Process(states, block.data(), block.data(), 4800);
    for (const float sample : block) ASSERT_NEAR(sample, 1, 0.2);  // a cleared filter would start from 0
}

}  // namespace
