#include "audio/formats/shell/korvane_plugin.h"

#include <gtest/gtest.h>

#include <thread>

#include "audio/adapter/gain_effect.h"
#include "audio/formats/shell/preset_morph.h"
#include "audio/modulation/modulation.h"
#include "base/streams/memory_stream.h"

namespace {

// What a project becomes when an instance has loaded and saved it.
std::string LoadAndSave(const std::string& project) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    EXPECT_TRUE(plugin.LoadFromChunk(reinterpret_cast<const uint8_t*>(project.data()), project.size()));
    std::vector<uint8_t> chunk;
    EXPECT_TRUE(plugin.StoreToChunk(chunk));
    YMemoryStream compressed, plain;
    compressed.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    YXMLItem settings;
    settings.LoadFromStreamCompressed(compressed);
    settings.SaveToStream(plain, true);
    std::string text(plain.Bytes());
    std::erase(text, '\n');
    return text.substr(text.find("<settings"));
}

TEST(Projects, KeepTheirFormat) {
    const struct {
        std::string loaded, saved;
    } cases[] = {
        {"<settings/>",
         R"(<settings AGC="0" ChannelMode="Left + Right" EditorSize="0,0" EditorSizeEasy="0,0" hqupsampling="1" Limiter="0" parametergain="1" PresetIndex="0" upsampling="1" Version="525824"><Preset1/><Preset2/><Preset3/><Preset4/><Preset5/><Preset6/><Preset7/>)"},
        {R"(<settings AGC="1" Bypass="1" ChannelMode="stereo" EditorSize="800;600" EditorSizeEasy="400,300" hqupsampling="0" Limiter="1" MaxLFOBlockSize="32" parametergain="0.5" PresetIndex="2" upsampling="4"><Preset0 parametergain="0.25"><graph/></Preset0><Preset2 parametergain="0.75"/></settings>)",
         R"(<settings AGC="1" Bypass="1" ChannelMode="Stereo" EditorSize="800,600" EditorSizeEasy="400,300" hqupsampling="0" Limiter="1" MaxLFOBlockSize="32" parametergain="0.5" PresetIndex="2" upsampling="4" Version="525824"><Preset0 parametergain="0.25"><graph/></Preset0><Preset1/><Preset3/><Preset4/><Preset5/><Preset6/><Preset7/>)"},
        {R"(<settings ChannelMode="Surround" upsampling="0" PresetIndex="-1" MaxLFOBlockSize="0"/>)",
         R"(<settings AGC="0" ChannelMode="Left + Right" EditorSize="0,0" EditorSizeEasy="0,0" hqupsampling="1" Limiter="0" MaxLFOBlockSize="1" parametergain="1" PresetIndex="0" upsampling="1" Version="525824"><Preset1/><Preset2/><Preset3/><Preset4/><Preset5/><Preset6/><Preset7/>)"},
        {R"(<settings ChannelMode="sideways" upsampling="100" PresetIndex="99" EnableSurroundProcessing="1"/>)",
         R"(<settings AGC="0" ChannelMode="Left + Right" EditorSize="0,0" EditorSizeEasy="0,0" hqupsampling="1" Limiter="0" parametergain="1" PresetIndex="7" upsampling="4" Version="525824"><Preset0/><Preset1/><Preset2/><Preset3/><Preset4/><Preset5/><Preset6/>)"},
    };
    const std::string end =
        "<PreviousNextPresetController/><Controllers/><NoteControllers/><MultiParameters/><Meters/></settings>";
    for (const auto& c : cases) EXPECT_EQ(LoadAndSave(c.loaded), c.saved + end);
}

// Seven hundred drawn shapes in each slot have three million characters.
TEST(Projects, ComeBackWithHundredsOfDrawnShapesOrAreNotSavedAsIfAllWereWell) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain"), other(GainEffect::Interface, "Gain");
    YMultiParameter& multi = plugin.Modulation().MultiParameters()[0];
    multi.targets.AddTarget(0, 0);
    for (const auto& [length, fits] : {std::pair{2'999'000, true}, {3'000'000, false}}) {
        YMultiParameterOptions options;
        options.Information = YString::FromUTF8(std::string(static_cast<size_t>(length), 'x'));
        multi.SetOptions(options);
        for (int32_t slot = 1; slot < YKorvaneAudioEffectPlugin::kSlots; ++slot) {
            plugin.BeginTrial();
            plugin.KeepTrialIn(slot);
        }
        std::vector<uint8_t> project;
        EXPECT_EQ(plugin.StoreToChunk(project), fits);
        EXPECT_EQ(other.LoadFromChunk(project.data(), project.size()), fits);
    }
}

TEST(Slots, FollowAProgramChangeThatComesWhileSettingsLoad) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    {
        const YPluginLocks::ConfigurationGuard loading(plugin);
        std::jthread audio([&] {
            const uint8_t message[] = {0xC0, 2, 0};
            plugin.ProcessMIDIEvent(0, message);
        });
    }
    YEventProcessor::ProcessPostedEvents();
    EXPECT_EQ(plugin.CurrentSlot(), 2);
}

TEST(Slots, AreComparedWithAnotherAfterAProjectWasLoadedInWhicheverOne) {
    for (int32_t slot = 0; slot < 3; ++slot) {
        const std::string project = "<settings PresetIndex=\"" + std::to_string(slot) + "\"/>";
        YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
        ASSERT_TRUE(plugin.LoadFromChunk(reinterpret_cast<const uint8_t*>(project.data()), project.size()));
        EXPECT_TRUE(plugin.SelectPreviousSlot());
        EXPECT_NE(plugin.CurrentSlot(), slot);
        EXPECT_TRUE(plugin.SelectPreviousSlot());
        EXPECT_EQ(plugin.CurrentSlot(), slot);
    }
}

TEST(Slots, LeaveMIDIOffWhenOneIsCopiedIntoAnother) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    YMIDIControl& midi = plugin.Modulation().MIDI();
    midi.AssignControllerToParameter(plugin.GetParameterID(0));
    midi.ControllersEnabled = false;
    YXMLItem copy;
    plugin.StorePreset(copy);
    plugin.SelectSlot(1);
    EXPECT_TRUE(plugin.LoadPreset(copy));
    EXPECT_FALSE(midi.ControllersEnabled);
}

TEST(Slots, KeepTheirSettingsWhenTheHostSelectsAnotherDuringABlend) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    plugin.InitProcessing();
    const auto gain_in_slot = [&](int32_t slot) {
        plugin.SelectSlot(slot);
        return plugin.GetParameter(0);
    };
    plugin.SetParameter(0, 0.25, false);
    plugin.SelectSlot(1);
    plugin.SetParameter(0, 0.75, false);
    plugin.SelectSlot(0);

    YPresetMorph morph(plugin);
    morph.MoveTo({0.5, 0});
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
    plugin.SelectSlot(1);
    EXPECT_EQ(plugin.GetParameter(0), 0.75);
    plugin.SetParameter(0, 1, false);
    plugin.CancelTrial();  // there is none any more
    plugin.KeepTrialIn(4);
    EXPECT_EQ(plugin.GetParameter(0), 1);
    EXPECT_EQ(plugin.CurrentSlot(), 1);
    plugin.SetParameter(0, 0.75, false);
    morph.MoveTo({0.5, 0});  // the user drags on
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
    plugin.CancelTrial();
    EXPECT_EQ(plugin.GetParameter(0), 0.75);
    EXPECT_EQ(gain_in_slot(0), 0.25);
    EXPECT_EQ(gain_in_slot(1), 0.75);
}

TEST(Slots, AreSavedWithoutABlendUntilItIsKept) {
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    plugin.InitProcessing();
    plugin.SetParameter(0, 0.25, false);
    plugin.BeginTrial();
    plugin.SetParameter(0, 0.75, false);
    std::vector<uint8_t> meanwhile, kept;
    ASSERT_TRUE(plugin.StoreToChunk(meanwhile));
    plugin.KeepTrial();
    ASSERT_TRUE(plugin.StoreToChunk(kept));
    for (const auto& [project, value] : {std::pair{&meanwhile, 0.25}, {&kept, 0.75}}) {
        ASSERT_TRUE(plugin.LoadFromChunk(project->data(), project->size()));
        EXPECT_EQ(plugin.GetParameter(0), value);
    }
}

}  // namespace
