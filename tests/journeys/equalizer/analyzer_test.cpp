#include "journeys/equalizer/equalizer_journey.h"
#include "ui/graphs/graph_editor.h"

namespace {

class AnalyzerJourney : public EqualizerJourney {
protected:
    static bool IsRed(YColor color) { return color.r > 2 * std::max(color.g, color.b) && color.r > 100; }

    int Bars() {
        const YBitmap row = Grab(Place(20, -10), Place(20000, -10));
        int bars = 0;
        bool in_one = false;
        for (const YColor color : row.Pixels()) {
            const bool was_in_one = std::exchange(in_one, color.g > color.b + 12);
            bars += in_one && !was_in_one;
        }
        return bars;
    }
    int Curves() {
        return Ask<YGraphEditor>("user_Graph", [](YGraphEditor& graph) {
            return static_cast<int>(std::ranges::count_if(graph.Graphs(), &YGraph::visible));
        });
    }
    double Floor() {
        return Ask<YGraphEditor>("user_Graph", [](YGraphEditor& graph) { return graph.right_axis.range.min; });
    }
    bool ShowsAreaFrom100To400() {
        const auto redness = [&](double frequency) { return int(desktop.Pixel(Place(frequency, 15)) >> 16); };
        return redness(105) > redness(95) + 15 && redness(385) > redness(420) + 15;
    }
};

TEST_F(AnalyzerJourney, PauseFreezesTheSpectra) {
    const auto shows_the_tone = [&] { return TopOfSpectrum(1000) + 50 < TopOfSpectrum(300); };
    Loop(Tone(1000));
    ASSERT_TRUE(Soon(shows_the_tone));
    Click("Pause");
    const int green = CountInGraph(IsGreen);
    Loop(Plain());
    Play(Plain());
    LetItAct();
    EXPECT_EQ(CountInGraph(IsGreen), green);
    Click("Pause");
    EXPECT_TRUE(Soon([&] { return !shows_the_tone(); }));
}

TEST_F(AnalyzerJourney, TheSonogramShowsASweepAsASlantedLine) {
    constexpr int kSeconds = 4, kRowsInASecond = 43;
    const auto frequency_at = [](double time) { return 1000 * std::pow(10, time / kSeconds); };
    std::vector<float> sweep(kSeconds * kRate);
    double phase = 0;
    for (int i = 0; i < std::ssize(sweep); ++i) {
        phase += 2 * M_PI * frequency_at(1.0 * i / kRate) / kRate;
        sweep[i] = static_cast<float>(0.5 * std::sin(phase));
    }
    Enter("average", "0");
    Click("Sonogram");

    const auto shows_second = [&](int second) {
        const int y = Place(20, -24).y - (kSeconds - second) * kRowsInASecond, left = Place(20, 0).x;
        const YBitmap row = Grab({left, y}, {Place(20000, 0).x, y});
        const auto reddest = std::ranges::max_element(row.Pixels(), {}, [](YColor color) { return color.r - color.b; });
        return std::abs(left + (reddest - row.Pixels().begin()) - Place(frequency_at(second), 0).x) < 15;
    };
    BetweenBlocks([&] {
        LetItAct();
        plugin->Render({sweep, sweep});
        EXPECT_TRUE(Soon([&] { return shows_second(1) && shows_second(2) && shows_second(3); }));
        Photograph("sonogram");
    });
}

TEST_F(AnalyzerJourney, ACopiedSpectrumIsRedInAnotherInstanceAndInItsProject) {
    Loop(Coloured());
    Play(Coloured());
    Click("Graph_Copy");
    AnotherInstance();
    Open();
    EXPECT_FALSE(ShowsLine(IsRed));
    Click("Graph_Paste");
    EXPECT_TRUE(Soon([&] { return ShowsLine(IsRed); }));
    Photograph("comparison");
    Reload();
    EXPECT_TRUE(Soon([&] { return ShowsLine(IsRed); }));
}

TEST_F(AnalyzerJourney, ItsLookAndAnAreaSurviveSaving) {
    const int curves = Curves();
    const YString dialog = Raise("Graph_Settings");
    Click(AtItem("ViewType", 1));
    Enter("Resolution", "-90");
    Click(AtItem("Header_TabSet", 2));
    Click("Maximum_Enable");
    Photograph("analyzer");
    Leave(dialog, "Return");

    const YString areas = OpenAreasWindow();
    Click("Add");
    Type("Bass");
    Enter("Min", "100");
    Enter("Max", "400");
    Photograph("areas");
    Leave(areas, "Escape");

    for (const bool reloaded : {false, true}) {
        SCOPED_TRACE(reloaded ? "reloaded" : "as it was set");
        if (reloaded) Reload();
        EXPECT_EQ(Floor(), -90);
        EXPECT_EQ(Curves(), curves + 1);
        EXPECT_TRUE(Soon([&] { return ShowsAreaFrom100To400(); }));
        EXPECT_EQ(Settings().areas.areas.at(0).name.UTF8(), "Bass");
        Loop(Plain());
        EXPECT_TRUE(Soon([&] { return Bars() == 30; })) << Bars();
        Photograph("bars");
    }
}

}  // namespace
