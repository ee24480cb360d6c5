/*
 * Works the toolbar of an open editor and checks the sound, the stored project and what the host
 * is told. Slots, morphing, clipboard, switches, bypass, automatic gain and surround are covered
 * in turn. Boost gives a slot a recognisable gain and HeardDb measures it, which tells the slots
 * apart by ear. Commands that open a window get their replies queued with Answer or Then before
 * the click. The last test runs the commands while another thread plays audio.
 */
#include <thread>

#include "controls/basic/button.h"
#include "controls/prompts/progress_window.h"
#include "core/system_path.h"
#include "product/shell/shell_test.h"
#include "streams/clipboard.h"

namespace {

class Toolbar : public ShellTest {
protected:
    Toolbar() { Begin(); }

    // 0xC0 is a MIDI program change on the first channel. It goes straight to the plugin, as it
    // would from a host.
    void ChangeProgram(uint8_t program) {
        const uint8_t message[] = {0xC0, program, 0};
        plugin->ProcessMIDIEvent(0, message);
    }
    // Moves by half the width of the field inside the pad's 8 pixel margin, 100 pixels for a field
    // 201 wide. The drag also leaves the field at the top, so the vertical position stays at its
    // edge.
    void DragPadHalfway() {
        const YControl& pad = Find("Pad");
        const YRect field = pad.GetRectangle().Deflated(8);
        Drag(At(pad, field.TopLeft() + YPoint{5, 0}), {(field.Width() - 1) / 2, -20});
    }
    // Plays one block per tick, so that a command which waits for audio in its own window still
    // gets some.
    void LetTheHostPlay() {
        patient = true;
        Module()->OnTick.AddHandler(Editor(), [this] { PlayBlock(); });
    }
};

TEST_F(Toolbar, SlotsKeepTheirSettingsAndTheProjectKeepsAllButTheCurrentOne) {
    Boost("12");
    ClickItem("presets", 1);
    EXPECT_NEAR(HeardDb(), 0, 0.1);
    EXPECT_EQ(times_all_sent, 1);
    Boost("-6");
    // Goes back to the slot used before, and the next click returns again. Each of the three
    // changes sends the parameters to the host once.
    Click("AB");
    EXPECT_NEAR(HeardDb(), 12, 0.1);
    EXPECT_EQ(Find<YSelector>("presets").GetSelection(), 0);
    Click("AB");
    EXPECT_NEAR(HeardDb(), -6, 0.1);
    EXPECT_EQ(times_all_sent, 3);
    EXPECT_TRUE(IsFullyPainted(Editor()));

    YXMLItem project;
    Save(project);
    EXPECT_EQ(project.GetAttribute("PresetIndex").UTF8(), "1");
    EXPECT_TRUE(project.FindSubItem("Preset0"));
    // Slot 1 is current, so its settings are those of the project itself and need no entry of
    // their own.
    EXPECT_FALSE(project.FindSubItem("Preset1"));
}

TEST_F(Toolbar, AProgramChangeSelectsASlotAtTheNextTickWithOrWithoutAnEditor) {
    ChangeProgram(10);
    // The event alone changes nothing yet; the slot follows at a tick. There are eight slots and
    // programs wrap round: 10 gives slot 2 and 127 gives slot 7.
    EXPECT_EQ(plugin->CurrentSlot(), 0);
    Tick(2);
    EXPECT_EQ(Find<YSelector>("presets").GetSelection(), 2);
    plugin->EditorHost()->DestroyEditor();
    ChangeProgram(127);
    Tick();
    EXPECT_EQ(plugin->CurrentSlot(), 7);
}

TEST_F(Toolbar, MorphingIsHeardAtOnceAndCancelTakesItBack) {
    Boost("12");
    ClickItem("presets", 1);
    Boost("-12");
    ClickItem("presets", 0);
    Then([&] {
        const int32_t restarts = plugin->MeterFeed().Restarts();
        DragPadHalfway();
        EXPECT_EQ(plugin->MeterFeed().Restarts(), restarts);  // no silence
        // Halfway between +12 dB and -12 dB lies 0 dB, which the host receives as 0.5.
        EXPECT_NEAR(HeardDb(), 0, 0.2);
        EXPECT_NEAR(automation.at(IndexOf("Gain 6")), 0.5, 0.01);
        Screenshot("morph", TopWindow());
        // Reset here so that the check after the window counts only what Cancel sends.
        times_all_sent = 0;
        Click("cancelbutton");
    });
    Click("Morph");
    EXPECT_NEAR(HeardDb(), 12, 0.1);
    EXPECT_EQ(times_all_sent, 1);

    Then([&] {
        DragPadHalfway();
        Click("okbutton");
    });
    Answer(kYes, "morph-question");
    Click("Morph");
    // The accepted mixture lands in slot 4. Slot 0, where the morph began, keeps its 12 dB.
    EXPECT_EQ(Find<YSelector>("presets").GetSelection(), 4);
    EXPECT_NEAR(HeardDb(), 0, 0.2);
    ClickItem("presets", 0);
    EXPECT_NEAR(HeardDb(), 12, 0.1);
}

TEST_F(Toolbar, PasteBringsTheSoundOfAnotherInstanceAndNothingElse) {
    Boost("9");
    plugin->SetUpsampling(2);
    Click("copy");
    Begin();
    ClickItem("presets", 3);
    Click("paste");
    EXPECT_NEAR(HeardDb(), 9, 0.1);
    // Two values side by side, not thirteen: upsampling is still 1 although the copied instance
    // used 2, and slot 3 is still current.
    EXPECT_EQ(Stored("upsampling") + Stored("PresetIndex"), "13");

    const uint32_t loads = plugin->LoadCount();
    // Valid XML that holds no settings must not trigger a load.
    YClipboard::PutText("<a/>");
    Click("paste");
    EXPECT_EQ(plugin->LoadCount(), loads);
}

TEST_F(Toolbar, TheSwitchesChangeTheSoundOnceAClickAndAreStored) {
    Boost("24");
    const int32_t restarts = plugin->MeterFeed().Restarts();
    Wheel(At("upsampling"), 1);
    Click("Limiter");
    // One restart for each of the two switches, but a single latency report between them.
    EXPECT_EQ(plugin->MeterFeed().Restarts(), restarts + 2);
    EXPECT_EQ(latency_reports, 1);
    // The test signal is at -20 dB, so a boost of 24 would reach +4. The limiter holds it at 0 dB,
    // which is a gain of 20.
    EXPECT_LT(HeardDb(), 20.01);

    Click("ChannelMode");
    Screenshot("channel-modes", TopWindow());
    Choose("Side");
    Tick();
    EXPECT_EQ(Find<YButton>("ChannelMode").GetContent().GetText().UTF8(), "S");
    EXPECT_NEAR(HeardDb(), 0, 0.1);
    EXPECT_EQ(Stored("upsampling") + Stored("Limiter") + Stored("ChannelMode"), "21Stereo");
}

TEST_F(Toolbar, TheCurveHoldsWithPlainUpsamplingInEveryMode) {
    Boost("12");
    plugin->ChangeProcessing([](YProcessingSettings& settings) {
        settings.upsampling = 2;
        settings.high_quality_upsampling = false;
    });

    for (const int mode : {0, 1, 2}) {
        if (kLinearPhaseEdition) Effect().Info().descriptions[kMode].value = mode;
        // The mode was written straight into the description, so the effect has to be told to
        // recalculate.
        Effect().Info().full_update_pending = true;
        EXPECT_NEAR(HeardDb(), 12, 0.2) << mode;
        EXPECT_EQ(Effect().NeedsDownsamplingFilter(), !kLinearPhaseEdition || mode == 0);
        // In this mode the equalizer's own curve contains the low-pass, which replaces the
        // separate downsampling filter. 35 kHz lies above half of the usual 44.1 and 48 kHz, so it
        // must be well damped there.
        const bool with_low_pass = kLinearPhaseEdition && mode == 1;
        EXPECT_EQ(Effect().Equalizer().ResponseDb(35000) < -20, with_low_pass);
    }
}

TEST_F(Toolbar, BypassFollowsTheHostBothWaysAndPanicChangesNothing) {
    Boost("12");
    ClickInCaption("Bypass");
    EXPECT_TRUE(hosts_bypass);
    EXPECT_NEAR(HeardDb(), 0, 0.1);
    plugin->SetBypass(false);
    Tick();
    // Ends in bypass only if the button has noticed that the host switched it off. Otherwise this
    // click would switch it off once more.
    ClickInCaption("Bypass");
    EXPECT_TRUE(plugin->IsBypassed());

    std::vector<uint8_t> before, after;
    plugin->StoreToChunk(before);
    ClickInCaption("Panic");
    plugin->StoreToChunk(after);
    EXPECT_EQ(before, after);
}

TEST_F(Toolbar, SetEvensOutTheLoudnessUnlessItIsCancelledOrHearsNothing) {
    Boost("12");
    patient = true;
    // Without audio there is nothing to measure, so this run must leave the gain as it is.
    Click("SetAGC");  // the host stands still
    LetTheHostPlay();
    Answer("cancel", "set-gain");
    Answer(kYes);
    Click("SetAGC");
    EXPECT_NEAR(HeardDb(), 12, 0.1);
    // Neither the silent run nor the cancelled one may send a parameter to the host.
    EXPECT_TRUE(automation.empty());

    Click("SetAGC");
    EXPECT_EQ(Stored("AGC"), "0");
    EXPECT_NEAR(HeardDb(), 0, 0.2);
    // The completed run evens out the 12 dB by changing a single parameter.
    EXPECT_EQ(automation.size(), 1u);
}

TEST_F(Toolbar, SetWithAllModifiersGivesEachPresetItsOwnGain) {
    plugin->Presets().Library().Change([&](YXMLItem& root) {
        root.Clear();
        // The first preset cannot be unpacked. The run has to step over it and still reach the two
        // behind it.
        root.AddSubItem(kYPresetElement)->SetAttribute("compressed", "and damaged");
        for (const char* gain : {"6", "-9"}) {
            Boost(YString::Widen(gain));
            YXMLItem& preset = *root.AddSubItem(kYPresetElement);
            plugin->StorePreset(preset);
            preset.SetAttribute("name", YString::Widen(gain));
        }
    });
    const std::filesystem::path file = YToSystemPath(plugin->Presets().Library().GetPresetsFileName());
    std::filesystem::resize_file(file, std::filesystem::file_size(file) - 4);
    // Queues itself again as long as the progress window is on top and closes the message that
    // follows. The function refers to itself by reference, so it must stay alive until then.
    const std::function<void()> read_of_the_damage = [&] {
        if (dynamic_cast<YProgressWindow*>(TopWindow())) return Then(read_of_the_damage);
        EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), "Information");
        Click(kOk);
    };
    Then(read_of_the_damage);
    LetTheHostPlay();
    // The modifiers turn the click into a run over the whole preset library. They are released
    // straight after it, or they would alter the later clicks.
    Hold(YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift);
    Click("SetAGC");
    Hold(0);
    ASSERT_TRUE(Find<YButton>("AGC").IsSwitched());
    // The automatic gain is on after the run. It has to be off here, or it would level the presets
    // itself and hide a wrong stored gain.
    Click(At(Find("AGC"), {8, 8}));
    ASSERT_EQ(Stored("AGC"), "0");
    EXPECT_FALSE(plugin->Presets().LoadPresetByIndex(0));
    for (int32_t index : {1, 2}) {
        ASSERT_TRUE(plugin->Presets().LoadPresetByIndex(index));
        // The presets were stored with 6 and -9 dB. Both must now play at the level of the input.
        EXPECT_NEAR(HeardDb(), 0, 0.3) << index;
    }
}

TEST_F(Toolbar, SurroundReachesNewInstancesAndLetsAChannelPass) {
    Click("ChannelMode");
    Answer(kOk);
    Choose("Activate surround");
    // The setting takes effect in instances created afterwards, here with groups of eight
    // channels.
    Begin();
    EXPECT_EQ(plugin->Description().channels_per_group, 8);
    Boost("12");
    Click("ChannelMode");
    Choose("Surround");
    EXPECT_NEAR(HeardDb(), 12, 0.1);
    Click("ChannelMode");
    Then([&] {
        Click("check1");
        Screenshot("surround", TopWindow());
        TopWindow()->RequestClose();
    });
    Choose("Surround settings");
    EXPECT_NEAR(HeardDb(), 0, 0.1);
    // One digit per channel: the first one is off and passes unchanged, the other seven are still
    // processed.
    EXPECT_EQ(Stored("SurroundChannelsEnable"), "01111111");
}

// For the thread sanitizer.
TEST_F(Toolbar, AllCommandsRunAgainstAudioAndProgramChanges) {
    Click("RightPanel_Collapse");
    // The thread stops and is joined when the variable goes out of scope, before the fixture takes
    // the plugin down.
    std::jthread audio([this](const std::stop_token& stop) {
        for (uint8_t block = 0; !stop.stop_requested(); ++block) {
            EXPECT_FALSE(std::isnan(PlayBlock()));
            // Every sixteenth block selects another program. The counter wraps after 255, so the
            // programs run from 0 to 15 and start over.
            if (block % 16 == 0) ChangeProgram(block / 16);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
    for (const char* button : {"AB", "copy", "Limiter", "paste"}) {
        Click(YString::Widen(button));
        Click(At(Find("AGC"), {8, 8}));
        Wheel(At("upsampling"), 1);
        std::vector<uint8_t> project;
        // Saving and loading the whole project must also work while audio is being processed.
        EXPECT_TRUE(plugin->StoreToChunk(project) && plugin->LoadFromChunk(project.data(), project.size()));
    }
    ClickItem("presets", 2);
    Click("ChannelMode");
    Choose("Mid + Side");
    for (const char* button : {"Bypass", "Panic", "Bypass"}) ClickInCaption(YString::Widen(button));
    patient = true;
    Click("SetAGC");
    Then([&] {
        DragPadHalfway();
        Click("cancelbutton");
    });
    Click("Morph");
}

}  // namespace
