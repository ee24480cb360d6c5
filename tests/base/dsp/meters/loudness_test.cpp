/*
 * Feeds synthetic programmes to the integrated loudness and loudness range computers and compares
 * the results with published figures. A computer gets its format first, then blocks of samples,
 * and is read at the end. Results are mean squares, which the tests convert to loudness or compare
 * as a ratio. The remaining tests vary rate and block size, outlast the one-hour memory and check
 * what a reset leaves.
 */
#include "base/dsp/meters/loudness.h"

#include <gtest/gtest.h>

#include "base/dsp/meters/programme.h"

namespace {

// The channel count comes from the first passage, so the passages of a programme must have equally
// many levels.
void Play(YAudioBlockProcessor& computer, const std::vector<Passage>& programme, double sample_rate = 48000,
          int block = 4800) {
    computer.SetFormat(static_cast<int32_t>(programme[0].levels.size()), sample_rate);
    PlayProgramme(programme, sample_rate, block, std::bind_front(&YAudioBlockProcessor::Feed, &computer));
}

// The constant cancels the gain of the loudness weighting near 1 kHz, so a stereo tone at -23 dB
// reads -23.
double ToLUFS(double mean_square) { return -0.691 + 10 * std::log10(mean_square); }

double Integrated(const std::vector<Passage>& programme, double sample_rate = 48000, int block = 4800) {
    YAudioIntegratedLoudnessComputer computer;
    Play(computer, programme, sample_rate, block);
    return ToLUFS(computer.Integrated());
}

// For the extra case at the end, equal times at -20 and -32 average to -22.7. A gate 10 LU below
// that, at -32.7, would still admit the quiet half; the expected -20 requires it to be left out.
TEST(IntegratedLoudness, MeetsThePublishedCases) {
    for (const auto& [programme, loudness] : PublishedIntegratedCases()) {
        EXPECT_NEAR(Integrated(programme), loudness, 0.03) << programme[0].levels[0];
    }
    // Our own gate is narrower: the standard has -22.7 here.
    EXPECT_NEAR(Integrated({Stereo(-20, 20), Stereo(-32, 20)}), -20, 0.03);
}

TEST(IntegratedLoudness, DependsNeitherOnTheRateNorOnTheBlocks) {
    for (const double rate : {44100, 88200, 96000, 192000}) {
        EXPECT_NEAR(Integrated({Stereo(-23, 3)}, rate), -23, 0.03) << rate;
    }
    // The reference run uses blocks of 4800. The tolerance is far tighter here than for the rates,
    // since only the slicing of identical samples differs.
    for (const int block : {1, 1000, 17640}) {
        EXPECT_NEAR(Integrated({Stereo(-23, 3)}, 44100, block), Integrated({Stereo(-23, 3)}, 44100), 1e-5) << block;
    }
}

TEST(IntegratedLoudness, ForgetsWhatIsLongerAgoThanAnHour) {
    // Twenty seconds at -10 would raise an hour at -20 by about 0.23 LU, far beyond the tolerance,
    // so the loud start must be gone entirely. The low rate keeps the hour short to compute.
    EXPECT_NEAR(Integrated({{{-10}, 20}, {{-20}, 3601}}, 8000), Integrated({{{-20}, 5}}, 8000), 1e-3);
}

// EBU Tech 3342; it allows an error of 1 LU.
TEST(LoudnessRange, MeetsThePublishedCases) {
    const struct {
        std::vector<double> levels;
        double range;
    } cases[] = {{{-20, -30}, 10}, {{-20, -15}, 5}, {{-40, -20}, 20}, {{-50, -35, -20, -35, -50}, 15}};
    for (const auto& test : cases) {
        std::vector<Passage> programme;
        for (const double level : test.levels) programme.push_back(Stereo(level, 20));
        for (const double rate : {44100, 48000}) {
            YAudioLoudnessRangeComputer computer;
            Play(computer, programme, rate);
            // High and low are energies, so the calibration constant drops out of their ratio.
            EXPECT_NEAR(10 * std::log10(computer.High() / computer.Low()), test.range, 0.01);
        }
    }
}

TEST(Loudness, IsForgottenByResetAndOfSilenceIsNone) {
    YAudioIntegratedLoudnessComputer integrated;
    YAudioLoudnessRangeComputer range;
    Play(integrated, {Stereo(-20, 1)});
    Play(range, {Stereo(-20, 4)});
    // Both must have measured something first, or the reset would have nothing to prove.
    EXPECT_GT(integrated.Integrated(), 0);
    EXPECT_GT(range.Low(), 0);
    const std::vector<float> silence(48000 * 4);
    const float* const channels[] = {silence.data(), silence.data()};
    // The list needs one element type, hence the casts to the common base. After Reset the format
    // still holds, so Feed follows directly.
    for (YAudioBlockProcessor* computer :
         {static_cast<YAudioBlockProcessor*>(&integrated), static_cast<YAudioBlockProcessor*>(&range)}) {
        computer->Reset();
        computer->Feed(channels, 48000 * 4);
    }
    // What keeps the filters out of denormal numbers is left
    EXPECT_LT(integrated.Integrated(), 1e-20);
    EXPECT_LT(range.High(), 1e-20);
}

}  // namespace
