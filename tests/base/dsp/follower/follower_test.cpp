/*
 * Drives level followers, a sliding maximum and a note snapper with short inputs whose results can
 * be worked out by hand. Followers are set up, prepared for a rate of 1000 and then fed squared
 * amplitudes, while the level is read back as an amplitude. Most checks let a follower settle
 * first and then measure a single step.
 */
#include "base/dsp/follower/follower.h"

#include <gtest/gtest.h>

#include <random>

#include "base/dsp/spectral/note_snapper.h"

namespace {

// At this rate a time in seconds times 1000 is a number of samples, so 0.01 s is 10 samples and
// its one-step factor is exp(-0.1).
constexpr double kRate = 1000;

YDynamicsProcessorFollower Follower(const YFollowerSettings& settings) {
    YDynamicsProcessorFollower follower;
    follower.Setup(settings);
    follower.Prepare(kRate);
    return follower;
}

double Feed(YDynamicsProcessorFollower& follower, double amplitude, size_t count = 1) {
    std::vector<float> squares(count, static_cast<float>(amplitude * amplitude));
    follower.ProcessBlock(squares);
    return follower.Level();
}

TEST(Follower, StepsByEachLaw) {
    // One step keeps the share c = 0.905 of the distance to the target. Linear from 0.25 to 0.75
    // thus gives 0.75 - 0.5 * 0.905 = 0.298, while power does the same on squares and gives 0.332.
    const double c = std::exp(-0.1), low = 0.25, high = 0.75;
    const auto linear = [&](double y, double x) { return (y - x) * c + x; };
    const auto power = [&](double y, double x) { return std::sqrt(linear(y * y, x * x)); };
    const auto root = [&](double y, double x) { return std::pow(linear(std::sqrt(y), std::sqrt(x)), 2); };
    const auto log = [&](double y, double x, double speed) { return y * std::pow(x / y, speed * (1 - c)); };
    // The rows follow the numeric order of YFollowerLaw, with the attack result first and the
    // release result second.
    const std::pair<double, double> expected[] = {
        {log(low, high, 1), power(high, low)},   {root(low, high), linear(high, low)},
        {log(low, high, 1.4), root(high, low)},  {linear(low, high), log(high, low, 1)},
        {power(low, high), log(high, low, 1.4)}, {log(low, high, 2.9), log(high, low, 1.75 * 1.75)},
        {linear(low, high), linear(high, low)},  {log(low, high, 1), log(high, low, 1)},
    };
    for (int law = 0; const auto& [risen, fallen] : expected) {
        YFollowerSettings settings;
        settings.Attack = settings.Release = 0.01;
        settings.AttackMode = settings.ReleaseMode = static_cast<YFollowerLaw>(law++);
        auto follower = Follower(settings);
        // A thousand samples are 100 time constants, enough to forget the start.
        Feed(follower, low, 1000);
        EXPECT_NEAR(Feed(follower, high), risen, 1e-6) << law;
        Feed(follower, high, 1000);
        EXPECT_NEAR(Feed(follower, low), fallen, 1e-6) << law;
    }
}

TEST(Follower, ChoosesItsReleaseTimeByTheLevel) {
    // Half way from the threshold to full scale, with times of 10 and 110 samples
    const double samples[] = {110, 110, 110, 10 + 100 * std::sqrt(0.5), 60, 60};
    for (int mode = 0; const double time : samples) {
        YFollowerSettings settings;
        // The cast assigns only the base part, so the other settings keep their values.
        static_cast<YFollowerTimes&>(settings) = {.Attack = 0.01, .Release = 0.11};
        settings.Threshold = 0.5;
        settings.ReleaseMode = YFollowerLaw::Slow;
        settings.ReleaseTimeMode = static_cast<YReleaseTimeMode>(mode++);
        auto follower = Follower(settings);
        Feed(follower, 0.75, 16000);
        // With no input, one step multiplies the level by exp(-1 / time), which reveals the time
        // in use: 110 samples give 0.7432 and 60 give 0.7376.
        EXPECT_NEAR(Feed(follower, 0), 0.75 * std::exp(-1 / time), 1e-6) << mode;
    }
}

TEST(Follower, AveragesAndHolds) {
    auto follower = Follower({});
    follower.SetTimes({0, 0, 0.004, 0});
    // One square of 1 in a window of four samples has the mean 0.25, whose root is 0.5.
    EXPECT_NEAR(Feed(follower, 1), 0.5, 1e-6);
    follower.SetTimes({0, 0, 0, 0.004});
    Feed(follower, 0.5);
    // The peak of 0.5 lasts four samples counting its own, so three more still show it and the
    // next does not.
    EXPECT_NEAR(Feed(follower, 0.2, 3), 0.5, 1e-6);
    EXPECT_NEAR(Feed(follower, 0.2), 0.2, 1e-6);
}

TEST(SlidingMaximum, IsTheLargestOfTheLastValues) {
    std::mt19937 random(1);
    YSlidingMaximum maximum;
    for (const int length : {1, 64, 7, 8}) {
        maximum.SetLength(length);
        std::vector<float> values;
        for (int i = 0; i < 500; ++i) {
            // In the falling run no value is outdone by a later one, so the whole window has to be
            // remembered; the random part then brings ties. Values start afresh for each length,
            // so SetLength must forget the old ones.
            values.push_back(static_cast<float>(i < 200 ? -i : static_cast<int>(random() % 20)));
            ASSERT_EQ(maximum.Push(values.back()),
                      *std::max_element(values.end() - std::min(length, i + 1), values.end()));
        }
    }
}

TEST(NoteSnapper, PullsToTheNearestAllowedNote) {
    YNoteSnapper snapper;
    snapper.allowed = {true};
    EXPECT_EQ(snapper.FindNearestAllowedNote(62.6), 60);
    // 66.2 is 6.2 above 60 but only 5.8 below 72.
    EXPECT_EQ(snapper.FindNearestAllowedNote(66.2), 72);
    snapper.rate = 0.005;
    // The output starts at the input, moves by 0.5 a call and stops on the note without passing
    // it.
    for (const double expected : {61.0, 60.5, 60.0, 60.0}) EXPECT_DOUBLE_EQ(snapper.Process(61, 100), expected);
    snapper.allowed = {};
    EXPECT_EQ(snapper.Process(61.4, 100), 61.4);
}

}  // namespace
