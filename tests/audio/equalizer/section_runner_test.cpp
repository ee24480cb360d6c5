/*
 * Checks that a filter section can move while sound runs through it, without ticks or bursts. The
 * sound is filtered in place, piece by piece, and the section is designed anew for each piece. It
 * rests for the first 9600 samples, glides to its new setting within 256 and then stays there. A
 * low tone shows ticks as sharp bends, and noise shows bursts as high peaks.
 */
#include "audio/equalizer/section_runner.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

using YAudioFilters::FilterType;

constexpr double kRate = 48000;
constexpr int32_t kSettled = 9600;  // then the section moves for 256 samples

struct Setting {
    double gain, frequency, q;
};

// The runner lives through all pieces, so its state carries over from one setting to the next. A
// rest shorter than a piece would stay unfiltered; the 19200 samples used here divide evenly by 1,
// 32 and 256.
std::vector<float> Filter(std::vector<float> samples, FilterType type, const Setting& from, const Setting& to,
                          int32_t piece) {
    YSectionRunner runner;
    runner.Prepare(1, 1);
    YSectionSet set(1);
    for (int32_t at = 0; at + piece <= std::ssize(samples); at += piece) {
        // The piece sets how coarse the glide is. Pieces of 32 take eight steps of 1/8; with 256,
        // the pieces start at 9472, 9728 and 9984, so the parts are 0, 0.5 and 1.
        const double part = std::clamp((at - kSettled) / 256.0, 0.0, 1.0);
        set.Clear();
        set.Append(type, std::lerp(from.gain, to.gain, part), std::lerp(from.frequency, to.frequency, part), kRate,
                   std::lerp(from.q, to.q, part));
        runner.Load(set);
        float* block = &samples[at];
        runner.Process(&block, &block, piece);
    }
    return samples;
}

TEST(SectionRunner, ALowSoundGoesOnWithoutATickWhileABandAboveItMoves) {
    // The angle by which a tone of 100 Hz advances per sample. Its square is the largest second
    // difference of the sine, about 0.00017, and serves as the unit of the bend.
    constexpr double kStep = 2 * std::numbers::pi * 100 / kRate;
    std::vector<float> tone(2 * kSettled);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = static_cast<float>(std::sin(kStep * static_cast<double>(i)));
    const struct {
        FilterType type;
        Setting from, to;
    } kMoves[] = {
        {FilterType::Peak, {0, 3000, 1}, {24, 3000, 1}},    {FilterType::Peak, {12, 3000, 1}, {12, 6000, 1}},
        {FilterType::Peak, {12, 3000, 1}, {12, 3000, 10}},  {FilterType::HighShelf, {0, 5000, 1}, {24, 5000, 1}},
        {FilterType::LowPass, {0, 3000, 1}, {0, 12000, 1}},
    };
    for (const auto& [type, from, to] : kMoves) {
        for (const int32_t piece : {1, 32, 256}) {
            const std::vector<float> heard = Filter(tone, type, from, to, piece);
            double sharpest = 0;  // bend of the wave; that of the tone is 1
            // Starts late enough to leave out the onset of the tone in a filter that was empty.
            for (size_t i = kSettled / 2; i + 1 < heard.size(); ++i) {
                const double bend = heard[i + 1] - 2.0 * heard[i] + heard[i - 1];
                sharpest = std::max(sharpest, std::fabs(bend) / (kStep * kStep));
            }
            EXPECT_LT(sharpest, 50) << static_cast<int>(type) << " to " << to.gain << " dB, " << to.frequency
                                    << " Hz, Q " << to.q << ", in pieces of " << piece;
        }
    }
}

// The noise stays within 1, so a peak of 3 leaves room for the filter's own overshoot but not for
// a burst from the state left by the old setting.
TEST(SectionRunner, ABandThatMovesAtAnEndOfTheSpectrumGivesNoBurst) {
    std::mt19937 random(1);
    std::vector<float> noise(2 * kSettled);
    for (float& sample : noise) sample = std::uniform_real_distribution<float>(-1, 1)(random);
    const struct {
        FilterType type;
        Setting from, to;
    } kMoves[] = {
        {FilterType::HighPass, {0, 2000, 1}, {0, 20, 1}},
        {FilterType::LowPass, {0, 2000, 1}, {0, 23500, 1}},
        {FilterType::HighShelf, {0, 55, 8}, {-4, 55, 8}},
    };
    for (const auto& [type, from, to] : kMoves) {
        for (const int32_t piece : {32, 256}) {
            const std::vector<float> heard = Filter(noise, type, from, to, piece);
            const auto [least, most] = std::ranges::minmax(heard);
            EXPECT_LT(std::max(-least, most), 3) << static_cast<int>(type) << " to " << to.gain << " dB, "
                                                 << to.frequency << " Hz, in pieces of " << piece;
        }
    }
}

}  // namespace
