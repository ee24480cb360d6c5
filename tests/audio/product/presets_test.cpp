#include <gmock/gmock.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <thread>

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/modulation/modulation.h"
#include "base/core/boundary.h"
#include "base/streams/documents.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"
#include "editor/product/editor_test.h"
#include "support/desktop/x_desktop.h"
#include "support/processor_time.h"
#include "ui/controls/menus/menu.h"

namespace {

class PluginPresets : public ProductEditorTest {
protected:
    std::string Current() { return plugin.Presets().CurrentPreset().name.UTF8(); }
    YString Settings() {
        YXMLItem preset("preset");
        plugin.StorePreset(preset);
        preset.RemoveAttribute("CurrentPresetID");
        YMemoryStream bytes;
        preset.SaveToStream(bytes, true);
        return bytes.ReadHex();
    }
    void Trigger(const YString& name) {
        int32_t index = 0;
        while (plugin.GetParameterName(index).Find(name) < 0) ASSERT_LT(++index, plugin.GetParameterCount());
        for (const double value : {1.0, 0.0}) {
            plugin.SetParameter(index, value, false);
            Play(Tone(1000, 0.02));
        }
    }
};

TEST_F(PluginPresets, EachOfTheFactorysIsDifferentAndKeepsTheAnalysesAndDefaultIsANewInstance) {
    const YString fresh = Settings();
    const std::vector<uint8_t> project = Save();
    effect.ToggleAnalysis(Recording::Target);
    Play(Tone(1000));
    effect.ToggleAnalysis(Recording::Target);
    const YAnalysis analysis = effect.CopySettings().target;
    ASSERT_TRUE(analysis.defined);

    const auto contents = plugin.Presets().Library().Read();
    const YPresetList presets = YCollectPresets(contents->root);
    ASSERT_EQ(presets.size(), 8u);
    std::set<std::string> different;
    for (const YXMLItem* preset : presets) {
        ASSERT_TRUE(plugin.Presets().LoadPreset(*preset));
        EXPECT_FALSE(preset->GetAttribute("info").IsEmpty()) << Current();
        EXPECT_EQ(preset->GetAttribute("ExchangeIndex").UTF8(), "0") << Current();
        EXPECT_TRUE(effect.CopySettings().target.defined) << Current();
        EXPECT_EQ(effect.CopySettings().target.spectrum, analysis.spectrum) << Current();
        different.insert(Settings().UTF8());
    }
    EXPECT_EQ(different.size(), presets.size());

    plugin.LoadFromChunk(project.data(), project.size());
    plugin.Presets().LoadPresetByIndex(0);
    EXPECT_EQ(Current(), "Default");
    EXPECT_TRUE(Settings() == fresh);
    EXPECT_FALSE(std::filesystem::exists(YToSystemPath(plugin.Presets().Library().GetPresetsFileName())));
}

TEST_F(PluginPresets, OneFromBeforeAnAnalysisLeavesItWhereSlotsAndProjectsHaveNone) {
    auto& slots = static_cast<YKorvaneAudioEffectPlugin&>(plugin);
    YPresetManager& presets = plugin.Presets();
    YXMLItem early(kYPresetElement);
    early.SetAttribute("name", "Early");
    ASSERT_TRUE(presets.FillPreset(early));
    presets.Library().Change([&](YXMLItem& root) { YAddPreset(root, early); });
    const std::vector<uint8_t> project = Save();

    for (const Recording recording : {Recording::Target, Recording::Source}) {
        effect.ToggleAnalysis(recording);
        Play(Tone(1000));
        effect.ToggleAnalysis(recording);
    }
    const auto analyses = [this] {
        return effect.GetAnalysis(Recording::Target).defined + effect.GetAnalysis(Recording::Source).defined;
    };
    presets.LoadPresetByIndex(0);
    presets.LoadNextPreset(-1);
    EXPECT_EQ(Current(), "Early");
    EXPECT_EQ(analyses(), 2);
    slots.SelectSlot(1);
    EXPECT_EQ(analyses(), 0);
    slots.SelectSlot(0);
    EXPECT_EQ(analyses(), 2);
    plugin.LoadFromChunk(project.data(), project.size());
    EXPECT_EQ(analyses(), 0);
}

// However the preset comes, and whether it is refused or not.
TEST_F(PluginPresets, AStrangersNeverKeepsTheProjectFromBeingSavedAndLoaded) {
    auto& slots = static_cast<YKorvaneAudioEffectPlugin&>(plugin);
    const std::string hidden_quote = "\xF4\x8F\xB8\xA2", long_text(4'000'000, '\'');
    const std::string settings[] = {
        "<Meters a=\"" + hidden_quote + "/>" + hidden_quote + "\"/>",
        "<Meters>" + Repeated(997, "<a>") + Repeated(997, "</a>") + "</Meters>",
        "<Meters a=\"" + long_text + "\"/>",
        "<Areas><Item Name=\"" + long_text + "\"/></Areas>",
        "<Areas>" + Repeated(19'000, "<Item/>") + "</Areas>",
    };
    for (const std::string& inner : settings) {
        SCOPED_TRACE(inner.substr(0, 40));
        const auto preset = Loaded("<preset name=\"x\">" + inner + "</preset>");
        YGuardBoundary([&] { plugin.Presets().ApplyPreset(*preset); });
        plugin.LoadPreset(*preset);
        for (int32_t slot = 1; slot <= YKorvaneAudioEffectPlugin::kSlots; ++slot) {
            slots.BeginTrial();
            slots.KeepTrialIn(slot % YKorvaneAudioEffectPlugin::kSlots);
            slots.SelectSlot((slot + 1) % YKorvaneAudioEffectPlugin::kSlots);
            slots.SelectPreviousSlot();
        }
        const std::vector<uint8_t> project = Save();
        EXPECT_TRUE(CreatePluginObject()->LoadFromChunk(project.data(), project.size()));
        EXPECT_LT(ProcessorSeconds([this] { Tick(); }), 0.5 * kSanitizerSlowdown);
    }
}

// The user goes on working with a stranger's preset that is as large as one may be.
TEST_F(PluginPresets, WhatIsAddedToTheLargestOneComesBackWithTheProjectAndItsSlots) {
    auto& slots = static_cast<YKorvaneAudioEffectPlugin&>(plugin);
    const std::string name(static_cast<size_t>(kYLargestPreset.characters - 3000), 'x');
    ASSERT_TRUE(plugin.LoadPreset(*Loaded("<preset><Areas><Item Name=\"" + name + "\"/></Areas></preset>")));
    for (const Recording recording : {Recording::Target, Recording::Source}) {
        effect.ToggleAnalysis(recording);
        Play(Tone(1000));
        effect.ToggleAnalysis(recording);
    }
    const YString settings = Settings();

    ASSERT_TRUE(slots.SelectSlot(1));
    const std::vector<uint8_t> other_slot = Save();
    ASSERT_TRUE(slots.SelectSlot(0));
    EXPECT_TRUE(Settings() == settings);

    const std::vector<uint8_t> this_slot = Save();
    for (const std::vector<uint8_t>& project : {this_slot, other_slot}) {
        slots.SelectSlot(2);
        plugin.Presets().LoadPresetByIndex(0);
        EXPECT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
        EXPECT_TRUE(slots.SelectSlot(0));
        EXPECT_TRUE(Settings() == settings);
    }
}

TEST_F(PluginPresets, TheFactorysAreasCoverTheSpectrum) {
    YFrequencyAreas areas;
    YPresetManager presets("YAreas", YPresetOwner::Storing([&](const YStoreContext& preset) { areas.Store(preset); }));
    ASSERT_TRUE(presets.LoadPresetByIndex(1));
    double reached = std::log10(20);
    for (const YFrequencyAreas::Area& area : areas.areas) {
        EXPECT_NEAR(std::exchange(reached, area.maximum), area.minimum, 1e-4);
    }
    EXPECT_NEAR(reached, std::log10(20000), 1e-4);
    ASSERT_TRUE(presets.LoadPresetByIndex(0));
    EXPECT_TRUE(areas.areas.empty());
}

TEST_F(PluginPresets, TheAreasMenuOpensTheirWindow) {
    Then([this] {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(3).Center()));
    });
    Click("Areas");
    EXPECT_EQ(TopWindow()->GetID().UTF8(), "Presets_YAreas");
}

TEST_F(PluginPresets, TheHostStepsWithoutAnEditorAndTheProjectRemembersWhere) {
    CloseEditor();
    Play(Tone(1000, 0.2));
    for (int i = 0; i < 3; ++i) Trigger("Preset trigger - next");
    EXPECT_EQ(effect.CopySettings().matching.MaxAdaptionBars, 10);
    const std::vector<uint8_t> project = Save();
    Trigger("Preset trigger - previous");
    EXPECT_EQ(Current(), "Match - gentle");

    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    EXPECT_EQ(Current(), "Match - ten bands");
    Play(Tone(1000, 0.2));
    Trigger("Preset trigger - next");
    EXPECT_EQ(Current(), "Match - cuts only");
    OpenEditor();
}

TEST_F(PluginPresets, AMIDIControllerStepsThroughThem) {
    CloseEditor();
    YPresetSteps& steps = *plugin.Modulation().PresetSteps();
    steps.Enabled = true;
    steps.Controller = 11;
    Play(Tone(1000, 0.2));
    const auto turn = [&](std::initializer_list<uint8_t> values) {
        for (const uint8_t value : values) {
            const uint8_t message[] = {0xB0, 11, value};
            plugin.ProcessMIDIEvent(0, message);
            Play(Tone(1000, 0.1));
        }
        return Current();
    };
    EXPECT_EQ(turn({64, 127, 64, 127}), "Match - gentle");
    EXPECT_EQ(turn({64, 0}), "Default");
    OpenEditor();
}

TEST_F(PluginPresets, ANewInstanceAndItsEditorReadNoPresetsFile) {
    plugin.Presets().Library().Change([](YXMLItem&) {});
    const int watcher = inotify_init1(IN_NONBLOCK);
    ASSERT_GE(
        inotify_add_watch(watcher, YToSystemPath(plugin.Presets().Library().GetPresetsFileName()).c_str(), IN_OPEN), 0);
    const auto was_opened = [watcher] {
        inotify_event event;
        return read(watcher, &event, sizeof event) > 0;
    };
    const std::unique_ptr<YAudioPlugin> other = CreatePluginObject();
    other->InitProcessing();
    const std::vector<uint8_t> project = Save();
    ASSERT_TRUE(other->LoadFromChunk(project.data(), project.size()));
    ASSERT_TRUE(other->EditorHost()->Open(0));
    Tick(2);
    EXPECT_FALSE(was_opened());
    static_cast<YAudioEffectPluginToAudioPluginAdapter&>(*other).Presets().LoadNextPreset(1);
    EXPECT_TRUE(was_opened());
    other->EditorHost()->DestroyEditor();
    close(watcher);
}

TEST_F(PluginPresets, TheRandomizerMixesThemAndForgetsTheName) {
    plugin.Presets().LoadPresetByIndex(0);
    plugin.Randomizer().GenerateRandomSettingsSmart(false);
    EXPECT_EQ(Current(), "");
}

TEST_F(PluginPresets, TheSoundGoesOnWhileTheRandomizerMixesThem) {
    Play(Tone(1000));
    float loudest = 0;
    plugin.Presets().OnRandomized.AddHandler(plugin, [&] {
        std::vector<float> left = Tone(1000, 0.02), right = left;
        float* channels[kYMaxChannels] = {left.data(), right.data()};
        std::thread([&] { plugin.ProcessBlock(channels, channels, std::ssize(left), true); }).join();
        loudest = *std::ranges::max_element(left);
    });
    plugin.Randomizer().GenerateRandomSettingsSmart(false);
    EXPECT_GT(loudest, 0.01);
}

TEST_F(PluginPresets, OtherProgramsCanReadACopy) {
    XDesktop::Get();
    ASSERT_TRUE(plugin.Presets().ClipboardCopy());
    const TemporaryFolder folder;
    const std::string xclip = "xclip -o -selection clipboard -t YPresetManager >" + (folder.path / "copy").native();
    ASSERT_EQ(std::system(xclip.c_str()), 0);
    EXPECT_THAT(folder.Stored("copy"), testing::HasSubstr(std::string("<") + kYProductName + " "));
}

}  // namespace
