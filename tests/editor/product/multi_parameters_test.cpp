#include <gmock/gmock.h>

#include "audio/formats/shell/create_plugin.h"
#include "editor/modulation/editors_test.h"
#include "editor/product/editor_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/color_box.h"
#include "ui/controls/rows/list_box.h"
#include "ui/graphs/envelope/envelope_editor.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Gt;
using testing::HasSubstr;
using testing::Lt;
using testing::Pointwise;

enum MenuRow { kLearn, kClearAndLearn, kAttach, kSeparator, kFirstPlace };

class MultiParameters : public ModulationEditorsTest {
protected:
    MultiParameters() : ModulationEditorsTest(CreatePluginObject) { Multi().SpeedInfo.value = 0; }

    int32_t Ending(const YString& words) {
        for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
            if (plugin.GetParameterID(i).UTF8().ends_with(words.UTF8())) return i;
        }
        throw YException(words);
    }
    void Menu(int32_t row) {
        Click("multiparam0_Menu");
        Screenshot("learn-menu");
        Choose(row);
    }
    void ClickName() { Click(At(Find("multiparam0"), {20, 8})); }
    void Move(int32_t parameter, std::initializer_list<double> values) {  // as a control of the editor does
        for (const double value : values) {
            plugin.SetParameter(parameter, value, false);
            plugin.SendAutomationToHost(parameter, value);
        }
    }
    void Drive(std::initializer_list<int32_t> parameters) {
        for (const int32_t parameter : parameters) Multi().targets.AddTarget(99, parameter);
    }
    void OpenBanks() {
        ClickName();
        ClickTab("Behaviour_Mode", 3);
        Tick();
    }
    void SetBanks(int32_t target, std::array<float, 4> values) {
        Multi().targets.Edit(target, [&](auto& each) { std::ranges::copy(values, each.Banks.begin()); });
        Tick();
    }
    std::vector<float> Banks(int32_t target) {
        const auto banks = Multi().targets.CopyTarget(target)->Banks;
        return {banks.begin(), banks.begin() + 4};
    }
    void ClickRow(const YString& id, int32_t row) {
        auto& list = Find<YListBox>(id);
        Click(At(list, list.GetItemRect(row).Center()));
    }
    double PlayTwoNotes(int ticks) {  // 640 and 160 Hz, half a second each; the answer is the level in dB
        double energy = 0;
        for (int tick = 0; tick < ticks; ++tick) {
            const float step = 2 * M_PIf * (tick % 40 < 20 ? 16 : 4) / kSamplesPerTick;
            std::vector<float> samples(kSamplesPerTick);
            for (int i = 0; i < kSamplesPerTick; ++i) samples[i] = 0.02f * std::sin(step * i);
            energy += std::pow(10, Play(samples) / 10);
        }
        return 10 * std::log10(energy / ticks);
    }

    const int32_t gain = Ending("Gain 6"), frequency = Ending("Frequency 6");
};

using LearningInTheGraph = ProductEditorTest;

TEST_F(LearningInTheGraph, ADraggedBandThenFollowsTheMultiParameter) {
    YMultiParameter& multi = plugin.Modulation().MultiParameters()[0];
    multi.targets.StartLearn(false);
    Drag(Handle(6), Place(std::pow(10, Band(6).X), 12) - Handle(6));
    multi.targets.FinishLearn();
    const double top = Band(6).Y;
    multi.SetValue(0);
    EXPECT_NEAR(HeardDb(std::pow(10, Band(6).X)), 0, 0.1) << "where the drag began";
    multi.SetValue(1);
    EXPECT_NEAR(HeardDb(std::pow(10, Band(6).X)), top, 0.3);
    EXPECT_NEAR(top, 12, 0.5);
}

TEST_F(MultiParameters, LearnedRangesAreDrivenByTheStripAndSurviveAProject) {
    const double dry_wet = plugin.GetParameter(0);
    Menu(kLearn);
    EXPECT_EQ(Shown("multiparam0"), "REC");
    Move(gain, {0.2, 0.7, 0.4});
    Move(frequency, {0.5, 0.9});
    ClickName();
    Tick();
    EXPECT_EQ(Shown("multiparam0"), "M 1");
    EXPECT_EQ(TopWindow(), &window);

    const std::vector<uint8_t> project = Save();
    Multi().ResetSettings();
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    Tick();
    Drag(At("multiparam0_value"), {0, -2000});
    Play();
    EXPECT_NEAR(plugin.GetParameter(gain), 0.7, 1e-6);
    EXPECT_NEAR(plugin.GetParameter(frequency), 0.9, 1e-6);
    EXPECT_EQ(plugin.GetParameter(0), dry_wet);
    EXPECT_TRUE(automated.contains(Index("MultiParameter 1")));
    EXPECT_EQ(TopWindow(), &window);

    Click("multiparam0_value", YKeyFlag::RightButton);
    EXPECT_EQ(Multi().GetValue(), 0.5);
    EXPECT_EQ(TopWindow(), &window) << "the reset opens no menu";
    plugin.SetParameter(Index("MultiParameter 1"), 0.25, false);
    Wait(200);
    EXPECT_EQ(Shown("multiparam0_value"), "25.0%");

    for (const auto& [row, targets] : {std::pair{kLearn, 3}, {kClearAndLearn, 1}}) {
        Menu(row);
        Move(0, {0.2, 0.7});
        ClickName();
        EXPECT_EQ(Multi().targets.Count(), targets);
    }
}

TEST_F(MultiParameters, TheStripFollowsNameModeAndOrder) {
    ClickName();
    Click("Info_Name");
    Type("<Drive>");
    ClickTab("Behaviour_Mode", 1);
    Tick();
    EXPECT_EQ(Shown("multiparam0"), "<Drive>");
    EXPECT_FALSE(Find("Speed").IsEnabled());
    TopWindow()->Close();
    Tick();
    EXPECT_FALSE(Look("multiparam0_value"));
    EXPECT_TRUE(Find<YButton>("multiparam0_switch").IsSwitched());  // it stood at 50 %
    Screenshot("strip");
    Click("multiparam0_switch");
    EXPECT_FALSE(Find<YButton>("multiparam0_switch").IsSwitched());

    Menu(kFirstPlace + 2);
    EXPECT_EQ(Shown("multiparam0"), "M 1");
    EXPECT_EQ(Shown("multiparam2"), "<Drive>");
}

TEST_F(MultiParameters, ItsDefaultAndInformationAreSetInItsWindowWhichLearningCloses) {
    ClickName();
    Multi().SetValue(0.25);
    Click("SetDefault");
    Click("Info_Info");
    Type("Warmth");
    Key(YKey::Return);
    Tick();
    EXPECT_EQ(Multi().GetOptions().DefaultValue, 0.25);
    EXPECT_EQ(Multi().GetOptions().Information.UTF8(), "Warmth");

    window.MoveWindow({0, 0});
    window.ActivateWindow();
    Menu(kClearAndLearn);
    EXPECT_EQ(TopWindow(), &window);
}

TEST_F(MultiParameters, WhateverParameterIsChosenMovesOverItsWholeScaleInEachRangeMode) {
    const auto expect_movement = [&](int32_t parameter) {
        const auto turn_to = [&](double value) {
            Multi().SetValue(value);
            Play();
            return plugin.GetParameter(parameter);
        };
        for (const int32_t mode : {4, 3, 2, 1, 0}) {
            Click("Normal_RangeMode");
            Choose(mode);
            const double start = turn_to(0);
            EXPECT_EQ(std::fabs(turn_to(1) - start), 1) << plugin.GetParameterID(parameter).UTF8() << ", " << mode;
        }
        EXPECT_EQ(Multi().targets.Count(), 1);
        Click("delete");
        EXPECT_FALSE(Multi().IsInUse());
    };
    ClickName();
    ThenSelectParameter(gain);
    Click("add");
    expect_movement(gain);
    ThenSelectParameter(frequency);
    Click("ParameterSettings_Parameter");
    expect_movement(frequency);
    auto& list = Find<YListBox>("ParameterList");
    Click(At(list, list.GetCheckBoxRect(0).Center()));
    expect_movement(0);
}

TEST_F(MultiParameters, ARangeOutlivesATryOfAnotherModeAndASwitchOffAndOn) {
    ClickName();
    ThenSelectParameter(gain);
    Click("add");
    for (const YString& end : {YString("-6.00 dB"), YString("-24.00 dB")}) {  // there it stands still, on purpose
        Enter("MaxValue", end);
        for (const int32_t mode : {3, 4}) {
            Click("Normal_RangeMode");
            Choose(mode);
        }
        auto& list = Find<YListBox>("ParameterList");
        for (int i = 0; i < 2; ++i) Click(At(list, list.GetCheckBoxRect(0).Center()));
        EXPECT_EQ(Shown("Normal_Value"), "-24.00 dB");
        EXPECT_EQ(Shown("MaxValue"), end.UTF8());
    }
}

TEST_F(MultiParameters, TargetsAreEditedInTheirOwnUnits) {
    ClickName();
    ThenSelectParameter(gain);
    Click("ParameterSettings_Parameter");
    ThenSelectParameter(frequency);
    Click("add");
    automated.clear();
    Enter("MaxValue", "1 kHz");
    EXPECT_EQ(Shown("MaxValue"), plugin.GetParameterValueNameFrom01(frequency, std::log10(50.0) / 3).UTF8());
    EXPECT_NEAR(Multi().targets.CopyTarget(1)->MaxValue, std::log10(50.0) / 3, 1e-6);
    EXPECT_THAT(automated, ElementsAre(Index("MultiParameter 1 - Parameter 2 MaxValue")));
    EXPECT_FALSE(Find("Depth").IsEnabled());

    Click("UseFirstRange");
    Tick();
    EXPECT_FALSE(Find("MaxValue").IsEnabled());
    ClickRow("ParameterList", 0);
    EXPECT_THAT(Shown("Normal_Value"), HasSubstr("dB"));
    EXPECT_FALSE(Find("UseFirstRange").IsEnabled());

    Click("delete");
    EXPECT_EQ(Multi().targets.CopyTarget(0)->ParameterIndex, frequency);
}

TEST_F(MultiParameters, AMacroThatAProjectDoesntUseBeginsWithAnEmptyList) {
    const std::vector<uint8_t> project = Save();
    ClickName();
    ThenSelectParameter(gain);
    Click("add");
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    Tick();
    ClickName();
    ThenSelectParameter(frequency);
    Click("add");
    EXPECT_EQ(Multi().targets.Count(), 1);
}

TEST_F(MultiParameters, ARightClickRestoresADefault) {
    Multi().targets.Edit(0, [](auto& target) {
        target.Value = target.MaxValue = target.Range = 0.25;
        target.RangeMode = YRangeMode::UpAndDown;
    });
    YMultiParameterOptions options;
    options.BankCount = 7;
    Multi().SetOptions(options);
    ClickName();
    for (const char* id : {"Normal_Value", "Depth"}) Click(YString::Widen(id), YKeyFlag::RightButton);
    ClickTab("Behaviour_Mode", 3);
    Tick();
    Click("Banks_Banks", YKeyFlag::RightButton);
    Tick();
    EXPECT_EQ(Multi().targets.CopyTarget(0)->Value, YTargetRange().Value);
    EXPECT_EQ(Multi().targets.CopyTarget(0)->Range, YTargetRange().Range);
    EXPECT_EQ(Multi().GetOptions().BankCount, YMultiParameterOptions().BankCount);
}

TEST_F(MultiParameters, AShapeCountsWhileItIsDrawnAndCancelTakesItBack) {
    ClickName();
    const auto points = [&] { return Multi().targets.CopyTarget(0)->Shape.points.size(); };
    const size_t before = points();
    Then([&] { Click("cancelbutton"); });
    Click("Shape");
    EXPECT_FALSE(Multi().targets.CopyTarget(0)->ShapeEnabled) << "only its button switches it on";
    Then([&] {
        auto& shape = dynamic_cast<YEnvelopeEditor&>(*TopWindow());
        ClickInCaption(shape, "Enable");
        DoubleClick(At(shape) + YPoint{60, 40});
        Tick(2);
        Screenshot("shape");
        EXPECT_EQ(points(), before + 1);
        Click("cancelbutton");
    });
    Click("Shape");
    EXPECT_EQ(points(), before);
    EXPECT_TRUE(Multi().targets.CopyTarget(0)->ShapeEnabled);
}

TEST_F(MultiParameters, BanksAreSavedLoadedAndReordered) {
    Drive({gain, frequency});
    OpenBanks();
    SetBanks(0, {0.875, 0.125, 0.5, 0.25});
    plugin.SetParameter(gain, 0.75, false);
    Click("Scroller_3_Save");
    EXPECT_THAT(Banks(0), ElementsAre(0.875, 0.125, 0.75, 0.25));
    Click("SortDown");
    EXPECT_THAT(Banks(0), ElementsAre(0.875, 0.75, 0.25, 0.125));
    Click("SortUp");
    EXPECT_THAT(Banks(0), ElementsAre(0.125, 0.25, 0.75, 0.875));
    Click("Reverse");
    Click("Scroller_1_Process");
    Choose(2);
    EXPECT_THAT(Banks(0), ElementsAre(0.75, 0.25, 0.875, 0.125));
    EXPECT_GT(Find<YColorBox>("Scroller_3_Number").opacity, 128);
    EXPECT_EQ(Find<YColorBox>("Scroller_2_Number").opacity, 0);
    EXPECT_EQ(Shown("Scroller_1_Value1"), "+12.00 dB");

    Click("Scroller_2_Load");
    Play();
    EXPECT_NEAR(plugin.GetParameter(gain), 0.25, 1e-6);
    Enter("Scroller_4_Value1", "-6");
    EXPECT_FLOAT_EQ(Banks(0)[3], 0.375);

    const double untouched = plugin.GetParameter(Ending("Gain 2"));
    std::set<float> random_gains;
    for (int i = 0; i < 10; ++i) {
        Click("Scroller_4_Random");
        Tick(2);
        random_gains.insert(Banks(0)[3]);
    }
    EXPECT_GE(random_gains.size(), 9u);
    EXPECT_EQ(Banks(0)[0], 0.75);
    EXPECT_NEAR(plugin.GetParameter(Ending("Gain 2")), untouched, 1e-9);
    EXPECT_TRUE(Look("Scroller")) << "the window stays open";
}

TEST_F(MultiParameters, WithEveryControllerInUseAttachingSaysSo) {
    YMIDIControl& midi = plugin.Modulation().MIDI();
    for (int32_t i = 0; i < std::ssize(midi.controllers); ++i) {
        midi.AssignControllerToParameter(plugin.GetParameterID(i));
    }
    const std::vector<uint8_t> project = Save();
    Then([&] { Key(YKey::Escape); });
    Menu(kAttach);
    EXPECT_EQ(TopWindow(), &window);
    EXPECT_EQ(Save(), project);
}

TEST_F(MultiParameters, NewBanksHoldWhatWasSetBeforeThem) {
    Drive({gain});
    plugin.SetParameter(gain, 0.875, false);
    OpenBanks();
    EXPECT_THAT(Banks(0), Each(0.875));
    TopWindow()->Close();
    Menu(kLearn);
    Move(frequency, {0.5, 0.75});
    ClickName();
    EXPECT_THAT(Banks(1), Each(0.75));
}

TEST_F(MultiParameters, BanksOutliveAnotherModeAndAProjectAlsoWhereTheyAreAllTheSame) {
    Drive({gain, frequency});
    plugin.SetParameter(gain, 0.75, false);
    OpenBanks();
    SetBanks(1, {0.125, 0.25, 0.5, 0.875});
    ClickTab("Behaviour_Mode", 0);
    plugin.SetParameter(gain, 0.25, false);
    const std::vector<uint8_t> project = Save();
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    Tick();
    OpenBanks();
    EXPECT_THAT(Banks(0), Each(0.75));
    EXPECT_THAT(Banks(1), ElementsAre(0.125, 0.25, 0.5, 0.875));
}

TEST_F(MultiParameters, ThirtyTwoBanksOfTwentyTargetsScroll) {
    for (int32_t i = 0; i < 20; ++i) Multi().targets.AddTarget(99, i);
    OpenBanks();
    Enter("Banks_Banks", "32");
    Inspect("many-banks");
    Multi().targets.Edit(0, [](auto& target) { target.Banks[31] = 0.25; });
    Multi().targets.Edit(19, [](auto& target) { target.Banks[31] = 0.75; });
    Click("SortUp");
    EXPECT_EQ(Multi().targets.CopyTarget(19)->Banks[0], 0.75) << "the last target goes with its bank";
    Click("delete");
    Enter("Banks_Banks", "2");
    Inspect("few-banks");
    EXPECT_TRUE(Look("Scroller_2_Value1"));
}

TEST_F(MultiParameters, AutoGainEvensOutTheBanksAndCancellingRestoresTheSwitch) {
    Drive({gain});
    OpenBanks();
    Enter("Banks_Banks", "2");
    SetBanks(0, {0.5, 0.95});
    const auto level_of = [&](int32_t bank) {
        Multi().LoadBank(bank);
        PlayTwoNotes(40);
        return PlayTwoNotes(40);
    };
    EXPECT_GT(level_of(1) - level_of(0), 3);

    Then([&] {
        Screenshot("auto-gain");
        PlayTwoNotes(9 * 40);
    });
    Click("Auto-gain");
    EXPECT_FALSE(plugin.ProcessingSettings().gain_compensation);
    EXPECT_FALSE(plugin.ProcessingSettings().gain_listening);
    EXPECT_NEAR(level_of(1), level_of(0), 1);

    Then([&] {
        EXPECT_FALSE(plugin.ProcessingSettings().gain_compensation) << "a project that is saved now has the user's";
        Click("cancel");
        Wait(200);
    });
    Then([&] { TopWindow()->EndModal(YModalValue::Yes); });
    Click("Auto-gain");
    EXPECT_FALSE(plugin.ProcessingSettings().gain_listening);
}

TEST_F(MultiParameters, AutoGainLeavesTheBanksAloneWhileAnAnalysisRuns) {
    Drive({gain, Index("Gain")});
    OpenBanks();
    const std::array<float, 4> gains = {0.125, 0.25, 0.375, 0.75};
    SetBanks(1, gains);
    static_cast<VeltrimAudioEffectPlugin&>(plugin.Effect()).ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    Then([this] {
        PlayTwoNotes(4 * 160);
        if (Look("Button0")) Click("Button0");  // the box that says why
    });
    Click("Auto-gain");
    EXPECT_THAT(Banks(1), testing::ElementsAreArray(gains));
}

TEST_F(MultiParameters, AutoGainEvensOutWhatItHasHeardOfEachBankAndLeavesSilentOnesAlone) {
    constexpr int kTicksPerBank = 160;
    Drive({gain, Index("Gain")});
    OpenBanks();
    SetBanks(0, {0.95f, 0.05f, 0.95f, 0.05f});
    const auto find_gains = [&](int banks, int ticks) {  // while these are heard
        SetBanks(1, {0.5, 0.5, 0.5, 0.5});
        Then([&] {
            for (int bank = 0; bank < 4; ++bank) {
                const int heard = bank < banks ? ticks : 0;
                PlayTwoNotes(heard);
                for (int tick = heard; tick < kTicksPerBank; ++tick) Play();
            }
        });
        Click("Auto-gain");
        return Banks(1);
    };
    const std::vector<float> gains = find_gains(4, kTicksPerBank);
    EXPECT_THAT(gains, ElementsAre(Lt(0.3), Gt(0.6), Lt(0.3), Gt(0.6)));
    EXPECT_THAT(find_gains(4, 40), Pointwise(FloatNear(0.03f), gains));
    constexpr int kTicksOfLatency = 32;
    EXPECT_THAT(find_gains(1, kTicksPerBank - kTicksOfLatency), ElementsAre(FloatNear(gains[0], 0.01f), 0.5, 0.5, 0.5));
}

TEST_F(MultiParameters, AutoGainMakesALoudBankAfterAQuietOneNoLouderThanItsInput) {
    Drive({Index("Gain")});
    OpenBanks();
    SetBanks(0, {0.1f, 0.9f, 0.1f, 0.9f});
    const double input = 20 * std::log10(0.02) - 3;
    double loudest = -200;
    Then([&] {
        for (int tick = 0; tick < 4 * 160; ++tick) loudest = std::max(loudest, PlayTwoNotes(1));
    });
    Click("Auto-gain");
    EXPECT_NEAR(loudest, input, 3);
}

// A glide to it may take longer, and never arrives while the host stands still.
TEST_F(MultiParameters, AutoGainListensToEachBankAndNotToTheWayThere) {
    Drive({gain});
    OpenBanks();
    SetBanks(0, {0.125, 0.375, 0.625, 0.875});
    Multi().SpeedInfo.value = 10;
    std::vector<double> heard;
    Then([&] {
        for (int32_t bank = 0; bank < 4; ++bank) {
            Wait(2000);
            heard.push_back(plugin.GetParameter(gain));
            Wait(2000);
        }
    });
    Click("Auto-gain");
    EXPECT_THAT(heard, ElementsAre(0.125, 0.375, 0.625, 0.875));
    EXPECT_THAT(Banks(0), ElementsAre(0.125, 0.375, 0.625, 0.875));
}

TEST_F(MultiParameters, AutoGainLeavesAPresetThatIsLoadedMeanwhileAlone) {
    Drive({gain, Index("Gain")});
    SetBanks(0, {0.5, 0.95});
    YXMLItem preset("preset");
    plugin.StorePreset(preset);
    OpenBanks();
    Then([&] {
        plugin.LoadPreset(preset);
        PlayTwoNotes(20 * 40);
    });
    Click("Auto-gain");
    EXPECT_FALSE(plugin.ProcessingSettings().gain_compensation);
    EXPECT_EQ(plugin.GetParameter(Index("Gain")), 0.5);
}

// Else it takes the project for saved.
TEST_F(MultiParameters, TheHostHearsOfCommandsThatChangeOnlyTheProject) {
    const auto tells = [&](const std::function<void()>& command) {
        const std::vector<uint8_t> project = Save();
        changes = 0;
        command();
        EXPECT_NE(Save(), project);
        return changes > 0;
    };
    Drive({gain, frequency});
    EXPECT_TRUE(tells([&] { OpenBanks(); }));
    Multi().SetValue(0.25);
    EXPECT_TRUE(tells([&] { Click("SetDefault"); }));
    SetBanks(0, {0.875, 0.125, 0.5, 0.25});
    plugin.SetParameter(gain, 0.75, false);
    for (const char* button : {"Scroller_3_Save", "SortDown", "SortUp", "Reverse"}) {
        EXPECT_TRUE(tells([&] { Click(YString::Widen(button)); })) << button;
    }

    TopWindow()->Close();
    plugin.Modulation().MIDI().AssignControllerToParameter(plugin.GetParameterID(gain));
    editors->OpenControllerEditor();
    Tick();
    ThenSelectParameter(frequency);
    EXPECT_TRUE(tells([&] { Click("ControllersPage_Parameter"); }));
    ClickInCaption(Find("MIDI"), "Learn");
    EXPECT_TRUE(tells([&] { Send({0xB2, 7, 1}); }));
}

TEST_F(MultiParameters, AnAttachedControllerIsLearnedAlsoInAWindowThatWasOpen) {
    editors->OpenControllerEditor()->MoveWindow({0, 0});
    Tick();
    ClickTab("ControllerTypes_TabSet", 1);
    window.MoveWindow({700, 0});
    window.ActivateWindow();
    Menu(kAttach);
    Send({0xB2, 7, 1});
    Send({0xB2, 7, 127});
    EXPECT_EQ(Shown("MIDI_Controller"), "7 - Main volume");
    EXPECT_EQ(Shown("MIDI_Channel"), "3");
    EXPECT_EQ(Shown("ControllersPage_Parameter"), "MultiParameter 1");
    EXPECT_EQ(Multi().GetValue(), 1);
}

TEST_F(MultiParameters, ALearnedControllerMovesTheChosenParameterInEachRangeMode) {
    editors->OpenControllerEditor();
    Tick();
    ClickInCaption(Find("ControllersPage"), "Enable");
    ThenSelectParameter(gain);
    Click("ControllersPage_Parameter");
    ClickInCaption(Find("MIDI"), "Learn");
    Send({0xB0, 7, 1});
    for (const int32_t mode : {4, 3, 2, 1, 0}) {
        Click("Values_RangeMode");
        Choose(mode);
        Send({0xB0, 7, 0});
        const double start = plugin.GetParameter(gain);
        Send({0xB0, 7, 127});
        EXPECT_EQ(std::fabs(plugin.GetParameter(gain) - start), 1) << mode;
        EXPECT_EQ(Find("Values_Depth").IsEnabled(), mode != 4) << mode;
    }
}

TEST_F(MultiParameters, NotesAndThePresetSwitchAreLearned) {
    YMIDIControl& midi = plugin.Modulation().MIDI();
    editors->OpenControllerEditor();
    Tick();
    ClickTab("ControllerTypes_TabSet", 1);
    ClickInCaption(Find("NoteControllersPage"), "Enable");
    ClickRow("NoteControllers", 2);
    ThenSelectParameter(frequency);
    Click("Parameter");
    ClickInCaption(Find("MIDI"), "Learn");
    Send({0x91, 64, 100});
    Enter("MinValue", "200 Hz");
    const YNoteController& controller = midi.note_controllers[2];
    EXPECT_TRUE(midi.NoteControllersEnabled && controller.IsInUse());
    EXPECT_EQ(controller.GetParameterIndex(), frequency);
    EXPECT_EQ(controller.Note, 64);
    EXPECT_EQ(controller.Channel, 2);
    EXPECT_NEAR(controller.Value.value, 1.0 / 3, 1e-6);

    ClickTab("ControllerTypes_TabSet", 2);
    ClickInCaption(Find("PresetSwitchTrigger"), "Enable");
    ClickInCaption(Find("MIDI"), "Learn");
    Send({0xB4, 11, 64});
    EXPECT_EQ(midi.preset_steps->Controller, 11);
    EXPECT_EQ(midi.preset_steps->Channel, 5);
}

TEST_F(MultiParameters, ALoadClosesTheWindowsUnderWhateverIsOpen) {
    plugin.ChangeProcessing([](YProcessingSettings& settings) { settings.gain_compensation = true; });
    const std::vector<uint8_t> project = Save();
    for (const YString& id : {YString("add"), YString("Shape"), YString("Auto-gain")}) {
        plugin.ChangeProcessing([](YProcessingSettings& settings) { settings.gain_compensation = false; });
        Drive({gain, frequency});
        id == "Auto-gain" ? OpenBanks() : ClickName();
        ClickRow("ParameterList", 1);
        Then([&] {
            plugin.LoadFromChunk(project.data(), project.size());
            Wait(200);
        });
        Click(id);
        EXPECT_EQ(TopWindow(), &window) << id.UTF8();
        EXPECT_EQ(Save(), project) << id.UTF8();
    }
}

TEST_F(MultiParameters, ClosingTheEditorEndsAutoGain) {
    OpenBanks();
    Then([&] { editors.reset(); });
    Click("Auto-gain");
    EXPECT_EQ(Multi().targets.Count(), 1) << "the output gain alone";
    EXPECT_FALSE(plugin.ProcessingSettings().gain_compensation);
    EXPECT_EQ(TopWindow(), &window);
}

TEST_F(MultiParameters, WindowsFitInEveryEditorModeAndChangeNothing) {
    Drive({gain, frequency});
    plugin.Modulation().MIDI().AssignControllerToParameter("MultiParameter 1");
    for (const YEditorMode mode : {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons}) {
        YWindows::EditorMode = mode;
        const std::vector<uint8_t> project = Save();
        YControl* opened = editors->OpenMultiParameterEditor(0);
        EXPECT_EQ(editors->OpenMultiParameterEditor(0), opened);
        Inspect("multi");
        for (const int32_t mode : {1, 2, 3}) {
            ClickTab("Behaviour_Mode", mode);
            Tick();
        }
        Inspect("banks");
        ClickTab("Behaviour_Mode", 0);
        editors->OpenControllerEditor();
        for (int32_t tab = 0; tab < 3; ++tab) {
            ClickTab("ControllerTypes_TabSet", tab);
            Inspect("midi" + std::to_string(tab));
        }
        editors->CloseWindows();
        EXPECT_EQ(Save(), project);
    }
}

}  // namespace
