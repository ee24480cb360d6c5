#include <fstream>
#include <future>

#include "journeys/equalizer/equalizer_journey.h"
#include "support/paths.h"
#include "ui/graphs/graph_editor.h"

// The other ways to an analysis, and the settings of the matching.

namespace {

class MatchingJourney : public EqualizerJourney {
protected:
    YSpectrum Source() { return Stored("SourceAnalysis"); }
    void WaitForTheSource() {
        WaitFor("the source", [&] { return !HasDialog() && ShowsLine(IsOrange); });
    }
    void Drop(const std::string& path, YPixelPoint on) {
        const auto source = std::async(std::launch::async, [&] {
            XDesktop::Run("NO_AT_BRIDGE=1 /usr/bin/python3 " TESTS "/support/desktop/drag_source.py '" + path + "'");
        });
        WaitFor("the other program", [&] { return desktop.Shown("Source"); });
        Press(desktop.At(desktop.Shown("Source"), 10, 10));
        for (int step = 0; step < 10; ++step) User(XDesktop::MoveTo({on.x + step, on.y}) + "sleep 0.03");
        User("mouseup 1");
    }
    void Dismiss(const std::string& words) {
        WaitFor(words, [&] { return Says(words); });
        Click("Button0");
    }
    YPixelPoint AtDrawn(double x, double y) {
        return At("user_Graph", [&](YControl& graph) {
            return dynamic_cast<YGraphEditor&>(graph).Graphs()[0]->Mapping().ToPixel({x, y});
        });
    }
};

TEST_F(MatchingJourney, AFileIsAnalysedSavedAndLoaded) {
    Record("plain.wav", Plain());
    ChooseFile("analyse_analyse");
    WaitForTheSource();
    const YSpectrum plain = Source();

    const YString dialog = Raise("SaveSourceAnalysis");
    Type("plain");
    Leave(dialog, "Return");
    const std::string file = home / "Korvane/Korvane Veltrim/Comparisons/plain.VeltrimComparison";
    ASSERT_TRUE(Soon([&] { return std::filesystem::exists(file); }));
    EXPECT_EQ(XDesktop::Run("python3 -c 'import sys, zlib, xml.etree.ElementTree as xml; "
                            "text = xml.fromstring(zlib.decompress(sys.stdin.buffer.read())).text; "
                            "sys.stdout.buffer.write(bytes.fromhex(text))' < '" +
                            file + "'"),
              std::string(reinterpret_cast<const char*>(plain.data()), sizeof plain));

    NewInstance();
    Open();
    ChooseFile("LoadSourceAnalysis");
    WaitForTheSource();
    EXPECT_EQ(Source(), plain);
}

TEST_F(MatchingJourney, AnotherProgramDropsFilesOfWhichOnlyAudioCounts) {
    Drop(Record("coloured.wav", Coloured()), At(kTarget));
    ASSERT_TRUE(Soon([&] { return !HasDialog() && ShowsLine(IsBlue); }));
    EXPECT_EQ(LargeButtons(), "xx..");
    const YSpectrum coloured = Stored("TargetAnalysis");

    std::ofstream(home / "notes.txt") << "Dear diary";
    Drop(home / "notes.txt", At(kTarget));
    Dismiss("Unknown audio format");
    EXPECT_EQ(Stored("TargetAnalysis"), coloured);

    Drop(home / "coloured.wav", At(kSource));
    ASSERT_TRUE(Soon([&] { return !HasDialog() && LargeButtons() == "xxxx"; }));
    Click(At(kEqualize));
    Dismiss("There is nothing to equalize");
    EXPECT_EQ(EnabledBands(), ".....x....");
}

TEST_F(MatchingJourney, TheSoundGoesOnUnderTheProgressAndCancellingKeepsTheOldAnalysis) {
    Analyse(kSource, Plain());
    const YSpectrum plain = Source();
    RecordSomethingEndless();
    Leave(Raise("analyse_analyse"), "Escape");

    silent_blocks = 0;
    ChooseFile("analyse_analyse");
    ASSERT_TRUE(Soon([&] { return Says("Analysing..."); }));
    Photograph("progress");
    EXPECT_NEAR(HeardDb(1000), 0, 0.01);
    EXPECT_EQ(silent_blocks, 0);
    Click("cancel");
    Dismiss("Are you sure");
    Dismiss("cancelled");
    EXPECT_TRUE(Soon([&] { return !HasDialog(); }));
    EXPECT_EQ(Source(), plain);
}

TEST_F(MatchingJourney, ACurveThatIsDrawnFlatMakesTheOutputLevel) {
    Analyse(kTarget, Coloured());
    Click("DrawSourceAnalysis");
    EXPECT_EQ(LargeButtons(), "x...");
    const size_t points = Settings().drawn_source.points.size();
    Click(Handle(6), 1, 2);
    EXPECT_EQ(EnabledBands(), ".....x....");
    ASSERT_EQ(Settings().drawn_source.points.size(), points + 1);

    for (const YEnvelope::Point& point : Settings().drawn_source.points) {
        Drag(AtDrawn(point.x, point.y), AtDrawn(point.x, -10));
    }
    Photograph("draw");
    Click("DrawSourceAnalysis");
    Click(At(kEqualize));
    EXPECT_TRUE(Soon([&] { return Automated().contains("Gain 1"); }));

    EXPECT_TRUE(Project()->HasSubItem("SourceAnalysisEnvelope"));
    Reload();
    EXPECT_THAT(Settings().drawn_source.points,
                testing::Each(testing::Field(&YEnvelope::Point::y, testing::DoubleNear(-10, 0.3))));
    Analyse(kTarget, Play(Coloured()));
    Analyse(kSource, Plain());  // pink noise is what lies level
    EXPECT_LT(DistanceOfAnalyses(), 0.9);
}

TEST_F(MatchingJourney, TheMatchingObeysItsSettingsWhichAreTheInstancesOwn) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    const YString dialog = Raise("veltrim_settings");
    Click(At("maxbands"), 1, 2);
    Choose("2");
    Click("neveramplify");
    Photograph("matching");
    Leave(dialog, "Escape");
    Click(At(kEqualize));
    EXPECT_TRUE(Soon([&] { return EnabledBands() == "xx........"; }));
    EXPECT_LE(std::max(Value("Gain 1"), Value("Gain 2")), 0.5);  // 0 dB

    AnotherInstance();
    Open();
    Raise("veltrim_settings");
    EXPECT_EQ(Shows("maxbands"), "4");
}

}  // namespace
