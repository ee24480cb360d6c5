/*
 * Plays short scenes in which the user's turns, presets and loaded states meet values from the
 * host, once for each kind of host. Tests act through the session, let its time pass with Go, and
 * then compare the plug-in's value with what the host knows or with what is heard. The second
 * fixture adds a lane of automation on the gain, which competes with the user's drag.
 */
#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "base/core/threads/gui_thread.h"
#include "support/plugins/session.h"

// The user and the host turn the same parameters, and the host hands back late what it is told.

namespace {

using Mode = AutomationLane::Mode;
constexpr int kGain = Session::kGain, kSwitch = Session::kSwitch;

class HostAndUser : public testing::TestWithParam<Format> {
protected:
    // It has to stay the first member, as the two references below are bound to parts of it.
    Session session{GetParam()};
    Host& host = *session.host;
    TestPlugin& plugin = session.plugin;
};

INSTANTIATE_TEST_SUITE_P(, HostAndUser, testing::Values(Format::VST2, Format::VST3, Format::VST3Repeating, Format::AAX),
                         [](const auto& info) { return ToString(info.param); });

// Each step of a drag starts from the value that the parameter has by then.
TEST_P(HostAndUser, NoStepOfADragIsUndone) {
    plugin.SetParameter(kGain, 0, false);
    // A hundred steps of 0.01 make 1. The waits run from 0 to 30 ms, so an old value from the host
    // may come at various points of the drag, and any step it took back would be missing in the
    // sum.
    for (int step = 1; step <= 100; ++step) {
        session.Turn(kGain, plugin.GetParameter(kGain) + 0.01);
        session.Go(step % 7 * 5);
    }
    EXPECT_NEAR(plugin.GetParameter(kGain), 1, 1e-9);
}

TEST_P(HostAndUser, AutomationArrivesWhileTheUserTurnsAnotherParameter) {
    host.callback_time = std::chrono::milliseconds(1);
    std::atomic<bool> done = false;
    std::thread user([&] {
        for (int i = 0; !done; ++i) {
            session.Turn(kGain, i % 100 / 100.0);
            session.Listen();
        }
    });
    // Only the switch is counted here, which the user thread leaves alone. Any difference is thus
    // a value from the host that the block after it didn't bring.
    int lost = 0;
    for (int step = 0; step < 300; ++step) {
        const double value = step % 10 / 10.0;
        host.SetParameter(kSwitch, value);
        host.Render({std::vector<float>(64)});
        lost += std::abs(plugin.GetParameter(kSwitch) - value) > 1e-6;
        AddMilliseconds(2);
        std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    done = true;
    user.join();
    EXPECT_EQ(lost, 0);
}

// It sends none while it randomises all of them.
TEST_P(HostAndUser, AutomationArrivesWhileThePluginItselfSendsNone) {
    const YAudioPlugin::AutomationSuppressor suppressor(plugin);
    host.SetParameter(kSwitch, 1);
    session.Play();
    EXPECT_EQ(plugin.GetParameter(kSwitch), 1);
}

// Under the thread sanitizer it shows whether they share what the host has set up.
TEST_P(HostAndUser, TheHostChangesTheRateWhileTheEditorPrepares) {
    std::thread editor([&] {
        for (int i = 0; i < 50; ++i) YGuiThread::Call([&] { plugin.InitProcessing(); });
    });
    // The two rates alternate, so that each start really changes something while the other thread
    // prepares.
    for (int i = 0; i < 50; ++i) host.Start(i % 2 == 0 ? 44100 : 48000, 512);
    editor.join();
    EXPECT_EQ(session.Play(), 1);
}

TEST_P(HostAndUser, AgreeAlsoWhenBothHaveTurnedTheSameAtOnce) {
    session.Turn(kGain, 0.25);
    host.SetParameter(kGain, 0.75);
    session.Go(1500);
    EXPECT_EQ(plugin.GetParameter(kGain), *host.Known(kGain));
}

// Some hosts go on with what they knew before it.
TEST_P(HostAndUser, ALoadedStateStays) {
    host.SetParameter(kGain, 0.25);
    session.Go(100);
    session.LoadState(0.75, 1);
    session.Go(1000);
    EXPECT_EQ(plugin.GetParameter(kGain), 0.75);
    EXPECT_EQ(host.Known(kGain), 0.75);
}

TEST_P(HostAndUser, NoPresetTakesAValueOfAnEarlierOneThatTheHostHandsBackLate) {
    session.block = 2048;
    std::mt19937 random(1);
    for (int preset = 0; preset < 200; ++preset) {
        // The gain is 0, 0.25, 0.5 or 0.75, and the switch 0 or 1. A double holds them all
        // exactly, so they can be compared without a tolerance.
        const double gain = random() % 4 / 4.0, other = random() % 2;
        session.LoadPreset(gain, other);
        for (uint32_t blocks = random() % 3 + 1; blocks > 0; --blocks) {
            session.Go(1);
            ASSERT_EQ(plugin.GetParameter(kGain), gain) << preset;
            ASSERT_EQ(plugin.GetParameter(kSwitch), other) << preset;
        }
    }
}

TEST_P(HostAndUser, NoPresetTakesAValueOfTheDragBeforeIt) {
    for (int step = 1; step <= 20; ++step) {  // all of it on its way in buffers of 8192 samples
        session.Turn(kGain, step / 20.0);
        session.Pass(15);
        session.Listen();
    }
    session.Go(1);
    // The drag went in steps of 0.05, so 0.33 can't be mistaken for one of its values.
    session.LoadPreset(0.33, 0);
    for (int block = 0; block < 3; ++block) {
        session.Go(1);
        EXPECT_EQ(plugin.GetParameter(kGain), 0.33);
    }
}

// --- lanes of automation ---

struct LaneCase {
    Format format;
    Mode mode;
};

class LaneAndUser : public testing::TestWithParam<LaneCase> {
protected:
    static constexpr double kLane = 0.5;

    LaneAndUser() {
        // The members are initialised before this body runs, so the host can be used here. A
        // second then passes, so that the lane is in play before a test begins.
        host.automation_lanes[kGain] = {kLane, GetParam().mode};
        session.block = 1024;
        session.Go(1000);
    }

    Session session{GetParam().format};
    Host& host = *session.host;
};

INSTANTIATE_TEST_SUITE_P(, LaneAndUser,
                         testing::Values(LaneCase{Format::VST2, Mode::Play},  // it knows no gestures to yield to
                                         LaneCase{Format::VST3, Mode::Play}, LaneCase{Format::VST3, Mode::Touch},
                                         LaneCase{Format::VST3, Mode::Latch}, LaneCase{Format::AAX, Mode::Play},
                                         LaneCase{Format::AAX, Mode::Touch}, LaneCase{Format::AAX, Mode::Latch}),
                         [](const auto& info) {
                             return ToString(info.param.format) +
                                    AutomationLane::kModeNames[static_cast<int>(info.param.mode)];
                         });

TEST_P(LaneAndUser, ADragIsHeardSmoothlyAndThenTheLaneOrWhatItHasRecorded) {
    ASSERT_TRUE(host.OpenEditor(1));
    double user = kLane;
    int jumps = 0;
    // Every block has to have the user's latest value. The function holds references to locals of
    // the test, which the session outlives, so it is taken out again below.
    session.on_block = [&](float heard) { jumps += std::abs(heard - user) > 1e-6; };
    session.holds_mouse = true;
    for (int step = 0; step < 100; ++step) {
        // The drag goes from 0.5 down to 0.1 and rests for 1.5 s at step 50, longer than a gesture
        // lasts without a move. As the mouse is still held, the lane mustn't come back.
        user -= 0.004;
        session.Turn(kGain, user);
        session.Go(step == 50 ? 1500 : 20);  // once the hand rests
    }
    session.holds_mouse = false;
    session.Go(300);
    EXPECT_EQ(jumps, 0);

    session.on_block = {};
    session.Go(GetParam().mode == Mode::Play ? 300 : 1500);  // a gesture ends a second after its last move
    // After Latch the 0.1 of the user remains, otherwise the 0.5 of the lane returns.
    EXPECT_NEAR(session.Play(), GetParam().mode == Mode::Latch ? user : kLane, 1e-6);
    EXPECT_NEAR(session.Play(), *host.Known(kGain), 1e-6);
    if (GetParam().mode == Mode::Latch) {
        // Stopping ends what is merely latched, so that the value heard afterwards has to come
        // from the lane.
        host.PlaySong(false);
        host.PlaySong(true);
        session.Go(6000);
        EXPECT_NEAR(session.Play(), user, 1e-6) << "It isn't in the lane.";
    }
    host.CloseEditor();
}

}  // namespace
