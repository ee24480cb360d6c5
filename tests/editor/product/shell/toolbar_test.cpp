#include <thread>

#include "audio/modulation/modulation.h"
#include "base/core/system_path.h"
#include "base/streams/clipboard.h"
#include "editor/panels/gain_listening.h"
#include "editor/product/shell/shell_test.h"
#include "editor/shell/surround_window.h"
#include "support/desktop/x_desktop.h"
#include "support/screen/wiring.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/progress_window.h"

namespace {

class Toolbar : public ShellTest {
protected:
    using Recording = VeltrimAudioEffectPlugin::Recording;

    Toolbar() { Begin(); }

    void ChangeProgram(uint8_t program) {
        const uint8_t message[] = {0xC0, program, 0};
        plugin->ProcessMIDIEvent(0, message);
    }
    void DragPadHalfway() {
        const YControl& pad = Find("Pad");
        const YRect field = pad.GetRectangle().Deflated(8);
        Drag(At(pad, field.TopLeft() + YPoint{5, 0}), {(field.Width() - 1) / 2, -20});
    }
    void LetTheHostPlay() {
        patient = true;
        Module()->OnTick.AddHandler(Editor(), [this] { PlayBlock(); });
    }
};

TEST_F(Toolbar, AProgramChangeSelectsASlotAtTheNextTickWithOrWithoutAnEditor) {
    ChangeProgram(10);
    EXPECT_EQ(plugin->CurrentSlot(), 0);
    Tick(2);
    EXPECT_EQ(Find<YSelector>("presets").GetSelection(), 2);
    plugin->EditorHost()->DestroyEditor();
    ChangeProgram(127);
    Tick();
    EXPECT_EQ(plugin->CurrentSlot(), 7);
}

TEST_F(Toolbar, ABGoesBackAndForthBetweenTheLastTwoSlots) {
    ClickItem("presets", 5);
    ClickItem("presets", 2);
    for (const int32_t slot : {5, 2, 5}) {
        Click("AB");
        Tick();
        EXPECT_EQ(plugin->CurrentSlot(), slot);
    }
}

TEST_F(Toolbar, ABComparesAKeptBlendWithTheSlotWhereItBegan) {
    ClickItem("presets", 2);
    Then([&] { Click("okbutton"); });
    Then([&] { Click(kOk); });
    Click("Morph");
    EXPECT_EQ(plugin->CurrentSlot(), 4);
    Click("AB");
    Tick();
    EXPECT_EQ(plugin->CurrentSlot(), 2);
}

TEST_F(Toolbar, ABlendChangesARangeOnlyWhereTheOtherSlotHasOneForTheSameParameter) {
    auto& targets = plugin->Modulation().MultiParameters()[0].targets;
    const auto drive = [&](const char* parameter, double end) {
        targets.Rebind(0, IndexOf(parameter));
        targets.Edit(0, [&](auto& target) { target.MaxValue = end; });
    };
    const auto blend_a_and_b = [&] {
        Then([this] {
            DragPadHalfway();
            Click("okbutton");
        });
        Then([this] { Click(kNo); });
        Click("Morph");
    };
    drive("Gain 6", 1);
    const struct {
        const char* driven_in_b;
        double end;
    } cases[] = {{nullptr, 1}, {"Frequency 6", 1}, {"Gain 6", 0.75}};
    for (const auto& c : cases) {
        ClickItem("presets", 1);
        if (c.driven_in_b) drive(c.driven_in_b, 0.5);
        ClickItem("presets", 0);
        blend_a_and_b();
        EXPECT_NEAR(targets.CopyTarget(0)->MaxValue, c.end, 0.01);
    }
    ClickItem("presets", 2);
    blend_a_and_b();
    targets.Rebind(0, IndexOf("Gain 6"));  // the first choice here
    EXPECT_EQ(targets.CopyTarget(0)->MaxValue, 1);
}

TEST_F(Toolbar, ABlendLeavesMIDIControllersOnAndBringsThoseOfASlotWhereThereAreNone) {
    YMIDIControl& midi = plugin->Modulation().MIDI();
    midi.AssignControllerToParameter("Gain 6");
    const auto keep_blend = [this](YPoint (YRect::*corner)() const) {
        const YControl& pad = Find("Pad");
        Click(At(pad, (pad.GetRectangle().Deflated(8).*corner)()));
        Click("okbutton");
    };
    Then([&] { keep_blend(&YRect::TopRight); });  // B, which has none
    Then([this] { Click(kNo); });
    Click("Morph");
    EXPECT_TRUE(midi.controllers[0].IsInUse());

    ClickItem("presets", 6);
    EXPECT_FALSE(midi.controllers[0].IsInUse());
    Then([&] { keep_blend(&YRect::TopLeft); });
    Click("Morph");
    EXPECT_TRUE(midi.controllers[0].IsInUse());
}

TEST_F(Toolbar, EachCornerOfTheMorphingPadSoundsLikeItsSlot) {
    constexpr const char* kGains[] = {"12", "6", "-6", "-12"};
    for (int slot = 0; slot < 4; ++slot) {
        ClickItem("presets", slot);
        TypeBand("1000", YString::Widen(kGains[slot]));
    }
    Then([&] {
        const YControl& pad = Find("Pad");
        const YRect field = pad.GetRectangle().Deflated(8);
        const YPoint corners[] = {field.TopLeft(), field.TopRight(), field.BottomLeft(), field.BottomRight()};
        for (int slot = 0; slot < 4; ++slot) {
            Click(At(pad, corners[slot]));
            EXPECT_NEAR(HeardDb(), std::stod(kGains[slot]), 0.2) << "corner "
                                                                 << "ABCD"[slot];
        }
        Click("cancelbutton");
    });
    Click("Morph");
}

TEST_F(Toolbar, ABlendThatIsKeptElsewhereReplacesNoUsedSlotWithoutSayingSo) {
    const auto enter = [&] { Key(YKey::Return); };
    const auto keep_elsewhere = [&](const YString& announced, const std::function<void()>& answer) {  // than in slot A
        ClickItem("presets", 0);
        Then([&] { Click("okbutton"); });
        Then([&] {
            const YContent question = Find<YControlContent>("Info").GetContent();
            EXPECT_GE(question.Data().markup->PlainText().Find(announced), 0) << announced.UTF8();
            answer();
        });
        Click("Morph");
        return plugin->CurrentSlot();
    };
    ClickItem("presets", 4);
    Boost("12");
    EXPECT_EQ(keep_elsewhere("select preset F", enter), 5);
    EXPECT_EQ(keep_elsewhere("select preset G", enter), 6);
    EXPECT_EQ(keep_elsewhere("select preset H", enter), 7);
    EXPECT_EQ(keep_elsewhere("What preset E holds now will be lost", enter), 0) << "the pad's OK was struck twice";
    ClickItem("presets", 4);
    EXPECT_NEAR(HeardDb(), 12, 0.2);
    EXPECT_EQ(keep_elsewhere("What preset E holds now will be lost", [&] { Click(kOk); }), 4);
    EXPECT_NEAR(HeardDb(), 0, 0.2);
}

TEST_F(Toolbar, ABlendReplacesNoSlotWhileNobodyHasAnswered) {
    YWindows::CloseOnDeactivate = true;
    const auto click_beside_the_question = [this] {
        ClickItem("presets", 0);
        Then([this] {
            DragPadHalfway();
            Click("okbutton");
        });
        Then([this] { Click("Graph"); });
        Click("Morph");
        return plugin->CurrentSlot();
    };
    Boost("12");
    EXPECT_EQ(click_beside_the_question(), 4);
    for (const int slot : {5, 6, 7}) ClickItem("presets", slot);
    EXPECT_EQ(click_beside_the_question(), 0);
    EXPECT_NEAR(HeardDb(), 12, 0.2);
}

TEST_F(Toolbar, ABlendReplacesNoSlotWhileTheHostHidesTheEditor) {
    Boost("12");
    ASSERT_TRUE(plugin->EditorHost()->Open(1));
    Then([this] {
        DragPadHalfway();
        Native(Editor()).minimized = true;
        Tick();
    });
    Click("Morph");
    EXPECT_NEAR(HeardDb(), 12, 0.2);
}

TEST_F(Toolbar, EachOfItsControlsChangesItsOwnSetting) {
    Wiring wiring(*this, changes, [this] { return Save(); });
    wiring.skipped = {"presets", "AB"};
    EXPECT_EQ(wiring.Of(*Find("AB").Parent()), R"(
container_upsampling: upsampling
container_AGC: AGC
container_Limiter: Limiter
)");
}

TEST_F(Toolbar, EveryClickCountsHoweverSoonItFollowsAnother) {
    const auto click = [&](YPoint point) {
        MoveTo(point);
        Press();
        Release();
    };
    const auto choose = [&](int slot) {
        click(At(Find("presets"), Find<YSelector>("presets").GetItemRect(slot).Center()));
    };
    const auto agc = [&] { return At(Find("AGC"), {8, 8}); };  // beside "Set"
    struct Action {
        const char* what;
        std::function<void()> act;
    };
    const Action clicks[] = {
        {"AGC", [&] { click(agc()); }},
        {"Limiter", [&] { click(At("Limiter")); }},
        {"upsampling",
         [&] {
             MoveTo(At("upsampling"));
             Send({.kind = YDisplayEvent::Kind::Wheel, .window = &Native(Editor()), .wheel_delta = 120});
         }},
        {"slot C", [&] { choose(2); }},
        {"slot E", [&] { choose(4); }},
        {"A/B", [&] { click(At("AB")); }},
    };
    std::vector<Action> before(std::begin(clicks), std::end(clicks));
    before.push_back({"a Set that is cancelled", [&] {  // it listens, since nothing has been heard yet
                          Then([&] { Click("cancel"); });
                          Then([&] { Click(kOk); });
                          click(At("SetAGC"));
                      }});
    before.push_back({"Set", [&] { HeardDb(), click(At("SetAGC")); }});
    before.push_back({"slot E and A/B", [&] { choose(4), click(At("AB")); }});
    before.push_back({"a change from elsewhere", [&] { plugin->SelectSlot(3); }});

    Click(agc());
    const std::vector<uint8_t> start = Save();
    const auto outcome = [&](const Action& first, const Action& second, bool in_haste) {
        EXPECT_TRUE(plugin->LoadFromChunk(start.data(), start.size()));
        for (const int32_t slot : {1, 0}) plugin->SelectSlot(slot);  // for A/B
        Wait(1000);                                                  // or this were a double click with the last one
        first.act();
        if (!in_haste) Wait(150);
        second.act();
        Tick(2);
        const YProcessingSettings settings = plugin->ProcessingSettings();
        EXPECT_EQ(Find<YSelector>("presets").GetSelection(), plugin->CurrentSlot());
        EXPECT_EQ(Find<YButton>("AGC").IsSwitched(), settings.gain_compensation);
        return std::tuple(settings.upsampling, settings.gain_compensation, settings.limiter, plugin->CurrentSlot());
    };
    for (const Action& first : before) {
        for (const Action& second : clicks) {
            EXPECT_EQ(outcome(first, second, true), outcome(first, second, false))
                << second.what << " right after " << first.what;
        }
    }
}

TEST_F(Toolbar, EnterInTheMenuOfTheChannelModesKeepsTheCurrentOneAndNeverActivatesSurround) {
    for (const auto& [current, kept] :
         {std::pair{YChannelMode::Mono, YChannelMode::Mono}, {YChannelMode::Surround, YChannelMode::LeftRight}}) {
        plugin->ChangeProcessing([mode = current](YProcessingSettings& settings) { settings.channel_mode = mode; });
        Click("ChannelMode");
        Key(YKey::Return);
        Tick();
        EXPECT_EQ(plugin->ProcessingSettings().channel_mode, kept);
    }
    EXPECT_FALSE(YPluginConfiguration().GetSurround());
}

TEST_F(Toolbar, PasteBringsTheCopiedSettingsToAnotherSlot) {
    XDesktop::Get();  // has the clipboard
    YMultiParameter& multi = plugin->Modulation().MultiParameters()[0];
    multi.targets.AddTarget(0, 0);
    YMultiParameterOptions options;
    options.Information = YString::FromUTF8(std::string(kYLargestPreset.characters, 'x'));
    multi.SetOptions(options);  // no preset may be as large
    Boost("12");
    Click("cp_copy");
    ClickItem("presets", 1);
    EXPECT_NEAR(HeardDb(), 0, 0.2);
    Click("cp_paste");
    EXPECT_NEAR(HeardDb(), 12, 0.2);

    YClipboard::PutText("no settings");
    Then([&] { Click("Button0"); });  // which says so
    Click("cp_paste");
    EXPECT_NEAR(HeardDb(), 12, 0.2);
}

TEST_F(Toolbar, EachBoxOfTheSurroundWindowSwitchesItsOwnChannel) {
    YPluginConfiguration().SetSurround(true);
    Begin();
    plugin->ChangeProcessing([](YProcessingSettings& settings) { settings.channel_mode = YChannelMode::Surround; });
    YSurroundSettingsWindow surround(Editor(), *plugin);
    Open(surround);
    std::string expected = "11111111";
    for (size_t channel = 0; channel < expected.size(); ++channel) {
        Click("check" + YString::FromInt(static_cast<int32_t>(channel) + 1));
        expected[channel] = '0';
        EXPECT_EQ(Stored("SurroundChannelsEnable"), expected);
    }
}

// Else it takes the project for saved, and ends without a question.
TEST_F(Toolbar, TheHostHearsOfWhateverTheUserChangesInTheProjectAndOfNothingElse) {
    const auto hears = [&](const std::function<void()>& work) {
        changes = 0;
        work();
        Tick(3);
        return changes > 0;
    };
    Click("RightPanel_Collapse");
    EXPECT_EQ(changes, 0) << "opening the editor";
    const struct {
        const char* what;
        std::function<void()> change;
    } users[] = {
        {"limiter", [&] { Click("Limiter"); }},
        {"AGC", [&] { Click("AGC"); }},
        {"upsampling", [&] { plugin->SetUpsampling(2); }},
        {"protection", [&] { plugin->SetGlidingBlockSize(8); }},
        {"analyzer", [&] { Click("Pause"); }},
        {"a band's harmonics",
         [&] { Effect().Equalizer().EditBand(5, [](BandPoint& band) { band.HarmonicsOn[3] ^= 1; }); }},
        {"source analysis", [&] { Effect().UseDrawnSource(); }},
        {"meters", [&] { Click("TimeGraphSwitch"); }},
        {"the current preset",
         [&] {
             ClickInCaption("PresetsButton");
             Then([&] { Click("Ok"); });
             Click("listbox_add");
         }},
        {"a multiparameter's current preset",
         [&] {
             Click(At(Find("multiparam0"), {20, 8}));
             Tick();
             ClickInCaption("MultiParameter_Settings_1", "PresetsButton");
             Then([&] { Click("Ok"); });
             Click("listbox_add");
         }},
    };
    for (const auto& each : users) EXPECT_TRUE(hears(each.change)) << each.what;

    Click("DrawSourceAnalysis");
    Tick(3);
    std::vector<uint8_t> project;
    ASSERT_TRUE(plugin->StoreToChunk(project));
    EXPECT_FALSE(hears([&] { Automate("Gain 6", "6"); })) << "the host's own value";
    EXPECT_FALSE(hears([&] { plugin->LoadFromChunk(project.data(), project.size()); }))
        << "a load, also while the user draws";
    EXPECT_FALSE(hears([&] { plugin->SetGlidingBlockSize(8); })) << "a click on the protection that it has";
    EXPECT_FALSE(hears([&] { plugin->EditorHost()->SetSize({1100, 700}); })) << "the window's size";
    EXPECT_FALSE(hears([&] { const YBorrowedAGC listening(*plugin); })) << "an AGC that only finds a gain";
}

TEST_F(Toolbar, TheCurveHoldsWithPlainUpsamplingInEveryMode) {
    Boost("12");
    plugin->ChangeProcessing([](YProcessingSettings& settings) {
        settings.upsampling = 2;
        settings.high_quality_upsampling = false;
    });

    for (const int mode : {0, 1, 2}) {
        if (kLinearPhaseEdition) Effect().Info().descriptions[kMode].value = mode;
        Effect().Info().full_update_pending = true;
        EXPECT_NEAR(HeardDb(), 12, 0.2) << mode;
        EXPECT_EQ(Effect().NeedsDownsamplingFilter(), !kLinearPhaseEdition || mode == 0);
        const bool with_low_pass = kLinearPhaseEdition && mode == 1;
        EXPECT_EQ(Effect().Equalizer().ResponseDb(35000) < -20, with_low_pass);
    }
}

TEST_F(Toolbar, SetForAllPresetsPassesOverADamagedOneAndTellsOfTheFilesCopy) {
    plugin->Presets().Library().Change([&](YXMLItem& root) {
        root.Clear();
        root.AddSubItem(kYPresetElement)->SetAttribute("compressed", "and damaged");
        for (const char* gain : {"6", "-9"}) {
            Boost(YString::Widen(gain));
            YXMLItem& preset = *root.AddSubItem(kYPresetElement);
            plugin->StorePreset(preset);
            preset.SetAttribute("name", YString::Widen(gain));
        }
    });
    Effect().SetAnalysis(Recording::Target, {1});
    const std::filesystem::path file = YToSystemPath(plugin->Presets().Library().GetPresetsFileName());
    std::filesystem::resize_file(file, std::filesystem::file_size(file) - 4);
    const std::function<void()> read_of_the_damage = [&] {
        if (dynamic_cast<YProgressWindow*>(TopWindow())) return Then(read_of_the_damage);
        EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), "Information");
        Click(kOk);
    };
    Then(read_of_the_damage);
    LetTheHostPlay();
    Hold(YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift);
    Click("SetAGC");
    Hold(0);
    ASSERT_TRUE(Find<YButton>("AGC").IsSwitched());
    EXPECT_FALSE(plugin->ProcessingSettings().gain_listening);
    Click(At(Find("AGC"), {8, 8}));
    ASSERT_EQ(Stored("AGC"), "0");
    EXPECT_FALSE(plugin->Presets().LoadPresetByIndex(0));
    Effect().SetAnalysis(Recording::Target, {2});
    for (int32_t index : {1, 2}) {
        ASSERT_TRUE(plugin->Presets().LoadPresetByIndex(index));
        EXPECT_NEAR(HeardDb(), 0, 0.3) << index;
    }
    EXPECT_EQ(Effect().GetAnalysis(Recording::Target).spectrum[0], 2) << "the presets hold the analysis of that time";
}

TEST_F(Toolbar, SetForAllPresetsAsksNothingWhileTheHostPlaysOnlySilence) {
    plugin->Presets().Library().Change([&](YXMLItem& root) {
        root.Clear();
        plugin->StorePreset(*root.AddSubItem(kYPresetElement));
    });
    int boxes = 0;
    Module()->OnTick.AddHandler(Editor(), [&] {
        if (TopWindow()->GetCaptionText() != YString("Information") || boxes > 0) return;
        ++boxes;
        Then([this] { Click(kOk); });
    });
    patient = true;
    Hold(YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift);
    Click("SetAGC");
    Hold(0);
    EXPECT_EQ(boxes, 0);
}

// For the thread sanitizer.
TEST_F(Toolbar, AllCommandsRunAgainstAudioAndProgramChanges) {
    Click("RightPanel_Collapse");
    std::jthread audio([this](const std::stop_token& stop) {
        for (uint8_t block = 0; !stop.stop_requested(); ++block) {
            EXPECT_FALSE(std::isnan(PlayBlock()));
            if (block % 16 == 0) ChangeProgram(block / 16);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
    for (const char* button : {"AB", "copy", "Limiter", "paste"}) {
        Click(YString::Widen(button));
        Click(At(Find("AGC"), {8, 8}));
        Wheel(At("upsampling"), 1);
        std::vector<uint8_t> project;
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
