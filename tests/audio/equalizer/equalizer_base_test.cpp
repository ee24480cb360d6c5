/*
 * Checks the equalizer's response in dB, its automation by numbered parameters and the Q that is
 * shown to the user. A six-band equalizer counts its designs, so a test can tell how often the
 * filters were computed. Parameters are written through the automation, and the curve follows when
 * a snapshot is refreshed. Allocations are counted too, because neither step may allocate.
 */
#include "audio/equalizer/equalizer_base.h"

#include <gtest/gtest.h>

#include <future>

#include "audio/equalizer/band_automation.h"
#include "audio/equalizer/value_q.h"
#include "support/allocations.h"

namespace {

class SixBands final : public YEqualizerBase {
public:
    SixBands() : YEqualizerBase({.band_count = 6, .q_scale = {20}}) { response_.sample_rate = 96000; }

    int designs = 0;

private:
    void Design() override {
        DesignBands();
        ++designs;
    }
};

TEST(CutFilters, HaveTheirSlopesAndRestAtTheEndsOfTheAxis) {
    SixBands equalizer;
    equalizer.LowCut = kYLog20Hz;
    equalizer.HighCut = kYLog20kHz;
    equalizer.Rebuild();
    EXPECT_NEAR(equalizer.ResponseDb(20), 0, 1e-3);
    EXPECT_NEAR(equalizer.ResponseDb(20000), 0, 1e-3);

    equalizer.LowCut = 3;
    // A cut is stored as the logarithm of its frequency, so 3 is 1000 Hz. From 100 down to 50 Hz
    // is one octave, far below the cut: slope 4 loses 48.16 dB there, eight times 6.02.
    for (const auto& [slope, db] : {std::pair{0, 6.02}, {1, 12.04}, {4, 48.16}}) {
        equalizer.LowCutSlope = slope;
        equalizer.Rebuild();
        EXPECT_NEAR(equalizer.ResponseDb(1000), -3, 0.3) << slope;
        EXPECT_NEAR(equalizer.ResponseDb(100) - equalizer.ResponseDb(50), db, 0.1) << slope;
    }
    equalizer.HighCut = 3;
    equalizer.Rebuild();
    // Both cuts now lie at 1000 Hz, and their 3 dB each add up.
    EXPECT_NEAR(equalizer.ResponseDb(1000), -6, 0.1);

    // Listening takes the place of the cuts: the steep low cut alone would leave next to nothing
    // at 100 Hz.
    equalizer.Listen({.ListenAtFrequency = true, .ListenFrequency = 100});
    EXPECT_NEAR(equalizer.ResponseDb(100), 0, 0.01);
}

TEST(BandAutomation, IsReadWhileTheEqualizerIsLocked) {
    SixBands equalizer;
    YBandAutomation automation(equalizer);
    equalizer.EditBand(1, [](BandPoint& band) { band.Y = 99; });
    // Declared before the lock and so destroyed after it. The future of std::async waits for its
    // task when destroyed; with the lock still held, a reader that needs it would hang the test
    // instead of failing it.
    std::future<double> gain;
    const YLockGuard lock(equalizer.DesignLock());
    // A band has seven parameters, so this is the gain of band 1. Its 99 lies beyond the range and
    // is read as the top, 1.
    gain = std::async(std::launch::async, [&] { return automation.GetParameter(7 + 2); });
    ASSERT_EQ(gain.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    EXPECT_EQ(gain.get(), 1);
}

TEST(BandAutomation, MovesTheCurveWithOneDesignOfWhatHasChanged) {
    SixBands equalizer;
    YBandAutomation automation(equalizer);
    equalizer.EditBands([](std::span<BandPoint> bands) {
        for (BandPoint& band : bands) band.Enabled = true;
    });
    const auto before = equalizer.TakeSnapshot();
    auto after = equalizer.TakeSnapshot();
    // Set to zero after the snapshots, so that just the 150 changes and the one refresh are
    // counted.
    equalizer.designs = 0;
    allocations = 0;
    for (int i = 0; i < 50; ++i) {
        for (const int kind : {1, 2, 3}) automation.SetParameter(2 * 7 + kind, 0.9 - i * 0.001, i % 2);
    }
    ASSERT_TRUE(equalizer.Refresh(after));  // as the editor does while the host stands still
    EXPECT_EQ(allocations, 0);
    EXPECT_EQ(equalizer.designs, 1);
    const double frequency = std::pow(10, after.bands[2].X);
    EXPECT_NEAR(after.response.Db(frequency), after.bands[2].Y, 0.1);
    // The older snapshot must keep its flat curve while the newer one is refreshed.
    EXPECT_NEAR(before.response.Db(frequency), 0, 0.1);
    for (int band = 0; band < 6; ++band) {
        EXPECT_EQ(after.response.bands[band].version != before.response.bands[band].version, band == 2) << band;
    }
    // Writing back what was just read must not count as a change, or the refresh would design
    // again for nothing.
    for (int i = 0; i < automation.Count(); ++i) automation.SetParameter(i, automation.GetParameter(i), false);
    EXPECT_FALSE(equalizer.Refresh(after)) << "nothing has changed";
}

TEST(BandAutomation, RandomSettingsMoveOnlyFrequencyGainAndQ) {
    SixBands equalizer;
    YBandAutomation automation(equalizer);
    automation.Randomize(1);
    for (int32_t i = 0; i < automation.Count(); ++i) {
        EXPECT_EQ(automation.GetParameter(i) != automation.GetParameterDefaultValue(i), i % 7 >= 1 && i % 7 <= 3) << i;
    }
}

TEST(BandQ, IsShownAndTypedAsTheFiltersOwn) {
    double q = 0;
    YValueQ value(&q, {10});
    value.SetDefault();
    EXPECT_EQ(value.GetValueText().UTF8(), "0.71");
    EXPECT_TRUE(value.SetValueText("1"));
    EXPECT_NEAR(q, 0.669, 0.001);
    EXPECT_FALSE(value.SetValueText("1"));
    // The stored number falls as the Q shown rises: a Q of 1 is stored as 0.669 and one of 20 as
    // 0.
    value.SetValueText("20");
    EXPECT_EQ(q, 0);
}

}  // namespace
