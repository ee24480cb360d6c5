/*
 * Compares the shape of a modulator as drawn with the shape as played. A test changes it by
 * gestures, then renders one whole period offline and sets the recorded values against the
 * viewer's pixels, the bars of the harmonics or figures that a script computes from the same
 * recording. The constructor makes this possible: it lets the modulator drive the output, slows it
 * to a known period and has notes restart it. The changes within a test build on one another, so
 * their order counts.
 */
#include <complex>
#include <sstream>

#include "journeys/modulation/modulation_journey.h"
#include "support/paths.h"
#include "support/screen/rim_distance.h"
#include "ui/dialogs/files/file_selector.h"

// What the editor of a modulator's shape shows, against the parameter that the host records.

namespace {

class ShapeJourney : public ModulationJourney {
protected:
    // Twenty seconds is one period at the 0.05 Hz entered below; the two must change together.
    static constexpr int kPeriod = 20 * kRate, kBars = 32;

    ShapeJourney() : ModulationJourney(kProbe) {
        DriveA();
        Enter("FrequencyMode_Frequency_Frequency", "0.05");
        Click("MIDIResetEditor_Enable");
    }

    // One period from the note that starts it, at so many places; from -1 to 1.
    std::vector<double> Record(int places) {
        // Reads the middle of a block, away from the steps between blocks. The distance between
        // places must exceed this, or the last read would fall behind the end.
        constexpr int kHalfBlock = 256;  // for a whole one the parameter stands still
        const std::vector<float> silence(kPeriod);
        std::vector<float> played;
        BetweenBlocks([&] {
            // The note off releases the note of an earlier recording, so that the note on starts
            // the period afresh at sample 0.
            plugin->midi_in = {{0, {0x80, 60, 0}}, {0, {0x90, 60, 100}}};
            played = plugin->Render({silence, silence})[0];
        });
        std::vector<double> values;
        // The 64-bit index keeps the product with the period from overflowing. The output's 0 to 1
        // becomes -1 to 1, so 0.75 gives 0.5.
        for (int64_t i = 0; i < places; ++i) values.push_back(2 * played[i * kPeriod / places + kHalfBlock] - 1);
        return values;
    }
    // Of its harmonics, against the first.
    std::vector<double> RecordAmplitudes() {
        const std::vector<double> period = Record(861);
        std::vector<double> amplitudes;
        for (int k = 1; k <= kBars; ++k) {
            std::complex<double> sum;
            // Correlates the period with k turns of a circle; the absolute value then drops the
            // phase, leaving the strength of harmonic k.
            for (int i = 0; i < std::ssize(period); ++i) sum += period[i] * std::polar(1.0, 2 * M_PI * k * i / 861);
            amplitudes.push_back(std::abs(sum));
        }
        // Copied before the loop, because the first pass turns amplitudes[0] into 1. The first
        // harmonic must not be zero.
        for (const double first = amplitudes[0]; double& each : amplitudes) each /= first;
        return amplitudes;
    }

    YBitmap GrabPart(const YString& id, const std::function<YRect(YControl&)>& part) {
        // The control's origin on the desktop, which shifts the part's rectangle from the
        // control's coordinates to those of the screen.
        const YPixelPoint origin = At(id, [](YControl&) { return YPoint(); });
        const YRect rect = Ask(id, part);
        return Grab({origin.x + rect.left, origin.y + rect.top}, {origin.x + rect.right, origin.y + rect.bottom});
    }
    static YRect Plot(YControl& graph) { return static_cast<YGraphEditor&>(graph).Plot(); }
    YPixelPoint InPlot(const YString& id, double x, double y) {  // by fractions, from the lower left corner
        return At(id, [=](YControl& graph) {
            const YRect plot = Plot(graph);
            return YPoint{plot.left + int(x * plot.Width()), plot.bottom - int(y * plot.Height())};
        });
    }

    void ExpectTheViewerShowsSomethingNewThatPlays(const std::string& name) {
        constexpr int kMargin = 5;
        const auto grab = [&] { return GrabPart("Viewer", std::mem_fn(&YControl::GetRectangle)); };
        const YSize size = grab().Size();
        // With a height of 101 the amplitude is 45 and zero is row 50, so 1 lies in row 5 and -1
        // in row 95.
        const int amplitude = size.height / 2 - kMargin, zero = size.height - 1 - kMargin - amplitude;
        const auto distance = [&](const auto& rows) {
            return RimDistance(grab(), {kMargin, 0}, size.height, zero, rows);
        };

        std::vector<double> rows = Record(size.width - 2 * kMargin);
        for (double& row : rows) row = zero - row * amplitude;
        EXPECT_TRUE(Soon([&] { return distance(rows) <= 1; })) << name << ": " << distance(rows);
        // The curve before must no longer fit, or a gesture without effect would pass. On the
        // first call there is none to compare.
        EXPECT_TRUE(last_rows_.empty() || distance(last_rows_) > 5) << name;
        last_rows_ = rows;
        Photograph("shape-" + name);
    }
    // In pixels; a bar's height is the square root of its harmonic's amplitude.
    double BarsDistance(const std::vector<double>& amplitudes) {
        constexpr double kNoise = 0.002;  // from the grid of the blocks; its root would be pixels
        const YBitmap plot = GrabPart("Magnitudes", Plot);
        const auto [width, height] = plot.Size();
        double largest = 0;
        for (int bar = 0; bar < std::ssize(amplitudes); ++bar) {
            // The middle of the bar: with 640 pixels for 32 bars, bar 2 is read at column 50.
            const int column = (2 * bar + 1) * width / (2 * kBars);
            int top = 0;
            while (top < height - 1 && plot.Pixels()[top * width + column].Brightness() < 128) ++top;
            // An amplitude of 0.49 has the root 0.7, so in a plot 100 high the top is expected at
            // 29.5, between two rows.
            const double expected = height - 0.5 - std::sqrt(amplitudes[bar] > kNoise ? amplitudes[bar] : 0) * height;
            largest = std::max(largest, std::fabs(top - expected));
        }
        return largest;
    }

private:
    std::vector<double> last_rows_;
};

TEST_F(ShapeJourney, AChosenDrawnOrSteppedShapeIsPlayedAsTheViewerShowsIt) {
    ExpectTheViewerShowsSomethingNewThatPlays("sine");
    // Button 3 opens the menu of shapes.
    Click(At("Viewer"), 3);
    Choose("More harmonics");
    ExpectTheViewerShowsSomethingNewThatPlays("chosen");

    Press(At("Viewer"));
    User("mousemove_relative 90 0");
    LetItAct();
    User("mouseup 1");
    LetItAct();
    ExpectTheViewerShowsSomethingNewThatPlays("shifted");

    Enter("EnvelopeDepth", "80");
    // Raise tells which window came up, and Leave needs that to close it before the viewer is
    // compared.
    const YString drawing = Raise([&] { Click(AtEditButton(0)); });
    Click(InPlot("EnvelopeEditorGraph", 0.6, 0.9), 1, 2);
    Leave(drawing, "Return");
    ExpectTheViewerShowsSomethingNewThatPlays("drawn");

    Enter("StepDepth", "100");
    const YString steps = Raise([&] { Click(AtEditButton(1)); });
    Click("Type11");
    // The middle of the second of eight steps; the next click is in the fifth.
    Click(InPlot("graph", 1.5 / 8, 0.75));
    Click(InPlot("graph", 4.5 / 8, 0.3));
    Leave(steps, "Return");
    ExpectTheViewerShowsSomethingNewThatPlays("stepped");
}

TEST_F(ShapeJourney, PaintedHarmonicsArePlayedAsTheirBarsShowThem) {
    Click("ModeHarmonics");
    Click(InPlot("Magnitudes", 2.5 / kBars, 0.7));
    Click(InPlot("Magnitudes", 6.5 / kBars, 0.4));
    // A changed phase alters the curve but not the amplitudes, so the expectations below leave it
    // out.
    Click(InPlot("Phases", 2.5 / kBars, 0.25));
    const std::vector<double> amplitudes = RecordAmplitudes();
    // Index 2 is the third harmonic, painted at 0.7 of the height, and the height is a root.
    EXPECT_NEAR(amplitudes[2], 0.7 * 0.7, 0.05);
    EXPECT_TRUE(Soon([&] { return BarsDistance(amplitudes) <= 1; })) << BarsDistance(amplitudes);
    Photograph("shape-painted");
}

TEST_F(ShapeJourney, ARecordingGivesItsPitchAndHarmonicsWhereTheMarkIs) {
    std::filesystem::create_directory(home / "Music");
    const std::string file = home / "Music/tones.wav";
    // Two seconds of 220 Hz followed by two of 330 Hz. In these four seconds the fraction 0.2 is
    // at 0.8 s and 0.6 at 2.4 s, one in each tone.
    XDesktop::Run("sox -V1 -R -r 44100 -n -b 24 '" + file + "' synth 2 saw 220 gain -6 : synth 2 square 330 gain -6");
    const auto expect_analysed = [&](int pitch, const std::string& seconds) {
        const auto shown_pitch = [&] {
            const std::string log = Shows("Log"), before = "Detected pitch ";
            // 0 while the log names no pitch, which is far from both tones and keeps the polling
            // going.
            return log.find(before) == log.npos ? 0 : std::stod(log.substr(log.find(before) + before.size()));
        };
        EXPECT_TRUE(Soon([&] { return std::fabs(shown_pitch() - pitch) < 0.5; })) << Shows("Log");
        std::istringstream found(XDesktop::Run("/usr/bin/python3 " TESTS "/journeys/data/harmonics.py '" + file + "' " +
                                               seconds + " " + std::to_string(pitch) + " " + std::to_string(kBars)));
        for (int harmonic = 0; const double played : RecordAmplitudes()) {
            // Stays -1 if the script printed too few numbers, and no played amplitude is near
            // that.
            double amplitude = -1;
            found >> amplitude;
            EXPECT_NEAR(played, amplitude, 0.02) << pitch << " Hz, harmonic " << ++harmonic;
        }
    };
    Click("ModeHarmonics");
    Raise("ModeHarmonics_Generator");
    const YString dialog = Raise("File");
    Click("path");
    User("key ctrl+a");
    Type(home / "Music");
    User("key Return");
    // The keys below choose from the list of files, so the folder must have changed and its files
    // be listed first.
    WaitFor("the folder", [&] {
        return Ask<YFileSelector>("fileselector", std::mem_fn(&YFileSelector::GetDirectory)).UTF8() == home / "Music";
    });
    WaitForFiles();
    User("key Tab key Tab key Down");
    Leave(dialog, "Return");
    expect_analysed(220, "0.8");
    Photograph("shape-analysed");

    // Grips the mark where it stands, at 0.8 s, and drags it into the second tone.
    Press(InPlot("Sample", 0.2, 0.5));
    User(XDesktop::MoveTo(InPlot("Sample", 0.6, 0.5)));
    LetItAct();
    User("mouseup 1");
    expect_analysed(330, "2.4");
}

}  // namespace
