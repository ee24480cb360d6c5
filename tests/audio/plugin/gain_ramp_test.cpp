/*
 * Runs one gain glide in three units, with the same samples on both channels. Reset starts the
 * ramp at the parameter's value; a later change is spread over the next block and holds from then
 * on.
 */
#include "audio/plugin/effect/gain_ramp.h"

#include <gmock/gmock.h>

#include "audio/plugin/parameters/parameter_info.h"
#include "base/values/units.h"

namespace {

TEST(GainRamp, GlidesOverOneBlockInTheParametersUnitAndThenStandsStill) {
    const struct {
        const YValueText* text;
        // -6.0205999 is 20 * log10(0.5), and 0.70710678 has to be squared to give 0.5.
        double unity, half;
    } units[] = {{&kYVolumeText, 1, 0.5}, {&kYPowerGainText, 1, 0.70710678}, {nullptr, 0, -6.0205999}};
    for (const auto& unit : units) {
        YParameterInfo gain;
        gain.SetFloat("Gain", "gain", "", -24, 24, unit.unity, {}, unit.text);
        YGainRamp ramp(gain);
        const auto next_block = [&] {
            std::vector<float> left(4, 1), right = left;
            ramp.ApplyGainParameter(std::array{left.data(), right.data()}, 4, 2);
            EXPECT_EQ(left, right);
            return left;
        };
        ramp.Reset();
        EXPECT_THAT(next_block(), testing::Each(2));
        gain.value = unit.half;
        // From 2 to 1 in four steps of 0.25: the first sample still has the old gain.
        EXPECT_THAT(next_block(), testing::Pointwise(testing::FloatNear(1e-6f), {2.f, 1.75f, 1.5f, 1.25f}));
        EXPECT_THAT(next_block(), testing::Each(testing::FloatNear(1, 1e-6f)));
    }
}

}  // namespace
