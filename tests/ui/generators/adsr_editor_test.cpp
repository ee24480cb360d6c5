/*
 * Checks the envelope editor against the envelope it edits: controls against settings, pictures
 * against the levels a voice plays, and edits against changes made elsewhere at the same time. The
 * fixture owns the model and counts the editor's notifications, while the base class owns the
 * window. Tests that write settings directly play the part of the host, and call Refresh where the
 * editor must catch up at once.
 */
#include "ui/generators/adsr_editor.h"

#include <thread>

#include "base/core/text/unit_texts.h"
#include "base/core/text/value_texts.h"
#include "support/screen/rim_distance.h"
#include "ui/controls/values/selector.h"
#include "ui/generators/editors_test.h"

namespace {

class ADSREditor : public EditorsTest {
protected:
    // The window belongs to the base class and would outlive adsr, which its editor points to, so
    // it has to go first.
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
    // A note that is let go at once, and so passes through all stages, against the pixels and the axis.
    void ExpectPictureIsPlayed(const YString& id, double seconds) {
        auto& view = Find<YGraphEditor>(id);
        EXPECT_EQ(view.GetXValueText(1), YFormatTimeMs(seconds));
        for (const auto& mark : dynamic_cast<const YAxisRendererList&>(*view.x_axis.renderer).Entries()) {
            // Marks are stored as fractions of the axis: 0.5 on an axis of 3 seconds must read as
            // 1.5 seconds.
            EXPECT_EQ(mark.label, YFormatTimeMs(mark.value * seconds));
        }

        YADSR::Voice voice;
        // Otherwise the stop that follows would skip the stages before the release.
        adsr.immediate_release = false;
        adsr.StartVoice(voice, 0);
        adsr.StopVoice(voice);
        const YRect plot = view.Plot();
        // Level 1 falls on row 0 and level 0 on the last row, floor.
        const int last = plot.Width() - 1, floor = plot.Height() - 1;
        std::vector<double> rows;
        for (int sample = 0; std::ssize(rows) <= last; ++sample) {
            const double level = adsr.Step(voice, 1);
            // Takes one level per pixel column, when the voice reaches that column's time. For 0.3
            // seconds at 48000 Hz and last = 200, that is every 72 samples.
            if (sample >= seconds * adsr.sample_rate * std::ssize(rows) / last) rows.push_back((1 - level) * floor);
        }
        // Makes the plot's corner relative to the window.
        const YPoint corner = At(view, {plot.left, plot.top}) - At(*window, {});
        EXPECT_LE(RimDistance(Picture(view), corner, plot.Height(), floor, rows), 1) << seconds;
    }

    YADSR adsr;
    int notified = 0;
};

// The expected values show each control's curve at 0.75: times are 10 * 0.75^4 = 3.1640625,
// Tremolo is 0.75^2 = 0.5625, and shapes run from -1 to 1, so 2 * 0.75 - 1 = 0.5.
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
        // An editor that wrote back its own copy of the settings would undo this step and fail the
        // comparison.
        adsr.settings[5] += 1;  // as the host would, unseen
        auto expected = adsr.settings;
        expected[row.setting] = row.at_three_quarters;
        Move(YString::Widen(row.id), 0.75);
        EXPECT_EQ(adsr.settings, expected) << row.id;
        // One move gives exactly one notification; the exchange also clears the count for the next
        // row.
        EXPECT_EQ(std::exchange(notified, 0), 1) << row.id;
    }
    Click("ImmediateRelease");
    EXPECT_FALSE(adsr.immediate_release);
    EXPECT_EQ(notified, 1);
}

TEST_F(ADSREditor, ThePictureIsWhatAVoicePlaysOnAnAxisThatFits) {
    YADSREditor& editor = Show();
    using enum YADSR::Setting;
    adsr.sample_rate = 48000;
    adsr.settings[kHoldLevel] = 0.8, adsr.settings[kSustain] = 0.35;
    adsr.settings[kAttackShape] = 0.6, adsr.settings[kDecayShape] = -0.4, adsr.settings[kReleaseShape] = 0.5;
    // The axis is the round length that holds the sum: 5 * 0.03 + 0.05 = 0.2 fits in 0.3, 0.7 fits
    // in 1, and 5 * 0.59 + 0.05 fills 3 exactly.
    const struct {
        double stage, smoothing, axis;  // five stages and the plateau of 50 ms
    } kCases[] = {{0.03, 0, 0.3}, {0.13, 0.7, 1}, {0.59, 0.2, 3}};
    for (const auto& [stage, smoothing, axis] : kCases) {
        for (const auto setting : {kDelay, kAttack, kHold, kDecay, kRelease}) adsr.settings[setting] = stage;
        adsr.settings[kSmoothing] = smoothing;
        // Settings written directly reach the envelope only through this call, which must come
        // before the refresh that draws it.
        adsr.UpdateEnvelope();
        editor.Refresh();
        ExpectPictureIsPlayed("ADSRGraphView", axis);
    }
    // Refreshing is not an edit and must not be reported as one.
    EXPECT_EQ(notified, 0);
}

TEST_F(ADSREditor, DrawnStagesArePlayedAndAutomationEndsNoDrag) {
    adsr.settings[YADSR::kAttack] = 0.5;
    YADSREditor& editor = Show();
    Click("CustomShape");
    Select(1);
    EXPECT_EQ(Find<YGraphEditor>("ADSRCustomEnvelope").GetXValueText(1), YFormatTimeMs(0.5));

    MoveTo(InPlot("ADSRCustomEnvelope", 0.5, 0.99));
    Press();
    MoveTo(InPlot("ADSRCustomEnvelope", 0.4, 0.9));
    // Automation arrives in the middle of the drag. If the refresh ended it, the point would stay
    // near 0.4 instead of following to 0.25.
    adsr.settings[YADSR::kRelease] = 0.2;
    editor.Refresh();
    MoveTo(InPlot("ADSRCustomEnvelope", 0.25, 0.8));
    Release();
    Tick(2);
    EXPECT_NEAR(adsr.attack_envelope.points[1].x, 0.25, 0.02);
    // The drag wrote its own stage without putting back the older release time.
    EXPECT_EQ(adsr.settings[YADSR::kRelease], 0.2);

    Select(2);
    EXPECT_EQ(Find<YGraphEditor>("ADSRCustomEnvelope").GetXValueText(1), YFormatTimeMs(0.2));
    DoubleClick(InPlot("ADSRCustomEnvelope", 0.3, 0.2));
    Tick(2);
    EXPECT_EQ(adsr.release_envelope.points.size(), 3u);
    // Part 0 is the whole envelope, so both drawn stages are now compared with what a voice plays.
    Select(0);
    ExpectPictureIsPlayed("ADSRCustomEnvelope", 1);
}

TEST_F(ADSREditor, EditsAndPresetsMeetAutomationWhileAudioPlays) {
    YLock lock;
    // Set before the window opens, so that the editor and the audio thread share it from the
    // start.
    adsr.lock = &lock;
    Show();
    std::jthread audio([&](std::stop_token stop) {
        YADSR::Voice voice;
        for (int block = 0; !stop.stop_requested(); ++block) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            const YLockGuard guard(lock);
            // Runs from 0 to 0.99 and starts again, so the release time keeps changing under the
            // edits.
            adsr.settings[YADSR::kRelease] = block % 100 / 100.0;
            adsr.UpdateEnvelope();
            adsr.StartVoice(voice, 0);
            adsr.Step(voice, 64);
        }
    });
    // The copy holds the longest attack, 10, and no drawn shape; the paste at the end must bring
    // back both.
    Move("Attack", 1);
    Click("Copy"), Click("Random"), Click("CustomShape");
    Select(1);
    DoubleClick(InPlot("ADSRCustomEnvelope", 0.2, 0.8));
    Move("Attack", 0);
    Click("Paste");
    // Assigning an empty thread requests the stop and joins, so the checks below need no lock.
    audio = {};
    EXPECT_EQ(adsr.settings[YADSR::kAttack], 10);
    EXPECT_TRUE(Look("ADSRGraphView"));
    // The lock is local to this test, so the editor must be gone before it is.
    window.reset();
}

TEST_F(ADSREditor, BothFacesFitASmallScreen) {
    for (const YEditorMode kind : {YEditorMode::Sliders, YEditorMode::Knobs}) {
        // The first pass leaves the drawn shape on, and the click below would then switch it off.
        adsr.custom_shape = false;
        Show(kind);
        Inspect("adsr", kind);
        Click("CustomShape");
        Select(1);
        Inspect("adsr-drawn", kind);
    }
}

}  // namespace
