/*
 * Builds the generated parameter panel for one made-up effect and works it as a user would,
 * comparing what the screen shows with what the effect was told. The fixture hosts the effect and
 * places the panel in a window, and Show binds the two. Edits made on screen must land in
 * `changed` or `clicked`, while changes made by the effect or its host must reach the screen
 * without coming back as edits. Anything that affects the layout is set before Show, because
 * binding creates the controls.
 */
#include "editor/panels/plugin_parameters.h"

#include <gmock/gmock.h>

#include "audio/plugin/effect/effect_protocol.h"
#include "audio/plugin/effect/group_presets.h"
#include "editor/panels/effect_containers.h"
#include "editor/panels/frequency_piano.h"
#include "support/screen/screen_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/piano.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/controls/values/tracker.h"
#include "ui/dialogs/presets/preset_user.h"
#include "ui/styles/textured/textured_style.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The numbers matter beyond the array, because generated control names contain them: Button8 is
// kTap, Group1 is kMain, Group10 is kEcho and Group14 is kTone. Inserting an entry shifts the
// names that the tests look up.
enum Index : int32_t {
    kLevel,
    kMain,
    kPitch,
    kVoices,
    kSeed,
    kShape,
    kMono,
    kName,
    kTap,  //
    kEchoTab,
    kEcho,
    kTime,
    kHold,
    kToneTab,
    kTone,
    kSecret,
    kCount,
};

// Has one of everything that a panel can show.
class ShowcaseEffect : public YAudioEffectPlugin {
public:
    ShowcaseEffect() {
        p[kLevel].SetFloat("Level", "level", "How loud.", -24, 24, -6, "{+0.2} dB");
        p[kLevel].flags |= kYParameterAdvancedPanel;
        p[kMain].SetGroup("Main", "", true);
        p[kMain].flags |= kYParameterCollapsible;
        p[kPitch].SetFloat("Pitch", "pitch", "", 1, 4, 3, {}, &kYFrequencyLogText);
        // Twenty values, 0 to 19, still get a switcher in Buttons mode, while the twenty-one of
        // Seed get a value button, so the pair straddles the limit.
        p[kVoices].SetInt("Voices", "voices", "", 0, 19);
        p[kSeed].SetInt("Seed", "seed", "", 0, 20);
        p[kShape].SetEnum("Shape", "shape", "", {"Sine", "Saw"}, 0);
        p[kShape].look.selector = true;
        p[kMono].SetBool("Mono", "mono", "");
        p[kMono].look.in_caption = true;
        Describe(kName, YParameterType::Text, "name");
        Describe(kTap, YParameterType::Button, "Tap");
        p[kTap].on_click = [this](int32_t index) { clicked.push_back(index); };
        Describe(kEchoTab, YParameterType::Tab, "EchoPage");
        p[kEcho].SetGroup("Echo", "", false, "echo");
        // The group keeps the address of the flag, so a test can switch the group by writing
        // `echo`, without any call to ParameterChanged.
        p[kEcho].group_switch = &echo;
        p[kTime].SetFloat("Time", "time", "", 0, 2, 0.5, {}, &kYMillisecondsText);
        p[kHold].SetBool("Hold", "hold", "");
        Describe(kToneTab, YParameterType::Tab, "TonePage");
        p[kTone].SetGroup("Tone", "");
        p[kSecret].SetFloat("Secret", "secret", "", 0, 1, 0);
        // The exclusive or flips both bits and so moves the parameter from the main panel to the
        // advanced one. Level gets its extra bit by an or and stays in both.
        p[kSecret].flags ^= kYParameterMainPanel | kYParameterAdvancedPanel;
        info_.descriptions = p;
        info_.description_count = kCount;
        AddGroupPresets(kEcho, "Echo");
    }

    int32_t Prepare(int32_t, double) override { return 0; }
    void ProcessBlock(const YTimingRecord*, float**, float**, int32_t) override {}
    void ParameterChanged(int32_t index) override { changed.push_back(index); }
    using YAudioEffectPlugin::Request;

    YParameterInfo p[kCount];
    std::atomic<bool> echo = false;
    std::vector<int32_t> changed, clicked;

private:
    void Describe(Index index, YParameterType type, const YString& name) {
        p[index].type = type;
        p[index].name = p[index].id = name;
    }
};

class GeneratedPanel : public ScreenTest {
protected:
    GeneratedPanel() : ScreenTest({.make_style = YCreateStyle}) { window.SetClientControl(&panel); }

    // The source is taken away and set again so that the controls are built anew for the chosen
    // mode, even if this host was already bound. Tests can therefore call it repeatedly.
    void Show(YEditorMode mode = YEditorMode::Buttons) {
        YWindows::EditorMode = mode;
        panel.SetPanelSource(nullptr);
        panel.SetPanelSource(&host);
        Open(window);
        window.SetWindowSize({900, 400});
        Tick();
    }
    std::string Text(const YString& id) { return Find<YControlValue>(id).GetContent().GetText().UTF8(); }
    template <typename Control>
    bool Is(const YString& id) {
        return dynamic_cast<Control*>(&Find(id)) != nullptr;
    }

    YAudioEffectPluginHost host{YCallEffect<ShowcaseEffect>};
    ShowcaseEffect& effect = static_cast<ShowcaseEffect&>(host.Effect());
    // Declared after the host, so the window and its panel are destroyed before the effect they
    // show.
    YWindow window{nullptr, "Showcase", "Showcase"};
    YPluginParameters& panel = window.Add<YPluginParameters>("Panel");
};

TEST_F(GeneratedPanel, TheEditorModeChoosesTheControls) {
    Show(YEditorMode::Sliders);
    EXPECT_TRUE(Is<YTracker>("level") && Look("levelLabel"));
    Show(YEditorMode::Knobs);
    EXPECT_TRUE(Is<YKnob>("level") && !Look("levelLabel"));
    Show(YEditorMode::Buttons);
    EXPECT_TRUE(Is<YValueButton>("level") && Is<YValueButton>("seed"));
    EXPECT_TRUE(Is<YSwitcher>("voices") && Is<YSelector>("shape"));
    // The limits use the parameter's own format, so -24 reads -24.00 dB. Pitch has an empty
    // description and gets no help at all, not even its range.
    EXPECT_THAT(Find("level").GetHelp().UTF8(), HasSubstr("Range: -24.00 dB to +24.00 dB, default -6.00 dB"));
    EXPECT_TRUE(Find("pitch").GetHelp().IsEmpty());
    EXPECT_THAT(effect.changed, IsEmpty());
    Screenshot("generated");
}

TEST_F(GeneratedPanel, TheEffectHearsWhatTheUserChanges) {
    Show();
    Drag(At("level"), {0, -20});
    EXPECT_GT(effect.p[kLevel].value, -6);
    // A drag may report kLevel several times, so those reports are dropped before the exact list
    // is checked.
    effect.changed.clear();
    Click("mono");
    Click("name");
    Type("a");
    Click("Button8");
    EXPECT_THAT(effect.changed, ElementsAre(kMono, kName));
    EXPECT_THAT(effect.clicked, ElementsAre(kTap));
    EXPECT_EQ(effect.p[kMono].value, 1);
    EXPECT_EQ(effect.p[kName].text.UTF8(), "a");
}

TEST_F(GeneratedPanel, ShowsWhatTheEffectAndTheHostChange) {
    Show();
    // A bare write tells nobody. update_editor announces this one index, and ParametersLoaded then
    // covers the text, the enabled flag and the group switch.
    effect.p[kLevel].value = 3;
    effect.Info().update_editor(kLevel);
    effect.p[kName].text = "loaded";
    effect.p[kSeed].flags &= ~kYParameterEnabled;
    effect.echo = true;
    effect.Request(YRequest::ParametersLoaded);
    Tick();
    EXPECT_EQ(Text("level"), "+3.00 dB");
    EXPECT_EQ(Find<YEdit>("name").GetText().UTF8(), "loaded");
    EXPECT_FALSE(Find("seedLabel").IsEnabled());
    EXPECT_TRUE(Find("time").IsEnabled());
    EXPECT_THAT(effect.changed, IsEmpty());
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(GeneratedPanel, TheAdvancedWindowSharesWhatIsMarkedForBoth) {
    Show();
    std::vector<int32_t> heard;
    panel.OnPluginParameterChange.AddHandler(
        panel, [&](const YOnPluginParameterChangeParams& change) { heard.push_back(change.index); });
    EXPECT_FALSE(panel.GetControl(kSecret));
    Click("AdvancedButton");
    YPluginParameters& advanced = *panel.GetAdvancedPanel();
    EXPECT_TRUE(advanced.GetControl(kSecret) && !advanced.GetControl(kPitch) && !advanced.GetAdvancedPanel());
    // The wheel turns the control in the advanced window, yet the handler on the main panel must
    // hear it, exactly once.
    Wheel(At(*advanced.GetControl(kLevel)), 1);
    Tick();
    EXPECT_THAT(heard, ElementsAre(kLevel));
    EXPECT_NE(Text("Panel_level"), "-6.00 dB");
}

TEST_F(GeneratedPanel, ARowCollapsesTogetherAndTheProjectKeepsIt) {
    Show();
    EXPECT_EQ(Find("MainContainer").GetRect().top, Find("Group1").GetRect().top);
    Find("Group1").SetCollapsed(true);
    Tick();
    YXMLItem state;
    host.Send(YOperation::StoreState, &state);
    // Expanded again before loading, so that the collapsed state found at the end can come only
    // from the stored item.
    Find("Group1").SetCollapsed(false);
    Tick();
    host.Send(YOperation::LoadState, &state);
    panel.RefreshAll();
    EXPECT_TRUE(Find("Group1").IsShownCollapsed());
}

TEST_F(GeneratedPanel, TabsShowOnePageAndCanBeSwitchedOff) {
    Show();
    EXPECT_TRUE(Look("Group10") && !Look("Group14"));
    YPluginParameters::EnableTabs = false;
    Show();
    // The setting is static and would leak into later tests. Restoring it here is early enough, as
    // the panel is already built without tabs.
    YPluginParameters::EnableTabs = true;
    EXPECT_TRUE(Look("Group10") && Look("Group14") && !Look("TabSet"));
}

TEST_F(GeneratedPanel, AGroupsSwitchDisablesItAndItsDiceSwitchItOn) {
    Show();
    EXPECT_FALSE(Find("time").IsEnabled());
    Click("enable");
    EXPECT_TRUE(effect.echo && Find("time").IsEnabled());
    Click("enable");
    // Two clicks have left the group off, so the dice must switch it on. They report the group's
    // index alone, hence three kEcho entries and none for kTime.
    Click("Randomizer");
    EXPECT_TRUE(effect.echo && Find("time").IsEnabled());
    EXPECT_THAT(effect.changed, ElementsAre(kEcho, kEcho, kEcho));
}

TEST_F(GeneratedPanel, AGroupsPresetHoldsThatGroupAlone) {
    Show();
    YPresetManager& presets = effect.p[kEcho].group_presets->manager;
    YXMLItem settings;
    presets.StorePreset(settings);
    // The preset was stored with Time at 0.5 s, so loading it shows 500 ms again, while Level lies
    // outside the group and keeps this 1.
    effect.p[kTime].value = effect.p[kLevel].value = 1;
    panel.RefreshAll();
    effect.LoadGroup(kEcho, settings);
    Tick();
    EXPECT_EQ(Text("time"), "500 ms");
    EXPECT_EQ(effect.p[kLevel].value, 1);

    effect.p[kEcho].group_presets->current.id = "Slap";
    YXMLItem state;
    host.Send(YOperation::StoreState, &state);
    EXPECT_EQ(state.GetOrAddSubItem("parameterechoPresetManager")->GetAttribute("CurrentPresetID").UTF8(), "Slap");
}

TEST_F(GeneratedPanel, AGroupWithPresetsHasAllTheirButtons) {
    effect.echo = true;
    Show();
    PresetUser(*this, *panel.GetControl(kEcho), {"Echo", "RSC", [&] { return effect.p[kTime].value; }, "time"})
        .TryAll();
}

TEST_F(GeneratedPanel, ADescriptionMovesByItsOffsetAndKeepsItsIndex) {
    effect.p[kPitch].look.buttons.move_by = 2;
    Show();
    EXPECT_GT(At("pitch").y, At("voices").y);
    EXPECT_EQ(panel.GetControl(kPitch), &Find("pitch"));
}

TEST_F(GeneratedPanel, AnEffectsOwnControlsLiveAsLongAsTheBinding) {
    struct Editor : YEffectEditor {
        void Update() override {}
    };
    effect.Info().panel.side_containers = true;
    // The containers arrive as an untyped pointer and must be cast to exactly YEffectContainers.
    // The button added here has to vanish with the binding.
    effect.SetEditorFactory([](YAudioEffectPlugin&, void* containers) -> std::unique_ptr<YEffectEditor> {
        YControl& right = *static_cast<YEffectContainers*>(containers)->right;
        right.SetClientControl(&right.Add<YButton>("Own", YContent("Own")));
        return std::make_unique<Editor>();
    });
    Show();
    EXPECT_GT(At("Own").x, At("level").x);
    EXPECT_FALSE(Look("user"));
    effect.Request(YRequest::ParameterChanged, kLevel);  // arrives too late
    panel.SetPanelSource(nullptr);
    Tick();
    EXPECT_FALSE(Look("Own") || Look("level") || effect.Info().update_editor);
}

TEST_F(GeneratedPanel, AFrequencyCanBePlayedOnThePiano) {
    YAddPianoToDialog = YAddFrequencyPiano;
    Show();
    DoubleClick(At("pitch"));
    // The hook is only needed while the dialog is being built, and clearing it keeps the piano out
    // of other tests' dialogs.
    YAddPianoToDialog = nullptr;
    auto& piano = Find<YPiano>("Piano");
    // Pitch holds the decimal logarithm, so its default of 3 is 1000 Hz. That is 69 + 12 *
    // log2(1000 / 440) = 83.2, nearest to key 83.
    EXPECT_EQ(piano.GetSelection(), 83);  // 1 kHz
    Screenshot("piano");
    piano.SetScrollPosition(550);
    const int lower = piano.GetContentRect().bottom - 16;
    EXPECT_EQ(piano.GetKeyAt({13, lower}), 61);
    // One pixel left of key 61 lies key 60, whose frequency is 440 * 2^(-9/12) = 261.6256 Hz.
    Click(At(piano, {12, lower}));
    EXPECT_EQ(Find<YEdit>("Editor").GetText().UTF8(), "261.6256");
    // With the tuning at 432, the A pressed next, key 69, gives exactly 432 Hz.
    Find<YKnob>("Tuning").Change(YLimit::Lower, [](YValue& tuning) { return tuning.SetValueText("432"); });
    Drag(At(piano, {85, lower}), {0, -200});  // the press counts, wherever it ends
    Click("Ok");
    Tick();
    EXPECT_EQ(Text("pitch"), "432 Hz");
}

}  // namespace
