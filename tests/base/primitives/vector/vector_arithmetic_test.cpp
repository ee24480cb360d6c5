/*
 * Checks the elementwise vector operations at each processor level against one-line scalar
 * formulas. Values mixes ordinary numbers with awkward ones, Each turns them into the expected
 * result once at full length, and the sweeps run every function on the front part of the data at
 * varying lengths and addresses. Results are compared bit by bit, so the levels must agree even on
 * the sign of zero. Only the threshold has a formula that depends on the level, and it therefore
 * loops over the levels itself.
 */
#include <limits>

#include "base/primitives/level_harness.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

constexpr int kCount = 70;
constexpr float kInfinity = std::numeric_limits<float>::infinity();

// Values of all sizes with everything in between that a sloppy vector path gets wrong.
template <typename T = float>
std::vector<T> Values() {
    auto values = RandomValues<T>(kCount, 100);
    const T odd[] = {T(-0.0),
                     T(0),
                     T(kInfinity),
                     T(-kInfinity),
                     std::numeric_limits<T>::quiet_NaN(),
                     std::numeric_limits<T>::denorm_min(),
                     std::numeric_limits<T>::max(),
                     T(1)};
    // Every third element is replaced, 24 in all, so each of the eight odd values occurs three
    // times among ordinary neighbours: NaN stands at 12, 36 and 60.
    for (size_t i = 0; i < kCount; i += 3) values[i] = odd[i / 3 % std::size(odd)];
    return values;
}

// Takes the vector by value, so the caller's input survives for the call under test. The formula
// also gets the index, through which it reaches a second operand.
template <typename T, typename Formula>
std::vector<T> Each(std::vector<T> values, Formula formula) {
    for (size_t i = 0; i < values.size(); ++i) values[i] = formula(values[i], i);
    return values;
}

TEST(VectorArithmetic, TwoVectorsGiveAThirdAtEveryLevelLengthAndAddress) {
    const auto a = Values(), b = RandomValues<float>(kCount, 100, 2);
    const struct {
        std::array<decltype(&YSignal_Add_F32), 5> levels;
        // The operands come in the order of the call, and subtraction takes the first from the
        // second: x = 3 and y = 5 give 2.
        float (*formula)(float a, float b);
    } cases[] = {
        {LEVELS_OF(YSignal_Add_F32), [](float x, float y) { return x + y; }},
        {LEVELS_OF(YSignal_Subtract_F32), [](float x, float y) { return y - x; }},
        {LEVELS_OF(YSignal_Multiply_F32), [](float x, float y) { return x * y; }},
    };
    for (const auto& one : cases) {
        // One full-length result serves all lengths, since no element depends on another.
        const auto expected = Each(a, [&](float x, size_t i) { return one.formula(x, b[i]); });
        SweepLevels(one.levels, [&](auto combine, int count, int gap) {
            // The second gap mostly differs from the first, for example 3 with 15, so the two
            // inputs are rarely aligned alike.
            GuardedVector<float> x(Start(a, count), gap), y(Start(b, count), (gap * 5) % 16), apart(count);
            EXPECT_EQ(combine(x.data(), y.data(), apart.data(), count), 0);
            // An ordinary comparison would fail on NaN, which equals nothing, and would let -0
            // pass for 0.
            ExpectSameBits(apart.Get(), Start(expected, count));
            // The same operation again with the result written over its first input. This must
            // come second, because it destroys x.
            combine(x.data(), y.data(), x.data(), count);
            ExpectSameBits(x.Get(), Start(expected, count));
        });
    }
}

TEST(VectorArithmetic, OneVectorChangesAnother) {
    const auto source = Values(), vector = RandomValues<float>(kCount, 100, 2);
    const struct {
        std::array<decltype(&YSignal_AddInPlace_F32), 5> levels;
        // The second operand is also the destination. The maximum keeps it when the source is NaN,
        // as the comparison is then false; square and absolute value ignore what it held.
        float (*formula)(float source, float vector);
    } cases[] = {
        {LEVELS_OF(YSignal_AddInPlace_F32), [](float x, float y) { return y + x; }},
        {LEVELS_OF(YSignal_SubtractInPlace_F32), [](float x, float y) { return y - x; }},
        {LEVELS_OF(YSignal_MaxElementwiseInPlace_F32), [](float x, float y) { return x > y ? x : y; }},
        {LEVELS_OF(YSignal_Square_F32), [](float x, float) { return x * x; }},
        {LEVELS_OF(YSignal_Abs_F32), [](float x, float) { return std::fabs(x); }},
    };
    for (const auto& one : cases) {
        const auto expected = Each(source, [&](float x, size_t i) { return one.formula(x, vector[i]); });
        SweepLevels(one.levels, [&](auto change, int count, int gap) {
            GuardedVector<float> x(Start(source, count), gap), y(Start(vector, count), (gap * 5) % 16);
            EXPECT_EQ(change(x.data(), y.data(), count), 0);
            ExpectSameBits(y.Get(), Start(expected, count));
        });
    }
}

TEST(VectorArithmetic, AVectorIsChangedWhereItStands) {
    const auto values = Values();
    const struct {
        std::array<decltype(&YSignal_SquareInPlace_F32), 5> levels;
        float (*formula)(float);
    } cases[] = {
        {LEVELS_OF(YSignal_SquareInPlace_F32), [](float x) { return x * x; }},
        {LEVELS_OF(YSignal_AbsInPlace_F32), [](float x) { return std::fabs(x); }},
    };
    for (const auto& one : cases) {
        // The formula needs no second operand here, so the index is dropped.
        const auto expected = Each(values, [&](float x, size_t) { return one.formula(x); });
        SweepLevels(one.levels, [&](auto change, int count, int gap) {
            GuardedVector<float> vector(Start(values, count), gap);
            EXPECT_EQ(change(vector.data(), count), 0);
            ExpectSameBits(vector.Get(), Start(expected, count));
        });
    }
}

// 0 and 1 are shortcuts with results of their own: adding 0 keeps -0, multiplying by 0 clears NaN and infinity.
TEST(VectorArithmetic, Constants) {
    const auto values = Values();
    for (const float constant : {0.3f, 0.0f, -0.0f, 1.0f, -2.0f, kInfinity}) {
        SCOPED_TRACE(constant);
        // The test for 0 is true for -0 as well, so both take the shortcut. A real addition of 0
        // would turn -0 into 0.
        const auto sums = Each(values, [=](float x, size_t) { return constant == 0 ? x : x + constant; });
        // The shortcut gives a positive 0 throughout, where a real product of a negative number
        // and 0 would be -0.
        const auto products = Each(values, [=](float x, size_t) { return constant == 0 ? 0 : x * constant; });
        SweepLevels(LEVELS_OF(YSignal_AddConstant_F32), [&](auto add, int count, int gap) {
            GuardedVector<float> source(Start(values, count), gap), sum(count);
            EXPECT_EQ(add(source.data(), constant, sum.data(), count), 0);
            ExpectSameBits(sum.Get(), Start(sums, count));
        });
        SweepLevels(LEVELS_OF(YSignal_AddConstantInPlace_F32), [&](auto add, int count, int gap) {
            GuardedVector<float> vector(Start(values, count), gap);
            EXPECT_EQ(add(constant, vector.data(), count), 0);
            ExpectSameBits(vector.Get(), Start(sums, count));
        });
        SweepLevels(LEVELS_OF(YSignal_MultiplyConstantInPlace_F32), [&](auto multiply, int count, int gap) {
            GuardedVector<float> vector(Start(values, count), gap);
            EXPECT_EQ(multiply(constant, vector.data(), count), 0);
            ExpectSameBits(vector.Get(), Start(products, count));
        });
        const auto doubles = Values<double>();
        // The constant is a float widened to double, so 0.3f multiplies with the rounding of the
        // float, not as the double 0.3.
        const auto double_products = Each(doubles, [=](double x, size_t) { return constant == 0 ? 0 : x * constant; });
        SweepLevels(LEVELS_OF(YSignal_MultiplyConstantInPlace_F64), [&](auto multiply, int count, int gap) {
            GuardedVector<double> vector(Start(doubles, count), gap);
            EXPECT_EQ(multiply(constant, vector.data(), count), 0);
            ExpectSameBits(vector.Get(), Start(double_products, count));
        });
    }
}

// The one operation whose vectors may overlap in any way; each product is rounded before it is added.
TEST(VectorArithmetic, MultiplyAccumulateGoesUpwardsThroughOverlappingVectors) {
    // Ten spare elements keep the furthest access inside: shift 9 with 70 elements ends at index
    // 78 of 80.
    const auto values = RandomValues<float>(kCount + 10, 1);
    SweepLevels(LEVELS_OF(YSignal_MultiplyAccumulate_F32), [&](auto accumulate, int count, int gap) {
        for (const int shift : {0, 1, 3, 4, 5, 9}) {
            auto expected = values;
            // Each step reads what earlier steps wrote. With shift 1 a sum is the first factor of
            // the very next step, with shift 5 the second factor of the next, and with shift 9 it
            // returns five steps later. A path that loads a whole block before storing would use
            // old values.
            for (int i = 0; i < count; ++i) expected[shift + i] += expected[i] * expected[i + 4];
            GuardedVector<float> vector(values, gap);
            EXPECT_EQ(accumulate(vector.data(), vector.data() + 4, vector.data() + shift, count), 0);
            // The whole vector is compared, so elements outside the written range must be
            // unchanged too.
            ExpectSameBits(vector.Get(), expected);
        }
    });
}

// NaN and equal elements follow one rule at level 0 and another above it; spectra count on the second one, which turns
// a NaN into the floor.
TEST(VectorArithmetic, ThresholdRaisesWhatIsBelow) {
    // The second argument only carries the element type; its value is not used.
    const auto check = [](const auto& levels, auto zero) {
        using T = decltype(zero);
        const auto values = Values<T>();
        for (const T floor : {T(0), T(0.5), T(-3), std::numeric_limits<T>::quiet_NaN()}) {
            SCOPED_TRACE(floor);
            // Stops at the level of this processor, as higher ones may use instructions it lacks.
            for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
                SCOPED_TRACE(level);
                const auto expected = Each(values, [&](T x, size_t) {
                    // Level 0 keeps a NaN element, and a NaN floor changes nothing there; above it
                    // a NaN floor replaces every element. With floor 0, an element of -0 stays -0
                    // at level 0 and becomes 0 above.
                    return level == 0 ? (floor > x ? floor : x) : (x > floor ? x : floor);
                });
                for (int count = 1; count <= kCount; ++count) {
                    // The gap changes along with the length instead of being swept separately:
                    // length 7 gets gap 3.
                    GuardedVector<T> vector(Start(values, count), count * 5 % 16);
                    EXPECT_EQ(levels[level](vector.data(), count, floor), 0);
                    ExpectSameBits(vector.Get(), Start(expected, count));
                }
            }
        }
    };
    check(LEVELS_OF(YSignal_ThresholdBelowInPlace_F32), 0.0f);
    check(LEVELS_OF(YSignal_ThresholdBelowInPlace_F64), 0.0);
}

TEST(VectorArithmetic, RefusesNullAndEmptyVectors) {
    // The helper is given nothing but the functions, so a new operation needs a line of its own
    // here.
    ExpectRefusals(LEVELS_OF(YSignal_Add_F32));
    ExpectRefusals(LEVELS_OF(YSignal_AddInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_AddConstant_F32));
    ExpectRefusals(LEVELS_OF(YSignal_AddConstantInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Subtract_F32));
    ExpectRefusals(LEVELS_OF(YSignal_SubtractInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Multiply_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MultiplyAccumulate_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MultiplyConstantInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MultiplyConstantInPlace_F64));
    ExpectRefusals(LEVELS_OF(YSignal_Square_F32));
    ExpectRefusals(LEVELS_OF(YSignal_SquareInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Abs_F32));
    ExpectRefusals(LEVELS_OF(YSignal_AbsInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MaxElementwiseInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_ThresholdBelowInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_ThresholdBelowInPlace_F64));
}

}  // namespace
