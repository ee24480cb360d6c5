#include "audio/product/product_settings.h"

#include <gtest/gtest.h>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/shell/korvane_plugin.h"
#include "audio/product/veltrim_effect.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"

namespace {

std::string Text(const YXMLItem& item) {
    YMemoryStream stream;
    item.SaveToStream(stream, true);
    return std::string(stream.Bytes());
}

TEST(ProductSettings, ComeBackFromTheProject) {
    YProductSettings settings, loaded;
    settings.target.defined = true;
    settings.target.spectrum.fill(0.125f);
    settings.target.spectrum[700] = 1e-30f;
    settings.matching = {.MaxAdaptionBars = 7,
                         .AdaptionFrequencyMin = 50,
                         .SpaceInMixLimit = -33,
                         .AdaptionAlgorithm = YFAAlgorithm::Optimized,
                         .NeverAmplify = true};
    settings.transformation.points[0].c = 0.5;
    settings.analyzer.FFTSizePow = 15;
    settings.analyzer.AnalyzerChannelMode = YSpectralAnalyzerChannelMode::Right;
    settings.analyzer.Processors[2].style.Color = YColor::FromRGB(1, 2, 3, 4);
    settings.analyzer.comparison.fill(0.5f);  // hidden
    settings.areas.areas.push_back({.name = "Bass", .minimum = 1.5, .maximum = 2.3, .row = 2, .height = 3});
    settings.drawn_source.points[1].y = -150;  // with another resolution than there is now
    YXMLItem item("settings");
    settings.Store(YStoreContext::Saving(item));
    EXPECT_EQ(item.FindSubItem("SourceAnalysis"), nullptr);
    loaded.Store(YStoreContext::Loading(item));
    EXPECT_EQ(loaded.target.spectrum, settings.target.spectrum);
    EXPECT_EQ(loaded.analyzer.comparison, settings.analyzer.comparison);
    EXPECT_FALSE(loaded.source.defined);
    YXMLItem again("settings");
    loaded.Store(YStoreContext::Saving(again));
    EXPECT_EQ(Text(again), Text(item));
    loaded.Store(YStoreContext::Saving(again));  // over the last time's, as into a preset
    EXPECT_EQ(Text(again), Text(item));

    YXMLItem preset("preset");
    YProductSettings().Store(YStoreContext::Saving(preset));
    loaded.Store(YStoreContext::Loading(preset));
    EXPECT_NE(loaded.analyzer.comparison, YSpectrum{}) << "the user's";

    YXMLItem slot("settings");
    YProductSettings().Store(YStoreContext::Saving(slot));
    loaded.Store(YStoreContext::Loading(slot));
    EXPECT_EQ(loaded.analyzer.comparison, YSpectrum{}) << "another slot's";
}

TEST(ProductSettings, OlderAndDamagedProjectsLoadInRange) {
    YProductSettings settings;
    YXMLItem item("settings");
    item.SetAttribute("MaxAdaptionBars", "2000000000");
    item.SetAttribute("AdaptionAlgorithm", "oPTIMIZED");
    item.SetAttribute("TargetAnalysisDefined", "1");
    const float half[] = {1, 2};
    item.AddSubItem("TargetAnalysis")->SetBinaryData(half, sizeof half, false);
    YXMLItem* analyzer = item.AddSubItem("Analyzer");
    analyzer->SetAttribute("FFTSize", "4096");
    analyzer->SetAttribute("FFTSizePow", "10");
    analyzer->SetAttribute("AnalyzerChannelMode", "Stereo");
    settings.Store(YStoreContext::Loading(item));
    EXPECT_EQ(settings.matching.MaxAdaptionBars, 10);
    EXPECT_EQ(settings.matching.AdaptionAlgorithm, YFAAlgorithm::Optimized);
    EXPECT_EQ(settings.target.spectrum.front(), 1);
    EXPECT_NEAR(settings.target.spectrum[511], 1.4995, 1e-3);
    EXPECT_EQ(settings.target.spectrum.back(), 2);
    EXPECT_EQ(settings.analyzer.FFTSizePow, 12);
    EXPECT_EQ(settings.analyzer.AnalyzerChannelMode, YSpectralAnalyzerChannelMode::Mix);
    EXPECT_EQ(settings.analyzer.WindowType, YSignalWindowShape::Hann);
}

// They were set in a song that was analysed in two slots.
TEST(ProductSettings, AsDefaultsBringNoAnalysisToNewInstances) {
    using Recording = VeltrimAudioEffectPlugin::Recording;
    const TemporaryFolder home;
    const EnvironmentSetting user("XDG_DATA_HOME", home.path);
    const auto create = [] {
        return std::unique_ptr<YKorvaneAudioEffectPlugin>(
            static_cast<YKorvaneAudioEffectPlugin*>(CreatePluginObject().release()));
    };
    const auto effect_of = [](YKorvaneAudioEffectPlugin& plugin) -> VeltrimAudioEffectPlugin& {
        return static_cast<VeltrimAudioEffectPlugin&>(plugin.Effect());
    };
    const auto plugin = create();
    for (const int32_t slot : {2, 0}) {
        plugin->SelectSlot(slot);
        plugin->SetOutputGain(slot == 2 ? 0.5 : 2);
        for (const Recording recording : {Recording::Target, Recording::Source}) {
            effect_of(*plugin).SetAnalysis(recording, {1});
        }
        const auto before = effect_of(*plugin).CopySettings();
        YEditedSettings edited = before;
        edited.analyzer.comparison.fill(1);  // hidden
        effect_of(*plugin).ChangeSettings(before, edited);
    }
    ASSERT_TRUE(plugin->SetDefaultSettingsToCurrent());

    const auto next = create();
    for (int32_t slot = 0; slot < next->kSlots; ++slot) {
        next->SelectSlot(slot);
        const YProductSettings settings = effect_of(*next).CopySettings();
        EXPECT_FALSE(settings.target.defined || settings.source.defined) << "slot " << slot;
        EXPECT_EQ(settings.analyzer.comparison, YSpectrum{}) << "slot " << slot;
        EXPECT_NEAR(next->GetOutputGain(), slot == 2 ? 0.5 : 2, 0.01) << "slot " << slot;
    }
}

}  // namespace
