/*
 * Drives the envelope editor through its on-screen controls and checks what reaches the YADSR, how
 * often the editor notifies, and whether the drawn curve is the one a voice plays. The fixture
 * owns the YADSR and hands the editor a pointer to it, so a test can also change settings behind
 * the editor's back. Such a change shows in the picture after Refresh. Show comes first in each
 * test that looks for controls, as it opens the editor and starts the count in notified.
 */
#include "siggen/adsr_editor.h"

#include "controls/values/selector.h"
#include "core/text/unit_texts.h"
#include "core/text/value_texts.h"
#include "siggen/editors_test.h"

namespace {

class ADSREditor : public EditorsTest {
protected:
    // The window has to go here: adsr dies before the members of the base class do, and the editor
    // in the window still points to it.
    ~ADSREditor() override { window.reset(); }

    YADSREditor& Show(YEditorMode kind = YEditorMode::Sliders) {
        YADSREditor& editor = OpenEditor<YADSREditor>(&adsr, kind);
        editor.OnNotify.AddHandler(editor, [this] { ++notified; });
        return editor;
    }
    void Select(int part) {
        auto& selector = Find<YSelector>("Selector");
        Click(At(selector, selector.GetItemRect(part).Center()));
        Tick();
    }
    // Here seconds is the width of the whole axis, and the picture's x runs from 0 to 1 along it.
    // With an attack of 0.09 on an axis of 0.3, the comparison covers x from 0 to 0.3.
    void ExpectPictureIsPlayed(const YString& id, double seconds) {
        auto& view = Find<YGraphEditor>(id);
        EXPECT_EQ(view.GetXValueText(1), YFormatTimeMs(seconds));
        const YEnvelope& picture = static_cast<YEnvelopeGraph*>(view.Graphs()[0])->GetEnvelope();
        YADSR::Voice voice;
        adsr.immediate_release = false;
        adsr.StartVoice(voice, 0);
        for (int sample = 0; sample < adsr.sample_rate * adsr.settings[YADSR::kAttack]; sample += 50)
            ASSERT_NEAR(adsr.Step(voice, 50), picture.GetValueAt(sample / adsr.sample_rate / seconds), 1e-4);
    }

    YADSR adsr;
    int notified = 0;
};

// The expected values show different curves over the same position: 3.1640625 is 10 * 0.75^4,
// 0.5625 is 0.75^2, and 0.5 is 2 * 0.75 - 1.
TEST_F(ADSREditor, EachControlMovesItsSettingAndNoOther) {
    // clang-format off
    const struct { const char* id; YADSR::Setting setting; double at_three_quarters; } kCases[] = {
        {"Delay", YADSR::kDelay, 3.1640625}, {"Attack", YADSR::kAttack, 3.1640625}, {"Hold", YADSR::kHold, 3.1640625},
        {"Decay", YADSR::kDecay, 3.1640625}, {"Release", YADSR::kRelease, 3.1640625}, {"Sustain", YADSR::kSustain, 0.75},
        {"HoldLevel", YADSR::kHoldLevel, 0.75}, {"Smoothing", YADSR::kSmoothing, 0.75},
        {"Tremolo", YADSR::kTremolo, 0.5625}, {"TremoloRate", YADSR::kTremoloRate, 1},
        {"AttackShape", YADSR::kAttackShape, 0.5}, {"DecayShape", YADSR::kDecayShape, 0.5},
        {"ReleaseShape", YADSR::kReleaseShape, 0.5},
    };
    // clang-format on
    Show();
    for (const auto& row : kCases) {
        adsr.settings[5] += 1;  // as the host would, unseen
        // Copied after the host's change, so an editor that writes back settings it remembers from
        // earlier fails here.
        auto expected = adsr.settings;
        expected[row.setting] = row.at_three_quarters;
        Move(YString::Widen(row.id), 0.75);
        EXPECT_EQ(adsr.settings, expected) << row.id;
        // Setting the count back to 0 makes each row prove exactly one notification, and leaves 0
        // for the click below.
        EXPECT_EQ(std::exchange(notified, 0), 1) << row.id;
    }
    Click("ImmediateRelease");
    EXPECT_FALSE(adsr.immediate_release);
    EXPECT_EQ(notified, 1);
}

TEST_F(ADSREditor, ThePictureIsWhatAVoicePlaysOnAnAxisThatFits) {
    YADSREditor& editor = Show();
    adsr.settings[YADSR::kAttackShape] = 0.6;
    for (const auto& [attack, axis] : {std::pair{0.09, 0.3}, {0.59, 1.0}, {2.89, 3.0}}) {
        adsr.settings[YADSR::kAttack] = attack;
        // The setting is written directly, so the envelope must be brought up to date before the
        // editor draws it again.
        adsr.UpdateEnvelope();
        editor.Refresh();
        ExpectPictureIsPlayed("ADSRGraphView", axis);
    }
    EXPECT_EQ(notified, 0);
}

TEST_F(ADSREditor, ADrawnAttackIsPlayedAndAutomationEndsNoDrag) {
    adsr.settings[YADSR::kAttack] = 0.5;
    YADSREditor& editor = Show();
    Click("CustomShape");
    Select(1);
    EXPECT_EQ(Find<YGraphEditor>("ADSRCustomEnvelope").GetXValueText(1), YFormatTimeMs(0.5));

    MoveTo(InPlot("ADSRCustomEnvelope", 0.5, 0.99));
    Press();
    MoveTo(InPlot("ADSRCustomEnvelope", 0.4, 0.9));
    // Automation arrives while the button is down. The point must still follow the last move to
    // 0.25 and not stay at 0.4, and the drag must not overwrite the new release.
    adsr.settings[YADSR::kRelease] = 0.2;
    editor.Refresh();
    MoveTo(InPlot("ADSRCustomEnvelope", 0.25, 0.8));
    Release();
    Tick(2);
    EXPECT_NEAR(adsr.attack_envelope.points[1].x, 0.25, 0.02);
    EXPECT_EQ(adsr.settings[YADSR::kRelease], 0.2);
    Select(0);
    ExpectPictureIsPlayed("ADSRCustomEnvelope", 1);
}

TEST_F(ADSREditor, BothFacesFitASmallScreen) {
    for (const YEditorMode kind : {YEditorMode::Sliders, YEditorMode::Knobs}) {
        // Both rounds share one adsr, and the click below changes this flag, so the second round
        // has to start from the plain face again.
        adsr.custom_shape = false;
        Show(kind);
        Inspect("adsr", kind);
        Click("CustomShape");
        Select(1);
        Inspect("adsr-drawn", kind);
    }
}

}  // namespace
