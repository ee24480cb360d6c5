/*
 * Feeds synthetic tones, clicks and silence to the spectral analyzer and reads levels back from
 * the spectrum it shows. The Analysis helper ties one analyzer to one external state of a given
 * kind; a test changes its settings, applies them with UpdateDisplay, feeds samples and then asks
 * for the level at a frequency. Settings have no effect before UpdateDisplay, which also tells the
 * analyzer the sample rate. Further tests use the analyzer's own main and right states and its
 * sonogram rows, which ProcessInputMain fills.
 */
#include "audio/analyzer/spectral_analyzer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "support/allocations.h"

namespace {

std::vector<float> Tone(double frequency, double rate, int count, double level = 1) {
    std::vector<float> samples(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) samples[i] = static_cast<float>(level * std::sin(2 * M_PI * frequency / rate * i));
    return samples;
}

class Analysis {
public:
    explicit Analysis(ProcessorKind kind) : kind_(kind) {
        analyzer.AddExternalState(state, kind);
        analyzer.SetViewerAttached(true);
    }
    // Mono, in blocks as a host would send them; the last one is shorter if the length does not
    // divide.
    void Feed(const std::vector<float>& samples, int block = 480) {
        for (size_t i = 0; i < samples.size(); i += block) {
            const float* channel = samples.data() + i;
            analyzer.ProcessInput(&channel, static_cast<int>(std::min<size_t>(block, samples.size() - i)), 1, state);
        }
    }
    YSpectrum Read() {
        YSpectrum spectrum;
        analyzer.GetSpectrum(state, spectrum, kind_);
        return spectrum;
    }
    float LevelAt(double frequency) {
        const auto spectrum = Read();
        // The points are spread evenly over the logarithm of the frequency, 1024 for the three
        // decades from 20 Hz to 20 kHz. 1000 Hz gives log10(50) / 3 * 1024 = 579.9, so point 579.
        const auto* point = &spectrum[static_cast<size_t>(std::log10(frequency / 20) / 3 * 1024)];
        // Takes the largest of seven points around the frequency, about 2 % to either side, so
        // that a peak next to the computed point still counts. The frequency must lie at least
        // three points from both ends of the spectrum.
        return *std::max_element(point - 3, point + 4);
    }

    // Declared before the analyzer, so that it outlives the one it is registered with.
    AnalysisState state;
    YSpectralAnalyzer analyzer;
    YAnalyzerSettings settings;

private:
    ProcessorKind kind_;
};

TEST(SpectralAnalyzer, ShowsATonesLevelAtItsFrequency) {
    for (const double rate : {44100.0, 48000.0, 96000.0, 192000.0}) {
        for (const bool super_resolution : {false, true}) {
            Analysis analysis(ProcessorKind::AverageInfinite);
            analysis.settings.SuperResolution = super_resolution;
            analysis.analyzer.UpdateDisplay(analysis.settings, rate);
            analysis.Feed(Tone(3000, rate, static_cast<int>(rate)));
            const auto spectrum = analysis.Read();
            const auto loudest = std::max_element(spectrum.begin(), spectrum.end());
            // The inverse of the index in LevelAt, taken at the middle of the point.
            const double frequency = 20 * std::pow(10, (loudest - spectrum.begin() + 0.5) * 3 / 1024);
            EXPECT_NEAR(frequency, 3000, super_resolution ? 120 : 60) << rate;
            EXPECT_NEAR(*loudest, super_resolution ? 0.4 : 0.5, super_resolution ? 0.15 : 0.09) << rate;  // bands blend
            // A decade below the tone there must be nothing, whichever rate or transform is used.
            EXPECT_LT(analysis.LevelAt(300), 1e-4) << rate;
        }
    }
}

TEST(SpectralAnalyzer, BlocksOfAnyLengthJoinWithoutAClick) {
    for (const double rate : {44100.0, 192000.0, 384000.0}) {  // the higher ones are decimated, by 2 and by 4
        for (const int block : {1, 3, 441, 1470, 4097}) {
            Analysis analysis(ProcessorKind::AverageInfinite);
            analysis.analyzer.UpdateDisplay(analysis.settings, rate);
            analysis.Feed(Tone(1000, rate, 100000), block);
            EXPECT_GT(analysis.LevelAt(1000), 0.4) << rate << " Hz, " << block;
            // A sample lost or doubled where blocks meet would be a click, and clicks spread over
            // the whole spectrum. 9 kHz is far enough from the tone to show that.
            EXPECT_LT(analysis.LevelAt(9000), 1e-6) << rate << " Hz, " << block;
        }
    }
}

TEST(SpectralAnalyzer, KindsKeepWhatTheyPromise) {
    const struct {
        // The averages work in decibels. One second of tone and two of silence put the infinite
        // one about two thirds of the way down to -193, near -129, which is within the tolerance.
        // The maximum falls slowly, and the infinite one holds.
        ProcessorKind kind;
        double after_silence;  // level of a tone that ended two seconds ago, in dB against its own
    } cases[] = {
        {ProcessorKind::Average, -193},  // the window has forgotten it: 1e-10 is left
        {ProcessorKind::AverageInfinite, -127},
        {ProcessorKind::Maximum, -17.4},
        {ProcessorKind::MaximumInfinite, 0},
    };
    for (const auto& c : cases) {
        Analysis analysis(c.kind);
        analysis.analyzer.UpdateDisplay(analysis.settings, 48000);
        // A state without frames reads as the floor of 1e-10 at most, and Reset must bring it back
        // there.
        EXPECT_LE(analysis.LevelAt(1000), 1.1e-10f);
        analysis.Feed(Tone(1000, 48000, 48000));
        const float level = analysis.LevelAt(1000);
        EXPECT_GT(level, 0.3f);
        analysis.Feed(std::vector<float>(96000));
        EXPECT_NEAR(20 * std::log10(analysis.LevelAt(1000) / level), c.after_silence, 4) << static_cast<int>(c.kind);
        analysis.state.Reset();
        EXPECT_LE(analysis.LevelAt(1000), 1.1e-10f);
    }
}

TEST(SpectralAnalyzer, SilenceDoesNotDragACollectedAverageDown) {
    for (const bool super_resolution : {false, true}) {
        Analysis analysis(ProcessorKind::AverageInfinite);
        analysis.state.skip_silence = true;
        analysis.settings.SuperResolution = super_resolution;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        analysis.Feed(std::vector<float>(100000));
        // With skip_silence set, silent frames are not even counted, so the state still looks
        // unused after 100000 zeros.
        EXPECT_FALSE(analysis.state.HasFrames(ProcessorKind::AverageInfinite));
        analysis.Feed(Tone(9000, 44100, 100000));  // the lower bands stay empty
        EXPECT_TRUE(analysis.state.HasFrames(ProcessorKind::AverageInfinite));
        // Had the silence been averaged in, the level would be far lower, because the average is
        // one of decibels.
        EXPECT_GT(analysis.LevelAt(9000), 0.3f);
    }
}

TEST(SpectralAnalyzer, ABrokenSampleIsForgottenWithItsFrame) {
    for (const double rate : {44100.0, 192000.0}) {  // the higher one is filtered first
        for (const bool super_resolution : {false, true}) {
            // Values that are not finite and finite ones far beyond a signal's range: both kinds
            // would stay in an infinite average for good if their frame were added.
            for (const float broken : {1e30f, -INFINITY, NAN, 1e11f}) {
                Analysis analysis(ProcessorKind::AverageInfinite);
                analysis.settings.SuperResolution = super_resolution;
                analysis.analyzer.UpdateDisplay(analysis.settings, rate);
                auto tone = Tone(3000, rate, static_cast<int>(2 * rate));
                tone[5000] = broken;
                analysis.Feed(tone);
                for (const float value : analysis.Read()) ASSERT_TRUE(std::isfinite(value)) << broken;
                EXPECT_GT(analysis.LevelAt(3000), 0.2f) << broken;
                // The upper bound catches 1e11 and 1e30, which are finite and would pass the check
                // above if they were averaged in.
                EXPECT_LT(analysis.LevelAt(3000), 5) << broken;
            }
        }
    }
}

// Each row's signal and part of the spectrum show nothing but what its setting is for.
TEST(SpectralAnalyzer, EachSettingOfTheFramesIsSeen) {
    constexpr int kRate = 44100, kFrame = 4096;
    const auto tone = Tone(1000, kRate, kRate);
    auto ended = tone, burst = std::vector<float>(6 * kFrame), pair = Tone(60, kRate, 4 * kRate);
    // One second of tone and half a second of silence, which the default average has forgotten by
    // the end and one of two seconds has not.
    ended.resize(kRate + kRate / 2);
    std::copy_n(tone.begin(), 64, burst.begin() + 2 * kFrame - 32);  // where frames meet that don't overlap
    // The sum of 60 and 90 Hz. The level at 75 Hz, between them, tells whether the two are
    // separated.
    std::ranges::transform(pair, Tone(90, kRate, 4 * kRate), pair.begin(), std::plus());
    using Settings = YAnalyzerSettings;
    const struct {
        const char* name;
        std::function<void(Settings&)> change;
        ProcessorKind kind;
        const std::vector<float>& signal;
        // The limits are signed: 20 to 200 demands a rise of at least 20 dB, and -200 to -15 a
        // fall of at least 15 dB.
        double frequency, least_change, most_change;  // of the level there, in dB
    } cases[] = {
        {"a longer average remembers", [](Settings& s) { s.AverageLength = 2; }, ProcessorKind::Average, ended, 1000,
         100, 200},
        {"a shorter window blurs", [](Settings& s) { s.TimeResolution = 1; }, ProcessorKind::Maximum, tone, 1040, 20,
         200},
        {"a larger transform separates", [](Settings& s) { s.FFTSizePow = 14; }, ProcessorKind::AverageInfinite, tone,
         1040, -200, -15},
        {"super-resolution separates low tones", [](Settings& s) { s.SuperResolution = true; },
         ProcessorKind::AverageInfinite, pair, 75, -200, -15},
        {"a rectangular window leaks", [](Settings& s) { s.WindowType = YSignalWindowShape::Rectangular; },
         ProcessorKind::AverageInfinite, tone, 5000, 20, 200},
        {"without overlap a click is missed", [](Settings& s) { s.OverlapPow = 0; }, ProcessorKind::MaximumInfinite,
         burst, 1000, -200, -15},
    };
    for (const auto& c : cases) {
        // Each measurement has an analyzer of its own, so nothing from the default run gets into
        // the changed one.
        const auto level = [&](bool changed) {
            Analysis analysis(c.kind);
            if (changed) c.change(analysis.settings);
            analysis.analyzer.UpdateDisplay(analysis.settings, kRate);
            analysis.Feed(c.signal);
            return 20 * std::log10(analysis.LevelAt(c.frequency));
        };
        const double change = level(true) - level(false);
        EXPECT_GT(change, c.least_change) << c.name;
        EXPECT_LT(change, c.most_change) << c.name;
    }
}

TEST(SpectralAnalyzer, NewSettingsKeepWhatStillFits) {
    Analysis analysis(ProcessorKind::AverageInfinite);
    analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
    analysis.Feed(Tone(1000, 44100, 50000));
    const auto before = analysis.Read();
    analysis.settings.AverageLength = 3;
    analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
    // The length of an average does not matter to the infinite one, so its frames must survive,
    // down to the last bit of the spectrum.
    EXPECT_EQ(analysis.Read(), before);
    analysis.settings.FFTSizePow = 1000;  // from a damaged project; the longest average would take gigabytes
    analysis.settings.OverlapPow = 1000;
    analysis.settings.AverageLength = 1e300;
    // Must return in spite of these values. The frames collected so far do not fit the new
    // transform and are gone afterwards.
    analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
    EXPECT_FALSE(analysis.state.HasFrames(ProcessorKind::AverageInfinite));
}

TEST(SpectralAnalyzer, AfterAnotherSampleRateNoToneIsKeptAtAWrongFrequency) {
    for (const ProcessorKind kind : {ProcessorKind::AverageInfinite, ProcessorKind::MaximumInfinite}) {
        Analysis analysis(kind);
        for (const double rate : {44100.0, 48000.0}) {
            analysis.analyzer.UpdateDisplay(analysis.settings, rate);
            // The check counts in the second round. Frames kept from 44100 Hz would show the 1000
            // Hz tone at 1000 * 48000 / 44100 = 1088 Hz.
            EXPECT_FALSE(analysis.state.HasFrames(kind)) << rate;
            analysis.Feed(Tone(1000, rate, 50000));
            EXPECT_GT(analysis.LevelAt(1000), 0.4) << rate;
        }
    }
}

TEST(SpectralAnalyzer, AnAverageForgetsWhatIsOlderThanItsLengthAlsoWhenThatChanges) {
    Analysis analysis(ProcessorKind::Average);
    const auto seconds = [](double length, double level) {
        return Tone(1000, 44100, static_cast<int>(length * 44100), level);
    };
    // The length shrinks and grows in turn, so that history is both cut off and extended while
    // older frames are still there.
    for (const double length : {1.0, 0.3, 2.0, 0.3, 1.0}) {
        analysis.settings.OverlapPow = length == 2 ? 6 : 2;  // more frames than the history has room for
        analysis.settings.AverageLength = length;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        // A little longer than the average, so that nothing older is left in it when the loud
        // level is read.
        analysis.Feed(seconds(length + 0.1, 1));
        const float loud = analysis.LevelAt(1000);
        EXPECT_GT(loud, 0.4) << length;
        // 0.01 is -40 dB. With half the average at that level the mean of the decibels is -20 dB,
        // a factor of 0.1, which lies between the two bounds.
        analysis.Feed(seconds(length / 2, 0.01));
        EXPECT_GT(analysis.LevelAt(1000) / loud, 0.05) << length;  // about halfway in decibels
        EXPECT_LT(analysis.LevelAt(1000) / loud, 0.3) << length;
        // The quiet tone now fills the whole length. A single loud frame left over would lift the
        // result above the narrow tolerance.
        analysis.Feed(seconds(length / 2 + 0.1, 0.01));
        EXPECT_NEAR(analysis.LevelAt(1000) / loud, 0.01, 0.0001) << length;
    }
}

// A host that automates it with every block would else keep the editor busy.
TEST(SpectralAnalyzer, AnAverageThatChangesItsLengthAllocatesNothingOnceItHasBeenLong) {
    Analysis analysis(ProcessorKind::Average);
    int before = 0;
    // The longest comes first, so that the room it needs is there for the shorter ones and for its
    // own return.
    for (const double length : {1.0, 0.3, 0.7, 1.0}) {
        analysis.settings.AverageLength = length;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        // The first round may allocate. Its count is the mark for the rounds that follow.
        if (before == 0) before = allocations;
        EXPECT_EQ(allocations, before) << length;
    }
}

TEST(SpectralAnalyzer, ItsOwnStatesRunWhatIsShown) {
    const auto tone = Tone(1000, 44100, 88200);
    const float* channels[] = {tone.data(), tone.data()};
    // The last two columns tell which of the two states is expected to show the tone. A sonogram
    // needs the main state even if the spectrum is switched off, and the right one runs only when
    // both channels are shown separately.
    const struct {
        bool enabled, sonogram;
        YSpectralAnalyzerChannelMode mode;
        bool left, right;
    } cases[] = {
        {true, false, YSpectralAnalyzerChannelMode::Mix, true, false},
        {true, false, YSpectralAnalyzerChannelMode::LeftAndRight, true, true},
        {false, true, YSpectralAnalyzerChannelMode::Mix, true, false},
        {false, false, YSpectralAnalyzerChannelMode::Mix, false, false},
    };
    for (const bool super_resolution : {false, true}) {
        for (const auto& c : cases) {
            YSpectralAnalyzer analyzer;
            YAnalyzerSettings settings;
            settings.SuperResolution = super_resolution;
            settings.Enabled = c.enabled;
            settings.Sonogram.Enabled = c.sonogram;
            settings.AnalyzerChannelMode = c.mode;
            analyzer.SetViewerAttached(true);
            analyzer.UpdateDisplay(settings, 44100);
            analyzer.ProcessInputMain(channels, 88200, 2);
            const auto loudest = [&](AnalysisState& state, ProcessorKind kind) {
                YSpectrum spectrum;
                analyzer.GetSpectrum(state, spectrum, kind);
                return *std::max_element(spectrum.begin(), spectrum.end());
            };
            EXPECT_EQ(loudest(analyzer.MainState(), ProcessorKind::Average) > 0.1f, c.left);
            EXPECT_EQ(loudest(analyzer.RightState(), ProcessorKind::Average) > 0.1f, c.right);
            EXPECT_EQ(loudest(analyzer.MainState(), ProcessorKind::Maximum), 0);  // which nobody asked for
        }
    }
}

TEST(SpectralAnalyzer, TakesTheChannelsThatItsModeNames) {
    // A different tone in each channel, so that the spectrum tells which of them was used.
    const auto left = Tone(500, 44100, 44100), right = Tone(5000, 44100, 44100);
    const float* channels[] = {left.data(), right.data()};
    const struct {
        YSpectralAnalyzerChannelMode mode;
        bool low, high;
    } cases[] = {
        {YSpectralAnalyzerChannelMode::Left, true, false},
        {YSpectralAnalyzerChannelMode::Right, false, true},
        {YSpectralAnalyzerChannelMode::Mix, true, true},
        {YSpectralAnalyzerChannelMode::LeftAndRight, true, true},
    };
    for (const auto& c : cases) {
        Analysis analysis(ProcessorKind::AverageInfinite);
        analysis.settings.AnalyzerChannelMode = c.mode;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        // An external state is a single one, so in the LeftAndRight mode both channels have to
        // appear in it together.
        analysis.analyzer.ProcessInput(channels, 44100, 2, analysis.state);
        EXPECT_EQ(analysis.LevelAt(500) > 0.1f, c.low) << static_cast<int>(c.mode);
        EXPECT_EQ(analysis.LevelAt(5000) > 0.1f, c.high) << static_cast<int>(c.mode);
    }
}

TEST(SpectralAnalyzer, PeakDetectionLowersTheSkirtsOfATone) {
    const auto skirt = [](double detection) {
        Analysis analysis(ProcessorKind::AverageInfinite);
        analysis.settings.PeakDetection = detection;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        analysis.Feed(Tone(1000, 44100, 20000));
        EXPECT_GT(analysis.LevelAt(1000), 0.01);
        // 1100 Hz is about nine bins of 44100 / 4096 = 10.8 Hz away from the tone, so what is
        // measured there is its skirt and not its peak.
        return analysis.LevelAt(1100);
    };
    // The skirt has to fall to a thousandth, or by 60 dB, compared with a run without detection.
    EXPECT_NEAR(skirt(0.5) / skirt(0), 1e-3, 1e-4);
}

TEST(SpectralAnalyzer, DeharmonizeLowersAToneWithoutHarmonics) {
    Analysis analysis(ProcessorKind::AverageInfinite);
    analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
    constexpr double kBin = 44100.0 / 4096;
    std::vector<float> sum(20000);
    // Whole bins of a 4096-point transform, which keeps the tones from leaking into each other.
    // 201, 301 and 401 are within three bins of 202, 303 and 404, the harmonics of 101, while 751
    // has no tone near its double.
    for (const int bin : {101, 201, 301, 401, 751}) {
        std::ranges::transform(sum, Tone(bin * kBin, 44100, 20000), sum.begin(), std::plus());
    }
    analysis.Feed(sum);
    YSpectrum spectrum;
    analysis.analyzer.GetSpectrum(analysis.state, spectrum, ProcessorKind::AverageInfinite, 0.5);
    const auto level = [&](int bin) {
        const auto* point = &spectrum[static_cast<size_t>(std::log10(bin * kBin / 20) / 3 * 1024)];
        return *std::max_element(point - 3, point + 4);
    };
    // Read without the correction, so the lone tone is known to be there. The next line uses the
    // corrected spectrum, where it must be at least 60 dB below the tone with harmonics.
    EXPECT_GT(analysis.LevelAt(751 * kBin), 0.4);
    EXPECT_GT(level(101), 1000 * level(751));
}

TEST(SpectralAnalyzer, TheSonogramGetsARowAFrameAlsoAcrossAChangeOfTheDisplay) {
    Analysis analysis(ProcessorKind::Average);
    analysis.settings.Enabled = false;
    analysis.settings.Sonogram.Enabled = true;
    const auto tone = Tone(1000, 44100, 4096 + 300 * 1024);
    const auto rows_of = [&](int samples) {
        // Gives each call a display that differs from the last one. Samples waiting for a full
        // frame must survive that.
        analysis.settings.Slope += 1;
        analysis.analyzer.UpdateDisplay(analysis.settings, 44100);
        const float* channel = tone.data();
        analysis.analyzer.ProcessInputMain(&channel, samples, 1);
        int rows = 0;
        // Rows without a visible tone are not counted, so a frame that had lost its samples would
        // be missing from the sum.
        analysis.analyzer.TakeSonogramRows(
            [&](const YSpectrum& row) { rows += *std::ranges::max_element(row) > 0.1f; });
        return rows;
    };
    // The first frame needs 4096 samples, so 4000 give no row yet.
    EXPECT_EQ(rows_of(4000), 0);
    // 96 more complete the first frame at 4096, and each further 1024 samples bring another: 1 + 2
    // = 3 rows.
    EXPECT_EQ(rows_of(96 + 2 * 1024), 3);
    // 300 frames are due, but no more than 256 rows are kept until they are taken.
    EXPECT_EQ(rows_of(300 * 1024), 256);
}

}  // namespace
