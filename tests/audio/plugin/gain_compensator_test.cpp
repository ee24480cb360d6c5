/*
 * Checks that a gain compensator brings a processed sound back to the loudness of its input,
 * quickly and without audible jumps. Compensated plays the part of the plug-in: Play makes noise,
 * multiplies it by a factor, hands input and output to the compensator and returns the peaks
 * relative to the input, so 1 means as loud as it came. While it works, the compensator asks the
 * same object for its output gain and its powers. The tests string together stretches of sound,
 * silence and faint noise, and the compensator remembers what it heard from one Play to the next.
 * Limits on single peaks therefore tell how soon it must have adapted.
 */
#include "audio/plugin/processing/gain_compensator.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>
#include <span>

#include "base/dsp/share_fade.h"

namespace {

// A run of 64 samples lasts about 1.5 ms, which is the finest step in which the tests can see the
// loudness.
constexpr int kRate = 44100, kRun = 64;

// A plug-in that makes everything louder by a factor, with its AGC behind it.
class Compensated : public YProcessedEffect {
public:
    explicit Compensated(int block = kRun) : block_(block), compensator_({.channels = 1}) { share_.Follow(1, 0, 1); }

    // The largest of each 64 samples of the result, as a part of the input's, in noise or silence. Another factor comes at
    // once, or as a new sound.
    std::vector<double> Play(double factor, double seconds, float level = 0.5f) {
        // A change is announced as a new sound and then blended in over 512 samples, about 12 ms.
        // Without the flag faded_ stays at the end of the fade, and the new factor holds from the
        // first sample.
        if (fades_to_new_sounds && factor != factor_) {
            sound_.fade_length = kFade;
            faded_ = 0;
        }
        // The new factor is stored before any sound is made, so GetPowers already gives the new
        // response while the old one is still fading out.
        const double old_factor = std::exchange(factor_, factor);
        std::vector<double> peaks;
        // Parts of a block are dropped: 0.0015 s gives a single block of 64, and 0.01 s gives 6
        // rather than 6.9.
        for (int i = 0; i < static_cast<int>(seconds * kRate / block_); ++i) {
            std::vector<float> input(block_), output(block_);
            // Each sample is at full level and only its sign is random, so a run's peak shows the
            // gain directly. The generator has its default seed, which makes each run of a test
            // alike.
            for (float& sample : input) sample = level * (random_() % 2 ? 1.0f : -1.0f);
            for (int k = 0; k < block_; ++k) {
                const double gain = std::lerp(last_gain_, output_gain, static_cast<double>(k) / block_);
                const float way = std::min(static_cast<float>(faded_++) / kFade, 1.0f);
                output[k] = static_cast<float>(std::lerp(old_factor, factor, YSmoothStep(way)) * gain * input[k]);
            }
            last_gain_ = output_gain;
            const float* in = input.data();
            float* out = output.data();
            // The report goes along with the first block after a change only; the exchange leaves
            // an empty one for the next.
            compensator_.Process(*this, std::exchange(sound_, {}), &in, &out, block_, share_);
            for (int k = 0; k < block_; k += kRun) {
                // In silence this divides by 0 and gives no usable number, which is why the tests
                // ignore what Play returns for a level of 0.
                peaks.push_back(std::ranges::max(std::span(output).subspan(k, kRun)) / level);
            }
        }
        return peaks;
    }

    double NeededGain() const { return compensator_.NeededGain(); }
    void ListenAnew(double window = 0.4) { compensator_.ListenAnew(window); }

    double output_gain = 1;
    bool fades_to_new_sounds = false;

private:
    void Process(float**, float**, int32_t) override {}
    double GetOutputGain() override { return output_gain; }
    void GetPowers(std::span<const double>, std::span<double> powers) override {
        // A power is the square of the factor, and it is the same at all frequencies.
        std::ranges::fill(powers, factor_ * factor_);
    }

    static constexpr int kFade = 512;
    int block_;
    int faded_ = kFade;
    double factor_ = 1, last_gain_ = 1;
    YSoundReport sound_;
    std::mt19937 random_;
    YGainCompensator compensator_;
    YShareFade share_;
};

// The first 64 samples must already be right; a gain that rose or fell from its start value would
// show here.
TEST(GainCompensator, TheFirstBlockIsNotFadedIn) { EXPECT_NEAR(Compensated().Play(4, 0.01).front(), 1, 0.01); }

TEST(GainCompensator, WhatIsHeardFirstIsSoonAsLoudAsItCame) {  // also if it needs another gain than was expected
    for (const double expected : {0.25, 4.0}) {
        for (const double factor : {0.25, 4.0}) {
            Compensated plugin;
            // Silence tells the compensator only what the response lets it expect. The next 60 ms
            // may contradict that, and after them the level must be within 2 percent.
            plugin.Play(expected, 0.1, 0);
            plugin.Play(factor, 0.06);
            const auto [low, high] = std::ranges::minmax(plugin.Play(factor, 1));
            EXPECT_NEAR(low, 1, 0.02) << expected << ", " << factor;
            EXPECT_NEAR(high, 1, 0.02) << expected << ", " << factor;
        }
    }
}

TEST(GainCompensator, TheGainOfAFirstNoteAloneIsNotTold) {
    Compensated plugin;
    plugin.Play(0.01, 0.1);
    // 0 stands for no answer yet. The first 0.1 s would have asked for a gain of 100, of which
    // nothing may remain a second later.
    EXPECT_EQ(plugin.NeededGain(), 0);
    plugin.Play(4, 1);
    EXPECT_NEAR(plugin.NeededGain(), 0.25, 0.01);
}

TEST(GainCompensator, SetTakesWhatAllNeededThatItHeardAlsoBeforeARest) {
    Compensated plugin;
    plugin.ListenAnew(6);
    plugin.Play(4, 1);
    plugin.Play(4, 1, 0);
    plugin.Play(1, 1);
    // Two seconds of equal input power, 1 + 1, came out as 16 + 1, and the root of 2 / 17 is about
    // 0.34. The mean of the two gains, 0.25 and 1, would be 0.63. The silent second counts for
    // nothing.
    EXPECT_NEAR(plugin.NeededGain(), std::sqrt(2.0 / (4 * 4 + 1)), 0.01);
}

TEST(GainCompensator, DryPercussionIsSoonAsLoudAsItCame) {  // hits of 50 ms, one a second
    Compensated plugin;
    const auto play_beat = [&] {
        const double peak = std::ranges::max(plugin.Play(0.25, 0.05));
        // If this silence counted, the gain would drift between the hits.
        plugin.Play(0.25, 0.95, 0);
        return peak;
    };
    for (int beat = 0; beat < 3; ++beat) play_beat();
    EXPECT_NEAR(plugin.NeededGain(), 4, 0.1);
    EXPECT_NEAR(play_beat(), 1, 0.05);
}

TEST(GainCompensator, ADrumAfterARestIsNoLouderThanItCame) {  // of which an equalizer lifts all but the beginning
    Compensated plugin;
    const auto hit = [&] {
        // The first 3 runs pass unchanged and would call for a gain of 1, while the rest of the
        // hit needs 0.25. The peak is taken from the rest, where a gain of 1 would give 4.
        plugin.Play(1, 0.005);
        const double peak = std::ranges::max(plugin.Play(4, 0.15));
        plugin.Play(4, 0.6, 1e-5f);  // the noise of 16 bits
        return peak;
    };
    for (int beat = 0; beat < 4; ++beat) hit();
    EXPECT_LT(hit(), 1.2);
}

TEST(GainCompensator, AnotherInstrumentAfterAPauseIsSoonNoLouderThanItCame) {
    for (const float level : {0.5f, 0.015f}) {
        Compensated plugin;
        plugin.Play(1, 3);
        plugin.Play(1, 0.5, 0);
        // Run 30 begins about 44 ms after the sound does. With the gain learnt before, it would be
        // at 4.
        EXPECT_LT(plugin.Play(4, 0.1, level)[30], 1.3) << level;
    }
}

TEST(GainCompensator, WhatBeginsAfterAPauseIsSoonAsLoudAsItCame) {
    for (const double before : {0.25, 4.0}) {
        // A short gap and a real pause; after both, 60 ms must be enough to adapt.
        for (const double pause : {0.03, 1.0}) {
            Compensated plugin;
            plugin.Play(before, 3);
            plugin.Play(before, pause, 0);
            plugin.Play(1, 0.06);
            const auto [low, high] = std::ranges::minmax(plugin.Play(1, 1));
            EXPECT_NEAR(low, 1, 0.02) << before << ", " << pause << " s";
            EXPECT_NEAR(high, 1, 0.02) << before << ", " << pause << " s";
        }
    }
}

TEST(GainCompensator, ASoftLowNoteIsOneSoundThoughItIsSilentBetweenItsWaves) {
    Compensated plugin;
    plugin.Play(4, 3);
    plugin.Play(4, 0.5, 0);
    double heard = 0;
    // Each wave is 6 runs of sound and 1 of silence, so ten of them last about 0.1 s. The gain has
    // to go from 0.25 to 1 in that time, which it could not do if each gap began a new sound.
    for (int wave = 0; wave < 10; ++wave) {
        heard = plugin.Play(1, 0.01, 0.001f).back();
        plugin.Play(1, 0.0015, 0);
    }
    EXPECT_NEAR(heard, 1, 0.05);
}

TEST(GainCompensator, TheNoiseOfARoomBetweenTwoDrumsDoesNotCount) {
    Compensated plugin;
    plugin.Play(4, 3);
    // This noise would call for a gain of 1. If it counted, the next drum would come out up to 4
    // times too loud.
    plugin.Play(1, 1, 1.5e-4f);
    EXPECT_LT(std::ranges::max(plugin.Play(4, 0.1)), 1.05);
}

TEST(GainCompensator, ADrumAfterAHumIsSoonNoLouderThanItCame) {  // of which an equalizer leaves only the drum
    Compensated plugin;
    plugin.Play(0.05, 1, 0.003f);
    // The hum needs a gain of 20, which would make the drum 20 times too loud. Run 3 begins only
    // 4.4 ms after the drum does.
    EXPECT_LT(plugin.Play(1, 0.1)[3], 1.2);
}

TEST(GainCompensator, ALoudDrumAfterASoftOneBeginsAsLoudAsItCame) {  // of which an equalizer lifts only the soft one
    Compensated plugin;
    const auto hit = [&](double factor, float level) {
        const double start = plugin.Play(factor, 0.1, level)[4];
        plugin.Play(factor, 0.1, 0);
        return start;
    };
    for (int beat = 0; beat < 10; ++beat) {
        hit(1, 0.5f);
        hit(4, 0.05f);
    }
    // The soft drum needs 0.25 and the loud one 1. The gain of the soft one, heard last, must not
    // be carried over to the start of the loud one.
    EXPECT_GT(hit(1, 0.5f), 0.8);
}

TEST(GainCompensator, TheFirstMomentOfANoteDoesNotCountAlone) {
    Compensated plugin;
    plugin.Play(1, 3);
    plugin.Play(1, 0.5, 0);
    // A single run at twice the level. Judged by it alone, the gain would fall to 0.5.
    plugin.Play(2, 0.0015);
    EXPECT_GT(std::ranges::min(plugin.Play(1, 0.1)), 0.78);
}

TEST(GainCompensator, ASoftPassageIsAsLoudAsItCameAfterHalfASecond) {
    Compensated plugin;
    plugin.Play(4, 3);
    plugin.Play(1, 0.5, 0.015f);
    EXPECT_NEAR(plugin.Play(1, 0.1, 0.015f).front(), 1, 0.02);
}

TEST(GainCompensator, ABrokenSampleTeachesNothing) {
    Compensated plugin;
    plugin.Play(4, 3);
    // One run of 64 samples far beyond the usual level; the gain of 0.25 learnt before must
    // outlast it.
    plugin.Play(4, 0.0015, 32767);
    const auto [low, high] = std::ranges::minmax(plugin.Play(4, 1));
    EXPECT_NEAR(low, 1, 0.02);
    EXPECT_NEAR(high, 1, 0.02);
}

TEST(GainCompensator, AGapInTheOutputMakesNothingLouder) {
    for (const int block : {64, 8192}) {
        Compensated plugin(block);
        plugin.Play(1, 3);
        // Input without output would need an endless gain. At 8192 samples a block, the gap is
        // only 2 blocks long.
        plugin.Play(0, 0.4);
        EXPECT_LT(std::ranges::max(plugin.Play(1, 1)), 1.3) << block;
    }
}

TEST(GainCompensator, ANoteAfterANoisyPauseIsSoonAsLoudAsOthers) {
    for (const int block : {64, 2048}) {
        Compensated plugin(block);
        plugin.Play(1, 3, 1e-4f);
        // A block of 2048 holds 32 runs, so run 8 lies inside the first block: the gain must adapt
        // within a block and not just between two.
        EXPECT_LT(plugin.Play(8, 0.1)[8], 1.2) << block;
    }
}

TEST(GainCompensator, WhatIsNearlyCutAwaySoundsTheSameWhateverWasHeardBefore) {
    for (const double before : {1.0, 1e-5}) {
        Compensated plugin;
        plugin.Play(before, 3);
        // Full compensation would take a gain of 100000. The result of 1e-3 shows that the gain
        // ends at 100, whatever came before.
        EXPECT_NEAR(plugin.Play(1e-5, 3).back(), 1e-3, 1e-5) << before;
    }
}

TEST(GainCompensator, CompensatesAgainAfterAnOverload) {
    for (const double overload : {1e7, 3e7, 1e10}) {
        Compensated plugin;
        plugin.Play(4, 3);
        plugin.Play(overload, 0.2);
        // The gain must have dropped for the overload, and on its way back it may not go beyond
        // what a factor of 4 needs.
        const auto peaks = plugin.Play(4, 2);
        EXPECT_LT(std::ranges::max(peaks), 1.01) << overload;
        EXPECT_NEAR(peaks.back(), 1, 0.01) << overload;
    }
}

TEST(GainCompensator, NobodyHearsAChangeOfTheResponseNorAPause) {
    for (const double pause : {0.0, 0.1, 3.0}) {
        for (const float noise : {0.0f, 1.5e-5f}) {  // the second is the dither of 16 bits
            for (const double before : {0.25, 1.0, 4.0}) {
                for (const double after : {0.25, 1.0, 4.0}) {
                    Compensated plugin;
                    plugin.fades_to_new_sounds = true;
                    EXPECT_NEAR(plugin.Play(before, 3).back(), 1, 0.01);
                    if (pause > 0) {
                        plugin.Play(before, pause / 2, noise);
                        // The response changes in the middle of the pause, when only the noise can
                        // be heard. Without a pause, it changes in the Play below while the sound
                        // goes on.
                        plugin.Play(after, pause / 2, noise);
                    }
                    const auto peaks = plugin.Play(after, 1);
                    const auto place = testing::Message() << before << " to " << after << " in " << pause << " s";
                    // Too loud is judged more strictly than too soft: 1 percent above, but 5
                    // percent below.
                    EXPECT_LT(std::ranges::max(peaks), 1.01) << place;
                    EXPECT_GT(std::ranges::min(peaks), 0.95) << place;
                }
            }
        }
    }
}

TEST(GainCompensator, NobodyHearsAChangeOfTheResponseSoonAfterAPause) {
    for (const double after : {0.25, 4.0}) {
        Compensated plugin;
        plugin.fades_to_new_sounds = true;
        plugin.Play(1, 3);
        plugin.Play(1, 0.5, 0);
        // Only 0.1 s of sound lies between the pause and the change, so the compensator has heard
        // little since the rest.
        plugin.Play(1, 0.1);
        const auto [low, high] = std::ranges::minmax(plugin.Play(after, 1));
        EXPECT_GT(low, 0.95) << after;
        EXPECT_LT(high, 1.02) << after;
    }
}

TEST(GainCompensator, WhenItListensAnewTheGainOfNowCounts) {
    Compensated plugin;
    plugin.Play(4, 3);
    plugin.Play(4, 0.5, 0);
    plugin.Play(4, 3);
    plugin.Play(1, 1);
    // More than 6 s at a factor of 4 came before the single second at 1. Listening anew must give
    // up that past, or the gain would still lean towards 0.25.
    plugin.ListenAnew(6);
    const auto [low, high] = std::ranges::minmax(plugin.Play(1, 1));
    EXPECT_NEAR(low, 1, 0.02);
    EXPECT_NEAR(high, 1, 0.02);
}

TEST(GainCompensator, NobodyHearsThatItListensAnewHoweverOften) {
    for (const double factor : {0.25, 4.0}) {
        Compensated plugin;
        plugin.Play(factor, 3);
        // The same plug-in goes on from the first round to the second. Twenty calls with no sound
        // between them must do no more than one, and the gain in use has to last until something
        // new is heard.
        for (const int times : {1, 20}) {
            plugin.Play(factor, 0.1, 0);
            for (int i = 0; i < times; ++i) plugin.ListenAnew();
            const auto [low, high] = std::ranges::minmax(plugin.Play(factor, 1));
            EXPECT_NEAR(low, 1, 0.02) << factor << ", " << times << " times";
            EXPECT_NEAR(high, 1, 0.02) << factor << ", " << times << " times";
        }
    }
}

}  // namespace
