/*
 * Checks the Hann, Bartlett and Blackman windows against their formulas in double precision, and
 * the refusal of vectors that are too short. Both tests walk through kWindows, so a further window
 * whose ends are 0 and whose middle is 1 only needs a row there.
 */
#include "base/primitives/window.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

namespace {

struct Window {
    const char* name;
    int32_t (*apply)(float*, int32_t);
    double (*weight)(double);  // of the place in the window, 0 to 1
};

constexpr double kTurn = 2 * std::numbers::pi;
const Window kWindows[] = {
    {"Hann", YSignal_WindowHannInPlace_F32, [](double x) { return 0.5 - 0.5 * std::cos(kTurn * x); }},
    {"Bartlett", YSignal_WindowBartlettInPlace_F32, [](double x) { return 1 - std::fabs(2 * x - 1); }},
    {"Blackman", YSignal_WindowBlackmanInPlace_F32,
     [](double x) { return 0.42 - 0.5 * std::cos(kTurn * x) + 0.08 * std::cos(2 * kTurn * x); }},
};

TEST(Window, WeightsFollowTheFormulaAndAreSymmetric) {
    for (const auto& window : kWindows) {
        for (const int count : {3, 4, 5, 64, 1023, 16384}) {
            SCOPED_TRACE(std::string(window.name) + " of " + std::to_string(count));
            // The windows multiply in place, so a vector of ones turns into the weights
            // themselves.
            std::vector<float> weights(count, 1);
            ASSERT_EQ(window.apply(weights.data(), count), 0);
            for (int i = 0; i < count; ++i) {
                // The last element belongs to the window, hence count - 1: five elements lie at 0,
                // 0.25, 0.5, 0.75 and 1, and Hann gives 0, 0.5, 1, 0.5 and 0.
                ASSERT_NEAR(weights[i], window.weight(i / (count - 1.0)), 1e-7) << i;
                ASSERT_EQ(weights[i], weights[count - 1 - i]) << i;
            }
            EXPECT_EQ(weights[0], 0);
            // Only an odd count has an element exactly in the middle, with the weight 1. With an
            // even one the two middle elements share a weight.
            EXPECT_EQ(weights[count / 2], count % 2 ? 1 : weights[count / 2 - 1]);
        }
    }
}

TEST(Window, TooShortVectorsStayAsTheyAre) {
    for (const auto& window : kWindows) {
        float vector[] = {1, 1};
        // Two elements give -6 and must stay as they are. A null pointer with the same count gives
        // -8, so it is noticed before the length.
        EXPECT_EQ(window.apply(vector, 2), -6) << window.name;
        EXPECT_EQ(window.apply(nullptr, 2), -8) << window.name;
        EXPECT_EQ(vector[0] + vector[1], 2) << window.name;
    }
}

}  // namespace
