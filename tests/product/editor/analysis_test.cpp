/*
 * Works the analysis part of the editor with clicks, dropped files and played audio, and checks
 * the buttons, the picture and the spectra kept by the effect. A recording is collected between
 * two clicks on its button, and Equalize becomes available once both source and target exist.
 * Spectra are compared by their distance, while displays are judged by counting or finding
 * coloured pixels.
 */
#include "controls/basic/button.h"
#include "product/editor/editor_test.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"

namespace {

using YAudioFilters::FilterType;

class AnalysisEditor : public ProductEditorTest {
protected:
    // The order is that of the controls in the layout, as Button uses the value as an index.
    enum Large { Source, Target, Equalize, Separate };

    YButton& Button(Large which) { return dynamic_cast<YButton&>(*Find("veltrim").LastLayout()->Controls()[which]); }
    YPoint Face(Large which) { return At(Button(which), {30, Button(which).GetSize().height / 2}); }
    // One character for each button in the order of the enumeration: "xx.." means that only Source
    // and Target can be clicked.
    std::string Enabled() {
        std::string text;
        for (const Large which : {Source, Target, Equalize, Separate}) text += Button(which).IsEnabled() ? 'x' : '.';
        return text;
    }
    // The first click starts collecting and the second ends it, so only the recording between them
    // counts.
    void Analyse(Large which, const std::vector<float>& recording) {
        Click(Face(which));
        Play(recording);
        Click(Face(which));
    }
    // To be called before the action that opens the box. The words are captured by value because
    // the check may run after this function has returned. Escape closes the box again.
    void ExpectBox(const YString& words) {
        Then([this, words] {
            EXPECT_TRUE(Says(*TopWindow(), words)) << words.UTF8();
            Screenshot("box", TopWindow());
            Key(YKey::Escape);
        });
    }
    // Searches the control and then everything below it, so it does not matter how deeply the text
    // is nested.
    static bool Says(const YControl& control, const YString& words) {
        const auto* shown = dynamic_cast<const YControlContent*>(&control);
        return (shown && shown->GetContent().GetText().Find(words) >= 0) ||
               std::ranges::any_of(control.Children(), [&](const YControl* child) { return Says(*child, words); });
    }
    int CountPixels(const std::function<bool(YColor)>& matches) {
        const YBitmap picture = Picture(*window);
        // The plot is given relative to the viewer, the picture shows the whole window.
        const YRect plot = Viewer().Plot().Moved(Viewer().GetWindowOrigin());
        int count = 0;
        for (int y = plot.top; y <= plot.bottom; ++y) {
            count += static_cast<int>(std::count_if(picture.Row(y) + plot.left, picture.Row(y) + plot.right, matches));
        }
        return count;
    }

    static std::vector<float> Plain() { return PinkNoise(10 * kRate, 1); }
    // The peak and the shelf are the difference to pink noise that the equalizer has to find and
    // undo.
    static std::vector<float> Coloured() {
        auto noise = PinkNoise(10 * kRate, 2);
        Colour(noise, FilterType::Peak, 6, 1000, 1);
        Colour(noise, FilterType::HighShelf, -6, 6000, 0.7071);
        return noise;
    }
};

TEST_F(AnalysisEditor, AnalysesTwoRecordingsAndEqualizesOneLikeTheOther) {
    EXPECT_EQ(Enabled(), "xx..");
    EXPECT_FALSE(Find("SaveSourceAnalysis").IsEnabled());
    const YColor handle = Pixel(Handle(6) + YPoint{0, 6});
    Click(Face(Target));
    Tick();
    // The handle of band 6 looks different while a recording is collected.
    EXPECT_NE(Pixel(Handle(6) + YPoint{0, 6}), handle);
    Play(Coloured());
    // Only the button that ends the collecting remains available.
    EXPECT_EQ(Enabled(), ".x..");
    Screenshot("collecting");

    CloseEditor();  // the analysis goes on
    OpenEditor();
    EXPECT_TRUE(Button(Target).IsSwitched());
    Click(Face(Target));
    EXPECT_FALSE(Button(Target).IsSwitched());
    Analyse(Source, Plain());
    EXPECT_EQ(Enabled(), "xxxx");

    Click(Face(Equalize));
    // Matching uses the first four bands and switches the others off, band 6 included.
    for (int number = 1; number <= 10; ++number) EXPECT_EQ(Band(number).Enabled, number <= 4) << number;
    // The host is told once about the whole change and sees no automation of single parameters.
    EXPECT_EQ(values_changed, 1);
    EXPECT_TRUE(automated.empty());
    const std::vector<float> played = Play(Coloured());
    Screenshot("equalized");
    EXPECT_TRUE(IsFullyPainted(*window));

    // What the equalizer made of the coloured noise is now analysed as the target and has to
    // resemble the source.
    Analyse(Target, played);
    const auto spectrum = [&](Recording recording) { return effect.GetAnalysis(recording).spectrum; };
    EXPECT_LT(SpectrumDistance(spectrum(Recording::Target), spectrum(Recording::Source)).rms, 0.8);
}

TEST_F(AnalysisEditor, SaysWhenNothingWasHeardOrIsToBeDone) {
    Click(Face(Target));
    // Prepared before the second click, which ends a collection in which nothing was played.
    ExpectBox("Nothing was heard.");
    Click(Face(Target));
    EXPECT_EQ(Enabled(), "xx..");

    const std::string file = DataFolder() / "noise.wav";
    WriteWav(file, {Plain()}, kRate);
    patient = true;
    Drop(Face(Source), {file});
    // Source and target now come from the same file, so their spectra leave nothing to equalize.
    Drop(Face(Target), {file, "other.wav"});
    ExpectBox("There is nothing to equalize");
    Click(Face(Equalize));
    Click(Face(Separate));
    // Separate, unlike Equalize, does act on equal spectra: it cuts deeply at 100 Hz.
    EXPECT_LT(effect.Equalizer().ResponseDb(100), -15);
}

TEST_F(AnalysisEditor, AFileThatIsNoAudioLeavesTheOldAnalysis) {
    Analyse(Source, Plain());
    const YSpectrum before = effect.GetAnalysis(Recording::Source).spectrum;
    const std::string file = DataFolder() / "notes.txt";
    std::ofstream(file) << "Dear diary";
    // Collecting is under way when the file arrives. The failed load must end it and yet keep the
    // spectrum from before.
    Click(Face(Source));
    ExpectBox("Unknown audio format");
    Drop(At("LoadSourceAnalysis"), {file});
    EXPECT_FALSE(effect.Collecting());
    EXPECT_EQ(effect.GetAnalysis(Recording::Source).spectrum, before);
}

TEST_F(AnalysisEditor, ASourceIsSavedIntoTheFolderOfComparisons) {
    Analyse(Source, Plain());
    // The keystrokes for the save window are prepared before the click that opens it.
    Then([&] {
        Screenshot("save", TopWindow());
        Type("mine");
        Key(YKey::Return);
    });
    Click("SaveSourceAnalysis");
    EXPECT_TRUE(exists(DataFolder() / "Korvane/Korvane Veltrim/Comparisons/mine.VeltrimComparison"));
}

TEST_F(AnalysisEditor, TheDrawnCurveBecomesTheSourceWhenDrawingEnds) {
    Click("DrawSourceAnalysis");
    EXPECT_EQ(Enabled(), "x...");
    EXPECT_FALSE(effect.Collecting());
    // Drawing has begun, but the curve counts as a source only after the second click.
    EXPECT_FALSE(effect.GetAnalysis(Recording::Source).defined);
    Screenshot("draw");
    Click("DrawSourceAnalysis");
    EXPECT_TRUE(effect.GetAnalysis(Recording::Source).defined);
}

TEST_F(AnalysisEditor, AFlatDrawingMakesTheOutputLookLevel) {
    Analyse(Target, Coloured());
    const auto before = effect.CopySettings();
    YEditedSettings flat = before;
    for (YEnvelope::Point& point : flat.drawn_source.points) point.y = -20;
    effect.ChangeSettings(before, flat);
    // Switching the drawing on and off turns the flat curve into the source.
    Click("DrawSourceAnalysis");
    Click("DrawSourceAnalysis");
    Click(Face(Equalize));

    // Play runs before Analyse makes its first click, so the pass through the equalizer is not
    // collected, only its result.
    Analyse(Target, Play(Coloured()));
    Analyse(Source, Plain());  // pink noise is what lies level
    const auto spectrum = [&](Recording recording) { return effect.GetAnalysis(recording).spectrum; };
    EXPECT_LT(SpectrumDistance(spectrum(Recording::Target), spectrum(Recording::Source)).rms, 0.8);
}

TEST_F(AnalysisEditor, ThirdOctavesAreThirtyBars) {
    const auto before = effect.CopySettings();
    YEditedSettings bars = before;
    bars.analyzer.ViewType = 1;
    effect.ChangeSettings(before, bars);
    Play(Plain());
    Screenshot("bars");
    int count = 0;
    const auto is_green = [&](YPoint point) { return Pixel(point).g > Pixel(point).b + 12; };
    for (YPoint point = Place(20, -10); point.x < Place(20000, -10).x; ++point.x) {
        // Counts the right edge of each bar, a green pixel whose right neighbour is not green.
        // From 20 Hz to 20 kHz there are 9.97 octaves or 29.9 thirds, hence 29 or 30 edges.
        count += is_green(point) && !is_green(point + YPoint{1, 0});
    }
    EXPECT_NEAR(count, 29.5, 0.5);  // the last may end with the plot
}

TEST_F(AnalysisEditor, PauseFreezesTheSpectra) {
    const auto is_green = [](YColor color) { return color.g > color.r + 20 && color.g > color.b + 20; };
    Play(Tone(1000));
    Click("Pause");
    const int tone = CountPixels(is_green);
    Play(Plain());
    // The noise played during the pause must not alter the picture by a single green pixel.
    EXPECT_EQ(CountPixels(is_green), tone);
    Click("Pause");
    Play(Plain());
    // Noise fills the plot over its whole width, a tone only around its frequency.
    EXPECT_GT(CountPixels(is_green), 3 * tone);
}

TEST_F(AnalysisEditor, TheSonogramShowsASweepAsASlantedLine) {
    Click("Sonogram");
    std::vector<float> sweep(8 * kRate);
    double phase = 0;
    for (size_t i = 0; i < sweep.size(); ++i) {
        // The frequency rises from 100 Hz to 10 kHz and passes 1 kHz after 4 s. Summing up the
        // phase keeps the wave continuous while the frequency changes.
        phase += 2 * M_PI * 100 * std::pow(100, static_cast<double>(i) / static_cast<double>(sweep.size())) / kRate;
        sweep[i] = static_cast<float>(0.5 * std::sin(phase));
    }
    sweep.resize(sweep.size() + static_cast<size_t>(effect.GetLatency()));  // the display is as late as the sound
    plugin.SetParameter(4, 0, false);                                       // Average length
    Tick();
    Play(sweep);
    Screenshot("sonogram");
    // Finds the strongest red against blue in one row, counted upwards from the bottom of the
    // plot, where the newest sound is. Of equal columns the leftmost wins.
    const auto reddest_column = [&](int rows_back) {
        const YPoint left = Place(20, -24) - YPoint{0, rows_back};
        int best = 0;
        const auto redness = [&](int x) { return Pixel(left + YPoint{x, 0}).r - Pixel(left + YPoint{x, 0}).b; };
        for (int x = 0; x < Viewer().Plot().Width(); ++x) best = redness(x) > redness(best) ? x : best;
        return left.x + best;
    };
    for (const int rows_back : {43, 86}) {  // one and two seconds ago
        // With 43 rows to a second, the first row lies 1 s before the end: 10000 / 100^(1/8) is
        // about 5623 Hz. The second gives 3162 Hz.
        EXPECT_NEAR(reddest_column(rows_back), Place(10000 / std::pow(100, rows_back / 43.0 / 8), 0).x, 15);
    }
}

TEST_F(AnalysisEditor, OpeningAndClosingLeavesTheProjectAlone) {
    // The analyzer is on at first, so this switches it off, and reopening the editor must not
    // switch it on again. Fill does so below.
    Click("Analyzer");
    const auto project = Save();
    CloseEditor();
    OpenEditor();
    EXPECT_FALSE(Find<YButton>("Analyzer").IsSwitched());
    EXPECT_EQ(Save(), project);
    Click("Fill");
    EXPECT_TRUE(effect.CopySettings().analyzer.Enabled);
}

}  // namespace
