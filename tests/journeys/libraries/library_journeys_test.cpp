/*
 * Puts four plugin files through the same journeys and holds three things against each other: what
 * the editor draws, what the audio does and which parameters the host hears of. The constructor
 * opens the editor, so a test starts with the graph on screen; the helpers turn a frequency and a
 * gain into a place there and read the pixels around it. The picture follows the sound and the
 * mouse with a delay, so it is polled with Soon. A project saved by one instance and loaded into a
 * new one shows what is kept outside the editor.
 */
#include <gmock/gmock.h>

#include "analyzer/stored_spectrum.h"
#include "host/vst3_host.h"
#include "journeys/journey.h"
#include "recordings/spectrum_distance.h"

// The main road, in both editions and formats.

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LibraryJourney : public Journey, public testing::WithParamInterface<std::string> {
protected:
    LibraryJourney() : Journey(PLUGINS "/" + GetParam()) { Open(); }

    std::string EnabledBands() {
        std::string marks;
        // Band 1 comes first, so ".....x...." means that band 6 alone is on.
        for (int band = 1; band <= 10; ++band) marks += Value("Enable " + std::to_string(band)) > 0.5 ? 'x' : '.';
        return marks;
    }
    YSpectrum Stored(const YString& analysis) {
        YSpectrum spectrum{};
        YStoreSpectrum(spectrum, {false, Project()->GetOrAddSubItem(analysis)});
        return spectrum;
    }

    // In rows from the top of the graph.
    int TopOfSpectrum(double frequency) {
        // Both ends share a frequency, so the column is one pixel wide and an index into its
        // pixels is a row. Without any green the result is the column's height, as if the spectrum
        // lay below the graph.
        const YBitmap column = Grab(Place(frequency, 24), Place(frequency, -24));
        return static_cast<int>(std::ranges::find_if(column.Pixels(), IsGreen) - column.Pixels().begin());
    }
    // How many pixels the curve is away from that gain, if it is near.
    int DistanceOfCurve(double frequency, double gain) {
        constexpr int kReach = 6;
        const YPixelPoint place = Place(frequency, gain);
        // 13 pixels with the expected row at index 6: a curve at index 8 is 2 away. If nothing is
        // blue enough the answer is 6, far beyond the 1 that the tests allow.
        const YBitmap column = Grab({place.x, place.y - kReach}, {place.x, place.y + kReach});
        const auto brightest = std::ranges::max_element(column.Pixels(), {}, &YColor::b);
        return brightest->b > 128 ? std::abs(static_cast<int>(brightest - column.Pixels().begin()) - kReach) : kReach;
    }
    void DragBand6To1kHz() {
        const YPixelPoint to = Place(1000, 12);
        Press(Handle(6));
        User(XDesktop::MoveTo(to) + "mouseup 1");
        // 12 dB on a scale from -24 to 24 is (12 + 24) / 48 = 0.75. Two automated names are
        // awaited as well, because the drag moves both frequency and gain.
        ASSERT_TRUE(Soon([&] { return Automated().size() >= 2 && std::abs(Value("Gain 6") - 0.75) < 0.005; }));
    }
};

TEST_P(LibraryJourney, OpensFlatAndShowsWhatPlays) {
    EXPECT_EQ(plugin->EditorSize(), Host::Size(960, 640));
    EXPECT_EQ(EnabledBands(), ".....x....");
    EXPECT_TRUE(Soon([&] { return DistanceOfCurve(23, 0) <= 1 && DistanceOfCurve(18000, 0) <= 1; }));

    Loop(Tone(1000));
    Play(Tone(1000));
    // Rows count from the top, so the louder frequency has the smaller number: the peak must stand
    // over 50 rows above both neighbours.
    EXPECT_TRUE(Soon([&] { return TopOfSpectrum(1000) + 50 < std::min(TopOfSpectrum(700), TopOfSpectrum(1400)); }));
    Loop(Plain());
    Play(Plain());
    EXPECT_TRUE(Soon([&] { return std::abs(TopOfSpectrum(300) - TopOfSpectrum(9000)) < 15; }));
    Photograph("open");
    // Opening the editor and playing must not count as the user's automation.
    EXPECT_THAT(Automated(), IsEmpty());
}

TEST_P(LibraryJourney, KeepsItsSizeWhenReopenedAndInTheProject) {
    const YPixelPoint corner = At(959, 639);
    Press(corner);
    User(XDesktop::MoveTo({corner.x + 40, corner.y + 60}) + "mouseup 1");
    // The new size is where the pointer ends, 959 + 40 = 999 and 639 + 60 = 699. One side is read
    // from the editor and the other from the host's window, so both must have followed.
    const auto has_the_size = [&] {
        return desktop.Rect(editor).width == 999 && desktop.Rect(window->Id()).height == 699;
    };
    ASSERT_TRUE(Soon(has_the_size));
    Close();
    DesktopTest::Open();
    EXPECT_TRUE(Soon(has_the_size));

    // From here the size can come from the project alone, as the instance is a new one.
    const auto project = plugin->Save();
    Close();
    NewInstance();
    plugin->EditorSize();  // some hosts ask before they load
    plugin->Load(project);
    DesktopTest::Open();
    EXPECT_TRUE(Soon(has_the_size));
}

TEST_P(LibraryJourney, EqualizesOneRecordingLikeAnother) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Click(At(kEqualize));
    ASSERT_TRUE(Soon([&] { return EnabledBands() == "xxxx......"; }));
    // Equalizing sets bands by itself, which the host must not record as automation.
    EXPECT_THAT(Automated(), IsEmpty());
    Photograph("equalized");
    const auto project = plugin->Save();
    // Kept for the new instance below, where it is analysed as the target and must resemble the
    // source.
    const std::vector<float> equalized = Play(Coloured());
    const double heard = HeardDb(1000);

    NewInstance();
    plugin->Load(project);
    // Measured before the editor opens, so the loaded project has to sound right without it.
    EXPECT_NEAR(HeardDb(1000), heard, 0.01);
    Open();
    EXPECT_TRUE(Soon([&] { return CountInGraph(IsBlue) > 300 && CountInGraph(IsOrange) > 300; }));
    Analyse(kTarget, equalized);
    EXPECT_LT(SpectrumDistance(Stored("TargetAnalysis"), Stored("SourceAnalysis")).rms, 0.8);

    Analyse(kTarget, Plain());
    Click(At(kSeparate));
    EXPECT_TRUE(Soon([&] { return HeardDb(100) < -15; }));
    EXPECT_NEAR(HeardDb(10000), 0, 3);

    Click(At(kTarget));  // while it collects, the bands rest
    EXPECT_TRUE(Soon([&] { return std::abs(HeardDb(100)) < 0.1; }));
}

TEST_P(LibraryJourney, ADraggedBandIsHeardAndAutomatedAndFollowsTheHost) {
    DragBand6To1kHz();
    EXPECT_NEAR(HeardDb(1000), 12, 0.2);
    EXPECT_THAT(Automated(), ElementsAre("Frequency 6", "Gain 6"));
    if (const auto* vst3 = dynamic_cast<VST3Host*>(plugin.get())) {
        // One "begin" for the frequency and one for the gain, however many steps the drag had.
        // With the other format the cast gives null and this is skipped.
        EXPECT_EQ(std::ranges::count_if(vst3->edits, [](auto& edit) { return edit.starts_with("begin"); }), 2);
    }

    // Button 5 is the wheel turned down.
    Click(Handle(6), 5);
    EXPECT_TRUE(Soon([&] { return Automated().contains("Q 6"); }));
    // Cleared so that the check below sees just what follows from the host's own change, which
    // must not be echoed as automation.
    plugin->automation.clear();
    Set("Gain 6", 0.25);
    EXPECT_TRUE(Soon([&] { return DistanceOfCurve(1400, HeardDb(1400)) <= 1; }));
    EXPECT_THAT(Automated(), IsEmpty());

    Click(Handle(6), 1, 2);
    EXPECT_TRUE(Soon([&] { return EnabledBands() == ".........."; }));
    // A double click on an empty place switches on a band, at 150 Hz the third.
    Click(Place(150, 15), 1, 2);
    EXPECT_TRUE(Soon([&] { return EnabledBands() == "..x......."; }));
}

TEST_P(LibraryJourney, AGeneratedControlAutomatesItsParameter) {
    Press(At("Group0_gain"));
    User("mousemove_relative -- 0 -20 mouseup 1");
    EXPECT_TRUE(Soon([&] { return Automated().contains("Gain") && HeardDb(1000) > 0.01; }));
}

TEST_P(LibraryJourney, TheCurveIsWhatIsHeardInEveryMode) {
    const auto compare = [&](const YString& mode) {
        for (const double dry_wet : {1.0, 0.5}) {
            Set("Dry/wet", dry_wet);
            for (const double frequency : {450, 700, 1400, 2200}) {
                // Measured once, outside the polling: the sound is the reference and the drawn
                // curve has to arrive at it.
                const double heard = HeardDb(frequency);
                ASSERT_TRUE(Soon([&] { return DistanceOfCurve(frequency, heard) <= 1; }))
                    << mode.UTF8() << ", " << dry_wet << " wet, " << frequency << " Hz";
            }
        }
    };
    DragBand6To1kHz();
    compare("as it starts");
    if (!GetParam().starts_with("VeltrimLinearPhase")) return;

    // One click to the left must lead to Normal, and two to the right from there to the FFT based
    // mode. The clicks after the last mode are not followed by a comparison.
    Click("mode_Left");
    for (const YString& mode : {YString("Normal"), YString("Linear-phase FFT based")}) {
        ASSERT_TRUE(Soon([&] { return Project()->GetAttribute("parametermodeEnum") == mode; }));
        compare(mode);
        Click("mode_Right");
        Click("mode_Right");
    }
}

// Test names may not contain a dot, so "Veltrim.so" becomes "Veltrim_so".
INSTANTIATE_TEST_SUITE_P(, LibraryJourney,
                         testing::Values("Veltrim.so", "Veltrim.vst3", "VeltrimLinearPhase.so",
                                         "VeltrimLinearPhase.vst3"),
                         [](auto run) { return run.param.replace(run.param.find('.'), 1, "_"); });

}  // namespace
