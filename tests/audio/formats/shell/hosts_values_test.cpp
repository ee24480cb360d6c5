#include "audio/formats/shell/hosts_values.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t kGain = 3, kOther = 4;
constexpr int32_t kCount = 5;
using Values = std::vector<double>;

// A plug-in's parameter between its user and its host, with time in between.
struct Parameter {
    void UserSets(double value) { current = value; }
    void HostIsTold() { values.Tell(kGain, current, ++now); }
    bool HostSays(double value) {
        const bool news = values.IsNews(kGain, value, current, may_play, ++now);
        if (news) current = value;
        return news;
    }
    // Those that count
    Values HostSays(const Values& all) {
        Values news;
        for (const double value : all) {
            if (HostSays(value)) news.push_back(value);
        }
        return news;
    }

    // With every block; whether it counts at last
    bool HostSaysForASecond(double value) {
        bool news = false;
        for (int block = 0; block < 10; ++block) {
            now += 100;
            news = HostSays(value);
        }
        return news;
    }

    YHostsValues values{kCount};
    double current = -1;
    bool may_play = true;
    int64_t now = 0;
};

TEST(HostsValues, AreTheHostsOwnOrOnlyHandedBack) {
    const struct {
        const char* what;
        Values told, said, news;
    } cases[] = {
        {"nothing was told", {}, {0.5}, {0.5}},
        {"all come back", {0.1, 0.2, 0.3}, {0.1, 0.2, 0.3}, {}},
        {"merged into the last", {0.1, 0.2, 0.3}, {0.3, 0.1}, {0.1}},
        {"there and back again", {0.1, 0.2, 0.1, 0.2}, {0.1, 0.2, 0.1, 0.2}, {}},
        {"rounded on the host's scale", {0.1}, {0.1000001}, {}},
        {"what was told before the host's own value comes again after it",
         {0.1, 0.2},
         {0.7, 0.1, 0.2},
         {0.7, 0.1, 0.2}},
    };
    for (const auto& c : cases) {
        Parameter parameter;
        for (const double value : c.told) parameter.values.Tell(kGain, value, 0);
        parameter.values.Tell(kOther, 0.7, 0);
        EXPECT_EQ(parameter.HostSays(c.said), c.news) << c.what;
        EXPECT_FALSE(parameter.values.IsNews(kOther, 0.7, 0.7, true, 0)) << c.what;
    }
}

TEST(HostsValues, OfAnOlderTimeDontUndoWhatTheUserSetAfterTheHost) {
    Parameter parameter;
    parameter.UserSets(0.1);
    parameter.HostIsTold();
    EXPECT_TRUE(parameter.HostSays(0.7));
    parameter.UserSets(0.3);  // it will hear of that later
    EXPECT_FALSE(parameter.HostSays(0.1));
}

TEST(HostsValues, AreExpectedBackForHalfASecond) {
    Parameter parameter;
    parameter.values.Tell(kGain, 0.1, 1000);
    parameter.values.Tell(kGain, 0.2, 1001);
    EXPECT_TRUE(parameter.values.WasTold(kGain, 0.1, 1500));
    EXPECT_FALSE(parameter.values.WasTold(kGain, 0.1, 1501));
    EXPECT_TRUE(parameter.values.IsNews(kGain, 0.1, 0.2, true, 1501));
    parameter.values.Tell(kGain, 0.2, 1001);
    EXPECT_FALSE(parameter.values.IsNews(kGain, 0.2, 0.2, true, 1501));
}

TEST(HostsValues, KeepTheNewestOfMoreThanTheyHaveRoomFor) {
    Parameter parameter;
    for (int i = 0; i <= 3000; ++i) parameter.values.Tell(kGain, i / 3000.0, 0);
    EXPECT_EQ(parameter.HostSays({2500 / 3000.0, 1}), Values());
}

// Carla and Audacity
TEST(HostsValues, SaidWithEveryBlockUndoNothing) {
    Parameter parameter;
    double hosts = 0;
    for (int step = 1; step <= 100; ++step) {
        parameter.UserSets(step / 100.0);
        if (hosts > 0) {
            EXPECT_FALSE(parameter.HostSays(hosts)) << step;
        }
        parameter.HostIsTold();
        if (hosts > 0) {
            EXPECT_FALSE(parameter.HostSays(hosts)) << step;  // with a block that was already on its way
        }
        hosts = parameter.current;
        EXPECT_FALSE(parameter.HostSays(hosts)) << step;
    }
    EXPECT_FALSE(parameter.HostSaysForASecond(hosts));
    parameter.UserSets(0.9);
    EXPECT_FALSE(parameter.HostSays(hosts));
    parameter.HostIsTold();
    EXPECT_TRUE(parameter.HostSays(0.4));  // moved there
    EXPECT_FALSE(parameter.HostSaysForASecond(0.4));
    parameter.UserSets(0.6);
    EXPECT_FALSE(parameter.HostSays(0.4));
    parameter.HostIsTold();
    parameter.HostSays(0.6);
    parameter.now += 600;
    EXPECT_TRUE(parameter.HostSays(0.4));  // moved back
    parameter.UserSets(0.6);
    EXPECT_FALSE(parameter.HostSays(0.4));
    parameter.now += 600;
    EXPECT_TRUE(parameter.HostSays(0.4));  // moved back again
}

// A project that was just opened
TEST(HostsValues, SaidWithEveryBlockAreKnownForThatWhereNoLaneCanPlay) {
    Parameter parameter;
    parameter.may_play = false;
    EXPECT_TRUE(parameter.HostSays(0.4));
    parameter.HostSays(0.4);
    parameter.UserSets(0.6);
    parameter.values.Announce(kGain, 0.4, 0.6);
    EXPECT_FALSE(parameter.HostSays(0.4));
    EXPECT_EQ(parameter.values.Read(kGain, 0.6), 0.6);
    parameter.may_play = true;
    EXPECT_FALSE(parameter.HostSays(0.4));
    parameter.now += 600;
    EXPECT_TRUE(parameter.HostSays(0.4));  // moved back, by a host that hands nothing back
    parameter.UserSets(0.6);
    parameter.values.Renew(kGain, 0.6);
    EXPECT_TRUE(parameter.HostSays(0.4));  // after a load
}

// A lane that insists says so right after it has handed back what it was told.
TEST(HostsValues, SaidWithEveryBlockUndoNothingAlsoAfterTheHostHasThrownASwitchBack) {
    Parameter parameter;
    parameter.HostSays(0);
    for (int click = 0; click < 3; ++click) {
        parameter.UserSets(1);
        if (click > 0) {
            EXPECT_FALSE(parameter.HostSays(0)) << click;
        }
        parameter.HostIsTold();
        parameter.HostSays({1, 1});
        EXPECT_TRUE(parameter.HostSays(0)) << click;
    }
}

// Ardour
TEST(HostsValues, OfAFlatLaneWinOverTheUser) {
    Parameter parameter;
    for (int step = 0; step < 10; ++step) {
        EXPECT_TRUE(parameter.HostSays(0.5));
        parameter.UserSets(0.6);
        EXPECT_TRUE(parameter.HostSays(0.5)) << step;  // in the same block
        parameter.UserSets(0.7);
        parameter.HostIsTold();
        EXPECT_EQ(parameter.HostSays(Values{0.7, 0.5}), Values{0.5}) << step;
        parameter.HostIsTold();  // that the user's move came to nothing
        EXPECT_EQ(parameter.HostSays(Values{0.5}), Values()) << step;
    }
}

// A lane that begins with what a command has just told looks like a repetition.
TEST(HostsValues, OfALaneThatInsistsCountAgain) {
    Parameter parameter;
    parameter.UserSets(0.5);
    parameter.HostIsTold();
    parameter.HostSays({0.5, 0.5, 0.5});
    for (int step = 0; step < 3; ++step) {
        parameter.UserSets(0.7);
        parameter.HostIsTold();
        parameter.HostSays({0.7, 0.5});
    }
    parameter.UserSets(0.6);
    EXPECT_TRUE(parameter.HostSays(0.5));
}

TEST(HostsValues, OfALaneThatInsistsCountAlsoInHostsThatHandNothingBack) {
    Parameter parameter;
    parameter.UserSets(0.5);
    parameter.HostIsTold();
    parameter.HostSays({0.5, 0.5});
    parameter.UserSets(0.7);
    parameter.HostIsTold();
    EXPECT_TRUE(parameter.HostSaysForASecond(0.5));
}

}  // namespace
