/*
 * Checks the buffering pieces that let audio code work with blocks of any size, mostly by feeding
 * a ramp or tone and comparing sample by sample. On a ramp a sample's value tells its original
 * place, so a shift by one is visible at once. The frame-based classes get subclasses that leave
 * the spectrum alone or only look at it, so differences can come only from cutting and rejoining
 * frames.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "base/dsp/array_queue.h"
#include "base/dsp/audio_files/resample.h"
#include "base/dsp/delay.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/spectral/fft_processor.h"
#include "base/dsp/spectral/fft_reader.h"
#include "base/dsp/vector_block.h"

// What lies between blocks of different sizes: queues, delays, overlapping frames.

namespace {

// From single samples to blocks longer than the longest delay and than a frame of 1024, so that
// one call may have to finish several frames.
constexpr int kBlockSizes[] = {1, 7, 64, 100, 256, 1000, 4097};

std::vector<float> Ramp(int count, float first = 1) {
    std::vector<float> values(static_cast<size_t>(count));
    std::iota(values.begin(), values.end(), first);
    return values;
}

TEST(ArrayQueue, DelaysByWhatItHoldsAndRefusesToRunDry) {
    YArrayQueue<float> queue;
    // The zeros put in first are the delay: each transfer adds as many samples as it takes, so the
    // count stays at 512.
    queue.PushValue(0, 512);
    auto samples = Ramp(640);
    for (int i = 0; i < 640; i += 64) queue.Transfer(samples.data() + i, samples.data() + i, 64);
    EXPECT_EQ(samples[511], 0);
    EXPECT_EQ(samples[512], 1);
    EXPECT_EQ(samples[639], 128);
    std::vector<float> out(600);
    EXPECT_THROW(queue.Pop(out.data(), 513), YException);
    // The refused Pop must not have taken a part of the samples.
    EXPECT_EQ(queue.Count(), 512);
}

TEST(Delay, DelaysByItsLengthWhateverTheBlocks) {
    const auto input = Ramp(10000);
    for (const int length : {1, 15, 100, 1000}) {
        for (const int block : kBlockSizes) {
            YAudioFilters::Delay apart, in_place;
            apart.SetLength(length);
            in_place.SetLength(length);
            std::vector<float> output(input.size()), same = input;
            for (int i = 0; i < 10000; i += block) {
                const int count = std::min(block, 10000 - i);
                apart.Process(input.data() + i, output.data() + i, count);
                // In place, a block longer than the delay needs input from the same buffer it is
                // writing to, which must be saved before it is overwritten.
                in_place.Process(same.data() + i, same.data() + i, count);
            }
            for (int i = 0; i < 10000; ++i) ASSERT_EQ(output[i], i < length ? 0 : input[i - length]) << length;
            ASSERT_EQ(output, same);
        }
    }
}

TEST(Delay, ANewLengthStretchesWhatIsBuffered) {
    YAudioFilters::Delay delay;
    delay.SetLength(1000);
    auto ramp = Ramp(1000, 0);
    EXPECT_EQ(delay.Write(ramp.data(), 1000), 1);
    EXPECT_TRUE(delay.SetLength(500));
    std::vector<float> half(500);
    delay.Peek(half.data(), 500);
    // Both ends are kept, so 999 steps are spread over 499: sample 1 becomes about 2.002 and
    // sample 499 stays 999.
    for (int i = 0; i < 500; ++i) ASSERT_NEAR(half[i], i * 999.0 / 499, 0.01);
    // The result tells whether the length changed.
    EXPECT_FALSE(delay.SetLength(500));
    // With no delay a sample must pass straight through.
    delay.SetLength(0);
    float sample = 5;
    delay.Process(&sample, &sample, 1);
    EXPECT_EQ(sample, 5);
}

TEST(ResampleLinear, KeepsBothEnds) {
    float values[] = {1, 3, 0};
    // The third element is only room to grow. The old end, 3, moves there and 2 is interpolated
    // between, so it must be read before it is overwritten.
    YResampleLinearInPlace(values, 2, 3);
    EXPECT_EQ(values[1], 2);
    EXPECT_EQ(values[2], 3);
    float five[] = {1, 2, 3, 4, 5};
    YResampleLinearInPlace(five, 5, 3);
    EXPECT_EQ(five[1], 3);
    EXPECT_EQ(five[2], 5);
}

TEST(MovingSum, IsTheSumOfTheLastSamples) {
    const auto samples = Ramp(5);
    YMovingSum one_by_one(4), at_once(4);
    for (const float sample : samples) one_by_one.Feed(&sample, 1);
    // One block longer than the window must leave the same state as single samples: 2 + 3 + 4 + 5
    // = 14.
    at_once.Feed(samples.data(), 5);
    EXPECT_EQ(one_by_one.Sum(), 14);
    EXPECT_EQ(at_once.Sum(), 14);
    for (YMovingSum* sum : {&one_by_one, &at_once}) {
        sum->Scale(0.5f);
        sum->Feed(samples.data(), 1);
        // Scaling must reach the stored samples too. The 2 that now drops out counts as 1, giving
        // 7 - 1 + 1 = 7; with only the sum scaled it would be 6.
        EXPECT_EQ(sum->Sum(), 0.5 * (14 - samples[1]) + samples[0]);
    }
}

TEST(VectorBlock, ClampTurnsNaNIntoTheLowerLimit) {
    // NaN fails every comparison, so the order of operands decides what a clamp makes of it. The
    // fifth value checks what is left over after a group of four.
    float values[] = {NAN, -9, 9, 0.5f, NAN};
    YVectorClamp(values, 5, -1, 1);
    EXPECT_EQ(values[0], -1);
    EXPECT_EQ(values[1], -1);
    EXPECT_EQ(values[2], 1);
    EXPECT_EQ(values[3], 0.5f);
    EXPECT_EQ(values[4], -1);
}

class UnchangedSpectrum : public YAudioFFTProcessor {
    void OnSpectrum(int32_t, float*) override {}
};

TEST(FFTProcessor, KeepsTheLevelWithASecondWindow) {
    UnchangedSpectrum processor;
    processor.SetFrame(1024, 8, true);
    // A constant input makes any ripple from the overlapping windows visible.
    const std::vector<float> input(4096, 1);
    std::vector<float> output(input.size());
    processor.Process(input.data(), output.data(), 4096);
    for (int i = 1024; i < 4096; ++i) ASSERT_NEAR(output[i], 1, 1e-3);
}

TEST(FFTProcessor, GivesAnUntouchedSignalBackOneFrameLater) {
    std::vector<float> input(20000);
    for (size_t i = 0; i < input.size(); ++i) input[i] = static_cast<float>(std::sin(0.05 * static_cast<double>(i)));
    for (const int block : kBlockSizes) {
        UnchangedSpectrum processor;
        std::vector<float> output(input.size());
        for (int i = 0; i < 20000; i += block) {
            processor.Process(input.data() + i, output.data() + i, std::min(block, 20000 - i));
        }
        // The first frame's worth of output comes before any input could be returned, so it must
        // be silent.
        for (int i = 0; i < 1024; ++i) ASSERT_NEAR(output[i], 0, 2e-6);
        for (int i = 1024; i < 20000; ++i) ASSERT_NEAR(output[i], input[i - 1024], 2e-6) << block;
    }
}

class CountingReader : public YAudioFFTReader {
public:
    int frames = 0, loudest_bin = 0;

private:
    void OnSpectrum(int32_t size, float* spectrum) override {
        ++frames;
        float loudest = 0;
        // Bins are pairs of real and imaginary part. Bin 0 is left out, as it holds no tone.
        for (int k = 1; k < size / 2; ++k) {
            const float power = std::hypot(spectrum[2 * k], spectrum[2 * k + 1]);
            if (power > loudest) loudest = power, loudest_bin = k;
        }
    }
};

TEST(FFTReader, SeesOverlappingFrames) {
    CountingReader reader;
    std::vector<float> tone(10000);
    // 37 whole periods in 4096 samples put the tone exactly on bin 37.
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = static_cast<float>(std::sin(2 * M_PI * 37 / 4096 * i));
    reader.Write(tone.data(), 10000);
    // Without overlap 10000 samples hold two full frames of 4096, with 1808 left over.
    EXPECT_EQ(reader.frames, 2);
    EXPECT_EQ(reader.loudest_bin, 37);
    reader.SetFrame(4096, 0.5);
    reader.Write(tone.data(), 4096);
    EXPECT_EQ(reader.frames, 3);
    reader.Write(tone.data(), 4096);
    // Frames now start 2048 samples apart, so these 4096 samples complete two, where the write
    // before completed one.
    EXPECT_EQ(reader.frames, 5);
}

}  // namespace
