#include <gtest/gtest.h>

#include <cmath>

#include "audio/equalizer/band_design.h"
#include "audio/product/magnitude_filter.h"
#include "audio/product/zero_phase.h"
#include "base/dsp/filters/filter_response.h"
#include "base/primitives/processor.h"
#include "support/processor_time.h"

// The two ways to filter without phase shift, by themselves.

namespace {

using YAudioFilters::FilterType;

TEST(LinearPhase, ForwardsAndBackwardsTheImpulseResponseIsSymmetric) {
    YSectionSet set(2);
    set.Append(FilterType::LowShelf, 3, 200, 44100, 0.7);
    set.Append(FilterType::Peak, -5, 1000, 44100, 1);
    YZeroPhaseFilter filter;
    filter.Prepare(1, set.Capacity());
    constexpr int kPlace = 50000, kCentre = kPlace + YZeroPhaseFilter::kLatency;
    std::vector<float> samples(100000), result(samples.size());
    samples[kPlace] = 1;
    for (int i = 0; i < 100000; i += 500) {
        float* out = &result[i];
        const float* in = &samples[i];
        filter.Process(set, &in, &out, 500);
    }
    EXPECT_GT(std::fabs(result[kCentre + 100]), 1e-4);
    for (int i = 1; i < 5000; ++i) ASSERT_NEAR(result[kCentre - i], result[kCentre + i], 1e-6) << i;
}

TEST(LinearPhase, TheGainsOfAllBinsAreThoseOfTheSectionsAtEveryProcessorLevel) {
    const int32_t level = YSignal_ProcessorLevel;
    for (const auto& [tested, octaves] : {std::pair{0, 0.2}, {level, 0.2}, {level, 0.0}}) {
        YSectionSet set(46);  // at one low frequency the product of all would be too small for a double
        for (int i = 0; i < 45; ++i) {
            set.Append(FilterType::Peak, i % 2 ? 9 : -6, 25 * std::exp2(i * octaves), 44100, 0.5 + i);
        }
        set.Append(FilterType::LowPass, 0, 15000, 44100, 0.7);
        YMagnitudeTable table;
        table.Prepare(set.Capacity());
        table.Set(set, 0.75);
        YSignal_ProcessorLevel = tested;
        const float* gains = table.Gains();
        YSignal_ProcessorLevel = level;
        for (int bin = 0; bin < YMagnitudeTable::kFrame / 2; ++bin) {
            const double sine_square = YAudioFilters::SquaredMagnitude::SineSquareOf(bin, YMagnitudeTable::kFrame);
            double magnitude = 1;
            for (int i = 0; i < set.Count(); ++i) {
                magnitude *= std::sqrt(NumeratorOf(set[i])(sine_square) / DenominatorOf(set[i])(sine_square));
            }
            ASSERT_NEAR(gains[2 * bin] / (0.25 + 0.75 * magnitude), 1, 1e-6) << "level " << tested << ", bin " << bin;
            ASSERT_EQ(gains[2 * bin], gains[2 * bin + 1]);
        }
    }
}

TEST(LinearPhase, AFrameComputesOnlyTheBandsThatHaveMoved) {
    YSectionSet set(10 * kYSlotsPerBand);
    YMagnitudeTable table;
    table.Prepare(set.Capacity());
    const auto seconds_with = [&](int moving) {
        double best = 1;
        for (int run = 0; run < 30; ++run) {
            set.Clear();
            for (int band = 0; band < 10; ++band) {
                set.SkipTo(band * kYSlotsPerBand);
                for (int i = 0; i < 17; ++i) {
                    set.Append(FilterType::Peak, band < moving ? run % 2 + 1 : 3, 50 * (i + band + 1), 44100, 1);
                }
            }
            table.Set(set, 1);
            best = std::min(best, ProcessorSeconds([&] { table.Gains(); }));
        }
        return best;
    };
    EXPECT_LT(seconds_with(1), 0.5 * seconds_with(10));
}

}  // namespace
