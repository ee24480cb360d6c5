/*
 * Tests an in-place FFT of real blocks whose length is a power of two. A spec is created for a
 * processor level, an order and a division flag, then passed to the forward and inverse
 * transforms, and freed by its owner. Accuracy is judged by the relative error against a
 * double-precision transform or spectra known in advance. Other tests demand identical bits across
 * addresses, work buffers and certain levels, and fix the error codes and buffer sizes. Blocks go
 * through the helpers by value, so an input can be reused for each level.
 */
#include "base/primitives/fft/fft.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <cstring>
#include <memory>
#include <numbers>
#include <random>
#include <string>
#include <vector>

#include "base/primitives/fft/fft_spec.h"
#include "base/primitives/level_harness.h"

namespace {

using Spec = std::unique_ptr<YSignal_FFTSpec, decltype([](YSignal_FFTSpec* spec) { YSignal_FFTFreeSpec_F32(spec); })>;
using Block = std::vector<float>;

// The result owns its spec and frees it through YSignal_FFTFreeSpec_F32. It must therefore not be
// given a spec that lives in the caller's memory and is freed by hand.
Spec MakeSpec(int level, int order, int32_t flag = kYSignalFftDivideNothing) {
    YSignal_FFTSpec* spec = nullptr;
    EXPECT_EQ(YSignal_FFTCreateSpec_F32(level, &spec, order, flag, 1), kYSignalOk);
    return Spec(spec);
}

// Passes no work buffer unless told to: the transforms make their own.
Block Forward(Block block, const Spec& spec, void* work = nullptr) {
    EXPECT_EQ(YSignal_FFTForwardInPlace_F32(block.data(), spec.get(), work), kYSignalOk);
    return block;
}

Block Inverse(Block block, const Spec& spec, void* work = nullptr) {
    EXPECT_EQ(YSignal_FFTInverseInPlace_F32(block.data(), spec.get(), work), kYSignalOk);
    return block;
}

Block Noise(int order) {
    // The seed depends on the order alone, so repeated calls give the same block and failures can
    // be reproduced.
    std::mt19937 random(order + 1);
    std::uniform_real_distribution<float> uniform(-1, 1);
    Block block(size_t{1} << order);
    for (float& value : block) value = uniform(random);
    return block;
}

// The packed spectrum in double precision.
std::vector<double> Reference(const Block& block) {
    // A radix-2 transform that needs no bit reversal: each pass reads x, writes y and swaps them,
    // so the bins come out in natural order in x. A single sample goes through no pass at all.
    const size_t length = block.size();
    std::vector<std::complex<double>> x(block.begin(), block.end()), y(length), turns(length);
    for (size_t i = 0; i < length; ++i) turns[i] = std::polar(1.0, -2 * std::numbers::pi * double(i) / double(length));
    for (size_t step = length / 2; step > 0; step /= 2, x.swap(y)) {  // transforms of points `step` apart, side by side
        for (size_t i = 0; i < length / 2; ++i) {
            const size_t k = i / step * step;
            const auto even = x[i + k], odd = x[i + k + step] * turns[k];
            y[i] = even + odd;
            y[i + length / 2] = even - odd;
        }
    }
    // For eight samples the layout is X0, X4, then real and imaginary parts of X1, X2 and X3. X0
    // and X4 are real for real input, so eight floats hold everything. A block of one sample has
    // no second entry.
    std::vector<double> packed{x[0].real()};
    if (length > 1) packed.push_back(x[length / 2].real());
    for (size_t k = 1; k < length / 2; ++k) packed.insert(packed.end(), {x[k].real(), x[k].imag()});
    return packed;
}

// The root of the mean squared error, against that of the values.
template <typename T>
double Error(const Block& actual, const std::vector<T>& expected) {
    double error = 0, power = 0;
    for (size_t i = 0; i < actual.size(); ++i) {
        error += std::pow(double(actual[i]) - double(expected[i]), 2);
        power += std::pow(double(expected[i]), 2);
    }
    return std::sqrt(error / power);
}

// Rounding errors of successive passes add up like a random walk, so the bound grows with the root
// of their number: 8e-8 for order 0 and 3.2e-7 for order 15.
double Bound(int order) { return 8e-8 * std::sqrt(order + 1); }

// Stops at FftBestLevel(), so levels above it are not run.
template <typename Check>
void ForAllLevels(Check check) {
    for (int level = 0; level <= FftBestLevel(); ++level) {
        SCOPED_TRACE("level " + std::to_string(level));
        check(level);
    }
}

}  // namespace

TEST(Fft, TransformsNoiseAndBringsItBack) {
    for (int order = 0; order <= 21; ++order) {
        SCOPED_TRACE("order " + std::to_string(order));
        const Block noise = Noise(order);
        const std::vector<double> expected = Reference(noise);
        ForAllLevels([&](int level) {
            // Dividing in the inverse leaves the spectrum unscaled, as Reference gives it, and
            // still restores the noise at its own size.
            const Spec spec = MakeSpec(level, order, kYSignalFftDivideInverse);
            const Block spectrum = Forward(noise, spec);
            EXPECT_LT(Error(spectrum, expected), Bound(order));
            EXPECT_LT(Error(Inverse(spectrum, spec), noise), Bound(order));
        });
    }
}

// The orders whose rows are large themselves. A few impulses have a spectrum that is known without a transform.
TEST(Fft, TransformsTheLargestBlocks) {
    // Order 27 is the largest accepted, as the test of refusals shows for 28. Its block alone
    // takes 4 * 2^27 bytes, or 512 MiB, which is why the blocks are moved and not copied below.
    const struct { int level, order; } cases[] = {{0, 24}, {FftBestLevel(), 27}};
    for (const auto& [level, order] : cases) {
        SCOPED_TRACE("level " + std::to_string(level));
        const size_t length = size_t{1} << order;
        std::mt19937 random(1);
        Block block(length);
        std::vector<size_t> places(8);
        // The eight places must differ, or fewer impulses would remain than the final count
        // expects. The fixed seed makes them the same in each run.
        for (size_t& place : places) block[place = random() % length] = 1;

        const Spec spec = MakeSpec(level, order, kYSignalFftDivideInverse);
        block = Forward(std::move(block), spec);
        for (int i = 0; i < 10000; ++i) {
            // Bins 0 and length / 2 are left out, since they share the first two slots and do not
            // follow the 2 * bin layout.
            const size_t bin = 1 + random() % (length / 2 - 1);
            std::complex<double> expected;
            for (const size_t place : places) {
                // The product is reduced in integers first. It stays below 2^53, and only its
                // remainder affects the angle, which would lose digits if it went through many
                // full turns.
                expected += std::polar(1.0, -2 * std::numbers::pi * double(place * bin % length) / double(length));
            }
            ASSERT_NEAR(block[2 * bin], expected.real(), 1e-5) << "bin " << bin;
            ASSERT_NEAR(block[2 * bin + 1], expected.imag(), 1e-5) << "bin " << bin;
        }
        block = Inverse(std::move(block), spec);
        for (const size_t place : places) EXPECT_NEAR(block[place], 1, 1e-5);
        // Exactly the eight impulses may stand out: samples that were zero must come back as
        // nearly zero.
        EXPECT_EQ(std::count_if(block.begin(), block.end(), [](float x) { return std::fabs(x) > 1e-5f; }), 8);
    }
}

TEST(Fft, PacksTheSpectrum) {
    // Order 2 is the smallest that has a bin at length / 4 apart from bin 0. There it coincides
    // with bin 1, and both pairs of cases name the same slots.
    for (const int order : {2, 4, 5, 6, 7, 10, 13, 18}) {
        SCOPED_TRACE("order " + std::to_string(order));
        const int length = 1 << order;
        const double half = length / 2;
        const auto wave = [&](int bin, double phase) {  // a cosine; a sine for a phase of a quarter
            Block block(length);
            for (int i = 0; i < length; ++i) {
                // Phase is measured in turns. Subtracting a quarter turn makes the cosine a sine.
                const double turn = double(int64_t{i} * bin % length) / length - phase;
                block[i] = static_cast<float>(std::cos(2 * std::numbers::pi * turn));
            }
            return block;
        };
        // Each wave fills a single slot. Bin b has its real part in slot 2 * b, so for length 16
        // the middle bin 4 is in slots 8 and 9. A wave puts half the length, here 8, into its bin,
        // while the constant and the Nyquist wave put in the full 16.
        const struct {
            const char* name;
            Block block;
            int slot;
            double value;
        } cases[] = {
            {"constant", wave(0, 0), 0, 2 * half},
            {"Nyquist", wave(length / 2, 0), 1, 2 * half},
            {"cosine", wave(1, 0), 2, half},
            {"sine", wave(1, 0.25), 3, -half},  // the exponent is negative
            {"middle cosine", wave(length / 4, 0), length / 2, half},
            {"middle sine", wave(length / 4, 0.25), length / 2 + 1, -half},
        };
        ForAllLevels([&](int level) {
            const Spec spec = MakeSpec(level, order);
            for (const auto& [name, block, slot, value] : cases) {
                SCOPED_TRACE(name);
                // The other slots are expected to be zero, so energy that leaks into them counts
                // as error too.
                std::vector<double> expected(length);
                expected[slot] = value;
                EXPECT_LT(Error(Forward(block, spec), expected), Bound(order));
            }
        });
    }
}

TEST(Fft, DividesAsTheFlagSays) {
    for (const int order : {1, 3, 6, 10, 13, 19}) {
        SCOPED_TRACE("order " + std::to_string(order));
        const double length = 1 << order;
        // The field forward is the scale after one transform, both that after the round trip. For
        // order 10, dividing both ways gives 1 / 32 and then 1, while dividing nothing returns the
        // noise 1024 times as large.
        const struct {
            int32_t flag;
            double forward, both;
        } cases[] = {{kYSignalFftDivideForward, 1 / length, 1},
                     {kYSignalFftDivideInverse, 1, 1},
                     {kYSignalFftDivideBoth, 1 / std::sqrt(length), 1},
                     {kYSignalFftDivideNothing, 1, length}};
        const Block noise = Noise(order);
        ForAllLevels([&](int level) {
            // The undivided spectrum of the same level serves as the reference, so the test is
            // about the factor and not about the transform.
            const Block plain = Forward(noise, MakeSpec(level, order));
            for (const auto& [flag, forward, both] : cases) {
                SCOPED_TRACE("flag " + std::to_string(flag));
                const Spec spec = MakeSpec(level, order, flag);
                const Block spectrum = Forward(noise, spec), back = Inverse(spectrum, spec);
                std::vector<double> expected(plain.begin(), plain.end());
                for (double& value : expected) value *= forward;
                EXPECT_LT(Error(spectrum, expected), Bound(order));
                expected.assign(noise.begin(), noise.end());
                for (double& value : expected) value *= both;
                EXPECT_LT(Error(back, expected), Bound(order));
            }
        });
    }
}

TEST(Fft, PassesASingleSampleThroughUntouched) {
    const uint32_t bits = 0xFFC12345;  // a NaN with a message
    Block block(1);
    // Copies the pattern itself; assigning the integer would convert it to a number. Comparing by
    // bits is needed as well, because a NaN is not equal to itself.
    std::memcpy(block.data(), &bits, 4);
    const Spec spec = MakeSpec(FftBestLevel(), 0);
    ExpectSameBits(Inverse(Forward(block, spec), spec), block);
}

// Wherever block and work buffer lie and whoever brings the buffer. GuardedVector sees what is written beside them.
TEST(Fft, GivesTheSameBitsAtAnyAddress) {
    for (const int order : {0, 1, 3, 5, 6, 7, 8, 9, 10, 14, 19}) {
        SCOPED_TRACE("order " + std::to_string(order));
        const Block noise = Noise(order);
        ForAllLevels([&](int level) {
            const Spec spec = MakeSpec(level, order, kYSignalFftDivideBoth);
            // These come from calls without a work buffer. The loop below supplies one and must
            // reproduce them exactly.
            const Block spectrum = Forward(noise, spec), back = Inverse(spectrum, spec);
            int32_t bytes = -1;
            ASSERT_EQ(YSignal_FFTGetBufferSize_F32(spec.get(), &bytes), kYSignalOk);
            for (const int gap : {0, 4, 8, 12}) {
                // The gaps run in opposite directions, 0 with 12 and 4 with 8, so block and work
                // buffer are displaced differently.
                GuardedVector<float> block(noise, gap), work(bytes / 4, 12 - gap);
                ASSERT_EQ(YSignal_FFTForwardInPlace_F32(block.data(), spec.get(), work.data()), kYSignalOk);
                ExpectSameBits(block.Get(), spectrum);
                ASSERT_EQ(YSignal_FFTInverseInPlace_F32(block.data(), spec.get(), work.data()), kYSignalOk);
                ExpectSameBits(block.Get(), back);
            }
        });
    }
}

// Levels with the same plan differ in their vectors only: a project sounds the same on either processor.
TEST(Fft, GivesTheSameBitsWithVectorsOfAnyWidth) {
    for (int order = 0; order <= 20; ++order) {
        SCOPED_TRACE("order " + std::to_string(order));
        const Block noise = Noise(order);
        const auto expect_equal = [&](int level, int other) {
            // The second level is always the higher one, so testing it alone decides whether the
            // pair can run.
            if (other > FftBestLevel()) return;
            const Spec a = MakeSpec(level, order), b = MakeSpec(other, order);
            const Block spectrum = Forward(noise, a);
            ExpectSameBits(Forward(noise, b), spectrum);
            // Both inverses start from the same spectrum, so a difference in the forward transform
            // cannot show up here a second time.
            ExpectSameBits(Inverse(spectrum, b), Inverse(spectrum, a));
        };
        expect_equal(2, 3);
        expect_equal(4, 5);
        // For small orders even levels with different numbers must agree: 0 with 5 up to order 4,
        // and 1 with 5 up to order 7.
        if (order <= 4) expect_equal(0, 5);
        if (order <= 7) expect_equal(1, 5);
    }
}

TEST(Fft, RefusesWhatItCannotDo) {
    // A recognisable pointer that is never followed. A refused call must leave the caller's
    // variable exactly as it was.
    YSignal_FFTSpec* const untouched = reinterpret_cast<YSignal_FFTSpec*>(8);
    const struct {
        int32_t order, flag, status;
    } cases[] = {{-1, 2, -15}, {-1, 3, -15}, {31, 2, -15}, {28, 2, -15}, {30, 8, -15},
                 {28, 3, -16}, {10, 0, -16}, {10, 3, -16}, {0, 16, -16}};
    for (const auto& [order, flag, status] : cases) {
        YSignal_FFTSpec* spec = untouched;
        EXPECT_EQ(YSignal_FFTCreateSpec_F32(&spec, order, flag, 1), status) << order << ", " << flag;
        EXPECT_EQ(spec, untouched);
    }
    // The null pointer is reported ahead of the bad order and the bad flag.
    EXPECT_EQ(YSignal_FFTCreateSpec_F32(nullptr, 99, 3, 1), -8);
    int32_t bytes = 77;
    // For the sizes it is different: an order of 31 is reported before the null pointers, but a
    // null pointer before the bad flag. The 77 in bytes must survive the failure.
    EXPECT_EQ(YSignal_FFTGetSpecSize_F32(0, 31, 2, 1, nullptr, nullptr, nullptr), -15);
    EXPECT_EQ(YSignal_FFTGetSpecSize_F32(0, 10, 3, 1, &bytes, nullptr, &bytes), -8);

    const Spec spec = MakeSpec(FftBestLevel(), 10);
    EXPECT_EQ(YSignal_FFTGetBufferSize_F32(spec.get(), nullptr), -8);
    EXPECT_EQ(YSignal_FFTForwardInPlace_F32(nullptr, spec.get(), nullptr), -8);
    EXPECT_EQ(YSignal_FFTInverseInPlace_F32(nullptr, spec.get(), nullptr), -8);

    float block[1] = {3};
    // All fields are zero, so it does not carry the mark of a valid spec and is refused with -17,
    // while a null spec gives -8.
    YSignal_FFTSpec wrong{};
    const struct {
        YSignal_FFTSpec* spec;
        int32_t status;
    } specs[] = {{nullptr, -8}, {&wrong, -17}};
    for (const auto& [bad, status] : specs) {
        EXPECT_EQ(YSignal_FFTFreeSpec_F32(bad), status);
        EXPECT_EQ(YSignal_FFTGetBufferSize_F32(bad, &bytes), status);
        EXPECT_EQ(YSignal_FFTForwardInPlace_F32(block, bad, nullptr), status);
        EXPECT_EQ(YSignal_FFTInverseInPlace_F32(block, bad, nullptr), status);
    }
    EXPECT_EQ(YSignal_FFTForwardInPlace_F32(nullptr, &wrong, nullptr), -17);  // its kind is looked at first
    EXPECT_EQ(bytes, 77);
    EXPECT_EQ(block[0], 3);
}

// Pins the sizes in bytes, which callers who bring their own memory rely on; a new field or table
// layout shows up here. A work size of 0 means that no buffer is needed. Otherwise it is mostly
// the block plus 32 bytes, as in 4 * 2^10 + 32 = 4128, but order 19 at level 1 makes do with far
// less than its block.
TEST(FftSpec, HasItsSizes) {
    const struct {
        int level, order;
        int32_t spec, setup, work;
    } cases[] = {
        {0, 0, 168, 0, 0},
        {0, 5, 168, 0, 0},
        {4, 4, 168, 0, 0},
        {1, 5, 320, 0, 0},
        {0, 6, 448, 0, 0},
        {4, 6, 448, 0, 0},
        {4, 7, 1344, 0, 544},
        {0, 10, 8960, 0, 0},
        {1, 10, 8960, 0, 4128},
        {5, 10, 8960, 0, 4128},
        {0, 11, 17664, 2112, 0},
        {4, 11, 17664, 2112, 8224},
        {0, 13, 69888, 8256, 0},
        {1, 19, 4587776, 524352, 131104},
        {4, 18, 2228480, 262208, 1048608},
    };
    for (const auto& [level, order, spec, setup, work] : cases) {
        SCOPED_TRACE("level " + std::to_string(level) + ", order " + std::to_string(order));
        int32_t sizes[3];
        ASSERT_EQ(YSignal_FFTGetSpecSize_F32(level, order, 2, 1, &sizes[0], &sizes[1], &sizes[2]), kYSignalOk);
        EXPECT_EQ(sizes[0], spec);
        EXPECT_EQ(sizes[1], setup);
        EXPECT_EQ(sizes[2], work);
        // Sizes can be asked for at a level above the best one, but no spec is made for it here.
        // At the other levels the spec itself must report the same work size.
        if (level > FftBestLevel()) continue;
        int32_t bytes = -1;
        EXPECT_EQ(YSignal_FFTGetBufferSize_F32(MakeSpec(level, order).get(), &bytes), kYSignalOk);
        EXPECT_EQ(bytes, work);
    }
}

// In memory of the caller's own, at an odd address, it stays inside and works like any other.
TEST(FftSpec, FitsItsSize) {
    for (int order = 0; order <= 20; ++order) {
        SCOPED_TRACE("order " + std::to_string(order));
        const Block noise = Noise(order);
        ForAllLevels([&](int level) {
            int32_t bytes, setup_bytes, work_bytes;
            YSignal_FFTGetSpecSize_F32(level, order, 1, 1, &bytes, &setup_bytes, &work_bytes);
            // GuardedVector notices writes outside either area, so a size that is reported too
            // small fails here.
            GuardedVector<char> memory(bytes, 1), setup(setup_bytes, 1);
            YSignal_FFTSpec* spec = nullptr;
            ASSERT_EQ(YSignal_FFTInitSpec_F32(level, &spec, order, 1, 1, memory.data(), setup.data()), kYSignalOk);
            Block block = noise;
            EXPECT_EQ(YSignal_FFTForwardInPlace_F32(block.data(), spec, nullptr), kYSignalOk);
            // The spec in borrowed memory must give the same bits as one the library allocated
            // with the same level, order and flag.
            ExpectSameBits(block, Forward(noise, MakeSpec(level, order, 1)));
            // The raw pointer is deliberately not put into a Spec, which would free it once more
            // at the end of the scope. Freeing succeeds once and leaves the memory marked as no
            // longer a spec, so the second call is refused.
            EXPECT_EQ(YSignal_FFTFreeSpec_F32(spec), kYSignalOk);
            EXPECT_EQ(YSignal_FFTFreeSpec_F32(spec), kYSignalWrongKind);  // the memory is still ours
        });
    }
}
