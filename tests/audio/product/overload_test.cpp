#include <gtest/gtest.h>

#include <cmath>

#include "audio/adapter/effect_adapter.h"
#include "audio/formats/shell/create_plugin.h"
#include "audio/product/veltrim_effect.h"
#include "recordings/noise.h"

namespace {

bool AllFinite(std::span<const float> values) {
    return std::ranges::all_of(values, [](float value) { return std::isfinite(value); });
}

// Five shelves of +24 dB with all their harmonics amplify more than a float can hold.
TEST(Overload, ReachesNeitherTheHostNorTheSpectrumThatFollows) {
    const auto instance = CreatePluginObject();
    auto& plugin = static_cast<YAudioEffectPluginToAudioPluginAdapter&>(*instance);
    auto& effect = static_cast<VeltrimAudioEffectPlugin&>(plugin.EffectHost().Effect());
    plugin.InitProcessing();
    effect.SetViewerAttached(true);
    const auto play = [&] {
        std::vector<float> left = PinkNoise(200 * 512, 1), right = left;
        for (size_t i = 0; i < left.size(); i += 512) {
            float* channels[kYMaxChannels] = {&left[i], &right[i]};
            plugin.ProcessBlock(channels, channels, 512, true);
        }
        EXPECT_TRUE(AllFinite(left));
        YSpectrum spectrum;
        effect.Analyzer().GetSpectrum(effect.OutputAnalysis(), spectrum, ProcessorKind::Average);
        EXPECT_TRUE(AllFinite(spectrum));
        return *std::ranges::max_element(spectrum);
    };
    const float usual = play();
    effect.Equalizer().EditBands([](std::span<BandPoint> bands) {
        for (BandPoint& band : bands.first(5)) {
            band = {.X = 2, .Y = 24, .q = band.q, .type = YAudioFilters::FilterType::LowShelf, .HarmonicsDepth = 1};
        }
    });
    const float overloaded = play();  // all of it may be beyond any number, and then nothing is heard
    EXPECT_TRUE(overloaded > 1000 * usual || overloaded < usual / 1000) << overloaded;
    effect.ResetBands();
    for (int i = 0; i < 3; ++i) play();  // until the average has forgotten it
    EXPECT_NEAR(play() / usual, 1, 0.5);
}

}  // namespace
