/*
 * Plays impulses, constants, tones and noise through the equalizer and measures what comes out.
 * The helpers send one channel through in blocks and read the level at a frequency from an impulse
 * response. Most tests follow one order: set the bands, prepare the channels, apply the processing
 * settings, then play. The first half covers the steady response, latency and dry/wet mix; later
 * tests change something while a signal runs and look for jumps, holes, thumps or remains of the
 * old sound. Expected values differ where the linear-phase edition behaves differently.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

#include "audio/product/equalizer_processor.h"
#include "recordings/noise.h"
#include "support/allocations.h"

// The sound of the bands, in every mode of the edition under test.

namespace {

constexpr double kRate = 44100;
using YAudioFilters::FilterType;

std::vector<YPhaseMode> Modes() {
    if (!kLinearPhaseEdition) return {YPhaseMode::Normal};
    return {YPhaseMode::Normal, YPhaseMode::LinearPhase, YPhaseMode::LinearPhaseFFT};
}

void SwitchAllOff(YEqualizerProcessor& equalizer) {
    for (auto& band : equalizer.Bands()) band.Enabled = false;
}

// One channel of `samples` through the equalizer in blocks.
std::vector<float> Play(YEqualizerProcessor& equalizer, std::vector<float> samples, int block) {
    // The last block may be shorter, and an empty input gives an empty result. The counter is read
    // right around the call, so an allocation by the processing fails the test and the vectors
    // made here do not count.
    std::vector<float> result(samples.size());
    for (size_t i = 0; i < samples.size(); i += block) {
        float* in = samples.data() + i;
        float* out = result.data() + i;
        const int before = allocations;
        equalizer.ProcessChannels(&in, &out, static_cast<int>(std::min<size_t>(block, samples.size() - i)));
        EXPECT_EQ(allocations, before);
    }
    return result;
}

std::vector<float> Impulse(size_t length, size_t position) {
    std::vector<float> samples(length);
    samples[position] = 1;
    return samples;
}

// One term of a Fourier transform, in dB. A delay changes only the phase, so the latency need not
// be removed, but the recording has to be long enough to hold the delayed impulse with its
// ringing. The frequency is meant at kRate.
double LevelDb(const std::vector<float>& impulse_response, double frequency) {
    double re = 0, im = 0;
    for (size_t i = 0; i < impulse_response.size(); ++i) {
        const double w = 2 * M_PI * frequency / kRate * static_cast<double>(i);
        re += impulse_response[i] * std::cos(w);
        im += impulse_response[i] * std::sin(w);
    }
    return 10 * std::log10(re * re + im * im);
}

TEST(Equalizer, WithoutBandsOnlyDelaysByItsLatency) {
    for (const auto mode : Modes()) {
        for (const int block : {64, 1000, 20000}) {
            YEqualizerProcessor equalizer;
            SwitchAllOff(equalizer);
            equalizer.PrepareChannels(1);
            equalizer.SetProcessingSettings({kRate, 1, mode});
            // The latency belongs to the edition, not to the mode: in the linear-phase edition the
            // Normal mode is delayed as well, so a change of mode leaves it as it is.
            EXPECT_EQ(equalizer.Latency(), kLinearPhaseEdition ? 32768 : 0);
            const auto out = Play(equalizer, Impulse(120000, 50000), block);
            for (size_t i = 0; i < out.size(); ++i) {
                // With the latency the impulse comes at 50000 + 32768 = 82768, well inside the
                // 120000 samples.
                ASSERT_NEAR(out[i], i == 50000u + equalizer.Latency() ? 1 : 0, 1e-4)
                    << "mode " << static_cast<int>(mode) << ", block " << block << ", sample " << i;
            }
        }
    }
}

TEST(Equalizer, EveryModeHasTheResponseThatTheBandsAskFor) {
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        auto& bands = equalizer.Bands();
        // Assigning a whole band resets every field that is not named, so the q it had is handed
        // over explicitly.
        bands[0] = {.X = std::log10(200.0), .Y = 6, .q = bands[0].q, .type = FilterType::LowShelf};
        bands[1] = {.X = 3, .Y = -8, .q = equalizer.QScale().FromFilterQ(1), .type = FilterType::Peak};
        bands[2] = {.X = 4, .q = bands[2].q, .type = FilterType::LowPass};
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 1, mode});
        const auto out = Play(equalizer, Impulse(140000, 50000), 64);
        for (const double frequency : {50.0, 200.0, 500.0, 1000.0, 3000.0, 10000.0, 15000.0}) {
            EXPECT_NEAR(LevelDb(out, frequency), equalizer.ResponseDb(frequency), 0.02)
                << "mode " << static_cast<int>(mode) << ", " << frequency << " Hz";
        }
        EXPECT_NEAR(equalizer.ResponseDb(20), 6, 0.2);
        EXPECT_NEAR(equalizer.ResponseDb(1000), -8, 0.4);
        // A pass filter at its own cutoff is 3 dB down in one edition and 6 dB down in the other.
        EXPECT_NEAR(equalizer.ResponseDb(10000), kLinearPhaseEdition ? -6 : -3, 0.3);
    }
}

TEST(Equalizer, DryWetMixesTheDelayedInput) {
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        equalizer.Bands()[1] = {.X = 3, .Y = 12, .q = equalizer.QScale().FromFilterQ(1)};
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 0.5, mode});
        const auto out = Play(equalizer, Impulse(140000, 50000), 480);
        // The linear-phase edition mixes amplitudes: 12 dB is a factor of 3.98, and (1 + 3.98) / 2
        // = 2.49 is 7.93 dB. The other one halves the gain in dB.
        EXPECT_NEAR(LevelDb(out, 1000), kLinearPhaseEdition ? 7.93 : 6, 0.05) << static_cast<int>(mode);
        EXPECT_NEAR(equalizer.ResponseDb(1000), LevelDb(out, 1000), 0.01);
        // Far from the band, dry and wet are alike and add up to 0 dB only if the dry part is
        // delayed by the same latency.
        EXPECT_NEAR(LevelDb(out, 50), 0, 0.2);
    }
}

TEST(Equalizer, TheAGCKnowsWhatTheBandsDo) {
    constexpr double kFrequency = 200;
    for (const auto mode : Modes()) {
        for (const double dry_wet : {1.0, 0.5, 0.0}) {
            YEqualizerProcessor equalizer;
            SwitchAllOff(equalizer);
            equalizer.Bands()[1] = {.X = 2, .Y = 12, .q = equalizer.QScale().FromFilterQ(0.5)};
            equalizer.Bands()[2] = {.X = 3, .q = equalizer.Bands()[2].q, .type = FilterType::HighPass};
            equalizer.PrepareChannels(1);
            equalizer.SetProcessingSettings({kRate, dry_wet, mode});
            for (const bool active : {true, false}) {
                equalizer.Active = active;
                equalizer.FadeToNewSettings();
                // Silence until the fade has ended and the old sound has left the delay, so that
                // the impulse meets the settled state.
                Play(equalizer, std::vector<float>(100000), 64);
                double power = 0;
                equalizer.GetPowers({&kFrequency, 1}, {&power, 1});
                const double heard = LevelDb(Play(equalizer, Impulse(100000, 10000), 64), kFrequency);
                // GetPowers gives a power, hence 10 rather than 20 times the logarithm. It has to
                // follow the dry/wet mix and the switch as well as the bands.
                EXPECT_NEAR(10 * std::log10(power), heard, 0.2)
                    << "mode " << static_cast<int>(mode) << ", " << dry_wet << (active ? "" : ", off");
            }
        }
    }
}

TEST(Equalizer, NothingOfTheOldModeIsHeardAfterASwitch) {
    if (!kLinearPhaseEdition) GTEST_SKIP() << "one mode";
    YEqualizerProcessor equalizer;
    equalizer.PrepareChannels(1);
    // Goes round the modes twice, so each is also entered with the remains of its own earlier
    // visit.
    for (size_t visit = 0; visit < 2 * Modes().size(); ++visit) {
        equalizer.SetProcessingSettings({kRate, 1, Modes()[visit % Modes().size()]});
        // What was still in the delay may come out during this time and is not looked at. After
        // it, the constant from the previous mode must be gone.
        Play(equalizer, std::vector<float>(equalizer.Latency()), 64);
        for (const float sample : Play(equalizer, std::vector<float>(70000), 64)) ASSERT_NEAR(sample, 0, 1e-9);
        Play(equalizer, std::vector<float>(70000, 0.5f), 64);
    }
}

TEST(Equalizer, ChannelsStayInStepWhenTheirNumberAndTheModeChange) {
    YEqualizerProcessor equalizer;
    for (const auto mode : Modes()) {
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 1, mode});
        Play(equalizer, std::vector<float>(40000, 0.5f), 64);
        // The second channel joins after the first has already played a constant. The comparison
        // starts at sample 0, so neither remains of that constant nor a different delay may tell
        // the two apart.
        equalizer.PrepareChannels(2);
        std::vector<float> left = Impulse(90000, 40000), right = left, out_left(90000), out_right(90000);
        float *inputs[] = {left.data(), right.data()}, *outputs[] = {out_left.data(), out_right.data()};
        equalizer.ProcessChannels(inputs, outputs, 90000);
        for (int i = 0; i < 90000; ++i) ASSERT_NEAR(out_left[i], out_right[i], 1e-4) << static_cast<int>(mode);
    }
}

TEST(Equalizer, ABandAboveHalfTheSampleRateStaysSteady) {
    for (const auto mode : Modes()) {
        for (const double rate : {8000.0, 22050.0, 32000.0}) {
            for (int type = 0; type < YAudioFilters::kBandFilterTypes; ++type) {
                YEqualizerProcessor equalizer;
                SwitchAllOff(equalizer);
                auto& band = equalizer.Bands()[9];
                // 18 kHz is above half of each of these sample rates.
                band = {.X = std::log10(18000.0), .Y = 6, .q = band.q, .type = static_cast<FilterType>(type)};
                equalizer.PrepareChannels(1);
                equalizer.SetProcessingSettings({rate, 1, mode});
                // A boost of 6 dB is a factor of 2, so anything above 2.1 would be a filter that
                // starts to swing up.
                for (const float sample : Play(equalizer, Impulse(90000, 0), 20000)) ASSERT_LE(std::fabs(sample), 2.1f);
                if (type > 3) continue;
                // Far below the band only type 1 still has its gain, as a low shelf does.
                EXPECT_NEAR(equalizer.ResponseDb(100), type == 1 ? 6 : 0, 0.1) << type << ", " << rate;
            }
        }
    }
}

TEST(Equalizer, SoundsAfterEachChangeLikeOneThatWasAlwaysSo) {
    using Settings = YEqualizerProcessor::Settings;
    using Bands = std::vector<BandPoint>;
    for (const auto mode : Modes()) {
        YEqualizerProcessor changing;
        Settings settings{.sample_rate = kRate, .mode = mode};
        YEqualizerBase::Listening listening;
        Bands bands = changing.Bands();
        changing.PrepareChannels(1);
        // Brings an equalizer to the current bands, listening and settings, whatever it had
        // before. The changing one comes from the previous step, the fresh one from its defaults,
        // and both must sound the same.
        const auto apply = [&](YEqualizerProcessor& equalizer) {
            equalizer.EditBands([&](std::span<BandPoint> edited) { std::ranges::copy(bands, edited.begin()); });
            equalizer.Listen(listening);
            equalizer.SetProcessingSettings(settings);
            return Play(equalizer, Impulse(100000, 30000), 1000);  // after all fades
        };
        // The order matters: the changes add up, and "changed while off" needs the band that the
        // step before it switched off.
        const std::pair<const char*, std::function<void()>> changes[] = {
            {"gain", [&] { bands[5].Y = 9; }},
            {"another band", [&] { bands[2] = {.X = 2.5, .Y = -9, .q = 0.5}; }},
            {"harmonics", [&] { bands[2].HarmonicsDepth = 0.7; }},
            {"one harmonic less", [&] { bands[2].HarmonicsOn[1] = false; }},
            {"type", [&] { bands[5].type = FilterType::LowPass; }},
            {"order", [&] { bands[5].Order = 2; }},
            {"dry/wet", [&] { settings.dry_wet = 0.4; }},
            {"sample rate", [&] { settings.sample_rate = 2 * kRate; }},
            {"upsampling", [&] { settings.upsampling = 2; }},
            {"listening to a band", [&] { listening = {.AutoListenEnabled = true, .ListenBand = 2}; }},
            {"listening to a frequency", [&] { listening.ListenAtFrequency = true; }},
            {"no more listening", [&] { listening = {}; }},
            {"off", [&] { bands[2].Enabled = false; }},
            {"changed while off", [&] { bands[2].Y = 3; }},
            {"on", [&] { bands[2].Enabled = true; }},
        };
        for (const auto& [name, change] : changes) {
            change();
            YEqualizerProcessor fresh;
            fresh.PrepareChannels(1);
            const auto heard = apply(changing), wanted = apply(fresh);
            for (size_t i = 0; i < heard.size(); ++i) {
                ASSERT_NEAR(heard[i], wanted[i], 1e-4)
                    << name << ", mode " << static_cast<int>(mode) << ", sample " << i;
            }
        }
    }
}

// Only the first band is on. A constant signal has played for long.
void SettleWithFlatShelf(YEqualizerProcessor& equalizer, double rate, YPhaseMode mode) {
    SwitchAllOff(equalizer);
    // A low shelf acts on a constant signal with its full gain, so the output level shows the gain
    // at each moment: 1 now, 3.98 at 12 dB.
    equalizer.Bands()[0] = {.X = 4, .q = equalizer.Bands()[0].q, .type = FilterType::LowShelf};
    equalizer.PrepareChannels(1);
    equalizer.SetProcessingSettings({rate, 1, mode});
    Play(equalizer, std::vector<float>(100000, 1), 64);
}

TEST(Equalizer, ASwitchIsHeardAsSoonAtEverySampleRate) {
    for (const auto mode : Modes()) {
        for (const double rate : {44100, 96000, 352800}) {
            YEqualizerProcessor equalizer;
            SettleWithFlatShelf(equalizer, rate, mode);
            equalizer.EditBands([](std::span<BandPoint> bands) { bands[0].Y = 12; });
            const auto out = Play(equalizer, std::vector<float>(static_cast<size_t>(rate / 10), 1), 64);
            // About the middle between 1 and 3.98. If it is never reached, the end of the 0.1 s
            // counts and the check fails.
            const auto half_way = std::ranges::find_if(out, [](float sample) { return sample > 2.5; });
            // The time is the same in seconds, so it is about 1235 samples at 44100 Hz and 9878 at
            // 352800 Hz. It is also far below the latency of the linear-phase edition, 32768 /
            // 44100 = 0.74 s: a change must not wait for the delay.
            EXPECT_NEAR(static_cast<double>(half_way - out.begin()) / rate, 0.028, 0.003)
                << "mode " << static_cast<int>(mode) << ", " << rate << " Hz";
        }
    }
}

TEST(Equalizer, ABandThatIsDraggedUpNeverJumpsBack) {
    for (const auto mode : Modes()) {
        for (const int steps : {1, 100}) {
            YEqualizerProcessor equalizer;
            SettleWithFlatShelf(equalizer, kRate, mode);
            float reached = 1;
            const auto play = [&](size_t samples) {
                const auto out = Play(equalizer, std::vector<float>(samples, 1), 64);
                // No sample may fall more than 1 % below the end of the previous stretch, also
                // where one filter is replaced by the next.
                EXPECT_GT(std::ranges::min(out), 0.99f * reached)
                    << "mode " << static_cast<int>(mode) << ", " << steps << " steps";
                reached = out.back();
            };
            // Either 12 dB at once or a hundred steps of 0.12 dB, each 1000 samples after the
            // last.
            for (int step = 1; step <= steps; ++step) {
                equalizer.EditBand(0, [&](BandPoint& band) { band.Y = 12.0 * step / steps; });
                play(1000);
            }
            play(2000);
            play(100000);
            EXPECT_NEAR(reached, 3.98, 0.02);
        }
    }
}

// It moves by 12 dB in a second.
TEST(Equalizer, AutomationNeverJumps) {
    // 700 blocks of 64 samples are 1.02 s. The remaining 800 leave room for the latency, which is
    // 512 blocks in the linear-phase edition, so the end of the move is heard too.
    constexpr int kBlock = 64, kLength = 700, kEnd = 1500;  // blocks
    for (const bool moves_band : {true, false}) {
        for (const auto mode : Modes()) {
            YEqualizerProcessor equalizer;
            SettleWithFlatShelf(equalizer, kRate, mode);
            equalizer.EditBand(0, [](BandPoint& band) { band.Y = 12; });
            double before = 20 * std::log10(Play(equalizer, std::vector<float>(100000, 1), kBlock).back());
            double highest_step = 0;
            for (int block = 0; block < kEnd; ++block) {
                const double share = std::max(1 - static_cast<double>(block) / kLength, 0.0);
                if (moves_band) {
                    // Written straight into the band and then announced, as opposed to EditBand,
                    // which the tests above use.
                    equalizer.Bands()[0].Y = 12 * share;
                    equalizer.NoteBandChange();
                } else {
                    equalizer.SetProcessingSettings({kRate, share, mode});
                }
                const double heard = 20 * std::log10(Play(equalizer, std::vector<float>(kBlock, 1), kBlock).back());
                // exchange hands back the level of the previous block and keeps this one for the
                // next. The gain moves by 12 / 700 = 0.017 dB per block, so 0.2 dB leaves room for
                // several blocks arriving at once, but not for a jump.
                highest_step = std::max(highest_step, std::fabs(heard - std::exchange(before, heard)));
            }
            EXPECT_LT(highest_step, 0.2) << (moves_band ? "a band" : "Dry/wet") << ", mode " << static_cast<int>(mode);
        }
    }
}

TEST(Equalizer, AnEventOfTheHostRightAfterAChoiceBringsNothingOfTheOldSlotBack) {
    constexpr int kFaded = 3000;  // samples
    for (const auto mode : Modes()) {
        for (const int delay : {0, 5000, 40000}) {
            YEqualizerProcessor equalizer;
            SettleWithFlatShelf(equalizer, kRate, mode);
            equalizer.EditBands([](std::span<BandPoint> bands) { bands[0].Y = 12; });
            Play(equalizer, std::vector<float>(100000, 1), 64);
            // The new choice goes from 12 dB to -12 dB, that is from 3.98 to 0.25.
            equalizer.EditBands([](std::span<BandPoint> bands) { bands[0].Y = -12; });
            std::vector<float> heard = Play(equalizer, std::vector<float>(delay, 1), 64);
            // The event arrives after the chosen delay, which may fall before, during or after the
            // time the first change needs. The level then goes to 1 and must not pass through the
            // old 3.98 again.
            equalizer.Bands()[0].Y = 0;
            equalizer.NoteBandChange();
            const std::vector<float> rest = Play(equalizer, std::vector<float>(100000, 1), 64);
            // Joined so that kFaded counts from the choice, not from the event.
            heard.insert(heard.end(), rest.begin(), rest.end());
            EXPECT_LT(*std::max_element(heard.begin() + kFaded, heard.end()), 1.2)
                << "mode " << static_cast<int>(mode) << ", " << delay << " samples";
            EXPECT_NEAR(heard.back(), 1, 0.01);
        }
    }
}

TEST(Equalizer, AHalfDryPassFilterHasItsLevelAtOnce) {
    constexpr double kCutoff = 1000, kTone = 1250;
    // One second holds 1250 whole periods, so the tone goes on without a break when it is played
    // again.
    std::vector<float> tone(44100);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = std::sin(static_cast<float>(2 * M_PI * kTone / kRate * i));
    for (const auto mode : Modes()) {
        for (const auto type : {FilterType::LowPass, FilterType::HighPass, FilterType::Notch}) {
            for (const int order : {0, 2}) {
                YEqualizerProcessor equalizer;
                SwitchAllOff(equalizer);
                equalizer.PrepareChannels(1);
                // With half of the signal dry, the level also depends on how the filter shifts the
                // tone against it, so a filter with the right gain and the wrong phase is noticed.
                equalizer.SetProcessingSettings({kRate, 0.5, mode});
                Play(equalizer, tone, 64);
                equalizer.EditBand(1, [&](BandPoint& band) {
                    band = {.X = std::log10(kCutoff), .q = band.q, .type = type, .Order = order};
                });
                const auto level = [&] {
                    const auto heard = Play(equalizer, tone, 64);
                    // The highest sample between 0.23 and 0.45 s, after the first fade.
                    return 20 * std::log10(*std::max_element(heard.begin() + 10000, heard.begin() + 20000));
                };
                const double at_once = level();
                // Played without a check, to give the final filter another second to settle.
                level();
                EXPECT_NEAR(at_once, level(), 0.2)
                    << "mode " << static_cast<int>(mode) << ", type " << static_cast<int>(type) << ", order " << order;
            }
        }
    }
}

// It rings in for longer than a change may take to be heard.
TEST(Equalizer, ASteepFilterLeavesNoHoleWhenSomethingElseChanges) {
    if (!kLinearPhaseEdition) GTEST_SKIP() << "nothing stands in for its filters";
    constexpr int kPeriod = 735;  // 60 Hz
    std::vector<float> tone(100 * kPeriod);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = std::sin(static_cast<float>(2 * M_PI / kPeriod * i));
    for (const auto mode : {YPhaseMode::LinearPhase, YPhaseMode::LinearPhaseFFT}) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        // The tone of 60 Hz lies far below this steep cutoff of 100 Hz. The wet half is almost
        // silent, so about 0.5 of the tone remains.
        const BandPoint steep{.X = 2, .q = equalizer.QScale().Default(), .type = FilterType::HighPass, .Order = 9};
        equalizer.Bands()[1] = steep;
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 0.5, mode});
        Play(equalizer, tone, 64);
        const auto expect_no_hole = [&](const char* change) {
            const auto heard = Play(equalizer, tone, 64);
            // Looks at each of the first 20 periods for itself, a third of a second, since a
            // maximum over the whole stretch would hide a short hole.
            for (size_t i = 0; i < 20 * kPeriod; i += kPeriod) {
                EXPECT_GT(*std::max_element(&heard[i], &heard[i + kPeriod]), 0.4)
                    << change << ", mode " << static_cast<int>(mode) << ", sample " << i;
            }
        };
        equalizer.EditBand(8, [](BandPoint& band) { band.Enabled = true; });
        expect_no_hole("another band is touched");
        equalizer.EditBand(8, [](BandPoint& band) { band.Enabled = false; });
        Play(equalizer, {tone.begin(), tone.begin() + 10 * kPeriod}, 64);
        // Both bands change in a single edit, so there is no moment without the filter. The sum of
        // the bands is the same as before and should sound so.
        equalizer.EditBands([&](std::span<BandPoint> bands) {
            bands[1].Enabled = false;
            bands[2] = steep;
        });
        expect_no_hole("a slot has it as another band");
    }
}

// It lay so much higher that what its filter remembers would be a long thump in the new one.
TEST(Equalizer, ABandThatIsReplacedByADeepOneLeavesNoThump) {
    constexpr int kLength = kRate / 4;
    std::vector<float> tone;
    for (int i = 0; i < 8 * kLength; ++i) tone.push_back(static_cast<float>(std::sin(2 * M_PI * 2400 * i / kRate)));
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        equalizer.Bands()[0] = {.X = std::log10(2400.0), .Y = 20, .q = equalizer.QScale().FromFilterQ(1)};
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 1, mode});
        Play(equalizer, tone, 64);
        // The boost of 20 dB moves from the tone down to 34 Hz, which leaves the tone at about 1
        // instead of 10.
        equalizer.EditBands([](std::span<BandPoint> bands) { bands[0].X = std::log10(34.0); });
        const auto heard = Play(equalizer, {tone.begin(), tone.begin() + kLength}, 64);
        // The first 62 ms are left to the fade.
        EXPECT_LT(*std::max_element(heard.begin() + kLength / 4, heard.end()), 1.2)
            << "mode " << static_cast<int>(mode);
    }
}

TEST(Equalizer, OneBrokenSampleIsSoonForgottenAlsoWhileABandMoves) {
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        equalizer.Bands()[1] = {.X = 2, .q = equalizer.QScale().Default(), .type = FilterType::HighPass, .Order = 1};
        equalizer.PrepareChannels(1);
        equalizer.SetProcessingSettings({kRate, 0.5, mode});
        Play(equalizer, std::vector<float>(100000), 64);
        // A filter with feedback would keep a NaN for ever, since each output goes into the next
        // one.
        Play(equalizer, {std::numeric_limits<float>::quiet_NaN()}, 1);
        float last = 0;
        for (int step = 0; step < 100; ++step) {
            // Each step is a new edit while the bad sample may still be in the delay. The 100000
            // samples played in all are about three times the latency.
            equalizer.EditBand(1, [](BandPoint& band) { band.X += 0.001; });
            last = Play(equalizer, std::vector<float>(1000), 64).back();
        }
        EXPECT_TRUE(std::isfinite(last)) << static_cast<int>(mode);
    }
}

TEST(Equalizer, ABandThatIsOnlyHeldSoundsAsBefore) {
    for (const auto mode : Modes()) {
        std::vector<float> heard[2];
        for (const bool held : {false, true}) {
            YEqualizerProcessor equalizer;
            equalizer.Bands()[3] = {.X = 2, .Y = 12, .q = equalizer.QScale().FromFilterQ(2)};
            equalizer.PrepareChannels(1);
            equalizer.SetProcessingSettings({kRate, 1, mode});
            Play(equalizer, PinkNoise(100000, 1), 64);
            // The band is named, but AutoListenEnabled stays off, so nothing may change. The
            // result is compared for equality, without a tolerance.
            if (held) equalizer.Listen({.ListenBand = 3});
            heard[held] = Play(equalizer, PinkNoise(10000, 2), 64);
        }
        EXPECT_EQ(heard[0], heard[1]) << static_cast<int>(mode);
    }
}

TEST(Equalizer, WhatIsHeardAloneKeepsItsLevel) {
    for (const auto mode : Modes()) {
        for (const YEqualizerBase::Listening& how :
             {YEqualizerBase::Listening{.AutoListenEnabled = true, .ListenBand = 0},
              YEqualizerBase::Listening{.ListenAtFrequency = true, .ListenFrequency = 2000, .ListenWidth = 0.3}}) {
            YEqualizerProcessor equalizer;
            equalizer.Bands()[0] = {.X = 3, .Y = -20, .q = equalizer.Bands()[0].q, .type = FilterType::LowShelf};
            equalizer.PrepareChannels(1);
            equalizer.SetProcessingSettings({kRate, 1, mode});
            Play(equalizer, PinkNoise(50000, 1), 64);
            equalizer.Listen(how);
            const auto heard = Play(equalizer, PinkNoise(100000, 2), 64);
            const auto level = [&](size_t from) {
                // Energy over 25000 samples. Both stretches are equally long, so the sums can be
                // compared directly.
                double energy = 0;
                for (size_t i = from; i < from + 25000; ++i) energy += heard[i] * heard[i];
                return 10 * std::log10(energy);
            };
            // The first stretch begins soon after the change, before the latency of the
            // linear-phase edition has passed; the second lies well beyond it.
            EXPECT_NEAR(level(5000), level(70000), 1) << static_cast<int>(mode) << how.ListenAtFrequency;
        }
    }
}

TEST(Equalizer, ListeningToABandLeavesTheRestOut) {
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        equalizer.Bands()[3] = {.X = 3, .Y = 6, .q = equalizer.QScale().FromFilterQ(2)};
        equalizer.PrepareChannels(1);
        equalizer.listening.AutoListenEnabled = true;
        equalizer.listening.ListenBand = 3;
        equalizer.SetProcessingSettings({kRate, 1, mode});
        // The peak that is on by default is left out, so only the band listened to has a section.
        EXPECT_EQ(equalizer.SectionCount(), 1);
        const double there = equalizer.ResponseDb(1000);
        EXPECT_NEAR(there, 6, 0.01) << static_cast<int>(mode);
        equalizer.SetProcessingSettings({kRate, 0.5, mode});
        // No dry signal may pass while listening. At half dry/wet it would otherwise leave 20 kHz
        // only about 6 dB down.
        EXPECT_LT(equalizer.ResponseDb(20000), there - 30) << static_cast<int>(mode);
    }
}

TEST(Equalizer, TheTailDoesNotDependOnTheMode) {
    for (const auto mode : Modes()) {
        YEqualizerProcessor equalizer;
        equalizer.Bands()[0].Enabled = true;  // a shelf beside the peak
        equalizer.SetProcessingSettings({kRate, 1, mode, 2});
        // The shelf and the default peak make two; the linear-phase edition counts one more in
        // each of its modes.
        EXPECT_EQ(equalizer.SectionCount(), kLinearPhaseEdition ? 3 : 2) << static_cast<int>(mode);
    }
}

TEST(Equalizer, HarmonicsRepeatABandUpToHalfTheSampleRate) {
    YEqualizerProcessor equalizer;
    SwitchAllOff(equalizer);
    auto& band = equalizer.Bands()[1];
    band = {.X = 3, .Y = 12, .q = equalizer.QScale().FromFilterQ(8), .HarmonicsDepth = 0.5};
    equalizer.SetProcessingSettings({kRate, 1, YPhaseMode::Normal});
    EXPECT_EQ(equalizer.SectionCount(), 5);  // 1, 2, 4, 8 and 16 kHz
    // Each harmonic has the depth times the gain of the one before: 12, 6 and then 3 dB at 4 kHz.
    EXPECT_NEAR(equalizer.ResponseDb(4000), 3, 0.2);
    band.HarmonicsLinear = true;
    // Index 0 is the first harmonic above the band, now at 2 kHz. Switching it off leaves the next
    // one at its 12 * 0.5 * 0.5 = 3 dB.
    band.HarmonicsOn[0] = false;
    // The band was changed through a reference, which the equalizer does not notice by itself.
    equalizer.Rebuild();
    EXPECT_NEAR(equalizer.ResponseDb(2000), 0, 1);
    EXPECT_NEAR(equalizer.ResponseDb(3000), 3, 0.5);
}

TEST(Equalizer, EachFieldOfABandIsHeardWhereItShouldBe) {
    const struct {
        const char* name;
        std::function<void(BandPoint&)> change;
        // With a depth of -0.5 the gains run 12, -6, 3 dB. The notch has no harmonics, and its
        // bottomless dip is entered as -30.
        std::array<double, 5> gains;  // at 500, 1000, 2000, 3000 and 4000 Hz
    } cases[] = {
        {"as it is", [](BandPoint&) {}, {0, 12, 12, 0, 12}},
        {"off", [](BandPoint& band) { band.Enabled = false; }, {0, 0, 0, 0, 0}},
        {"frequency", [](BandPoint& band) { band.X = std::log10(1500.0); }, {0, 0, 0, 12, 0}},
        {"gain", [](BandPoint& band) { band.Y = -6; }, {0, -6, -6, 0, -6}},
        {"type", [](BandPoint& band) { band.type = FilterType::Notch; }, {0, -30, 0, 0, 0}},
        {"harmonics", [](BandPoint& band) { band.HarmonicsDepth = -0.5; }, {0, 12, -6, 0, 3}},
        {"maximal count", [](BandPoint& band) { band.HarmonicsMaxCount = 1; }, {0, 12, 12, 0, 0}},
        {"semitones", [](BandPoint& band) { band.HarmonicsSemitones = 24; }, {0, 12, 0, 0, 12}},
        {"linear", [](BandPoint& band) { band.HarmonicsLinear = true; }, {0, 12, 12, 12, 12}},
        {"the second harmonic off", [](BandPoint& band) { band.HarmonicsOn[1] = false; }, {0, 12, 12, 0, 0}},
    };
    for (const auto& c : cases) {
        YEqualizerProcessor equalizer;
        SwitchAllOff(equalizer);
        BandPoint& band = equalizer.Bands()[1];
        // The high Q keeps each harmonic narrow, so a neighbour does not lift the frequencies
        // where 0 dB is expected.
        band = {.X = 3, .Y = 12, .q = equalizer.QScale().FromFilterQ(10), .HarmonicsDepth = 1};
        c.change(band);
        equalizer.SetProcessingSettings({kRate, 1, YPhaseMode::Normal});
        for (int i = 0; const double frequency : {500, 1000, 2000, 3000, 4000}) {
            // The notch may go towards minus infinity; the limit makes it comparable with the
            // table.
            const double heard = std::max(equalizer.ResponseDb(frequency), -30.0);
            EXPECT_NEAR(heard, c.gains[i++], 1.5) << c.name << ", " << frequency << " Hz";
        }
    }
}

}  // namespace
