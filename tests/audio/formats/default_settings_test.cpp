/*
 * Saves a gain plug-in's settings as the defaults, then checks that a new instance starts with
 * them in slot 0, while an unused slot of the running instance keeps its own values. Each test
 * sets XDG_DATA_HOME to a folder of its own before it builds a plug-in.
 */
#include <gtest/gtest.h>

#include "audio/adapter/gain_effect.h"
#include "audio/formats/shell/korvane_plugin.h"
#include "audio/formats/shell/preset_morph.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"

namespace {

YString GetSlot(YAudioPlugin& plugin) {
    std::vector<uint8_t> chunk;
    plugin.StoreToChunk(chunk);
    YMemoryStream stream;
    stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    YXMLItem settings;
    settings.LoadFromStreamCompressed(stream);
    return settings.GetAttribute("PresetIndex");
}

TEST(DefaultSettings, ANewInstanceHoldsThemInItsFirstSlot) {
    const TemporaryFolder home;
    const EnvironmentSetting user("XDG_DATA_HOME", home.path);
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");

    // A chunk with little but the slot number puts the plug-in in slot 3 first. Otherwise the 0
    // expected below would prove nothing.
    YXMLItem settings("settings");
    settings.SetAttribute("PresetIndex", "3");
    YMemoryStream stream;
    settings.SaveToStreamCompressed(stream);
    const std::string_view bytes = stream.Bytes();
    ASSERT_TRUE(plugin.LoadFromChunk(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
    plugin.SetParameter(0, 0.25, false);
    EXPECT_EQ(GetSlot(plugin).UTF8(), "3");
    ASSERT_TRUE(plugin.SetDefaultSettingsToCurrent());

    YKorvaneAudioEffectPlugin next(GainEffect::Interface, "Gain");
    EXPECT_DOUBLE_EQ(next.GetParameter(0), 0.25);
    EXPECT_EQ(GetSlot(next).UTF8(), "0");
}

TEST(DefaultSettings, LeaveTheUnusedSlotsOfARunningInstanceAsTheyWereAlsoInTheMorphingPad) {
    const TemporaryFolder home;
    const EnvironmentSetting user("XDG_DATA_HOME", home.path);
    YKorvaneAudioEffectPlugin plugin(GainEffect::Interface, "Gain");
    plugin.SetParameter(0, 0.25, false);
    ASSERT_TRUE(plugin.SetDefaultSettingsToCurrent());

    YPresetMorph(plugin).MoveTo(YPresetMorph::CornerOf(1));
    // It must be 1, not the 0.25 that has just become the default.
    EXPECT_EQ(plugin.GetParameter(0), 1);
    // Drops what the pad has tried, so that the next check reads the slot itself.
    plugin.CancelTrial();
    plugin.SelectSlot(1);
    EXPECT_EQ(plugin.GetParameter(0), 1);
}

}  // namespace
