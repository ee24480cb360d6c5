#include "journeys/equalizer/equalizer_journey.h"
#include "support/host/vst3_host.h"

// Opening, equalizing and dragging, in both editions and formats.

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using MainRoad = JourneyInEach;
INSTANTIATE_JOURNEYS(MainRoad, "Veltrim.so", "Veltrim.vst3", "VeltrimLinearPhase.so", "VeltrimLinearPhase.vst3");

TEST_P(MainRoad, OpensFlatAndShowsWhatPlays) {
    EXPECT_EQ(plugin->EditorSize(), Host::Size(960, 640));
    EXPECT_TRUE(Soon([&] { return CurvePasses(23, 0) && CurvePasses(18000, 0); }));
    for (int band = 1; band <= 10; ++band) EXPECT_EQ(IsBright(band), band == 6) << band;
    EXPECT_EQ(LargeButtons(), "xx..");
    EXPECT_FALSE(IsEnabled("SaveSourceAnalysis"));

    const auto label = [&] { return LinesOfText(Place(1100, 24), Place(2000, 12)); };
    EXPECT_EQ(label(), 0);
    Loop(Tone(1000));
    Play(Tone(1000));
    EXPECT_TRUE(Soon([&] { return TopOfSpectrum(1000) + 50 < std::min(TopOfSpectrum(700), TopOfSpectrum(1400)); }));
    EXPECT_TRUE(Soon([&] { return label() == 2; }));  // frequency and note
    Photograph("open");
    Loop(Plain());
    Play(Plain());
    EXPECT_TRUE(Soon([&] { return std::abs(TopOfSpectrum(300) - TopOfSpectrum(9000)) < 15; }));
    EXPECT_THAT(Automated(), IsEmpty());
}

TEST_P(MainRoad, KeepsItsSizeWhenReopenedAndInTheProject) {
    Drag(At(959, 639), At(998, 698));
    const auto has_the_size = [&] {
        return desktop.Rect(editor).width == 999 && desktop.Rect(window->Id()).height == 699;
    };
    ASSERT_TRUE(Soon(has_the_size));
    Close();
    Open();
    EXPECT_TRUE(Soon(has_the_size));

    const auto project = plugin->Save();
    NewInstance();
    plugin->EditorSize();  // some hosts ask before they load
    plugin->Load(project);
    Open();
    EXPECT_TRUE(Soon(has_the_size));
}

// Audacity, for one, loads the state that it stored last whenever it plays.
TEST_P(MainRoad, WhatIsUnfoldedStaysSoWhenTheHostLoadsAnEarlierState) {
    const auto earlier = plugin->Save();
    Click("RightPanel_Collapse");
    ASSERT_TRUE(Soon([&] { return IsThere("In_Content"); }));
    ASSERT_TRUE(plugin->Load(earlier));
    EXPECT_EQ(Project()->GetAttribute("CollapsedRightPanel").UTF8(), "0");
    Play(Tone(1000));
    EXPECT_TRUE(IsThere("In_Content"));
}

TEST_P(MainRoad, WhileARecordingIsCollectedTheBandsRest) {
    Set("Gain 6", 0.75);
    const double frequency = 20 * std::pow(1000, Value("Frequency 6"));
    Loop(Coloured());
    for (const Large button : {kTarget, kSource}) {
        const auto color = button == kTarget ? IsBlue : IsOrange;
        ASSERT_TRUE(Soon([&] { return IsBright(6) && CurvePasses(23, 0) && !ShowsLine(color); }));
        EXPECT_TRUE(Hears(frequency, 12));
        Click(At(button));
        EXPECT_TRUE(Soon([&] { return LargeButtons() == (button == kTarget ? ".v.." : "v..."); }));
        EXPECT_TRUE(Soon([&] { return !IsBright(6) && !CurvePasses(23, 0) && ShowsLine(color); }));
        EXPECT_TRUE(Hears(frequency, 0, 0.01));
        Click(At(button));
    }
    EXPECT_TRUE(Soon([&] { return LargeButtons() == "xxxx"; }));
}

TEST_P(MainRoad, EqualizesOneRecordingLikeAnother) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Click(At(kEqualize));
    ASSERT_TRUE(Soon([&] { return EnabledBands() == "xxxx......"; }));
    EXPECT_TRUE(Soon([&] { return Automated().size() >= 4; }));  // many hosts believe only what they are told
    Photograph("equalized");
    const std::vector<float> equalized = Play(Coloured());
    const double heard = HeardDb(700);

    Reload();
    EXPECT_NEAR(HeardDb(700), heard, 0.01);
    EXPECT_TRUE(Soon([&] { return ShowsLine(IsBlue) && ShowsLine(IsOrange); }));
    EXPECT_TRUE(Soon([&] { return CurvePasses(700, heard); }));
    Analyse(kTarget, equalized);
    EXPECT_LT(DistanceOfAnalyses(), 0.8);

    Analyse(kTarget, Plain());
    Click(At(kSeparate));
    EXPECT_TRUE(Soon([&] { return HeardDb(100) < -15; }));
    EXPECT_NEAR(HeardDb(10000), 0, 3);
}

using VST3Road = EqualizerJourney;

// Else the host's own automation would take over while the user holds the control still.
TEST_F(VST3Road, AGestureLastsUntilTheButtonIsReleased) {
    const auto has_ended = [&] {
        const auto& edits = static_cast<VST3Host&>(*plugin).edits;
        return std::ranges::any_of(edits, [](const std::string& edit) { return edit.starts_with("end"); });
    };
    Press(Handle(6));
    User(XDesktop::MoveTo(Place(1000, 12)));
    ASSERT_TRUE(Soon([&] { return Automated().size() == 2; }));
    Rest(YGuiThread::Now() + 2500);
    EXPECT_FALSE(has_ended());
    User("mouseup 1");
    EXPECT_TRUE(Soon(has_ended));
}

// The host stands still during the drag, so the time is counted in samples.
TEST_P(MainRoad, ADraggedBandIsHeardAtOnceAndAutomated) {
    const std::vector<float> tone = Tone(1000);
    const YPixelPoint to = Place(1000, 12);
    const auto hint = [&] { return LinesOfText({to.x + 24, to.y + 20}, {to.x + 80, to.y + 60}); };
    std::vector<float> played;
    BetweenBlocks([&] {
        Press(Handle(6));
        User(XDesktop::MoveTo(to));
        EXPECT_TRUE(Soon([&] { return hint() == 2; }));  // frequency and gain
        Photograph("drag");
        User("mouseup 1");
        LetItAct();
        played = plugin->Render({tone, tone})[0];
    });
    const auto period = std::span(played).subspan(plugin->Latency() + kRate / 10, kRate / 100);
    EXPECT_NEAR(20 * std::log10(std::ranges::max(period) / 0.1), 12, 0.5);
    EXPECT_TRUE(Hears(1000, 12));

    ASSERT_TRUE(Soon([&] { return Automated().size() >= 2; }));
    EXPECT_THAT(Automated(), ElementsAre("Frequency 6", "Gain 6"));
    if (const auto* vst3 = dynamic_cast<VST3Host*>(plugin.get())) {
        const auto count = [&](const char* kind) {
            return std::ranges::count_if(vst3->edits, [&](auto& edit) { return edit.starts_with(kind); });
        };
        EXPECT_TRUE(Soon([&] { return count("end") == 2; }));
        EXPECT_EQ(count("begin"), 2);
    }
}

TEST_P(MainRoad, KeysWheelAndClicksWorkAHandle) {
    const auto drag = [&](const std::string& key) {  // how far it goes, as parts of the ranges
        const YPointF before{Value("Frequency 6"), Value("Gain 6")};
        const YPixelPoint from = Handle(6);
        Drag(from, {from.x + 20, from.y - 20}, key);
        return YPointF{Value("Frequency 6") - before.x, Value("Gain 6") - before.y};
    };
    const YPointF shift = drag("shift"), alt = drag("alt"), ctrl = drag("ctrl");
    EXPECT_TRUE(shift.x == 0 && shift.y > 0.05);
    EXPECT_TRUE(alt.x > 0.02 && alt.y == 0);
    EXPECT_NEAR(ctrl.x, 0.01, 1e-5);
    EXPECT_NEAR(ctrl.y, 0.01, 1e-5);

    const double width = Value("Q 6");
    const YPixelPoint handle = Handle(6), tick{handle.x + 40, handle.y};
    Click(handle, 5);
    EXPECT_NEAR(Value("Q 6"), width - 0.025, 1e-5);
    Drag(tick, {tick.x - 20, tick.y});
    EXPECT_NEAR(Value("Q 6"), width - 0.125, 1e-5);
    Click(tick, 3);
    EXPECT_NEAR(std::stod(Text("Q 6")), 0.71, 0.005);

    Click(handle, 1, 2);
    EXPECT_EQ(EnabledBands(), "..........");
    Click(Place(150, -15), 1, 2);
    EXPECT_EQ(EnabledBands(), "..x.......");
}

TEST_P(MainRoad, HandleRowAndWindowFollowTheHostWithoutAnEcho) {
    Click("eq_Collapse");
    const YString dialog = OpenBandWindow(6);
    Set("Gain 6", 0.25);
    EXPECT_TRUE(Soon([&] { return Shows("gain6") == "-12.00 dB" && Shows("EqBandSettings_Gain") == "-12.00 dB"; }));
    Leave(dialog, "Escape");
    EXPECT_TRUE(Soon([&] { return IsBright(6); }));
    EXPECT_THAT(Automated(), IsEmpty());
}

TEST_P(MainRoad, AGeneratedControlAutomatesItsParameter) {
    Press(At("Group0_gain"));
    User("mousemove_relative -- 0 -20 mouseup 1");
    EXPECT_TRUE(Soon([&] { return Automated().contains("Gain") && HeardDb(1000) > 0.01; }));
}

}  // namespace
