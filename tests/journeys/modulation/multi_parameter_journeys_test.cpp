/*
 * Binds controls to parameters as a user does, then turns them and looks at the result. A
 * multiparameter learns bands that are dragged while it records; MIDI controllers and notes are
 * learned from the first message sent after the request. So the order matters: ask to learn, wait
 * until the editor shows it, move the source, and only then expect an effect. Effects are read
 * from parameters, handles, sound or the texts shown.
 */
#include <cmath>

#include "journeys/modulation/modulation_journey.h"
#include "ui/controls/rows/tree_control.h"

namespace {

class MultiParameterJourney : public ModulationJourney {
protected:
    MultiParameterJourney() : ModulationJourney(kProduct) {}

    // Logarithmic over three decades: 0 is 20 Hz, 0.5 about 632 Hz and 1 is 20 kHz.
    double Frequency(int band) { return 20 * std::pow(1000, Value("Frequency " + std::to_string(band))); }
    // 0.5 is 0 dB and 0.75 is 12 dB.
    double Gain(int band) { return 48 * Value("Gain " + std::to_string(band)) - 24; }
    bool HandleIsAt(int band, double gain) {  // by its colour, beside its number
        const YPixelPoint middle = Place(Frequency(band), gain);
        const YBitmap picture = Grab({middle.x - 5, middle.y - 5}, {middle.x + 5, middle.y + 5});
        // The square has 11 x 11 = 121 pixels, so about half of them must be bright.
        return std::ranges::count_if(picture.Pixels(), [](YColor color) { return color.Brightness() > 128; }) > 60;
    }
};

TEST_F(MultiParameterJourney, TwoLearnedBandsFollowItAlsoInTheReloadedProject) {
    Set("Enable 2", 1);
    // The plugin's first parameter, which was not learned and so must not move with the
    // multiparameter.
    const double dry_wet = plugin->GetParameter(0);
    Click("multiparam0_Menu");
    Choose("Learn");
    ASSERT_TRUE(SoonShows("multiparam0", "REC"));
    Drag(Handle(2), 100);
    Drag(Handle(6), 60);
    // This click ends the recording; without it the drags below would be learned too.
    ClickName();
    ASSERT_TRUE(SoonShows("multiparam0", "M 1"));
    // Where the drags ended is the top of each band's learned range; its bottom is the 0 dB where
    // they began.
    const double top2 = Gain(2), top6 = Gain(6);

    const auto expect_turned = [&](int upwards, double share) {
        // Far enough to reach the end of the range from wherever the control stands.
        Drag(At("multiparam0_value"), upwards);
        for (const auto& [band, top] : {std::pair{2, top2}, {6, top6}}) {
            const auto arrived = [&, band = band, gain = share * top] {
                return std::fabs(Gain(band) - gain) < 0.3 && HandleIsAt(band, Gain(band));
            };
            EXPECT_TRUE(Soon(arrived)) << band << ": " << Gain(band) << " of " << top;
            EXPECT_NEAR(HeardDb(Frequency(band)), share * top, 1);
        }
        EXPECT_EQ(plugin->GetParameter(0), dry_wet);
    };
    expect_turned(-600, 0);
    Photograph("multiparameter-turned");

    // Saved at the bottom, so the new instance reaches the old tops only if the learned ranges
    // came along in the project.
    const std::vector<uint8_t> project = plugin->Save();
    NewInstance();
    ASSERT_TRUE(plugin->Load(project));
    Open();
    expect_turned(1000, 1);
}

TEST_F(MultiParameterJourney, AnAttachedControllerTurnsItAlsoWhenTheSettingsWereOpen) {
    Raise("MIDI");
    ClickTab("ControllerTypes_TabSet", 1);
    Click("multiparam0_Menu");
    Choose("Attach MIDI controller");
    ASSERT_TRUE(SoonShows("ControllersPage_Parameter", "MultiParameter 1"));
    // 0xB0 is a controller change. This message names the controller to learn; the next one, at
    // 127 of 127, must give 100%.
    Send({0xB0, 7, 64});
    ASSERT_TRUE(SoonShows("MIDI_Controller", "7 - Main volume"));
    Send({0xB0, 7, 127});
    EXPECT_TRUE(SoonShows("multiparam0_value", "100.0%"));
}

TEST_F(MultiParameterJourney, ALearnedNoteSetsAParameterToWhatWasTypedInItsUnits) {
    Raise("MIDI");
    ClickTab("ControllerTypes_TabSet", 1);
    Click("NoteControllersPage_Enable");
    Check("NoteControllers", 0);
    Raise("NoteControllersPage_Parameter");
    Click(At("tree", [](YControl& control) {
        auto& tree = static_cast<YTreeControl&>(control);
        return tree.GetItemRect(tree.GetRoot()->FindChild("Equalizer band 6")).Center();
    }));
    Click(AtItem("ParameterSelector_list", 1));
    Leave("ParameterSelector", "Return");
    // A decimal comma and a unit must both be understood: this is 1200 Hz.
    Enter("Values_MaxValue", "1,2 kHz");
    Click("Values_Mode");
    Choose("On/Off");
    Click("MIDI_Learn");
    Send({0x90, 64, 100});
    ASSERT_TRUE(SoonShows("MIDI_Note", "E5"));
    Photograph("note-learned");
    // Note off sends the frequency to its minimum, 20 Hz, so the last note on has a long way to
    // the typed maximum.
    Send({0x80, 64, 0});
    EXPECT_TRUE(Soon([&] { return Frequency(6) < 21; }));
    Send({0x90, 64, 100});
    EXPECT_TRUE(Soon([&] { return std::fabs(Frequency(6) - 1200) < 1; }));
}

TEST_F(MultiParameterJourney, ALearnedControllerSwitchesPresets) {
    // Compared with the name at the end, as it does not matter which preset comes next.
    const std::string before = Shows("PresetsButton");
    Raise("MIDI");
    ClickTab("ControllerTypes_TabSet", 2);
    Click("PresetSwitchTrigger_Enable");
    Click("MIDI_Learn");
    Send({0xB0, 11, 64});
    ASSERT_TRUE(SoonShows("MIDI_Controller", "11"));
    Send({0xB0, 11, 127});
    // The preset's load also closes the MIDI settings, so both signs are awaited.
    EXPECT_TRUE(Soon([&] { return !IsThere("MIDI_Settings") && Shows("PresetsButton") != before; }));
}

}  // namespace
