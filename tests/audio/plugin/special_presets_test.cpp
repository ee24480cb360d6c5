/*
 * Randomises envelopes and generators from a library that holds known presets, and checks what is
 * taken from them. SaveTwice fills the library through the preset manager; a YSpecialItem then
 * points at the object and changes it in place.
 */
#include "audio/plugin/special/special_item.h"
#include "base/dsp/envelopes/adsr.h"
#include "base/dsp/generator/signal_generator.h"
#include "base/dsp/model_presets.h"
#include "base/presets/preset_folder.h"

namespace {

class SpecialItemPresets : public PresetFolder {
protected:
    static void SaveTwice(YPresetManager presets) {
        YXMLItem preset(kYPresetElement);
        preset.SetAttribute("name", "Saved");
        ASSERT_TRUE(presets.FillPreset(preset));
        // Whichever presets a mixture draws on, it finds equal values, so the tests can compare
        // exactly.
        for (int i = 0; i < 2; ++i) presets.Library().Change([&](YXMLItem& root) { YAddPreset(root, preset); });
    }
};

TEST_F(SpecialItemPresets, AnEnvelopeIsRandomisedByAMixtureOrByAStoredOne) {
    YADSR saved;
    saved.settings[YADSR::kSustain] = 0.125;
    SaveTwice({kYADSRPresets, YMakePresetOwner(saved)});
    for (const bool stored : {false, true}) {
        YADSR adsr;
        YSpecialItem{.object = YSpecialItem::ADSR{&adsr}, .takes_stored_presets = stored}.Randomize();
        EXPECT_EQ(adsr.settings[YADSR::kSustain], 0.125);
        EXPECT_EQ(adsr.current_preset.name.UTF8(), stored ? "Saved" : "");
    }
}

TEST_F(SpecialItemPresets, AMixedEnvelopeMostlyLosesItsTremolo) {
    YADSR adsr;
    adsr.settings[YADSR::kTremolo] = 0.5;
    SaveTwice({kYADSRPresets, YMakePresetOwner(adsr)});
    int kept = 0;
    for (int i = 0; i < 300; ++i) {
        YSpecialItem{.object = YSpecialItem::ADSR{&adsr}}.Randomize();
        kept += adsr.settings[YADSR::kTremolo] > 0;
    }
    // One in three keeps it. Each round starts from the presets again; otherwise a tremolo once
    // lost would stay lost and the count would be near 0.
    EXPECT_NEAR(kept, 100, 50);
}

TEST_F(SpecialItemPresets, AMixedGeneratorDrawsNewHarmonicsOnlyInThatMode) {
    for (const auto mode : {YSignalGeneratorMode::Normal, YSignalGeneratorMode::Harmonics}) {
        YSignalGenerator saved, generator;
        saved.Mode = mode;
        // Without this the second round would also mix in the presets of the first mode.
        YPresetLibrary(kYSignalGeneratorPresets).Change([](YXMLItem& root) { root.Clear(); });
        SaveTwice({kYSignalGeneratorPresets, YMakePresetOwner(saved)});
        YSpecialItem{.object = YSpecialItem::Generator{&generator}}.Randomize();
        EXPECT_EQ(generator.Mode, mode);
        EXPECT_EQ(generator.Harmonics.Slope == saved.Harmonics.Slope, mode == YSignalGeneratorMode::Normal);
    }
}

}  // namespace
