#include <future>

#include "audio/modulation/probe_test.h"

namespace {

using Message = std::array<uint8_t, 3>;

class MIDIControl : public ProbeTest {
protected:
    YMIDIControl& midi = plugin.Modulation().MIDI();
    YEventTarget listener;
};

TEST_F(MIDIControl, ControllersAndNotesMoveTheirParameter) {
    const struct {
        std::string list, attributes;
        std::vector<Message> messages;
        double expected;
    } cases[] = {
        {"", "FullRange='4' Value='0.2' MaxValue='0.8'", {{0xB4, 1, 64}}, 0.2 + 0.6 * 64 / 127},
        {"", "FullRange='2' Value='0.2' Range='0.4'", {{0xB4, 1, 127}}, 0.6},
        {"", "Channel='5' Invert='1'", {{0xB4, 1, 0}, {0xB2, 1, 127}, {0xB4, 2, 127}}, 1},
        {"",
         "Channel='5' Controller='128' FullRange='4' MaxValue='1'",
         {{0xD3, 127, 0}, {0xD4, 64, 0}, {0xD5, 127, 0}},
         63.0 / 127},
        {"", "Controller='130'", {{0x90, 60, 127}, {0x80, 60, 1}}, 0},
        {"", "Controller='131'", {{0x90, 60, 127}, {0x80, 60, 1}}, 126.0 / 127},
        {"Note", "", {{0x90, 60, 9}, {0x80, 60, 0}, {0xE0, 0, 0}}, std::log10(523.2511306 / 20) / 3},
        {"Note", "Logarithmic='0'", {{0x90, 127, 9}}, 1},
        {"Note", "Mode='On/Off' Value='0.1'", {{0x90, 48, 9}, {0x80, 48, 0}, {0x90, 60, 9}}, 0.1},
        {"Note", "Mode='On/Off (all octaves)'", {{0x90, 60, 9}, {0x80, 61, 0}}, 1},
        {"Note", "Mode='On/Off'", {{0xB0, 64, 127}, {0x90, 48, 9}, {0x80, 48, 0}}, 0},
        // A key is struck twice under the pedal, and still held when that goes up.
        {"Note", "Mode='On/Off'", {{0xB0, 64, 127}, {0x90, 48, 9}, {0x80, 48, 0}, {0x90, 48, 9}, {0xB0, 64, 0}}, 1},
        {"Note", "Mode='Switch' MaxValue='0.9'", {{0x90, 48, 9}, {0x80, 48, 0}, {0x90, 48, 9}}, 0.9},
        // After a note that the pedal has held the next one still bends.
        {"Note",
         "",
         {{0xB0, 64, 127}, {0x90, 1, 9}, {0x80, 1, 0}, {0xB0, 64, 0}, {0x90, 61, 9}, {0xE0, 0, 0}},
         std::log10(523.2511306 / 20) / 3},
    };
    for (const auto& c : cases) {
        const std::string name = c.list + "Controller";
        ASSERT_TRUE(LoadProject(
            "<" + name + "s><" + name + "1 Enabled='1' ParameterName='B' " + c.attributes + "/></" + name + "s>",
            "ControllersEnabled='1' NoteControllersEnabled='1'"));
        for (const Message& message : c.messages) Send(message, 40);
        Play(64);
        EXPECT_NEAR(Get("B"), c.expected, 1e-9) << c.attributes;
    }
    EXPECT_THAT(automation, testing::IsEmpty());
}

TEST_F(MIDIControl, ControllersKeepTimeWhenUpsampledAndObeyTheirMainSwitch) {
    plugin.ChangeProcessing([](YProcessingSettings& settings) { settings.upsampling = 4; });
    midi.AssignControllerToParameter("A");
    Send({0xB0, 1, 127}, 3000);
    const std::vector<float> a = Play(4800, 4800);
    EXPECT_NEAR(a[2900], 0.5, 0.02);
    EXPECT_NEAR(a.back(), 1, 0.02);

    midi.ControllersEnabled = false;
    Send({0xB0, 1, 0});
    EXPECT_EQ(Get("A"), 1);
}

TEST_F(MIDIControl, NoMessageIsLostInAFloodOrBeyondItsBlock) {
    midi.AssignControllerToParameter("A");
    Send({0xB0, 2, 0}, 100);  // nobody listens
    Play(480);
    EXPECT_EQ(plugin.Probe().pieces, 1);

    for (int i = 0; i < 3000; ++i) Send({0xB0, 1, static_cast<uint8_t>(i < 2999 ? 64 : 0)}, 1 + i / 10);
    Send({0xB0, 1, 127}, 100000);
    const std::vector<float> a = Play(480);
    EXPECT_EQ(a[400], 0);
    EXPECT_EQ(a.back(), 1);
}

TEST_F(MIDIControl, AttachingSwitchesTheParametersControllerOnOrTakesAFreeOne) {
    midi.controllers[2].SetParameterName("B");
    EXPECT_EQ(midi.AssignControllerToParameter("b"), 2);
    EXPECT_EQ(reports, 1);
    Send({0xB0, 1, 127});
    EXPECT_EQ(Get("B"), 1);
    EXPECT_EQ(midi.AssignControllerToParameter("Multiparameter 1"), 0);
    EXPECT_EQ(midi.AssignControllerToParameter("A"), 1);
    EXPECT_EQ(midi.AssignControllerToParameter("Amp - Hold"), 3);
    EXPECT_THROW(midi.AssignControllerToParameter("Amp - Decay"), YException);
}

TEST_F(MIDIControl, APresetsKnobsPlayInANewInstanceButNotAfterTheUserHasSwitchedKnobsOff) {
    YXMLItem without("preset"), with_knob("preset");
    plugin.StorePreset(without);
    ProbePlugin author;
    author.Modulation().MIDI().AssignControllerToParameter("A");
    author.Modulation().MIDI().note_controllers[0].Enabled.value = 1;
    author.StorePreset(with_knob);
    ProbePlugin fresh;
    EXPECT_TRUE(fresh.LoadPreset(with_knob));
    EXPECT_TRUE(fresh.Modulation().MIDI().NoteControllersEnabled);

    EXPECT_TRUE(plugin.LoadPreset(without));
    EXPECT_FALSE(midi.ControllersEnabled);
    midi.note_controllers[0].Enabled.value = 1;  // their switch is another one
    EXPECT_TRUE(plugin.LoadPreset(with_knob));
    Send({0xB0, 1, 127});
    EXPECT_EQ(Get("A"), 1);
    EXPECT_FALSE(midi.NoteControllersEnabled);

    midi.ControllersEnabled = false;
    for (YXMLItem* preset : {&with_knob, &without, &with_knob}) {
        EXPECT_TRUE(plugin.LoadPreset(*preset));
        EXPECT_FALSE(midi.ControllersEnabled);
    }
}

TEST_F(MIDIControl, AnEditorHearsOfAFloodOnce) {
    int calls = 0;
    midi.OnMIDIControllerReceived.AddHandler(listener, [&] { ++calls; });
    for (uint8_t number = 0; number < 60; ++number) Send({0xB2, number, 1});
    Tick();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(midi.LastController().channel, 3);
    EXPECT_EQ(midi.LastController().number, 59);

    for (uint8_t number = 120; number < 128; ++number) Send({0xB2, number, 0});  // as hosts do when they stop
    Tick();
    EXPECT_EQ(calls, 1);
}

TEST_F(MIDIControl, LearnTakesWhatIsMovedAndNotWhatIsLetGo) {
    int calls = 0;
    for (auto* event : {&midi.OnMIDIControllerReceived, &midi.OnMIDINoteReceived}) {
        event->AddHandler(listener, [&] { ++calls; });
    }
    const struct {
        Message moved;
        std::vector<Message> let_go;
        int number;
    } cases[] = {
        {{0x92, 60, 9}, {{0x82, 60, 64}}, kYNoteOnVelocity},
        {{0x92, 60, 9}, {{0x92, 60, 0}}, kYNoteOnVelocity},
        {{0xB2, 64, 127}, {{0xB2, 64, 90}, {0xB2, 64, 0}}, 64},
        {{0xA2, 60, 90}, {{0xA2, 60, 40}, {0xA2, 60, 0}}, kYAftertouch},
        {{0xD2, 90, 0}, {{0xD2, 40, 0}, {0xD2, 44, 0}, {0xD2, 0, 0}}, kYAftertouch},
        {{0xE2, 0, 0}, {{0xE2, 0, 20}, {0xE2, 0, 66}, {0xE2, 0, 64}}, kYPitchBend},
    };
    for (const auto& [moved, let_go, number] : cases) {
        SCOPED_TRACE(number);
        Send(moved);
        Tick();
        EXPECT_GT(std::exchange(calls, 0), 0);
        EXPECT_EQ(midi.LastController().number, number);
        for (const Message& message : let_go) Send(message);
        Tick();
        EXPECT_EQ(calls, 0);
    }
}

TEST_F(MIDIControl, PresetsStepWhenAValueEntersAnOuterThird) {
    std::vector<int32_t> steps;
    plugin.Modulation().PresetSteps()->OnPresetTrigger.AddHandler(
        listener, [&](const YOnItemParams<int32_t>& step) { steps.push_back(step.item); });
    ASSERT_TRUE(LoadProject("<PreviousNextPresetController Enabled='1' Controller='9'/>"));
    Play(9600);
    for (const uint8_t value : {64, 127, 100, 50, 80, 0}) {
        Send({0xB0, 9, value});
        Tick();
    }
    for (const double value : {0.5, 0.7, 0.9, 0.1, 0.8}) {
        Set("Preset trigger - previous", value);
        Play(1);
        Tick();
    }
    EXPECT_THAT(steps, testing::ElementsAre(1, -1, -1, -1));
}

// It sets its copies of all parameters, and sends the controllers' last values, before the first block or soon after it.
TEST_F(MIDIControl, NoPresetReplacesAProjectWhoseHostRepeatsWhereTheTriggersStand) {
    std::vector<int32_t> steps;
    plugin.Modulation().PresetSteps()->OnPresetTrigger.AddHandler(
        listener, [&](const YOnItemParams<int32_t>& step) { steps.push_back(step.item); });
    const auto press = [&] {
        for (const double value : {0, 1}) {
            Set("Preset trigger - next", value);
            Play(480);
        }
    };
    const std::function<void()> repetitions[] = {
        [&] { Set("Preset trigger - next", 1); },
        [&] { Set("Preset trigger - previous", 1); },
        [&] {
            Send({0xB0, 9, 127});
        },
        [&] {
            Send({0xB0, 10, 127});
        },
    };
    Play(9600);
    for (const auto& repeat : repetitions) {
        for (const auto& [block, played_before] : {std::pair{8192, 0}, {64, 0}, {64, 2048}}) {
            SCOPED_TRACE(std::to_string(&repeat - repetitions) + " " + std::to_string(block + played_before));
            Set("Preset trigger - previous", 0);
            Send({0xB0, 9, 64});
            press();  // waits for the tick
            ASSERT_TRUE(
                LoadProject("<PreviousNextPresetController Enabled='1' Controller='9'/><Controllers><Controller0 "
                            "Enabled='1' Controller='10' ParameterName='Preset trigger - next'/></Controllers>",
                            "ControllersEnabled='1'"));
            Set("Preset trigger - next", 0);
            Play(played_before, 64);
            repeat();
            Play(8192, block);
            Tick();
            EXPECT_THAT(std::exchange(steps, {}), testing::IsEmpty());

            press();
            Tick();
            EXPECT_THAT(std::exchange(steps, {}), testing::ElementsAre(1));
        }
    }
}

TEST_F(MIDIControl, AnExportWaitsForThePresetThatATriggerAskedFor) {
    Play(9600);
    plugin.SetOffline(true);
    Set("Preset trigger - next", 1);
    Play(1);
    const auto next_block = std::async(std::launch::async, [this] { Play(1); });
    EXPECT_EQ(next_block.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    Tick();
    EXPECT_EQ(next_block.wait_for(std::chrono::seconds(1)), std::future_status::ready);
}

TEST_F(MIDIControl, RandomSettingsLeaveTheSetUpAlone) {
    std::vector<std::pair<int32_t, double>> before;
    for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
        const std::string id = plugin.GetParameterID(i).UTF8();
        if (id.starts_with("M") || id.starts_with("Preset")) before.emplace_back(i, plugin.GetParameter(i));
    }
    plugin.Randomizer().RandomizeByModifiers({});
    EXPECT_NE(Get("A"), 0.5);
    for (const auto& [index, value] : before) EXPECT_EQ(plugin.GetParameter(index), value) << index;
}

}  // namespace
