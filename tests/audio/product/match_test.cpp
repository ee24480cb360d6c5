#include <gtest/gtest.h>

#include <cmath>
#include <complex>

#include "audio/analyzer/stored_spectrum.h"
#include "audio/product/analysis_files.h"
#include "audio/product/veltrim_effect.h"
#include "base/streams/temporary_folder.h"
#include "recordings/noise.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"

// The product's whole job without a window: two recordings are analysed as they play, the bands are placed, and the
// result is compared with what was wanted.

namespace {

using YAudioFilters::FilterType;
using Recording = VeltrimAudioEffectPlugin::Recording;

constexpr double kRate = 44100;
constexpr int32_t kLength = 20 * 44100;

class Effect {
public:
    explicit Effect(double rate = kRate) {
        host_.Send(YOperation::Prepare, 2, &rate);
        Get().SetViewerAttached(true);
    }
    VeltrimAudioEffectPlugin& Get() { return static_cast<VeltrimAudioEffectPlugin&>(host_.Effect()); }

    std::vector<float> Play(const std::vector<float>& recording, int32_t block) {
        std::vector<float> result(recording.size()), left(static_cast<size_t>(block)), right = left, other = left;
        for (size_t i = 0; i < recording.size(); i += static_cast<size_t>(block)) {
            const auto count = static_cast<int32_t>(std::min(recording.size() - i, static_cast<size_t>(block)));
            std::copy_n(recording.begin() + static_cast<long>(i), count, left.begin());
            right = left;
            float *inputs[] = {left.data(), right.data()}, *outputs[] = {result.data() + i, other.data()};
            host_.Send(YOperation::ProcessBlock, nullptr, inputs, outputs, count);
        }
        return result;
    }
    bool AnalyseFile(const YString& path, double cancel_at = 2) {
        const auto progress = [&](const YString&, double part) {
            if (part > cancel_at) throw YException("Cancelled");
        };
        const auto spectrum = YAnalyseAudioFile(path, Get().CopySettings().analyzer, Get().AnalysisRate(), progress);
        if (spectrum) Get().SetAnalysis(Recording::Source, *spectrum);
        return spectrum.has_value();
    }
    void Analyse(Recording which, const std::vector<float>& recording, int32_t block = 480) {
        Get().ToggleAnalysis(which);
        Play(recording, block);
        EXPECT_TRUE(Get().ToggleAnalysis(which));
    }

private:
    YAudioEffectPluginHost host_{VeltrimAudioEffectPluginInterface};
};

std::vector<float> ColouredNoise() {
    auto noise = PinkNoise(kLength, 2);
    Colour(noise, FilterType::Peak, 6, 1000, 1);
    Colour(noise, FilterType::HighShelf, -6, 6000, 0.7071);
    return noise;
}

TEST(Match, BringsARecordingCloseToAnother) {
    for (const int32_t block : {64, 480, 4097}) {
        Effect effect;
        const auto target = ColouredNoise(), source = PinkNoise(kLength, 1);
        effect.Analyse(Recording::Target, target, block);
        effect.Analyse(Recording::Source, source, block);
        const auto wanted = effect.Get().GetAnalysis(Recording::Source).spectrum;
        EXPECT_NEAR(SpectrumDistance(effect.Get().GetAnalysis(Recording::Target).spectrum, wanted).rms, 3, 0.3);

        ASSERT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
        int enabled = 0;
        for (const auto& band : effect.Get().Equalizer().Bands()) enabled += band.Enabled;
        EXPECT_EQ(enabled, 4);

        auto played = effect.Play(target, block);
        played.erase(played.begin(), played.begin() + 65536);
        Effect listener;
        listener.Analyse(Recording::Target, played);
        const auto left = SpectrumDistance(listener.Get().GetAnalysis(Recording::Target).spectrum, wanted);
        EXPECT_LE(left.rms, 0.8);
        EXPECT_LE(left.largest, 2.5);
    }
}

TEST(Match, SilenceBetweenClickAndMusicChangesNothing) {
    Effect with, without;
    auto recording = ColouredNoise();
    without.Analyse(Recording::Target, recording);
    std::vector<float> silence(5 * 44100);  // as 16-bit recordings hold it
    std::mt19937 random(1);
    for (float& sample : silence) sample = static_cast<float>(static_cast<int>(random() % 3) - 1) / 32768;
    recording.insert(recording.begin(), silence.begin(), silence.end());
    with.Analyse(Recording::Target, recording);
    EXPECT_LT(SpectrumDistance(with.Get().GetAnalysis(Recording::Target).spectrum,
                               without.Get().GetAnalysis(Recording::Target).spectrum)
                  .largest,
              0.5);
    // Nothing but silence keeps the old analysis.
    const auto before = with.Get().GetAnalysis(Recording::Target);
    with.Get().ToggleAnalysis(Recording::Target);
    with.Play(silence, 480);
    EXPECT_FALSE(with.Get().ToggleAnalysis(Recording::Target));
    EXPECT_EQ(with.Get().GetAnalysis(Recording::Target).spectrum, before.spectrum);
}

TEST(Match, FindsTheSameFrequenciesAtLowSampleRates) {
    for (const double rate : {16000.0, 32000.0}) {
        Effect effect(rate);
        auto target = PinkNoise(kLength / 2, 2);
        Colour(target, FilterType::Peak, 12, 1000, 1, rate);
        effect.Analyse(Recording::Target, target);
        effect.Analyse(Recording::Source, PinkNoise(kLength / 2, 1));
        ASSERT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
        auto& equalizer = effect.Get().Equalizer();
        EXPECT_NEAR(equalizer.ResponseDb(1000) - equalizer.ResponseDb(100), -12, 2) << rate;
        EXPECT_NEAR(equalizer.ResponseDb(6000) - equalizer.ResponseDb(100), 0, 2) << rate;
    }
}

TEST(Match, TellsWhenThereIsNothingToDo) {
    Effect effect;
    EXPECT_THROW(effect.Get().RunMatching(YMatchingGoal::Equalize), YException);
    YXMLItem project("settings");  // that has lost its spectra
    project.SetAttribute("TargetAnalysisDefined", "1");
    project.SetAttribute("SourceAnalysisDefined", "1");
    effect.Get().StoreSettings(YStoreContext::Loading(project));
    EXPECT_THROW(effect.Get().RunMatching(YMatchingGoal::Equalize), YException);
    const auto noise = PinkNoise(kLength / 4, 1);
    effect.Analyse(Recording::Target, noise);
    effect.Analyse(Recording::Source, noise);
    EXPECT_FALSE(effect.Get().RunMatching(YMatchingGoal::Equalize));
    EXPECT_TRUE(effect.Get().RunMatching(YMatchingGoal::Separate));  // makes room where both are loud
    double lowest = 0;
    for (const auto& band : effect.Get().Equalizer().Bands()) lowest = std::min(lowest, band.Y);
    EXPECT_LT(lowest, -5);
    effect.Get().InvertBands();
    double highest = 0;
    for (const auto& band : effect.Get().Equalizer().Bands()) highest = std::max(highest, band.Y);
    EXPECT_EQ(highest, -lowest);
    effect.Get().ResetBands();
    for (const auto& band : effect.Get().Equalizer().Bands()) EXPECT_EQ(band.Y, 0);
}

TEST(Match, AnAnalysisComesBackFromItsFile) {
    const TemporaryFolder folder;
    const YString path = folder.Name("analysis");
    Effect effect, other;
    EXPECT_THROW(other.Get().StoreSourceAnalysis(), YException);
    effect.Analyse(Recording::Source, PinkNoise(kLength / 4, 1));
    effect.Get().StoreSourceAnalysis()->SaveToFileCompressed(path);
    EXPECT_EQ(YLoadAnalysis(path), effect.Get().GetAnalysis(Recording::Source).spectrum);

    folder.Store("analysis", "<VeltrimSourceAnalysis/>");
    EXPECT_THROW(YLoadAnalysis(path), YException);
}

TEST(Match, ACurveDrawnByHandBecomesTheSource) {
    Effect effect;
    YXMLItem project("settings");  // a flat line at 0 dB, over a display that rises by 3 dB an octave
    YXMLItem* curve = project.AddSubItem("SourceAnalysisEnvelope");
    for (const double x : {kYLog20Hz, kYLog20kHz}) curve->AddSubItem("Point")->SetAttributeDouble("x", x);
    effect.Get().StoreSettings(YStoreContext::Loading(project));
    effect.Get().UseDrawnSource();
    const auto source = effect.Get().GetAnalysis(Recording::Source);
    EXPECT_TRUE(source.defined);
    EXPECT_NEAR(source.spectrum.front(), 1, 1e-6);
    EXPECT_NEAR(20 * std::log10(source.spectrum.back()), -29.87, 0.01);
}

TEST(Match, AnalysesAudioFilesWhileTheSoundGoesOn) {
    const TemporaryFolder folder;
    const auto path = [&](const char* name) { return (folder.path / name).string(); };
    const auto noise = PinkNoise(10 * 48000, 1);
    WriteWav(path("music.wav"), {noise, noise}, 48000);
    WriteWav(path("silent.wav"), {std::vector<float>(48000)}, 48000);
    WriteWav(path("short.wav"), {std::vector<float>(1000, 0.5f)}, 44100);

    Effect effect;
    ASSERT_TRUE(effect.AnalyseFile(folder.Name("music.wav")));
    const auto spectrum = effect.Get().GetAnalysis(Recording::Source).spectrum;
    effect.Analyse(Recording::Target, PinkNoise(kLength / 2, 1));
    EXPECT_LT(SpectrumDistance(spectrum, effect.Get().GetAnalysis(Recording::Target).spectrum).rms, 1);

    const auto ignore_progress = [](const YString&, double) {};
    YAnalyzerSettings frozen;
    frozen.Freeze = true;
    EXPECT_TRUE(YAnalyseAudioFile(folder.Name("music.wav"), frozen, 48000, ignore_progress));

    EXPECT_FALSE(effect.AnalyseFile(folder.Name("silent.wav")));
    EXPECT_FALSE(effect.AnalyseFile(folder.Name("short.wav")));
    EXPECT_THROW(effect.AnalyseFile(folder.Name("missing.wav")), YException);
    EXPECT_THROW(effect.AnalyseFile(folder.Name("music.wav"), 0.5), YException);
    EXPECT_EQ(effect.Get().GetAnalysis(Recording::Source).spectrum, spectrum);
    EXPECT_TRUE(effect.Get().Equalizer().Active);
}

// Many tones from 20 Hz to 20 kHz, or as far as the rate reaches: the same music as it is recorded at any rate.
std::vector<float> Chord(double rate) {
    constexpr int tones = 100;
    std::vector<float> samples(static_cast<size_t>(2 * rate));
    for (int tone = 0; tone < tones; ++tone) {
        const double frequency = 20 * std::pow(1000, (tone + 0.5) / tones);
        if (frequency > rate / 2) break;
        const auto turn = std::polar(1.0, 2 * M_PI * frequency / rate);
        auto value = std::polar(0.01, 2.4 * tone * tone);
        for (float& sample : samples) sample += static_cast<float>((value *= turn).real());
    }
    return samples;
}

TEST(Match, FindsNothingToDoWhenTheFileHasAnotherRate) {
    const TemporaryFolder folder;
    const struct { double rate, file_rate; } cases[] = {{48000, 44100}, {96000, 44100}, {44100, 48000}, {44100, 96000}};
    for (const auto& [rate, file_rate] : cases) {
        SCOPED_TRACE(file_rate);
        WriteWav(folder.path / "music.wav", {Chord(file_rate)}, static_cast<uint32_t>(file_rate));
        Effect effect(rate);
        effect.Analyse(Recording::Target, Chord(rate));
        ASSERT_TRUE(effect.AnalyseFile(folder.Name("music.wav")));
        effect.Get().RunMatching(YMatchingGoal::Equalize);
        for (double frequency = 30; frequency < 19000; frequency *= 1.1) {
            EXPECT_NEAR(effect.Get().Equalizer().ResponseDb(frequency), 0, 1) << rate << ", " << frequency << " Hz";
        }
    }
}

TEST(Match, AFileKeepsItsPitchWhateverItsSampleRate) {
    const TemporaryFolder folder;
    for (const int rate : {22050, 48000, 96000}) {
        std::vector<float> tone(static_cast<size_t>(2 * rate));
        for (size_t i = 0; i < tone.size(); ++i) {
            tone[i] = static_cast<float>(0.5 * std::sin(2 * M_PI * 1000 * static_cast<double>(i) / rate));
        }
        WriteWav((folder.path / "tone.wav").string(), {tone}, rate);
        Effect effect;
        ASSERT_TRUE(effect.AnalyseFile(folder.Name("tone.wav")));
        const YSpectrum spectrum = effect.Get().GetAnalysis(Recording::Source).spectrum;
        const auto loudest = std::ranges::max_element(spectrum) - spectrum.begin();
        EXPECT_NEAR(20 * std::pow(10, (static_cast<double>(loudest) + 0.5) * 3 / kYSpectrumPoints), 1000, 20) << rate;
    }
}

TEST(Match, TheSpectraShowWhatEntersAndWhatLeavesAtTheSameTime) {
    Effect effect;
    effect.Get().Equalizer().EditBand(5, [](BandPoint& band) { band = {.X = 3, .Y = 12, .q = band.q}; });
    effect.Get().Info().descriptions[kAverageLength].value = 0;
    const auto before = effect.Get().CopySettings();
    YEditedSettings changed = before;
    changed.analyzer.Slope = 0;  // makes the analyzer take over the length, too
    effect.Get().ChangeSettings(before, changed);

    std::vector<float> tone(8820);  // whole periods
    for (int i = 0; i < 8820; ++i) tone[i] = static_cast<float>(0.1 * std::sin(2 * M_PI * 1000 / kRate * i));
    const auto level = [&](AnalysisState& state) {
        YSpectrum spectrum;
        effect.Get().Analyzer().GetSpectrum(state, spectrum, ProcessorKind::Average);
        return *std::ranges::max_element(spectrum);
    };
    AnalysisState &entering = effect.Get().Analyzer().MainState(), &leaving = effect.Get().OutputAnalysis();
    for (int part = 0; part < 10; ++part) {
        effect.Play(tone, 441);
        EXPECT_EQ(level(entering) > 0.01, level(leaving) > 0.01) << part;
    }
    EXPECT_GT(level(entering), 0.03);
    EXPECT_NEAR(20 * std::log10(level(leaving) / level(entering)), 12, 0.1);
}

// Only the treble that it lacks is cut.
TEST(Match, ARecordingAtHalfTheRateChangesNothingBelowItsTreble) {
    const TemporaryFolder folder;
    WriteWav(folder.path / "music.wav", {Chord(22050)}, 22050);
    Effect effect(44100);
    effect.Analyse(Recording::Target, Chord(44100));
    ASSERT_TRUE(effect.AnalyseFile(folder.Name("music.wav")));
    effect.Get().RunMatching(YMatchingGoal::Equalize);
    for (double frequency = 30; frequency < 7000; frequency *= 1.1) {
        EXPECT_NEAR(effect.Get().Equalizer().ResponseDb(frequency), 0, 1) << frequency << " Hz";
    }
}

TEST(Match, TheBandsRestWhileARecordingIsCollected) {
    Effect effect;
    effect.Get().Equalizer().EditBand(5, [](BandPoint& band) { band.Y = 12; });
    const auto noise = PinkNoise(100000, 1);
    const auto change = [&] {
        return std::fabs(effect.Play(noise, 512).back() - noise[99999 - effect.Get().GetLatency()]);
    };
    effect.Get().ToggleAnalysis(Recording::Source);
    EXPECT_LT(change(), 1e-4);
    effect.Get().AbandonAnalysis();
    EXPECT_GT(change(), 1e-3);
    EXPECT_FALSE(effect.Get().GetAnalysis(Recording::Source).defined);
}

TEST(Match, FollowsSmoothnessAndTransformation) {
    Effect effect;
    auto target = PinkNoise(kLength / 2, 1);
    effect.Analyse(Recording::Source, target);
    Colour(target, FilterType::Peak, -18, 2000, 4);
    effect.Analyse(Recording::Target, target);
    const auto boost = [&](double smoothness) {
        effect.Get().Info().descriptions[kSmoothness].value = smoothness;
        EXPECT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
        return effect.Get().Equalizer().ResponseDb(2000);
    };
    const double full = boost(0);
    EXPECT_NEAR(full, 17, 2);
    EXPECT_LT(boost(0.2), 6);

    const auto before = effect.Get().CopySettings();
    YEditedSettings halved = before;
    halved.transformation.points.back().y = 0.5;
    effect.Get().ChangeSettings(before, halved);
    EXPECT_NEAR(boost(0), full / 2, 1);
}

// A source without bass and with a bump at 2 kHz, for a target that lacks treble.
void SetCleanAnalyses(VeltrimAudioEffectPlugin& effect) {
    YSpectrum dull, shaped;
    for (int i = 0; i < kYSpectrumPoints; ++i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        const double bump = 9 * std::exp(-std::pow(2 * std::log2(frequency / 2000), 2));
        dull[i] = frequency < 5000 ? 1 : 0.25f;
        shaped[i] = static_cast<float>(std::pow(10, bump / 20) / std::sqrt(1 + std::pow(200 / frequency, 4)));
    }
    YXMLItem project("settings");
    const auto add = [&](const YString& name, YSpectrum& spectrum) {
        project.SetAttribute(name + "Defined", "1");
        YStoreSpectrum(spectrum, YStoreContext::Saving(*project.AddSubItem(name)));
    };
    add("TargetAnalysis", dull);
    add("SourceAnalysis", shaped);
    project.SetAttribute("DisablePassNotch", "0");
    effect.StoreSettings(YStoreContext::Loading(project));
}

TEST(Match, NothingOfTheOldBandsColoursTheNewOnes) {
    Effect fresh, used;
    for (BandPoint& band : used.Get().Equalizer().Bands()) {
        band = {.X = 2, .Y = 9, .q = 0.1, .type = FilterType::Notch, .Order = 3, .HarmonicsDepth = 1};
    }
    for (Effect* effect : {&fresh, &used}) {
        SetCleanAnalyses(effect->Get());
        ASSERT_TRUE(effect->Get().RunMatching(YMatchingGoal::Equalize));
    }
    for (double frequency = 25; frequency < 20000; frequency *= 1.3) {
        ASSERT_NEAR(used.Get().Equalizer().ResponseDb(frequency), fresh.Get().Equalizer().ResponseDb(frequency), 1e-6);
    }
}

TEST(Match, EachOfItsSettingsPlacesOtherBands) {
    using Settings = YMatchingSettings;
    const auto bands_with = [](const std::function<void(Settings&)>& change,
                               YMatchingGoal goal = YMatchingGoal::Equalize) {
        Effect effect;
        SetCleanAnalyses(effect.Get());
        const auto before = effect.Get().CopySettings();
        YEditedSettings changed = before;
        change(changed.matching);
        effect.Get().ChangeSettings(before, changed);
        EXPECT_TRUE(effect.Get().RunMatching(goal));
        return effect.Get().Equalizer().Bands();
    };
    const auto usual = bands_with([](Settings&) {});
    const std::pair<const char*, std::function<void(Settings&)>> changes[] = {
        {"Maximum bands", [](Settings& settings) { settings.MaxAdaptionBars = 2; }},
        {"Bottom frequency", [](Settings& settings) { settings.AdaptionFrequencyMin = 500; }},
        {"Top frequency", [](Settings& settings) { settings.AdaptionFrequencyMax = 1000; }},
        {"Algorithm", [](Settings& settings) { settings.AdaptionAlgorithm = YFAAlgorithm::Optimized; }},
        {"Never amplify", [](Settings& settings) { settings.NeverAmplify = true; }},
        {"Disable pass/notch", [](Settings& settings) { settings.DisablePassNotch = !settings.DisablePassNotch; }},
    };
    for (const auto& [name, change] : changes) EXPECT_FALSE(bands_with(change) == usual) << name << " does nothing";

    const auto separated_with = [&](double limit) {
        return bands_with([&](Settings& settings) { settings.SpaceInMixLimit = limit; }, YMatchingGoal::Separate);
    };
    EXPECT_FALSE(separated_with(-40) == separated_with(-20)) << "Space in mix limit does nothing";
}

TEST(Match, WithoutASourceTheTargetIsMadeFlat) {
    Effect effect;
    effect.Analyse(Recording::Target, PinkNoise(kLength / 4, 1));
    ASSERT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
    EXPECT_NEAR(effect.Get().Equalizer().ResponseDb(6400) - effect.Get().Equalizer().ResponseDb(100), 18, 2);
}

TEST(Match, TiltsARecordingAtALowSampleRate) {
    Effect effect(22050);
    auto noise = PinkNoise(kLength / 2, 1);
    effect.Analyse(Recording::Source, noise);
    const auto wanted = effect.Get().GetAnalysis(Recording::Source).spectrum;
    auto source = noise;  // as converters leave it: empty just below half the rate
    for (int pass = 0; pass < 4; ++pass) Colour(source, FilterType::LowPass, 0, 10700, 0.7, 22050);
    effect.Analyse(Recording::Source, source);
    Colour(noise, FilterType::HighShelf, -20, 2500, 0.7, 22050);
    effect.Analyse(Recording::Target, noise);
    ASSERT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
    const auto played = effect.Play(noise, 512);
    effect.Analyse(Recording::Target, played);
    EXPECT_LT(SpectrumDistance(effect.Get().GetAnalysis(Recording::Target).spectrum, wanted).rms, 1);
}

TEST(Match, AProjectHoldsTheAnalyzersParameters) {
    Effect effect;
    effect.Get().Info().descriptions[kAverageLength].value = 2.5;
    YXMLItem project("settings");
    effect.Get().StoreSettings(YStoreContext::Saving(project));
    EXPECT_EQ(project.FindSubItem("Analyzer")->GetAttribute("AverageLength").ToDouble(), 2.5);
    EXPECT_EQ(project.FindSubItem("Analyzer")->GetAttribute("Smoothness").ToDouble(), 0.05);
}

}  // namespace
