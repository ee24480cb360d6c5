/*
 * Plays known signals through the gain effect inside its adapter and compares the samples that
 * come out with ones worked out by hand. The tests cover what the adapter adds around the effect:
 * cutting blocks, gliding parameters, locking, bypass, channel modes, oversampling, levels and
 * stored projects. Most of them read the left channel that Play returns, and some also the gains
 * and positions that the effect has logged. Settings that shape the processing are followed by
 * InitProcessing, and the effect's static members are set before the plug-in is built.
 */
#include <gmock/gmock.h>

#include <thread>

#include "audio/adapter/gain_effect.h"
#include "support/allocations.h"

// A whole plug-in around a small effect, driven as a host does.

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

namespace {

// A step of 0.05 radians gives a period of about 126 samples, or 382 Hz at 48000 Hz. That is low
// enough for the resampling filters to leave its level alone.
std::vector<float> Sine(int count, double level = 0.5) {
    std::vector<float> samples(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) samples[i] = static_cast<float>(level * std::sin(0.05 * i));
    return samples;
}

class Processing : public testing::Test {
protected:
    // The static members outlive a test, so they go back to their defaults here, also when an
    // assertion has ended the test early.
    ~Processing() override {
        GainEffect::latency = 0;
        GainEffect::input_groups = 1;
    }
};

TEST_F(Processing, GivesTheSameStreamForAnyBlockSize) {
    GainEffect::latency = 100;
    const auto input = Sine(10000);
    // 64, 1000 and 4097 are shorter and longer than the latency, and 4097 leaves a last block of
    // 1806, so the delay has to carry over block borders of many kinds.
    for (const int block : {1, 64, 1000, 4097}) {
        GainPlugin plugin;
        plugin.SetParameter(0, 0.5, false);
        EXPECT_EQ(plugin.ReportedLatency(), 100);
        const auto output = plugin.Play(input, block);
        for (int i = 0; i < 10000; ++i) ASSERT_NEAR(output[i], i < 100 ? 0 : 0.5f * input[i - 100], 1e-6) << block;
    }
}

TEST_F(Processing, IsSilentWhileTheSettingsChangeUnlessItRendersOffline) {
    GainPlugin plugin;
    const std::vector<float> input(64, 0.5f);
    std::vector<float> output;
    {
        const YAudioPlugin::ConfigurationGuard loading(plugin);
        // The guard belongs to this thread, so the block has to come from another one, as a host's
        // audio thread would.
        std::thread([&] { output = plugin.Play(input, 64); }).join();
        EXPECT_THAT(output, Each(0));
        std::thread([&] { output = plugin.Play(input, 64, false); }).join();
        // Play fills the left output with 0.25 beforehand. A locked plug-in must leave that as it
        // is when adding, whereas in place it has to write silence.
        EXPECT_THAT(output, Each(0.25f));  // nothing is added
        EXPECT_TRUE(plugin.Gain().seen.empty());
    }
    // Offline, a block may take its time: it has to wait for the guard and then deliver the real
    // signal instead of silence.
    plugin.SetOffline(true);
    std::thread renderer;
    {
        const YAudioPlugin::ConfigurationGuard loading(plugin);
        renderer = std::thread([&] { output = plugin.Play(input, 64); });
        // Gives the renderer time to run into the guard while it is still held.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    // Joined outside the guard's scope, because a renderer that waits for the guard could not
    // finish inside it. The output may be read only after this.
    renderer.join();
    EXPECT_THAT(output, Each(0.5f));
}

TEST_F(Processing, ManyControllersMakeABlockNoLaterThanOneWhileTheSettingsChange) {
    constexpr int kBlock = 9600;  // 200 ms
    GainPlugin plugin;
    std::thread([&] { plugin.Play(Sine(kBlock), kBlock); }).join();
    const YAudioPlugin::ConfigurationGuard loading(plugin);
    const auto start = std::chrono::steady_clock::now();
    std::thread([&] {
        const uint8_t controller[] = {0xB0, 1, 64};
        for (int i = 0; i < 100; ++i) plugin.ProcessMIDIEvent(0, controller);
    }).join();
    // If each of the 100 events waited for the length of a block, that would take 100 * 200 ms =
    // 20 s. One second leaves room for a few such waits at most.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(Processing, AddsToTheOutputsWhenTheHostAsksForIt) {
    for (const bool bypass : {false, true}) {
        GainPlugin plugin;
        plugin.settings_.limiter = true;  // limits what is added, not the sum
        plugin.InitProcessing();
        plugin.SetBypass(bypass);
        // With the 0.25 already in the output the sum peaks near 1.15. A limiter that worked on
        // the sum would cut it, while 0.9 alone passes untouched.
        const auto input = Sine(256, 0.9);
        const auto output = plugin.Play(input, 64, false);
        for (int i = 0; i < 256; ++i) ASSERT_NEAR(output[i], 0.25f + input[i], 1e-6);
    }
}

TEST_F(Processing, KeepsMainInputAndSideChainApart) {
    GainEffect::input_groups = 2;
    GainPlugin plugin;
    EXPECT_EQ(plugin.Description().input_names.Join(", ").UTF8(), "In L, In R, Sidechain L, Sidechain R");
    // Each group now brings one channel. The expected values show that it is copied to both sides:
    // 0.5 on left and right, and 0.75 in both channels of the side-chain.
    plugin.HostSetup().inputs = 1;  // mono tracks
    std::vector<float> main(64, 0.5f), side(64, 0.75f), left(64), right(64);
    // The remaining pointers are null, among them the second channels of both groups.
    float* inputs[kYMaxChannels] = {main.data()};
    float* outputs[kYMaxChannels] = {left.data(), right.data()};
    inputs[kYGroupSize] = side.data();
    plugin.ProcessBlock(inputs, outputs, 64, true);
    EXPECT_THAT(left, Each(0.5f));
    EXPECT_THAT(right, Each(0.5f));
    EXPECT_THAT(plugin.Gain().side_chain, Each(0.75f));
    // A side-chain that the host has not connected must reach the effect as silence, not as a null
    // pointer or as the last block's samples.
    inputs[kYGroupSize] = nullptr;
    plugin.ProcessBlock(inputs, outputs, 64, true);
    EXPECT_THAT(plugin.Gain().side_chain, Each(FloatNear(0, 1e-9f)));
}

TEST_F(Processing, MovesAParameterInAStraightLineThroughALongBlock) {
    GainPlugin plugin;
    plugin.settings_.gliding_block_size = 256;
    auto& seen = plugin.Gain().seen;
    const auto play = [&](double value, int count) {
        seen.clear();
        plugin.SetParameter(0, value, false);
        plugin.Play(Sine(count), count);
        // The parameter reads as the value that was set, although the glide's last piece has not
        // reached it yet.
        EXPECT_EQ(plugin.GetParameter(0), value);
    };
    plugin.Transport() = {.tempo = 120, .position = 10, .sample_rate = 48000};
    play(0.2, 1024);
    EXPECT_THAT(seen, ElementsAre(0.2f));  // the first block begins with the current value
    plugin.Gain().positions.clear();
    play(0.6, 1024);
    // 1024 samples make four pieces of 256, and 0.2 to 0.6 in four steps is 0.1 a piece. Each
    // piece has the value at its beginning, so the last one is at 0.5 and the target is due with
    // the next block.
    EXPECT_THAT(seen, ElementsAre(0.2f, FloatNear(0.3f, 1e-6f), FloatNear(0.4f, 1e-6f), FloatNear(0.5f, 1e-6f)));
    const double piece = 256 * 2 / 48000.0;  // two quarter notes a second
    EXPECT_THAT(plugin.Gain().positions, ElementsAre(10, 10 + piece, 10 + 2 * piece, 10 + 3 * piece));
    // The pieces get positions of their own, but the host's transport must be as it was
    // afterwards.
    EXPECT_EQ(plugin.Transport().position, 10);
    // A block no longer than one piece has no room for a glide and takes the new value at once.
    play(0.8, 256);
    EXPECT_THAT(seen, ElementsAre(0.8f));
    play(0.8, 1024);  // and not back to where the last glide has ended
    EXPECT_THAT(seen, ElementsAre(0.8f));
}

TEST_F(Processing, CutsBlocksThatAreTooLongForTheEffect) {
    GainPlugin plugin;
    plugin.settings_.longest_effect_block = 256;
    plugin.Transport() = {.tempo = 120, .position = 10, .sample_rate = 48000};
    // 600 samples are cut into 256, 256 and 88. No parameter has moved, so the cuts come from the
    // length limit alone, and at gain 1 the output equals the input.
    const auto input = Sine(600);
    EXPECT_THAT(plugin.Play(input, 600), Pointwise(FloatNear(1e-6f), input));
    const double piece = 256 * 2 / 48000.0;
    EXPECT_THAT(plugin.Gain().positions, ElementsAre(10, 10 + piece, 10 + 2 * piece));
    EXPECT_EQ(plugin.Transport().position, 10);
}

TEST_F(Processing, TemporaryParametersGlideUntilTheyGo) {
    struct Parameter : YAutomationAdapter {
        explicit Parameter(std::vector<double>& steps) : steps(steps) {}
        // A quiet call is a step of a glide and is logged; the other kind sets the target, which
        // GetParameter returns. Steps therefore do not change what the play function below reads.
        void SetParameter(int32_t, double value, bool quiet) override {
            if (quiet) {
                steps.push_back(value);
            } else {
                target = value;
            }
        }
        double GetParameter(int32_t) override { return target; }
        YString GetParameterName(int32_t) override { return "Temporary"; }
        bool IsParameterInterpolated(int32_t) override { return true; }
        std::vector<double>& steps;
        double target = 0;
    };
    // The using-declarations make these members of the base class accessible to the test.
    struct Plugin : GainPlugin {
        using GainPlugin::automation_;
        using GainPlugin::DestroyTemporaryAutomationAdapters;
        using GainPlugin::RebuildAutomationTable;
    } plugin;
    plugin.settings_.gliding_block_size = 256;
    std::vector<double> steps;
    plugin.automation_.Add(std::make_unique<Parameter>(steps), true);
    plugin.RebuildAutomationTable();
    const auto play = [&] {
        // Index 0 is the gain, so the added parameter has index 1. Its target flips between 0 and
        // 1 with each call.
        plugin.SetParameter(1, 1 - plugin.GetParameter(1), false);
        plugin.Play(Sine(512), 512);
    };
    play();  // begins with the current value
    play();
    // Both blocks together: 1 is the first target, and the way from there to 0 leads over 0.5,
    // because 512 samples make two pieces of 256.
    EXPECT_THAT(steps, ElementsAre(1, 0.5, 0));
    // The temporary parameter can be set and glides, yet it is not counted among the plug-in's
    // parameters.
    EXPECT_EQ(plugin.GetParameterCount(), 1);
    plugin.DestroyTemporaryAutomationAdapters();
    // Index 1 no longer exists now. Setting and reading it must do no harm, and no step may reach
    // the adapter that is gone.
    play();
    EXPECT_EQ(steps.size(), 3);
}

TEST_F(Processing, LosesNoChangeThatArrivesInABlock) {
    GainPlugin plugin;
    plugin.settings_.gliding_block_size = 256;
    // A first block takes its values without a glide, so one is played before the change that is
    // to glide.
    plugin.Play(Sine(512), 512);
    plugin.SetParameter(0, 0.5, false);
    // Arrives while the glide to 0.5 is under way. The adapter must neither overwrite it when the
    // glide ends nor jump to it.
    plugin.Gain().in_block = [&] { plugin.SetParameter(0, 0.25, false); };
    plugin.Play(Sine(512), 512);
    EXPECT_EQ(plugin.GetParameter(0), 0.25);
    plugin.Gain().in_block = nullptr;
    plugin.Gain().seen.clear();
    plugin.Play(Sine(512), 512);
    // The glide to 0.5 was completed first. The new one starts there, and its second piece is
    // halfway to 0.25: (0.5 + 0.25) / 2 = 0.375.
    EXPECT_THAT(plugin.Gain().seen, ElementsAre(0.5f, FloatNear(0.375f, 1e-6f)));  // goes on where it was

    // While the effect is just applying another one
    plugin.SetParameter(0, 0.5, false);
    plugin.Gain().in_update = [&] {
        plugin.Gain().in_update = nullptr;
        plugin.SetParameter(0, 0.75, false);
    };
    // Two blocks of 32: the update for the first has already read 0.5 when the hook sets 0.75, so
    // the second has to bring the new value at the latest.
    plugin.Play(Sine(64), 32);
    EXPECT_EQ(plugin.Gain().seen.back(), 0.75f);
}

TEST_F(Processing, TakesNoNoiseForSound) {
    GainPlugin plugin;
    std::vector<float> input(64, 0.5f);
    input[0] = -2e5f;  // a buffer that nobody has filled
    // One absurd sample condemns the block: the 63 good ones are silenced with it.
    EXPECT_THAT(plugin.Play(input, 64), Each(FloatNear(0, 1e-9f)));
}

TEST_F(Processing, RecoversFromAFailedBlock) {
    GainPlugin plugin;
    const std::vector<float> input(64, 0.5f);
    plugin.Play(input, 64);
    plugin.SetParameter(0, 0.5, false);
    plugin.Gain().in_block = [] { throw YException("Broken."); };
    // The effect has already written its outputs when the hook throws, so this silence is the
    // adapter's doing. The exception must not get through to the host.
    EXPECT_THAT(plugin.Play(input, 64), Each(0));
    plugin.Gain().in_block = nullptr;
    EXPECT_THAT(plugin.Play(input, 64), Each(0.25f));
}

TEST_F(Processing, BypassDelaysTheInputAndStaysInStepWithTheEffect) {
    GainEffect::latency = 500;
    GainPlugin plugin;
    plugin.SetParameter(0, 0.5, false);
    auto input = Sine(3000, 0.2);
    // The input now lies between 0.1 and 0.5, so the division by it further down is sound.
    for (float& sample : input) sample += 0.3f;  // so that each sample shows its gain
    auto played = input;
    for (int i = 0; i < 3000; i += 100) {
        // Bypass is on for the output samples 1000 to 1999. The latency stays at 500 throughout,
        // so the two paths can be compared with the same input sample.
        plugin.SetBypass(i >= 1000 && i < 2000);
        std::vector<float> block(input.begin() + i, input.begin() + i + 100);
        block = plugin.Play(block, 100);
        std::copy(block.begin(), block.end(), played.begin() + i);
    }
    double before = 0.5;
    for (int i = 500; i < 3000; ++i) {
        const double gain = played[i] / input[i - 500];
        const bool fading = i >= 1000 && i % 1000 < 480;  // 10 ms
        // A fade covers 0.5 in 480 samples, about 0.001 a sample, so twice that is allowed. The
        // exchange returns the previous gain and keeps this one for the next round.
        ASSERT_NEAR(gain, std::exchange(before, gain), 0.002) << i;
        if (!fading) {
            ASSERT_NEAR(gain, i >= 1000 && i < 2000 ? 1 : 0.5, 1e-5) << i;
        }
    }
}

TEST_F(Processing, ChannelModesTouchOnlyTheirPart) {
    // The mid of this signal is (1 + 0.5) / 2 = 0.75 and the side (1 - 0.5) / 2 = 0.25. Mono
    // halves the mid alone: 0.375 + 0.25 = 0.625 on the left, 0.375 - 0.25 = 0.125 on the right.
    // In the modes with Zero the part that is not processed is dropped.
    const struct {
        YChannelMode mode;
        float left, right;  // of a signal with 1 on the left and 0.5 on the right, at half gain
    } cases[] = {
        {YChannelMode::LeftRight, 0.5f, 0.25f},
        {YChannelMode::Left, 0.5f, 0.5f},
        {YChannelMode::Right, 1, 0.25f},
        {YChannelMode::Mono, 0.625f, 0.125f},
        {YChannelMode::Stereo, 0.875f, 0.625f},
        {YChannelMode::MonoStereo, 0.5f, 0.25f},
        {YChannelMode::LeftRightNegative, 0.5f, -0.25f},
        {YChannelMode::LeftZeroRight, 0.5f, 0},
        {YChannelMode::RightZeroLeft, 0, 0.25f},
        {YChannelMode::MonoZeroStereo, 0.375f, 0.375f},
        {YChannelMode::StereoZeroMono, 0.125f, -0.125f},
    };
    GainEffect::latency = 10;
    for (const auto& c : cases) {
        SCOPED_TRACE(kYChannelModeNames.ToName(static_cast<int>(c.mode)).UTF8());
        GainPlugin plugin;
        plugin.SetParameter(0, 0.5, false);
        plugin.settings_.channel_mode = c.mode;
        plugin.InitProcessing();
        std::vector<float> left(64, 1), right(64, 0.5f);
        float* inputs[kYMaxChannels] = {left.data(), right.data()};
        plugin.ProcessBlock(inputs, inputs, 64, true);
        // Sample 9 is the last one within the latency of 10. A part that passes by the effect has
        // to be delayed too, or it would show up here.
        EXPECT_NEAR(left[9], 0, 1e-6);
        EXPECT_NEAR(right[9], 0, 1e-6);
        EXPECT_NEAR(left[10], c.left, 1e-6);
        EXPECT_NEAR(right[10], c.right, 1e-6);
    }
}

TEST_F(Processing, AChannelThatPassesThroughStaysInStepWithTheOthers) {
    // Counted at the effect's rate, so it is 400, 200 or 100 samples for the host. It divides
    // evenly by the three factors.
    GainEffect::latency = 400;
    const std::vector<float> input = Sine(5000);
    for (const int upsampling : {1, 2, 4}) {
        GainPlugin plugin(44100);
        plugin.SetParameter(0, 0.5, false);
        plugin.settings_.channel_mode = YChannelMode::Left;
        plugin.settings_.upsampling = upsampling;
        plugin.InitProcessing();
        std::vector<float> left = input, right = input;
        float* channels[kYMaxChannels] = {left.data(), right.data()};
        plugin.ProcessBlock(channels, channels, 5000, true);
        for (int i = 2000; i < 5000; ++i) {
            // The sine changes by up to 0.025 a sample, so being one sample out of step would
            // exceed the tolerance of 0.003.
            ASSERT_NEAR(right[i], input[i - plugin.ReportedLatency()], 0.003) << upsampling << ", " << i;
            ASSERT_NEAR(left[i], 0.5f * right[i], 0.003) << upsampling << ", " << i;
        }
    }
}

TEST_F(Processing, OversamplingKeepsTheSignalAndTellsItsLatency) {
    const struct {
        double rate;
        int factor;
        bool high_quality;
        // The effect's own tail of 100 samples is 50 for the host at factor 2 and 25 at factor 4;
        // the other summand belongs to the resampling. The effect has no latency here, so that
        // column is the resampling's alone.
        int latency, tail;
    } cases[] = {{44100, 2, false, 0, 1024 + 50},
                 {44100, 4, false, 0, 1024 + 25},
                 {44100, 2, true, 768, 256 + 50},
                 {44100, 4, true, 384, 128 + 25},
                 {96000, 4, true, 1536, 512 + 25}};
    const auto input = Sine(20000);
    for (const auto& c : cases) {
        GainPlugin plugin(c.rate);
        plugin.Gain().tail = 100;
        plugin.settings_.high_quality_upsampling = c.high_quality;
        plugin.settings_.upsampling = c.factor;
        plugin.InitProcessing();
        EXPECT_EQ(plugin.ReportedLatency(), c.latency);
        EXPECT_EQ(plugin.GetTailLength(), c.tail);
        plugin.Gain().tail = -1;
        // A tail of -1 is handed on as it is, neither scaled nor added to.
        EXPECT_EQ(plugin.GetTailLength(), -1);
        const auto output = plugin.Play(input, 480);
        double largest = 0;
        for (int i = 15000; i < 20000; ++i) largest = std::max(largest, std::fabs(double(output[i])));
        EXPECT_NEAR(largest, 0.5, 0.01);
        // In normal quality the reported latency is 0 and only the level is compared, not the
        // waveform.
        if (!c.high_quality) continue;
        for (int i = 15000; i < 20000; ++i) ASSERT_NEAR(output[i], input[i - c.latency], 0.003) << c.factor;
    }
}

TEST_F(Processing, NormalQualityFiltersBeforeAndBehindTheEffect) {
    for (const bool behind : {true, false}) {
        GainPlugin plugin(44100);
        plugin.settings_.high_quality_upsampling = false;
        plugin.Gain().needs_downsampling_filter = behind;
        plugin.SetUpsampling(4);
        std::vector<float> input(20000);
        // 20 kHz lies just below half the sample rate of 44100 Hz, at the edge of the filters.
        for (int i = 0; i < 20000; ++i) input[i] = static_cast<float>(std::sin(2 * M_PI * 20000 / 44100 * i));
        const auto output = plugin.Play(input, 480);
        double energy = 0;
        // Scaled so that an unfiltered sine of amplitude 1 gives 1: its mean square is 0.5, over
        // 10000 samples. One filter leaves 0.5 of that and two leave 0.25.
        for (int i = 10000; i < 20000; ++i) energy += output[i] * output[i] / 5000.0;
        EXPECT_NEAR(energy, behind ? 0.25 : 0.5, 0.03);  // each filter halves it at its edge
    }
}

TEST_F(Processing, TheDifferenceIsWhatTheEffectHasChanged) {
    GainEffect::latency = 100;
    const auto input = Sine(5000);
    const struct {
        int upsampling, latency;
        YChannelMode mode;
    } cases[] = {
        {1, 100, YChannelMode::LeftRight}, {1, 100, YChannelMode::Mono}, {4, 384 + 25, YChannelMode::LeftRight}};
    for (const auto& c : cases) {
        GainPlugin plugin(44100);
        plugin.SetParameter(0, 0.25, false);
        plugin.settings_.difference_output = true;
        plugin.settings_.channel_mode = c.mode;
        plugin.settings_.upsampling = c.upsampling;
        plugin.InitProcessing();
        EXPECT_EQ(plugin.ReportedLatency(), c.latency);
        const auto output = plugin.Play(input, 480);
        // Processed minus original is 0.25 - 1 = -0.75 times the input. Both channels are equal,
        // so there is no side signal and Mono gives the same. The original must be delayed by the
        // full latency, or the difference would not cancel to this.
        for (int i = 2000; i < 5000; ++i) ASSERT_NEAR(output[i], -0.75f * input[i - c.latency], 0.003) << i;
    }
}

TEST_F(Processing, GainCompensationAndLimiterHoldTheLevel) {
    GainPlugin plugin(44100);
    plugin.settings_.gain_compensation = plugin.settings_.limiter = true;
    plugin.SetParameter(0, 0.25, false);
    plugin.InitProcessing();
    const auto input = Sine(44100 * 4);
    const auto output = plugin.Play(input, 512);
    double largest = 0;
    // Three seconds are left for the compensation to settle. Without it the peak would be 0.5 *
    // 0.25 = 0.125.
    for (int i = 44100 * 3; i < 44100 * 4; ++i) largest = std::max(largest, std::fabs(double(output[i])));
    EXPECT_NEAR(largest, 0.5, 0.02);
    GainPlugin loud;
    loud.settings_.limiter = true;
    loud.InitProcessing();
    // The input peaks at 4. The limit holds from the first sample on, with no time granted for an
    // attack.
    for (const float sample : loud.Play(Sine(10000, 4), 64)) ASSERT_LE(std::fabs(sample), 0.9943f);
}

TEST_F(Processing, ABlockAllocatesNothing) {
    GainEffect::latency = 100;
    GainPlugin plugin;
    const auto input = Sine(512);
    // What is set up once may allocate here, before the counter is reset.
    for (int i = 0; i < 2; ++i) plugin.Play(input, 512);
    std::vector<float> left = input, right = input;
    float* channels[kYMaxChannels] = {left.data(), right.data()};
    plugin.SetParameter(0, 0.1, false);
    allocations = 0;
    const uint8_t note[] = {0x90, 60, 100};
    plugin.ProcessMIDIEvent(0, note);
    plugin.ProcessBlock(channels, channels, 512, true);
    // Changed between the blocks, so that the second one has a new value to move to while
    // allocations are counted.
    plugin.SetParameter(0, 0.9, false);
    plugin.ProcessBlock(channels, channels, 512, true);
    EXPECT_EQ(allocations, 0);
}

TEST_F(Processing, ProjectsComeBackAndDamagedOnesChangeNothing) {
    GainPlugin saved, loaded;
    saved.SetParameter(0, 0.3, false);
    saved.SetBypass(true);
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(saved.StoreToChunk(chunk));
    ASSERT_TRUE(loaded.LoadFromChunk(chunk.data(), chunk.size()));
    EXPECT_NEAR(loaded.GetParameter(0), 0.3, 1e-12);
    EXPECT_TRUE(loaded.IsBypassed());
    EXPECT_EQ(loaded.ReportedLatency(), saved.ReportedLatency());

    // Differs from the 0.3 in the chunk and the 0.1 in the broken ones, so a value that was taken
    // over in part would show.
    loaded.SetParameter(0, 0.7, false);
    const std::string broken[] = {"",
                                  "no mark-up",
                                  "<html a='1'/>",
                                  "<settings parametergain='0.1'",
                                  "<settings parametergain='0.1' Bypass='0' damaged='1'/>",
                                  std::string(chunk.begin(), chunk.begin() + static_cast<long>(chunk.size()) / 2)};
    // The fifth one is well-formed and is refused by the effect itself, which throws at the
    // damaged attribute. Its gain and bypass must not stick either. The last one is the first half
    // of the valid chunk.
    for (const auto& bytes : broken) {
        EXPECT_FALSE(loaded.LoadFromChunk(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size())) << bytes;
        EXPECT_NEAR(loaded.GetParameter(0), 0.7, 1e-12);
        EXPECT_TRUE(loaded.IsBypassed());
    }
}

TEST_F(Processing, AProjectTellsWhichSurroundChannelsAreProcessed) {
    struct SurroundPlugin : GainPlugin {
        // Makes a group as wide as a surround set, with one channel for each of the eight flags.
        SurroundPlugin() { description_.channels_per_group = kYGroupSize; }
    } saved, loaded;
    saved.settings_.channel_mode = YChannelMode::Surround;
    // An irregular pattern, so that flags stored in reverse or shifted would not match.
    saved.settings_.surround_enabled = {true, false, true, true, false, true, true, true};
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(saved.StoreToChunk(chunk));
    ASSERT_TRUE(loaded.LoadFromChunk(chunk.data(), chunk.size()));
    EXPECT_EQ(loaded.settings_.channel_mode, YChannelMode::Surround);
    EXPECT_EQ(loaded.settings_.surround_enabled, saved.settings_.surround_enabled);
}

TEST_F(Processing, NeedsAnEffect) {
    // Answers 0 to whatever it is asked, so no effect comes out of it, and the constructor has to
    // throw.
    const YEffectInterface nothing = [](void*, int64_t, YArgumentSet*) -> int64_t { return 0; };
    EXPECT_THROW(YAudioEffectPluginToAudioPluginAdapter(nothing, "", ""), YException);
}

}  // namespace
