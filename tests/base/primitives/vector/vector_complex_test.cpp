/*
 * Checks complex multiplication, magnitude and phase at the processor levels against references
 * computed in plain C++. A complex number is stored as two neighbouring elements, real part first,
 * so a vector of count numbers holds 2 * count elements. Multiplication and the magnitude of
 * doubles have to match bit by bit, while the magnitude and phase of floats have a small
 * tolerance. The phases of zeros, infinities and NaN come from a table, because they differ in
 * places from those of the C library.
 */
#include <xmmintrin.h>

#include <limits>
#include <numbers>

#include "base/primitives/level_harness.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

constexpr int kCount = 70;
constexpr float kInfinity = std::numeric_limits<float>::infinity(), kNaN = std::numeric_limits<float>::quiet_NaN();
constexpr float kPi = std::numbers::pi_v<float>;

TEST(VectorComplex, MultiplyRoundsEachProduct) {
    const auto a = RandomValues<float>(2 * kCount, 10, 1), b = RandomValues<float>(2 * kCount, 10, 2);
    std::vector<float> expected(2 * kCount);
    // Here i is the place of a real part and i + 1 that of its imaginary part: 1 + 2i times 3 + 4i
    // gives 1 * 3 - 2 * 4 = -5 and 1 * 4 + 2 * 3 = 10. Both products are rounded before they are
    // added, whereas a fused multiply-add rounds once and may differ in the last bit.
    for (int i = 0; i < 2 * kCount; i += 2) {
        expected[i] = a[i] * b[i] - a[i + 1] * b[i + 1];
        expected[i + 1] = a[i] * b[i + 1] + a[i + 1] * b[i];
    }
    SweepLevels(LEVELS_OF(YSignal_Multiply_CF32), [&](auto multiply, int count, int gap) {
        GuardedVector<float> x(Start(a, 2 * count), gap), y(Start(b, 2 * count)), apart(2 * count);
        EXPECT_EQ(multiply(x.data(), y.data(), apart.data(), count), 0);
        ExpectSameBits(apart.Get(), Start(expected, 2 * count));
        // The destination may be the first operand itself. A level that stored the new real part
        // before it had read the old one for the imaginary part would fail here.
        multiply(x.data(), y.data(), x.data(), count);
        ExpectSameBits(x.Get(), Start(expected, 2 * count));
    });
}

TEST(VectorComplex, Magnitudes) {
    auto numbers = RandomValues<float>(2 * kCount, 30);
    // Every tenth number becomes zero. The tolerance below is relative, so for these the result
    // must be exactly zero.
    for (int i = 0; i < 2 * kCount; i += 20) numbers[i] = numbers[i + 1] = 0;
    SweepLevels(LEVELS_OF(YSignal_Magnitude_CF32), [&](auto magnitude, int count, int gap) {
        GuardedVector<float> source(Start(numbers, 2 * count), gap), destination(count);
        EXPECT_EQ(magnitude(source.data(), destination.data(), count), 0);
        const auto result = destination.Get();
        for (int i = 0; i < count; ++i) {
            const double exact = std::hypot(double{numbers[2 * i]}, double{numbers[2 * i + 1]});
            ASSERT_NEAR(result[i], exact, exact * 1.5e-7) << i;
        }
    });
    // A float has 24 significant bits, so the square of a widened one needs at most 48 and is
    // exact in a double. Only the sum and the root are rounded, which is why comparing bits is
    // possible whether or not a level fuses its operations.
    const std::vector<double> doubles(numbers.begin(), numbers.end());
    SweepLevels(LEVELS_OF(YSignal_Magnitude_CF64), [&](auto magnitude, int count, int gap) {
        GuardedVector<double> source(Start(doubles, 2 * count), gap), destination(count);
        EXPECT_EQ(magnitude(source.data(), destination.data(), count), 0);
        std::vector<double> expected(count);
        for (int i = 0; i < count; ++i) {
            expected[i] = std::sqrt(doubles[2 * i] * doubles[2 * i] + doubles[2 * i + 1] * doubles[2 * i + 1]);
        }
        ExpectSameBits(destination.Get(), expected);
    });
}

// Against the C library, for numbers of every direction and size: subnormal ones and quotients beyond the range of a
// float are among them.
TEST(VectorComplex, Phases) {
    std::vector<float> numbers = RandomValues<float>(2 * kCount, 140);
    SweepLevels(LEVELS_OF(YSignal_Phase_CF32), [&](auto phase, int count, int gap) {
        GuardedVector<float> source(Start(numbers, 2 * count), gap), destination(count);
        EXPECT_EQ(phase(source.data(), destination.data(), count), 0);
        const auto result = destination.Get();
        for (int i = 0; i < count; ++i) {
            // The tolerance is absolute: floats near pi are about 2.4e-7 apart, so a result there
            // may be off by less than two steps.
            ASSERT_NEAR(result[i], std::atan2(double{numbers[2 * i + 1]}, double{numbers[2 * i]}), 4.4e-7)
                << numbers[2 * i] << ", " << numbers[2 * i + 1];
        }
    });
}

// Zeros, infinities and NaN at levels 1 to 4, alone and beside ordinary numbers.
TEST(VectorComplex, PhasesOfSpecialNumbers) {
    // Where both parts are zero the phase is +0 whatever their signs, while std::atan2 would give
    // pi for a real part of -0. Likewise an infinite real part with -1 gives +0 and not -0. A NaN
    // in either part gives the positive quiet NaN, even when the input has its sign set.
    const struct {
        float real, imaginary, phase;
    } cases[] = {
        {1, 0, 0},
        {1, -0.0f, -0.0f},
        {-1, 0, kPi},
        {-1, -0.0f, -kPi},
        {0, 1, kPi / 2},
        {-0.0f, 1, kPi / 2},
        {0, -5, -kPi / 2},
        {0, 0, 0},
        {-0.0f, 0, 0},
        {0, -0.0f, 0},
        {-0.0f, -0.0f, 0},
        {kInfinity, -1, 0},
        {kInfinity, 1, 0},
        {-kInfinity, 1, kPi},
        {-kInfinity, -kInfinity, -2.3561945f},
        {3, kInfinity, kPi / 2},
        {-3, -kInfinity, -kPi / 2},
        {kInfinity, kInfinity, 0.785398185f},
        {0, kInfinity, kPi / 2},
        {-kNaN, 1, kNaN},
        {-kNaN, kInfinity, kNaN},
        {1, -kNaN, kNaN},
        {0, -kNaN, kNaN},
        {-kInfinity, kNaN, kNaN},
    };
    for (int level = 1; level <= YSignal_ProcessorLevel; ++level) {
        const auto phase = LEVELS_OF(YSignal_Phase_CF32)[level];
        for (const auto& [real, imaginary, expected] : cases) {
            SCOPED_TRACE(testing::Message() << "level " << level << ": " << real << ", " << imaginary);
            // Five numbers, with the special one at places 2 and 4: once among the first four and
            // once as the single number left after them. The ordinary neighbours must not be
            // disturbed, which phases[0] of 1 + 2i stands for.
            const float numbers[] = {1, 2, 3, 4, real, imaginary, 5, 6, real, imaginary};
            std::vector<float> phases(5);
            phase(numbers, phases.data(), 5);
            ExpectSameBits(std::vector{phases[2], phases[4]}, std::vector{expected, expected});
            EXPECT_NEAR(phases[0], std::atan2(2.0, 1.0), 4.4e-7);
            // Bit 0x01 is the invalid flag and 0x10 the underflow flag. They are sticky, so a flag
            // raised for an earlier row or level would still be seen here.
            EXPECT_EQ(_mm_getcsr() & 0x11, 0u) << "the invalid and underflow flags stay behind";
        }
    }
}

TEST(VectorComplex, RefusesNullAndEmptyVectors) {
    ExpectRefusals(LEVELS_OF(YSignal_Multiply_CF32));
    ExpectRefusals(LEVELS_OF(YSignal_Magnitude_CF32));
    ExpectRefusals(LEVELS_OF(YSignal_Magnitude_CF64));
    ExpectRefusals(LEVELS_OF(YSignal_Phase_CF32));
}

}  // namespace
