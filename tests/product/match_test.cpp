/*
 * Drives complete plugin instances with generated noise and checks the spectra they measure and
 * the bands they set. Control goes through Effect: Analyse starts an analysis, plays a recording
 * block by block and ends it again. RunMatching needs a Target and a Source analysis first; after
 * it, whatever is played passes through the new bands. The remaining tests cover silence,
 * identical recordings and an analysis that travels through a file.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "host/spectrum_distance.h"
#include "product/noise.h"
#include "product/veltrim_effect.h"

// The product's whole job without a window: two recordings are analysed as they play, the bands are placed, and the
// result is compared with what was wanted.

namespace {

using YAudioFilters::FilterType;
using Recording = VeltrimAudioEffectPlugin::Recording;

constexpr double kRate = 44100;
constexpr int32_t kLength = 20 * 44100;

// Owns one plugin and the host system around it. plugin_ is declared after host_ and is therefore
// destroyed first.
class Effect {
public:
    Effect() : host_(VeltrimAudioEffectPluginInterface) {
        EXPECT_EQ(YPluginSystem(VeltrimAudioEffectPluginInterface).CreatePlugin(plugin_), 0);
        const double rate = kRate;
        plugin_->Send(YOperation::Prepare, 2, &rate);
        Get().SetViewerAttached(true);
    }
    // The unchecked cast holds because the constructor creates the plugin from Veltrim's own
    // interface. The reference must not outlive this Effect.
    VeltrimAudioEffectPlugin& Get() { return static_cast<VeltrimAudioEffectPlugin&>(*plugin_->GetPluginObject()); }

    // Sends the same signal to both inputs and returns the left output; the right one goes to a
    // scratch buffer that the next block overwrites. The last block may be shorter: 882000 samples
    // in blocks of 4097 leave 1145 for the end.
    std::vector<float> Play(const std::vector<float>& recording, int32_t block) {
        std::vector<float> result(recording.size()), left(static_cast<size_t>(block)), right = left, other = left;
        for (size_t i = 0; i < recording.size(); i += static_cast<size_t>(block)) {
            const auto count = static_cast<int32_t>(std::min(recording.size() - i, static_cast<size_t>(block)));
            std::copy_n(recording.begin() + static_cast<long>(i), count, left.begin());
            right = left;
            float *inputs[] = {left.data(), right.data()}, *outputs[] = {result.data() + i, other.data()};
            plugin_->Send(YOperation::ProcessBlock, nullptr, inputs, outputs, count);
        }
        return result;
    }
    // The first toggle starts the analysis. The second one ends it and tells whether a new result
    // came out, which is expected here.
    void Analyse(Recording which, const std::vector<float>& recording, int32_t block = 480) {
        Get().ToggleAnalysis(which);
        Play(recording, block);
        EXPECT_TRUE(Get().ToggleAnalysis(which));
    }

private:
    YPluginSystem host_;
    std::unique_ptr<YAudioEffectPluginHost> plugin_;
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
        // Copied now, because it is the reference for the comparisons both before and after
        // matching.
        const auto wanted = effect.Get().GetAnalysis(Recording::Source).spectrum;
        // The recordings must start about 3 dB apart, or the limit of 0.8 dB further down would
        // prove nothing.
        EXPECT_NEAR(SpectrumDistance(effect.Get().GetAnalysis(Recording::Target).spectrum, wanted).rms, 3, 0.3);

        ASSERT_TRUE(effect.Get().RunMatching(YMatchingGoal::Equalize));
        int enabled = 0;
        for (const auto& band : effect.Get().Equalizer().Bands()) enabled += band.Enabled;
        EXPECT_EQ(enabled, 4);

        auto played = effect.Play(target, block);
        // Leaves out the first 65536 samples, about 1.5 seconds, so that the start of playback
        // does not count.
        played.erase(played.begin(), played.begin() + 65536);
        const float* channels[] = {played.data()};
        // Measures the played result directly. Sending it through Analyse would run it through the
        // bands a second time.
        ASSERT_TRUE(effect.Get().AnalyseChannels(Recording::Target, channels, 1, static_cast<int64_t>(played.size())));
        const auto left = SpectrumDistance(effect.Get().GetAnalysis(Recording::Target).spectrum, wanted);
        EXPECT_LE(left.rms, 0.8);
        EXPECT_LE(left.largest, 2.5);
    }
}

TEST(Match, SilenceBetweenClickAndMusicChangesNothing) {
    Effect with, without;
    auto recording = ColouredNoise();
    without.Analyse(Recording::Target, recording);
    // Puts 220500 zeros, five seconds at 44.1 kHz, in front of the same noise. The first effect
    // has already analysed it without them.
    recording.insert(recording.begin(), 5 * 44100, 0);
    with.Analyse(Recording::Target, recording);
    EXPECT_LT(SpectrumDistance(with.Get().GetAnalysis(Recording::Target).spectrum,
                      without.Get().GetAnalysis(Recording::Target).spectrum).largest, 0.5);
    // Nothing but silence keeps the old analysis.
    const auto before = with.Get().GetAnalysis(Recording::Target);
    // Toggled by hand, since Analyse expects the second toggle to succeed and here it must report
    // failure.
    with.Get().ToggleAnalysis(Recording::Target);
    with.Play(std::vector<float>(44100), 480);
    EXPECT_FALSE(with.Get().ToggleAnalysis(Recording::Target));
    EXPECT_EQ(with.Get().GetAnalysis(Recording::Target).spectrum, before.spectrum);
}

TEST(Match, TellsWhenThereIsNothingToDo) {
    Effect effect;
    EXPECT_THROW(effect.Get().RunMatching(YMatchingGoal::Equalize), YException);
    const auto noise = PinkNoise(kLength / 4, 1);
    effect.Analyse(Recording::Target, noise);
    effect.Analyse(Recording::Source, noise);
    // Both analyses come from the same noise, so there is no difference to even out and no band to
    // place.
    EXPECT_FALSE(effect.Get().RunMatching(YMatchingGoal::Equalize));
    EXPECT_TRUE(effect.Get().RunMatching(YMatchingGoal::Separate));  // makes room where both are loud
    // Starting from 0 makes this find the deepest cut; with boosts alone it would stay 0 and fail
    // the check.
    double lowest = 0;
    for (const auto& band : effect.Get().Equalizer().Bands()) lowest = std::min(lowest, band.Y);
    EXPECT_LT(lowest, -5);
    effect.Get().InvertBands();
    double highest = 0;
    for (const auto& band : effect.Get().Equalizer().Bands()) highest = std::max(highest, band.Y);
    // Changing a sign loses no precision, so the deepest cut must come back as exactly the same
    // boost.
    EXPECT_EQ(highest, -lowest);
    effect.Get().ResetBands();
    for (const auto& band : effect.Get().Equalizer().Bands()) EXPECT_EQ(band.Y, 0);
}

TEST(Match, AnAnalysisComesBackFromItsFile) {
    Effect effect, other;
    effect.Analyse(Recording::Source, PinkNoise(kLength / 4, 1));
    // The process id keeps test processes that run side by side from using the same file.
    const auto path = std::filesystem::temp_directory_path() / ("analysis" + std::to_string(getpid()));
    const YString name = YString::FromUTF8(path.string());
    EXPECT_THROW(other.Get().SaveSourceAnalysis(name), YException);
    effect.Get().SaveSourceAnalysis(name);
    other.Get().LoadSourceAnalysis(name);
    EXPECT_EQ(other.Get().GetAnalysis(Recording::Source).spectrum, effect.Get().GetAnalysis(Recording::Source).spectrum);
    std::filesystem::remove(path);
}

}  // namespace
