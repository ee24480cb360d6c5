#include "audio/formats/shell/hosts_values.h"

#include <gtest/gtest.h>

#include "audio/formats/shell/host_messages.h"
#include "support/test_clock.h"

namespace {

constexpr uint32_t kGain = 3;
constexpr int32_t kCount = 5;

// A plug-in's parameter between its user and its host.
struct HostsValues : testing::Test {
    void UserSets(double value) {
        current = value;
        values.Change(kGain);
    }
    void HostIsTold() {
        values.NoteTelling(kGain, current);
        values.NoteTold(kGain, current);
    }
    void HostSays(double value) {
        if (values.Hear(kGain, value)) Take(value);
    }
    // With every block of 20 ms
    void HostSaysFor(double milliseconds, double value) {
        for (double time = 0; time < milliseconds; time += 20) {
            HostSays(value);
            Pass(20);
        }
    }
    void Pass(double milliseconds) {
        AddMilliseconds(milliseconds);
        if (!values.HasWaits()) return;
        values.EndWaits(false, [this](uint32_t id, std::optional<double> value) {
            EXPECT_EQ(id, kGain);
            if (value) {
                Take(*value);
            } else {
                ++told_again;
                HostIsTold();
            }
        });
    }
    void Take(double value) {
        current = value;
        values.NoteTaken(kGain, value, current);
    }

    const StoppedClock clock;
    YHostsValues values{kCount};
    double current = 0;
    int told_again = 0;
};

TEST_F(HostsValues, CountAtOnceWhereTheUserHasChangedNothing) {
    HostSays(0.5);
    EXPECT_EQ(current, 0.5);
    HostSays(0.25);
    EXPECT_EQ(current, 0.25);
    EXPECT_FALSE(values.HasWaits());
}

TEST_F(HostsValues, HandedBackOrRepeatedAreNoNews) {
    HostSays(0.5);
    current = 0.75;  // by a preset, of which the host has yet to hear
    HostSays(0.5);
    EXPECT_EQ(current, 0.75);
    HostIsTold();
    HostSays(0.7500004);  // rounded on a scale of its own
    EXPECT_EQ(current, 0.75);
    HostSays(0.5);
    EXPECT_EQ(current, 0.5);
}

TEST_F(HostsValues, AreNoNewsWhileTheHostIsStillBeingToldThem) {
    values.Replace(kGain, current = 0.75);
    values.NoteTelling(kGain, current);
    values.Replace(kGain, current = 0.5);  // another preset
    HostSays(0.75);
    EXPECT_EQ(current, 0.5);
    values.NoteTold(kGain, 0.75);
    HostIsTold();
    HostSays(0.25);
    EXPECT_EQ(current, 0.25);
}

TEST_F(HostsValues, OfEarlierPresetsAreNoNewsOnceEach) {
    const auto choose_presets = [this](std::initializer_list<double> presets) {
        for (const double value : presets) {
            values.Replace(kGain, current = value);
            HostIsTold();
        }
    };
    choose_presets({1, 0.5, 1, 0});
    for (const double late : {1.0, 0.5, 1.0}) {
        HostSays(late);
        EXPECT_EQ(current, 0);
    }
    HostSays(1);  // of its own will
    EXPECT_EQ(current, 1);

    choose_presets({1, 0.5, 0});
    HostSays(0.5);  // which came in the same block as the first
    HostSays(1);
    EXPECT_EQ(current, 1);

    choose_presets({1, 0});
    Pass(600);  // this host hands nothing back
    HostSays(1);
    EXPECT_EQ(current, 1);
}

TEST_F(HostsValues, WaitForHalfASecondAfterTheUsersChangeAndForAnotherOnceTheHostHasHeard) {
    UserSets(0.75);
    HostSaysFor(400, 0.25);
    HostIsTold();
    HostSaysFor(480, 0.25);
    EXPECT_EQ(current, 0.75);
    HostSaysFor(40, 0.25);
    EXPECT_EQ(current, 0.25);
    EXPECT_FALSE(values.HasWaits());

    UserSets(0.75);  // of which this host never hears
    HostSaysFor(480, 0.5);
    EXPECT_EQ(current, 0.75);
    HostSaysFor(40, 0.5);
    EXPECT_EQ(current, 0.5);
    UserSets(0.75);
    Pass(600);
    HostIsTold();  // at last
    Pass(100);
    HostSays(0.25);
    EXPECT_EQ(current, 0.75);
    Pass(400);
    EXPECT_EQ(current, 0.25);
}

// A lane that yields; the block that brings the user's value brings the lane's last one behind it.
TEST_F(HostsValues, ThatMayBeOlderThanTheUsersChangeAreAnsweredWithIt) {
    HostSays(0.25);
    UserSets(0.75);
    Pass(20);
    HostIsTold();
    Pass(40);  // one long block
    HostSays(0.75);
    HostSays(0.25);
    Pass(440);
    EXPECT_EQ(told_again, 0);
    Pass(20);
    EXPECT_EQ(told_again, 1);
    HostSaysFor(2000, 0.75);
    EXPECT_EQ(current, 0.75);
    EXPECT_EQ(told_again, 1);
    HostIsTold();  // once more, though nobody has changed it
    HostSays(0.5);
    EXPECT_EQ(current, 0.5);
}

TEST_F(HostsValues, OfWhichNoneIsLostWhileTheLastOneIsTaken) {
    UserSets(0.75);
    HostIsTold();
    AddMilliseconds(100);
    HostSays(0.25);
    AddMilliseconds(500);
    values.EndWaits(false, [this](uint32_t, std::optional<double> value) {
        HostSays(0.5);  // on the audio thread
        Take(*value);
    });
    Pass(1000);
    EXPECT_EQ(current, 0.5);
}

TEST_F(HostsValues, OfWhichTheLastCounts) {
    UserSets(0.75);
    HostIsTold();
    Pass(100);
    HostSays(0.25);  // the host's undo
    HostSays(0.5);
    Pass(400);
    EXPECT_EQ(current, 0.5);

    UserSets(0.75);
    HostIsTold();
    Pass(100);
    HostSays(0.25);
    HostSays(0.75);  // and its redo
    Pass(400);
    EXPECT_EQ(current, 0.75);

    UserSets(0.5);
    HostIsTold();
    Pass(100);
    HostSays(0.25);
    UserSets(0.6);  // the newer one
    HostIsTold();
    Pass(600);
    EXPECT_EQ(current, 0.6);
    EXPECT_EQ(told_again, 0);
}

TEST_F(HostsValues, DontWaitAfterAPresetOrALoad) {
    UserSets(0.75);
    HostIsTold();
    current = 0.5;
    values.Replace(kGain, current);
    HostSays(0.75);  // late
    EXPECT_EQ(current, 0.5);
    HostIsTold();
    HostSays(0.25);
    EXPECT_EQ(current, 0.25);
    HostSays(0.5);
    EXPECT_EQ(current, 0.5);

    UserSets(0.75);  // and a preset replaces it before the host has heard of it
    current = 0.6;
    values.Replace(kGain, current);
    HostIsTold();
    HostSays(0.25);
    EXPECT_EQ(current, 0.25);

    UserSets(0.75);
    HostIsTold();
    current = 0.5;
    EXPECT_FALSE(values.Load(kGain, current, false));
    HostSays(0.5);
    HostSays(0.75);  // late
    EXPECT_EQ(current, 0.5);
    HostSays(0.25);
    EXPECT_EQ(current, 0.25);
}

// Or else a project would be changed as soon as it is opened.
TEST_F(HostsValues, AreCorrectedAfterALoadOnlyWhereTheHostWouldRepeatAnother) {
    const auto is_corrected = [this](double loaded) {
        current = loaded;
        return values.Load(kGain, current, true);
    };
    EXPECT_FALSE(is_corrected(0.5)) << "The host has said nothing yet.";
    HostSays(0.5);
    EXPECT_FALSE(is_corrected(0.5));
    EXPECT_TRUE(is_corrected(0.25));
    HostSays(0.5);
    EXPECT_EQ(current, 0.25);
    HostIsTold();
    EXPECT_FALSE(is_corrected(0.25));
}

// For a project that is saved meanwhile
TEST_F(HostsValues, CanBeTakenWhileTheyWait) {
    UserSets(0.75);
    HostIsTold();
    const auto take = [this](uint32_t, std::optional<double> value) { Take(*value); };
    HostSays(0.25);
    values.EndWaits(true, take);
    EXPECT_EQ(current, 0.75) << "It may be older.";
    Pass(100);
    HostSays(0.25);
    values.EndWaits(true, take);
    EXPECT_EQ(current, 0.25);
    HostSays(0.5);
    EXPECT_EQ(current, 0.25);
    Pass(400);
    EXPECT_EQ(current, 0.5);
}

TEST(HostsValuesOfAll, AreKnownAsThePluginRoundsThem) {
    YHostsValues values(kCount);
    for (const uint32_t id : {kGain, YHostMessages::kBypass}) {
        values.NoteTaken(id, 0.3, 0.25);
        EXPECT_FALSE(values.Hear(id, 0.3));
        EXPECT_FALSE(values.HasChanged(id, 0.25));
        EXPECT_TRUE(values.HasChanged(id, 0.3));
    }
}

}  // namespace
