// The vector primitives beside the loops one would write instead of calling them.
#ifndef __clang__
#pragma GCC optimize("O3")
#endif
#include "base/primitives/vector/vector.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <cstring>
#include <random>
#include <vector>

#include "base/primitives/pixel_blocks.h"
#include "bench.h"

namespace {

constexpr int32_t kCount = 512;  // an ordinary audio block

// Not 4096 bytes apart: the processor would take a store to one for a store to the other.
alignas(32) float a[2 * kCount + 40], b[2 * kCount + 40], out[2 * kCount + 40];
// Twice kCount has room for 512 complex numbers, real and imaginary parts in turn. The 40 more
// make 8512 bytes, 320 beyond twice 4096.
alignas(32) double doubles[2 * kCount + 40], double_out[2 * kCount];
alignas(32) int32_t integers[kCount];
alignas(32) int16_t shorts[kCount];
float result, other_result;
int32_t place;

void Prepare() {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> level(-1, 1);
    for (int i = 0; i < 2 * kCount; ++i) {
        // The double gets the value after it was rounded to float, so both precisions hold the
        // same numbers.
        doubles[i] = a[i] = level(random);
        b[i] = level(random);
    }
    // The integers use all 32 bits, and the shorts take the low 16 of the same number: 131071, or
    // 0x1FFFF, becomes -1.
    for (int i = 0; i < kCount; ++i) shorts[i] = static_cast<int16_t>(integers[i] = static_cast<int32_t>(random()));
}

using Run = void (*)();

// `plain` must stay a call of its own, as a primitive is.
void Compare(const char* name, Run primitive, Run plain) {
    new Benchmark(std::string("vector ") + name, [=](const std::string& title) {
        // Several cases change a or b in place, so the inputs are drawn again before each
        // benchmark. The seed is fixed, so they come out the same. The array out keeps what the
        // case before left in it.
        Prepare();
        const auto seconds = BestSeconds(
            [=] {
                primitive();
                Keep(out);
            },
            [=] {
                plain();
                Keep(out);
            });
        // The rate counts results, so a complex number is one sample although it takes two floats.
        ReportRate(title, seconds, "plain loop", kCount, "samples");
    });
}

// The statement runs with i from 0 to 511 in a function without captures, as Run requires.
#define LOOP(statement)                                 \
    [] {                                                \
        for (int32_t i = 0; i < kCount; ++i) statement; \
    }

const bool registered = [] {
    Compare(
        "add", [] { YSignal_Add_F32(a, b, out, kCount); }, LOOP(out[i] = a[i] + b[i]));
    // The sums in out grow from run to run, since nothing clears them in between.
    Compare(
        "add in place", [] { YSignal_AddInPlace_F32(a, out, kCount); }, LOOP(out[i] += a[i]));
    // So small a number leaves a float of ordinary size as it is: near 1 the neighbouring values
    // are about 1e-7 apart. Many repetitions therefore hardly move the input.
    Compare(
        "add constant", [] { YSignal_AddConstantInPlace_F32(1e-15f, a, kCount); }, LOOP(a[i] += 1e-15f));
    // The plain loop takes the first array from the second: with a = 0.25 and b = 1 it gives 0.75.
    Compare(
        "subtract", [] { YSignal_Subtract_F32(a, b, out, kCount); }, LOOP(out[i] = b[i] - a[i]));
    Compare(
        "multiply", [] { YSignal_Multiply_F32(a, b, out, kCount); }, LOOP(out[i] = a[i] * b[i]));
    Compare(
        "multiply-accumulate", [] { YSignal_MultiplyAccumulate_F32(a, b, out, kCount); }, LOOP(out[i] += a[i] * b[i]));
    // With -1 the values change sign at each run but keep their size, so repetition makes them
    // neither vanish nor overflow.
    Compare(
        "multiply constant", [] { YSignal_MultiplyConstantInPlace_F32(-1, a, kCount); }, LOOP(a[i] *= -1));
    Compare(
        "square", [] { YSignal_Square_F32(a, out, kCount); }, LOOP(out[i] = a[i] * a[i]));
    Compare(
        "abs", [] { YSignal_Abs_F32(a, out, kCount); }, LOOP(out[i] = std::fabs(a[i])));
    // The result goes to b, which holds the larger values after the first run and doesn't change
    // any more.
    Compare(
        "elementwise max", [] { YSignal_MaxElementwiseInPlace_F32(a, b, kCount); }, LOOP(b[i] = std::max(a[i], b[i])));
    // After the first run no negative value is left, so later runs have nothing to replace.
    Compare(
        "threshold", [] { YSignal_ThresholdBelowInPlace_F32(a, kCount, 0); }, LOOP(a[i] = std::max(a[i], 0.0f)));
    // The plain side is the C library's memset here, and memcpy in the copy below, not a written
    // loop.
    Compare(
        "zero", [] { YSignal_Zero_F32(out, kCount); }, [] { std::memset(out, 0, kCount * sizeof(float)); });
    Compare(
        "copy", [] { YSignal_Copy_F32(a, out, kCount); }, [] { std::memcpy(out, a, kCount * sizeof(float)); });
    Compare(
        "set", [] { YSignal_Set_F32(1, out, kCount); }, LOOP(out[i] = 1));
    // Two runs restore the original order, so the values stay the same set however often this
    // repeats.
    Compare(
        "reverse", [] { YSignal_ReverseInPlace_F32(a, kCount); }, [] { std::reverse(a, a + kCount); });
    Compare(
        "16-bit integers", [] { YSignal_Convert_I16ToF32(shorts, out, kCount); }, LOOP(out[i] = shorts[i]));
    Compare(
        "32-bit integers", [] { YSignal_Convert_I32ToF32(integers, out, kCount); },
        LOOP(out[i] = static_cast<float>(integers[i])));

    Compare(
        "max", [] { YSignal_Max_F32(a, kCount, &result); }, [] { result = *std::max_element(a, a + kCount); });
    // The plain side finds both in one pass, and the iterators are read afterwards.
    Compare(
        "min and max", [] { YSignal_MinMax_F32(a, kCount, &result, &other_result); },
        [] {
            const auto [min, max] = std::minmax_element(a, a + kCount);
            result = *min;
            other_result = *max;
        });
    // The place is stored within the index expression and then used to read the value. Among equal
    // values std::max_element gives the first.
    Compare(
        "max with place", [] { YSignal_MaxIndex_F32(a, kCount, &result, &place); },
        [] { result = a[place = static_cast<int32_t>(std::max_element(a, a + kCount) - a)]; });
    // Under strict floating-point rules the additions must stay in order, so the compiler can't
    // spread this sum over a vector unless it is allowed to reorder.
    Compare(
        "dot product", [] { YSignal_DotProduct_F32(a, b, kCount, &result); },
        [] {
            float sum = 0;
            for (int32_t i = 0; i < kCount; ++i) sum += a[i] * b[i];
            result = sum;
        });

    // Real and imaginary parts alternate, and i steps over pairs. With (1, 2) and (3, 4) the
    // result is 3 - 8 = -5 and 4 + 6 = 10.
    Compare(
        "complex multiply", [] { YSignal_Multiply_CF32(a, b, out, kCount); },
        [] {
            for (int32_t i = 0; i < 2 * kCount; i += 2) {
                const float real = a[i] * b[i] - a[i + 1] * b[i + 1], imaginary = a[i] * b[i + 1] + a[i + 1] * b[i];
                out[i] = real;
                out[i + 1] = imaginary;
            }
        });
    // Reads 1024 floats and writes 512: the pair (3, 4) gives 5.
    Compare(
        "magnitude", [] { YSignal_Magnitude_CF32(a, out, kCount); },
        LOOP(out[i] = std::sqrt(a[2 * i] * a[2 * i] + a[2 * i + 1] * a[2 * i + 1])));
    Compare(
        "magnitude, double", [] { YSignal_Magnitude_CF64(doubles, double_out, kCount); },
        LOOP(double_out[i] = std::sqrt(doubles[2 * i] * doubles[2 * i] + doubles[2 * i + 1] * doubles[2 * i + 1])));
    // The imaginary part comes first, as atan2 wants it; the pair (0, 1) gives pi / 2.
    Compare(
        "phase", [] { YSignal_Phase_CF32(a, out, kCount); }, LOOP(out[i] = std::atan2(a[2 * i + 1], a[2 * i])));
    return true;
}();

// Half of a window of 3840 x 2160 pixels: rows with a gap between them.
constexpr YSignal_Size2D kSize = {1920, 2160};
// The distance between rows in bytes, 15360, for pixels of four bytes. The plain loops below index
// whole pixels and therefore step by 3840.
constexpr int32_t kStep = 4 * 3840;

const Benchmark fill("pixel blocks fill", [](const std::string& name) {
    // The vector writes zeros to all its pixels, so the memory is already in place when the clock
    // starts.
    std::vector<uint32_t> image(3840 * 2160);
    const uint32_t colour = 0xFF102030;
    const auto seconds = BestSeconds(
        [&] {
            YSignal_Set2D_Pixel32(&colour, image.data(), kStep, kSize);
            Keep(image[0]);
        },
        [&] {
            // Only the first 1920 of the 3840 pixels in each row are written; the rest is the gap.
            for (int y = 0; y < kSize.height; ++y) std::fill_n(&image[y * 3840], kSize.width, colour);
            Keep(image[0]);
        });
    // 1920 * 2160 are 4147200 pixels, without the gaps.
    ReportRate(name, seconds, "std::fill of each row", kSize.width * kSize.height, "pixels");
});

const Benchmark copy("pixel blocks copy", [](const std::string& name) {
    std::vector<uint32_t> source(3840 * 2160, 1), image(3840 * 2160);
    const auto seconds = BestSeconds(
        [&] {
            YSignal_Copy2D_Pixel32(source.data(), kStep, image.data(), kStep, kSize);
            Keep(image[0]);
        },
        [&] {
            // Source and destination have the same row distance, so one offset serves both.
            for (int y = 0; y < kSize.height; ++y) std::copy_n(&source[y * 3840], kSize.width, &image[y * 3840]);
            Keep(image[0]);
        });
    ReportRate(name, seconds, "std::copy of each row", kSize.width * kSize.height, "pixels");
});

}  // namespace
