#include "audio/formats/shell/expected_echoes.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t kGain = 3, kOther = 4;

// The values that count for the parameter, whose last one it has.
std::vector<double> Counting(YExpectedEchoes& echoes, const std::vector<double>& incoming, int64_t now = 0) {
    std::vector<double> counting;
    for (const double value : incoming) {
        const double current = counting.empty() ? -1 : counting.back();
        if (!echoes.Recognise(kGain, value, current, now)) counting.push_back(value);
    }
    return counting;
}

TEST(ExpectedEchoes, TellTheHostsOwnValuesFromThoseThatItHandsBack) {
    using Values = std::vector<double>;
    const struct {
        const char* what;
        Values told, incoming, counting;
    } cases[] = {
        {"nothing was told", {}, {0.5}, {0.5}},
        {"all come back", {0.1, 0.2, 0.3}, {0.1, 0.2, 0.3}, {}},
        {"merged into the last", {0.1, 0.2, 0.3}, {0.3, 0.1}, {0.1}},
        {"each excuses one", {0.1}, {0.1, 0.1}, {0.1}},
        {"there and back again", {0.1, 0.2, 0.1, 0.2}, {0.1, 0.2, 0.1, 0.2}, {}},
        {"rounded on the host's scale", {0.1}, {0.1000001}, {}},
        {"what was told before the host's own value comes again after it",
         {0.1, 0.2},
         {0.7, 0.1, 0.2},
         {0.7, 0.1, 0.2}},
    };
    for (const auto& c : cases) {
        YExpectedEchoes echoes;
        for (const double value : c.told) echoes.Expect(kGain, value, 0);
        echoes.Expect(kOther, 0.7, 0);
        EXPECT_EQ(Counting(echoes, c.incoming), c.counting) << c.what;
        EXPECT_TRUE(echoes.Recognise(kOther, 0.7, 0.7, 0)) << c.what;
    }
}

TEST(ExpectedEchoes, OfAnOlderValueDontUndoWhatTheUserSetAfterTheHost) {
    YExpectedEchoes echoes;
    echoes.Expect(kGain, 0.1, 0);
    EXPECT_FALSE(echoes.Recognise(kGain, 0.7, 0.1, 0));  // the host's own
    constexpr double users = 0.3;                        // it will hear of that later
    EXPECT_TRUE(echoes.Recognise(kGain, 0.1, users, 0));
    EXPECT_TRUE(echoes.WasTold(kGain, 0.1, 500));
    EXPECT_FALSE(echoes.WasTold(kGain, 0.1, 501));
}

TEST(ExpectedEchoes, WaitForHalfASecond) {
    YExpectedEchoes echoes;
    echoes.Expect(kGain, 0.1, 1000);
    echoes.Expect(kGain, 0.2, 1001);
    EXPECT_EQ(Counting(echoes, {0.1}, 1501), std::vector{0.1});
    echoes.Expect(kGain, 0.2, 1001);
    EXPECT_EQ(Counting(echoes, {0.2}, 1501), std::vector<double>());
}

TEST(ExpectedEchoes, KeepTheNewestOfMoreThanTheyHaveRoomFor) {
    YExpectedEchoes echoes;
    for (int i = 0; i <= 3000; ++i) echoes.Expect(kGain, i / 3000.0, 0);
    EXPECT_EQ(Counting(echoes, {2500 / 3000.0, 1}), std::vector<double>());
}

}  // namespace
