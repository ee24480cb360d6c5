/*
 * Records analyses through the plug-in and its editor and compares the collected spectra. The
 * fixture makes a test song, plays it between two calls of ToggleAnalysis and reads the result
 * from the effect; an action can be slipped in halfway. The tests vary the settings, sample rate,
 * channel mode and source, which is either playback or an audio file. They then check that the
 * spectra agree, or that matching one to the other leaves the equalizer almost flat.
 */
#include "audio/formats/shell/korvane_plugin.h"
#include "audio/product/analysis_files.h"
#include "base/dsp/sinc_resampler.h"
#include "base/streams/temporary_folder.h"
#include "editor/product/editor_test.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"

// Analyses are compared with each other, perhaps years later: what else was set or done when one was taken must not
// matter.

namespace {

class Analyses : public ProductEditorTest {
protected:
    using Settings = YAnalyzerSettings;

    // Struck strings over noise
    static std::vector<float> Song() {
        std::vector<float> song = PinkNoise(10 * kRate, 1);
        for (int note = 0; note < 380; ++note) {
            // 37 and 108 have no common factor, so the notes jump through 108 different semitones
            // before one repeats. Note 1 is 37 semitones above 27.5 Hz, about 233 Hz; the highest
            // is near 13.3 kHz.
            const double turn = 2 * M_PI * 27.5 * std::pow(2, note * 37 % 108 / 12.0) / kRate;
            // A note starts every fortieth of a second and lasts half a second. The last one
            // starts at 379 / 40 = 9.475 s and so just fits into the ten seconds.
            float* start = &song[static_cast<size_t>(note) * kRate / 40];
            for (int i = 0; i < kRate / 2; ++i) {
                start[i] += static_cast<float>(0.05 * std::exp(-8.0 * i / kRate) * std::sin(turn * i));
            }
        }
        return song;
    }
    static std::vector<float> AtRate(double rate, const std::vector<float>& song) {
        const YSincResampler resampler(kRate, rate);
        std::vector<float> result(static_cast<size_t>(resampler.Length(std::ssize(song))));
        resampler.Read(song, 0, result);
        return result;
    }

    void Change(const std::function<void(Settings&)>& change) {
        const auto before = effect.CopySettings();
        YEditedSettings settings = before;
        change(settings.analyzer);
        effect.ChangeSettings(before, settings);
    }
    void SetRate(int rate, int upsampling = 1) {
        plugin.HostSetup().sample_rate = rate;
        plugin.InitProcessing();
        plugin.SetUpsampling(upsampling);
        Tick();
    }
    // Needs two channels. They are processed in place, so the recording is taken by value and the
    // caller's copy stays as it was. A rest shorter than a tick is not played. The second toggle
    // ends the analysis and tells whether there is one.
    bool AnalyseStereo(Audio recording) {
        effect.ToggleAnalysis(Recording::Target);
        for (size_t done = 0; done + kSamplesPerTick <= recording[0].size(); done += kSamplesPerTick) {
            float* channels[kYMaxChannels] = {&recording[0][done], &recording[1][done]};
            plugin.ProcessBlock(channels, channels, kSamplesPerTick, true);
        }
        return effect.ToggleAnalysis(Recording::Target);
    }
    YSpectrum Collected() { return effect.GetAnalysis(Recording::Target).spectrum; }
    // The analysis runs on while `meanwhile` is called between the two halves, so whatever that
    // changes happens in the middle of a recording.
    YSpectrum Analyse(const std::vector<float>& recording, const std::function<void()>& meanwhile = {}) {
        const auto half = recording.begin() + std::ssize(recording) / 2;
        effect.ToggleAnalysis(Recording::Target);
        Play({recording.begin(), half});
        if (meanwhile) meanwhile();
        Play({half, recording.end()});
        EXPECT_TRUE(effect.ToggleAnalysis(Recording::Target));
        return Collected();
    }
};

TEST_F(Analyses, TheSameSongTwiceLeavesNothingToEqualizeWhateverElseIsSet) {
    const TemporaryFolder folder;
    const std::vector<float> song = Song();
    WriteWav(folder.path / "song.wav", {AtRate(48000, song)}, 48000);
    // The reference is taken once, with the default settings and rate. Each case below replaces
    // only the target.
    effect.SetAnalysis(Recording::Source, Analyse(song));
    const struct {
        const char* name;
        std::function<void(Settings&)> change = {};
        int rate = kRate, upsampling = 1;
    } cases[] = {
        {"nothing"},
        {"super-resolution", [](Settings& s) { s.SuperResolution = true; }},
        {"FFT size", [](Settings& s) { s.FFTSizePow = 15; }},
        {"time resolution", [](Settings& s) { s.TimeResolution = 1; }},
        {"peak detection", [](Settings& s) { s.PeakDetection = 0.5; }},
        {"overlap", [](Settings& s) { s.OverlapPow = 0; }},
        {"upsampling", {}, kRate, 2},
        {"much upsampling", {}, kRate, 4},
        {"48 kHz", {}, 48000},
        {"96 kHz", {}, 96000},
        {"192 kHz", {}, 192000},
    };
    const auto most_equalized = [&] {
        double most = 0;
        // Bands left from the previous case would otherwise count as part of this match.
        effect.ResetBands();
        effect.RunMatching(YMatchingGoal::Equalize);
        // Steps of 2 % give more than 300 frequencies, close enough together to catch a narrow
        // band as well.
        for (double frequency = 30; frequency < 20000; frequency *= 1.02) {
            most = std::max(most, std::fabs(effect.Equalizer().ResponseDb(frequency)));
        }
        return most;
    };
    for (const auto& c : cases) {
        Change([&](Settings& settings) {
            // Back to the defaults first, so that the cases do not add up.
            settings = {};
            if (c.change) c.change(settings);
        });
        SetRate(c.rate, c.upsampling);
        Analyse(AtRate(c.rate, song));
        EXPECT_LT(most_equalized(), 0.6) << c.name;
        // The file stays at 48 kHz in every case, while the analysis rate follows the plug-in.
        // Both ways of analysing have to meet the same limit.
        const auto analysis = YAnalyseAudioFile(folder.Name("song.wav"), effect.CopySettings().analyzer,
                                                effect.AnalysisRate(), [](const YString&, double) {});
        effect.SetAnalysis(Recording::Target, *analysis);
        EXPECT_LT(most_equalized(), 0.6) << c.name << ", from a file";
    }
}

TEST_F(Analyses, WhatIsDoneMeanwhileDoesNotMatter) {
    const std::vector<float> song = Song();
    const YSpectrum undisturbed = Analyse(song);
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"another FFT size", [&] { Change([](Settings& s) { s.FFTSizePow = 15; }); }},
        {"super-resolution", [&] { Change([](Settings& s) { s.SuperResolution = true; }); }},
        {"another slot", [&] { static_cast<YKorvaneAudioEffectPlugin&>(plugin).SelectSlot(1); }},
        {"the editor is closed", [&] { CloseEditor(); }},
        {"and opened", [&] { OpenEditor(); }},
    };
    // Nothing is put back between the cases: each analysis starts from the state that the earlier
    // ones left, and the editor closed in one is opened in the next. Still the spectra must be
    // equal, not just close.
    for (const auto& [name, meanwhile] : cases) EXPECT_EQ(Analyse(song, meanwhile), undisturbed) << name;

    // At another sample rate it begins anew.
    const YSpectrum resumed = Analyse(song, [&] { SetRate(48000); });
    // The plug-in is still at 48 kHz here. If the first half had survived the change of rate, it
    // would be part of `resumed` but not of this one.
    const auto rest = Analyse({song.begin() + std::ssize(song) / 2, song.end()});
    EXPECT_LT(SpectrumDistance(resumed, rest).largest, 0.01);
}

TEST_F(Analyses, TakeTheChannelsThatAreShownAndStandStillWithThePausedAnalyzer) {
    using enum YSpectralAnalyzerChannelMode;
    const auto heard = [this](YSpectralAnalyzerChannelMode mode, bool paused = false) {
        Change([&](Settings& settings) {
            settings.AnalyzerChannelMode = mode;
            settings.Freeze = paused;
        });
        // A refused analysis gives an empty spectrum, which is what the paused case expects.
        return AnalyseStereo({Tone(500), Tone(5000)}) ? Collected() : YSpectrum{};
    };
    const auto loudest = [](const YSpectrum& spectrum) {
        // The points are spaced logarithmically from 20 Hz, with 1024 of them for a factor of
        // 1000. Neighbours are 0.7 % apart, which is 3.4 Hz at 500 Hz and 34 Hz at 5000 Hz; the
        // tolerances below allow for that.
        return 20 * std::pow(1000, (std::ranges::max_element(spectrum) - spectrum.begin()) / 1024.0);
    };
    EXPECT_NEAR(loudest(heard(Left)), 500, 10);
    EXPECT_NEAR(loudest(heard(Right)), 5000, 50);
    EXPECT_EQ(heard(LeftAndRight), heard(Mix));
    EXPECT_EQ(heard(Right, true), YSpectrum{});
}

TEST_F(Analyses, ASongIsHeardAlikeInAFileAndAsItPlaysInEveryChannelMode) {
    const TemporaryFolder folder;
    Audio song{Song(), Song()};
    // The right channel gets a second sound and a darker tone, so left, right and their mixture
    // have different spectra and a mixed-up channel shows.
    const std::vector<float> guitar = PinkNoise(static_cast<int32_t>(song[0].size()), 2);
    std::ranges::transform(song[1], guitar, song[1].begin(), std::plus());
    Colour(song[1], YAudioFilters::FilterType::HighShelf, -12, 3000, 0.7);
    WriteWav(folder.path / "stereo.wav", song, kRate);
    WriteWav(folder.path / "mono.wav", {guitar}, kRate);
    const auto from_file = [&](const char* name) {
        return *YAnalyseAudioFile(
            folder.Name(name), effect.CopySettings().analyzer, effect.AnalysisRate(), [](const YString&, double) {},
            effect.Info().channel_mode);
    };
    const auto distance = [](const YSpectrum& a, const YSpectrum& b) {
        double largest = 0;
        for (int i = 0; i < kYSpectrumPoints; ++i) {
            // The largest difference in dB at any point. The limit of 0.1 dB is a ratio of about
            // 1.012.
            largest = std::max<double>(largest, std::fabs(20 * std::log10(a[i] / b[i])));
        }
        return largest;
    };
    const auto seen = [this] {
        YSpectrum spectrum;
        effect.Analyzer().GetSpectrum(effect.OutputAnalysis(), spectrum, ProcessorKind::Average);
        return spectrum;
    };
    YSpectrum usually_seen;
    const YSpectrum middle = from_file("stereo.wav"), mono = from_file("mono.wav");
    // Goes through the modes by number, so a mode placed after StereoZeroMono would not be
    // covered.
    for (int32_t i = 0; i <= static_cast<int32_t>(YChannelMode::StereoZeroMono); ++i) {
        const auto mode = static_cast<YChannelMode>(i);
        SCOPED_TRACE(kYChannelModeNames.ToName(i).UTF8());
        plugin.ChangeProcessing([mode](YProcessingSettings& settings) { settings.channel_mode = mode; });
        Audio played = song;
        const bool mends = mode == YChannelMode::LeftRightNegative;  // a track whose right channel is inverted
        for (float& sample : played[1]) sample *= mends ? -1 : 1;
        ASSERT_TRUE(AnalyseStereo(played));
        EXPECT_LT(distance(Collected(), from_file("stereo.wav")), 0.1);
        // Modes that use more than the first channel must all agree with the analysis made before
        // the loop.
        if (!YGetChannelModeSteps(mode).first_only) {
            EXPECT_LT(distance(Collected(), middle), 0.1);
            // The others are compared with what is seen in this mode, which therefore has to come
            // before them.
            if (mode == YChannelMode::LeftRight) usually_seen = seen();
            EXPECT_LT(distance(seen(), usually_seen), 0.1);
        }
        EXPECT_EQ(from_file("mono.wav"), mono);
    }

    plugin.HostSetup().forced_channels = 1;  // to such a track the mode does nothing
    plugin.InitProcessing();
    // The last mode of the loop is still set.
    EXPECT_EQ(from_file("stereo.wav"), middle);
}

TEST_F(Analyses, ResetForgetsWhatWasHeardSoFar) {
    const std::vector<float> song = Song();
    const YSpectrum all = Analyse(song), rest = Analyse(song, [&] { Click("Graph_Reset"); });
    // Makes sure that the two halves differ enough for the next line to mean something.
    EXPECT_GT(SpectrumDistance(rest, all).largest, 0.5);
    EXPECT_LT(SpectrumDistance(rest, Analyse({song.begin() + std::ssize(song) / 2, song.end()})).largest, 0.01);
}

TEST_F(Analyses, TheCurveThatIsSeenGrowingIsTheResult) {
    Change([](Settings& settings) {
        settings.SuperResolution = true;
        settings.Deharmonize = 1;
    });
    const auto seen = [this] {  // the only curve of this colour
        Tick();
        std::vector<double> heights;
        for (YGraph* graph : Viewer().Graphs()) {
            auto* curve = dynamic_cast<YSpectrumGraph*>(graph);
            // Other graphs, hidden curves and curves of another colour are left out.
            if (!curve || !curve->visible || curve->color != kTargetColor) continue;
            for (double position = 0; position < 1; position += 0.01) heights.push_back(curve->Evaluate(position));
        }
        return heights;
    };
    effect.ToggleAnalysis(Recording::Target);
    Play(Song());
    const std::vector<double> growing = seen();
    effect.ToggleAnalysis(Recording::Target);
    // A curve lying at the bottom would pass the comparison below without showing anything.
    EXPECT_GT(*std::ranges::max_element(growing), 0.9);
    EXPECT_EQ(seen(), growing);
}

TEST_F(Analyses, AProjectThatIsSavedMeanwhileReopensWithTheAnalyzerOn) {
    std::vector<uint8_t> project;
    // Saved between the two halves, while the analysis is running. The project is loaded only
    // after it has ended and the editor is closed.
    Analyse(Song(), [&] { project = Save(); });
    CloseEditor();
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    Tick();
    OpenEditor();
    EXPECT_TRUE(effect.CopySettings().analyzer.Enabled);
}

}  // namespace
