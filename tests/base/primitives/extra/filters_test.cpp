/*
 * Compares recursive filters with a direct form computed in long double and, where the rounding
 * itself matters, with sums in a fixed order or with rows from a Python script. The FilterKinds
 * tests use the public calls: a create call makes the state, filter calls carry the signal's
 * memory in it from piece to piece, and the free call for the same tap precision ends it. The
 * FilterKernels tests go below that and build the tap and matrix layouts of the step and block
 * kernels by hand from a Reference. The FilterSums tests pin the order of additions, which depends
 * on precision, alignment and position in the block.
 */
#include "base/primitives/extra/iir/iir_complex_blocks.h"
#include "base/primitives/extra/iir/iir_kinds.h"
#include "base/primitives/extra/iir/iir_step.h"
#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/iir/iir_state.h"

namespace {

using Signal = std::vector<Exact>;

// A stable filter with a0 = 1, run in direct form.
struct Reference {
    // One random vector supplies both sides: b[k] comes from element k and a[k] from element order
    // + k, while a[0] is fixed at 1. A real filter drops the imaginary parts, and another seed
    // gives another filter.
    Reference(int order, bool complex, unsigned seed = 1) {
        const auto random = RandomElements<YCF32>(2 * order + 2, seed);
        const auto tap = [&](int i) { return Exact{random[i].re, complex ? random[i].im : 0}; };
        for (int k = 0; k <= order; ++k) {
            b.push_back(tap(k));
            // Each random part is below 2.15, so a tap is below 3.04 in magnitude and the scaled
            // feedback taps together stay below 0.25 * 3.04 = 0.76. A sum below 1 keeps the filter
            // stable at any order.
            a.push_back(k ? 0.25L / order * tap(order + k) : Exact{1, 0});
        }
    }

    template <typename Sample>
    Signal operator()(const std::vector<Sample>& x) const {
        Signal y(x.size());
        for (size_t t = 0; t < x.size(); ++t) {
            // Stopping at k = t treats all inputs and outputs before the first sample as zero,
            // which is why kernels compared with this have to start with cleared memory.
            for (size_t k = 0; k <= t && k < b.size(); ++k) {
                y[t] = y[t] + b[k] * ToExact(x[t - k]) - (k ? a[k] * y[t - k] : Exact{});
            }
        }
        return y;
    }

    // What y[t - k] gives to y[t + later] when no input comes.
    Exact Weight(int k, int later) const {
        // Negative times are the past outputs themselves: y[t - k] has weight 1 in itself and 0 in
        // the others. The recursion builds on that, so Weight(1, 0) is -a[1] and Weight(1, 1) is
        // a[1]^2 - a[2].
        if (later < 0) return {later == -k ? 1.0L : 0, 0};
        Exact sum{};
        for (size_t j = 1; j < a.size(); ++j) sum = sum - a[j] * Weight(k, later - static_cast<int>(j));
        return sum;
    }

    // As the create operations take them, not normalised.
    template <typename T>
    void AppendTaps(std::vector<T>& taps) const {
        for (const Signal* side : {&b, &a}) {
            // The factor 3 makes a0 equal to 3, so a create call that forgot to divide all taps by
            // a0 would give a wrong signal. Only real parts are passed on, b first and then a.
            for (const Exact tap : *side) taps.push_back(static_cast<T>(3 * tap.re));
        }
    }

    Signal b, a;
};

template <typename Sample>
void ExpectSignal(const std::vector<Sample>& actual, const Signal& expected, double tolerance) {
    for (size_t t = 0; t < actual.size(); ++t) ASSERT_LE(Distance(ToExact(actual[t]), expected[t]), tolerance) << t;
}

template <typename T>
void Append(std::vector<T>& numbers, std::initializer_list<long double> more) {
    for (const long double number : more) numbers.push_back(static_cast<T>(number));
}

// In place, in calls of all the lengths that change the path, with the taps loaded again between them.
template <typename T, typename Filter>
std::vector<float> InPieces(std::vector<float> x, Filter filter, int32_t (*load)(const T*, YSignal_IIRState*),
                            const std::vector<T>& taps, YSignal_IIRState* state) {
    // The pieces have 1, 2, 3 up to 45 samples, 1035 in all, and the last takes what is left: 2265
    // of 3300. The signal must be longer than 1035 samples, or a piece could run past its end.
    for (int32_t done = 0, size = 1, count = static_cast<int32_t>(x.size()); done < count; done += size++) {
        if (size > 45) size = count - done;
        EXPECT_EQ(filter(&x[done], &x[done], size, state), 0);
        // Loading the same taps again has to leave the signal's memory alone, otherwise the next
        // piece would not continue the last one.
        EXPECT_EQ(load(taps.data(), state), 0);
    }
    return x;
}

TEST(FilterKinds, ComputeTheDirectFormAtEveryLevelHoweverTheSignalIsCut) {
    const auto x = RandomElements<float>(3300, 5);
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        const auto single = LEVELS_OF(YSignal_IIRFilter_F32)[level];
        YSignal_IIRState* state;
        for (int order = 0; order <= 9; ++order) {
            SCOPED_TRACE(testing::Message() << "level " << level << ", order " << order);
            const Reference reference(order, false);
            std::vector<float> taps;
            std::vector<double> wide;
            reference.AppendTaps(taps);
            reference.AppendTaps(wide);
            ASSERT_EQ(YSignal_IIRCreate_F32(&state, taps.data(), order, nullptr), 0);
            ExpectSignal(InPieces(x, single, YSignal_IIRSetTaps_F32, taps, state), reference(x), 1e-5);
            EXPECT_EQ(YSignal_IIRFree_F32(state), 0);
            ASSERT_EQ(YSignal_IIRCreateDoubleTaps_F32(&state, wide.data(), order, nullptr), 0);
            ExpectSignal(InPieces(x, LEVELS_OF(YSignal_IIRFilterDoubleTaps_F32)[level], YSignal_IIRSetDoubleTaps_F32,
                                  wide, state),
                         reference(x), 1e-6);
            EXPECT_EQ(YSignal_IIRFreeDoubleTaps_F32(state), 0);
        }
        const Reference first(2, false, 1), second(2, false, 2);
        std::vector<float> taps;
        first.AppendTaps(taps);
        second.AppendTaps(taps);
        // The 2 counts stages here, not the order: twelve taps, six for each stage, with two
        // different filters in a row.
        ASSERT_EQ(YSignal_IIRCreateDirectBiquad_F32(&state, taps.data(), 2, nullptr), 0);
        ExpectSignal(InPieces(x, single, YSignal_IIRSetTaps_F32, taps, state), second(first(x)), 1e-5);
        EXPECT_EQ(YSignal_IIRFree_F32(state), 0);
    }
}

TEST(FilterKinds, InSinglePrecisionAddInTheOrderOfTheirLevel) {
    NumPyReference reference("single_precision_filters");
    // A case is five rows: level, order and stages, then taps, piece sizes, input and expected
    // output. An empty row ends the loop.
    for (std::vector<int> row; !(row = reference.Next<int>()).empty();) {
        const int level = row[0], order = row[1], direct_stages = row[2];
        const auto taps = reference.Next<float>();
        const auto pieces = reference.Next<int32_t>();
        auto x = reference.Next<float>();
        const auto expected = reference.Next<float>();
        // Skipping is possible only after all five rows are read, because the next case starts
        // right behind them in the stream.
        if (level > YSignal_ProcessorLevel) continue;
        SCOPED_TRACE(testing::Message() << "level " << level << ", order " << order << ", stages " << direct_stages);
        YSignal_IIRState* state;
        ASSERT_EQ(direct_stages ? YSignal_IIRCreateDirectBiquad_F32(&state, taps.data(), direct_stages, nullptr)
                                : YSignal_IIRCreate_F32(&state, taps.data(), order, nullptr),
                  0);
        float* piece = x.data();
        // The state carries over from piece to piece, and the sizes have to add up to the whole
        // signal, since samples left unfiltered would not match.
        for (const int32_t size : pieces) {
            LEVELS_OF(YSignal_IIRFilter_F32)[level](piece, piece, size, state);
            piece += size;
        }
        ExpectSameBits(x, expected);
        YSignal_IIRFree_F32(state);
    }
}

TEST(FilterKinds, ADoubleSectionOfOrderTwoIsABiquad) {
    // Divided by a0 = 1.5, the feedback taps are -1.9 and 0.94. The poles then lie at a radius of
    // sqrt(0.94), about 0.97, so the filter rings for long and differences between the two forms
    // can build up.
    const double taps[] = {0.7, -1.1, 0.6, 1.5, -2.85, 1.41};
    YSignal_IIRState *section, *biquad;
    ASSERT_EQ(YSignal_IIRCreateDoubleTaps_F32(&section, taps, 2, nullptr), 0);
    ASSERT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(&biquad, taps, 1, nullptr), 0);
    auto y = RandomElements<float>(2500, 5), expected = y;
    YSignal_IIRFilterDoubleTaps_F32(y.data(), y.data(), 2500, section);
    YSignal_IIRFilterDoubleTaps_F32(expected.data(), expected.data(), 2500, biquad);
    EXPECT_THAT(y, testing::Pointwise(testing::FloatEq(), expected));
    YSignal_IIRFreeDoubleTaps_F32(section);
    YSignal_IIRFreeDoubleTaps_F32(biquad);
}

TEST(FilterKinds, StartFromTheirMemoryAndRefuseWhatIsNotTheirs) {
    // The first taps mean y[t] = x[t - 1]: b1 and a0 are 1 and the rest is 0. In the second set
    // a0, the fourth number, is 0, so it cannot be normalised.
    const float delay[] = {0, 1, 0, 1, 0, 0}, no_a0[] = {1, 0, 0, 0, 0, 0}, memory[] = {7, 8, 0, 0};
    YSignal_IIRState* state;
    EXPECT_EQ(YSignal_IIRCreate_F32(&state, delay, -1, nullptr), -25);
    EXPECT_EQ(YSignal_IIRCreate_F32(&state, delay, INT32_MAX, nullptr), -9);
    EXPECT_EQ(YSignal_IIRCreate_F32(&state, no_a0, 2, nullptr), -10);
    // A refused create call leaves a null pointer, not the uninitialised one it was given.
    EXPECT_EQ(state, nullptr);
    for (const auto create : {YSignal_IIRCreate_F32, YSignal_IIRCreateDirectBiquad_F32}) {
        const bool section = create == YSignal_IIRCreate_F32;
        // Both calls read the same six taps, as one section of order 2 or as one stage.
        ASSERT_EQ(create(&state, delay, section ? 2 : 1, memory), 0);
        float x = 1;
        // The three refused calls must leave the state as it was, because the filter call after
        // them still needs its taps and memory.
        EXPECT_EQ(YSignal_IIRSetTaps_F32(no_a0, state), -10);
        EXPECT_EQ(YSignal_IIRFilterDoubleTaps_F32(&x, &x, 1, state), -17);
        EXPECT_EQ(YSignal_IIRFreeDoubleTaps_F32(state), -17);
        EXPECT_EQ(YSignal_IIRFilter_F32(&x, &x, 1, state), 0);
        // As b0 is 0, the input 1 does not reach the first output, which comes from the memory
        // alone. The section delivers its first value, the direct biquad its second.
        EXPECT_EQ(x, section ? 7 : 8);
        YSignal_IIRFree_F32(state);
    }
}

// Rounding of the taps, of the sums, and for integers of the result, which is scaled by 2^-kScale.
constexpr int32_t kScale = 12;
template <typename Sample, typename T>
void ExpectDelivered(const std::vector<Sample>& actual, Signal expected) {
    constexpr bool kInteger = std::is_integral_v<YPartOf<Sample>>;
    for (Exact& y : expected) y = (kInteger ? 0x1p-12L : 1) * y;
    // An integer result may be off by half a unit in each part, which for complex samples is a
    // distance of sqrt(0.5), about 0.707; 0.72 leaves a little for the sums. Otherwise a float in
    // the samples or taps decides the bound.
    ExpectSignal(actual, expected, kInteger ? 0.72 : sizeof(YPartOf<Sample>) == 4 || sizeof(T) == 4 ? 2e-4 : 1e-12);
}

template <typename Sample, typename T>
void ExpectSectionSteps(int order) {
    const Reference filter(order, kYIsComplex<Sample>);
    const Signal &a = filter.a, &b = filter.b;
    std::vector<T> taps, packed, memory(2 * order + 2);
    for (int k = 0; k <= 2 * order; ++k) {
        // a0 is left out, so order 2 gives b0, b1, b2, a1, a2.
        const Exact tap = k <= order ? b[k] : a[k - order];
        kYIsComplex<Sample> ? Append(taps, {tap.re, tap.im}) : Append(taps, {tap.re});
    }
    if (sizeof(T) == 8) {
        // With doubles a tap is stored as re, im, im, re: the first pair are the factors of the
        // sample's real part, the second those of its imaginary part. Feedback taps are stored
        // negated, so that everything is added. Real filters use the same layout with zeros for
        // im.
        Append(packed, {b[0].re, b[0].im, b[0].im, b[0].re});
        for (int k = 1; k <= order; ++k) {
            Append(packed, {b[k].re, b[k].im, b[k].im, b[k].re, -a[k].re, -a[k].im, -a[k].im, -a[k].re});
        }
    } else {
        Append(packed, {b[0].re, b[0].re, -b[0].im, b[0].im});
        for (int k = 1; k <= order; k += 2) {
            // Floats are packed two taps at a time, and an odd order repeats its last tap to fill
            // the group: order 3 gives the pairs 1, 2 and 3, 3. The repeated tap must not count
            // twice in the output.
            const int l = std::min(k + 1, order);
            Append(packed, {b[k].re, b[k].re, b[l].re, b[l].re, -b[k].im, b[k].im, -b[l].im, b[l].im});
            Append(packed, {-a[k].re, -a[k].im, -a[l].re, -a[l].im, a[k].im, -a[k].re, a[l].im, -a[l].re});
        }
    }
    const auto x = RandomElements<Sample>(30, 5);
    auto y = x;
    for (Sample& sample : y) {
        // The arrays are described anew for each sample, so the signal's history lives only in
        // memory, which starts at zero.
        YSignal_IIRStep(&sample, &sample, YIIRArrays<T>{taps.data(), memory.data(), order, 0, packed.data()}, kScale);
    }
    ExpectDelivered<Sample, T>(y, filter(x));
}

template <typename Sample, typename T>
void ExpectCascadeSteps(int stages) {
    const auto x = RandomElements<Sample>(30, 5);
    Signal expected;
    for (const Sample sample : x) expected.push_back(ToExact(sample));
    std::vector<T> taps, packed, memory(4 * stages);
    for (int stage = 0; stage < stages; ++stage) {
        // The seed changes with the stage, so that the stages have different taps, and each one
        // filters the expected output of the one before.
        const Reference filter(2, kYIsComplex<Sample>, stage + 1);
        expected = filter(expected);
        // c1 and c2 are the feedback taps with their signs turned, as the packed layouts hold
        // them; the plain taps below turn them back.
        const Exact b0 = filter.b[0], b1 = filter.b[1], b2 = filter.b[2], c1 = -filter.a[1], c2 = -filter.a[2];
        for (const Exact tap : {b0, b1, b2, -c1, -c2}) Append(taps, {tap.re, tap.im});
        if (!kYIsComplex<Sample>) {
            // Doubles repeat b0 so that b1, b2 and c1, c2 each fill a pair, while floats fill two
            // groups of four with zeros. ExpectBiquadMemory relies on these places: b1 is at index
            // 2 or 1, and c1 at index 4 in both.
            sizeof(T) == 8 ? Append(packed, {b0.re, b0.re, b1.re, b2.re, c1.re, c2.re})
                           : Append(packed, {b0.re, b1.re, b2.re, 0, c1.re, c2.re, 0, 0});
        } else if (sizeof(T) == 8) {
            for (const Exact tap : {b0, b1, b2, c1, c2}) Append(packed, {tap.re, tap.im, tap.im, tap.re});
        } else {
            Append(packed, {b0.re, b0.im, -b0.im, b0.re});
            // The two input taps share one group and the two feedback taps the next: first the
            // factors of the real part for both, then those of the imaginary part.
            for (const auto& [p, q] : {std::pair(b1, b2), {c1, c2}}) {
                Append(packed, {p.re, p.im, q.re, q.im, -p.im, p.re, -q.im, q.re});
            }
        }
    }
    auto y = x;
    for (Sample& sample : y) {
        YSignal_IIRBiquadStep(&sample, &sample, YIIRArrays<T>{taps.data(), memory.data(), 0, stages, packed.data()},
                              kScale);
    }
    ExpectDelivered<Sample, T>(y, expected);
}

template <typename Sample, typename T>
void ExpectBlocks(int order) {
    constexpr int kCount = 23;
    const Reference filter(order, kYIsComplex<Sample>);
    std::vector<T> taps, matrix;
    for (const Exact b : filter.b) {
        if (!kYIsComplex<Sample>) {
            // A real tap is repeated once for each lane, so one load serves a whole vector of
            // samples.
            taps.insert(taps.end(), kYIIRLanes<T>, static_cast<T>(b.re));
        } else {
            sizeof(T) == 8 ? Append(taps, {b.re, b.im, b.im, b.re})
                           : Append(taps, {b.re, b.re, b.re, b.re, -b.im, b.im, -b.im, b.im});
        }
    }
    for (int k = 1; k <= order + 3; ++k) {
        // An excitation acts as y[t - 1] does, later.
        const auto weight = [&](int lane) {
            // Rows 1 to order weigh the past outputs in the next four outputs. The three rows
            // after them belong to excitations: the first reads 1, Weight(1, 0), Weight(1, 1),
            // Weight(1, 2), and each later row moves one lane to the right with zeros before it. A
            // fourth would be 0, 0, 0, 1 and is not stored.
            return k <= order ? filter.Weight(k, lane) : filter.Weight(1, lane - (k - order));
        };
        for (const int lane : {0, 2}) {
            const Exact p = weight(lane), q = weight(lane + 1);
            if (!kYIsComplex<Sample>) {
                Append(matrix, {p.re, q.re});
            } else {
                sizeof(T) == 8 ? Append(matrix, {p.re, p.im, p.im, p.re, q.re, q.im, q.im, q.re})
                               : Append(matrix, {p.re, p.im, q.re, q.im, -p.im, p.re, -q.im, q.re});
            }
        }
    }
    auto x = RandomElements<Sample>(order + kCount, 5);
    // The leading zeros are the inputs before the signal starts. The reference filters them too,
    // so both results line up index by index.
    std::fill_n(x.begin(), order, Sample{});
    std::vector<YIIRValue<Sample, T>> excitations(kCount), history(order + kCount);
    std::vector<Sample> y(order + kCount);
    YSignal_IIRFeedForwardBlock(x.data(), excitations.data(), kCount, taps.data(), order);
    YSignal_IIRFeedbackBlock(excitations.data(), history.data(), kCount, matrix.data(), order);
    YSignal_IIRDeliverBlock(history.data(), kCount, order, y.data(), kScale);
    ExpectDelivered<Sample, T>(y, filter(x));
    if constexpr (!kYIsComplex<Sample>) {
        // The biquad pass takes the same matrix as the general one, which fits it only at order 2.
        if (order != 2) return;
        YSignal_IIRBiquadFeedbackBlock(excitations.data(), history.data(), kCount, matrix.data());
        YSignal_IIRDeliverBlock(history.data(), kCount, order, y.data(), kScale);
        ExpectDelivered<Sample, T>(y, filter(x));
    }
}

template <typename Types>
class FilterKernels : public testing::Test {};
using SamplesAndTaps = testing::Types<std::pair<int16_t, float>, std::pair<YCI16, float>, std::pair<YCF32, float>,
                                      std::pair<int32_t, double>, std::pair<double, double>, std::pair<YCI32, double>,
                                      std::pair<YCF64, double>>;
TYPED_TEST_SUITE(FilterKernels, SamplesAndTaps);

TYPED_TEST(FilterKernels, ComputeTheDirectFormFromTheirLayouts) {
    using Sample = typename TypeParam::first_type;
    using T = typename TypeParam::second_type;
    for (int size = 1; size <= 6; ++size) {
        SCOPED_TRACE(size);
        // Sections start at order 0, a plain gain, whereas blocks start at order 1, the lowest
        // with an output to feed back.
        ExpectSectionSteps<Sample, T>(size - 1);
        ExpectCascadeSteps<Sample, T>(size);
        ExpectBlocks<Sample, T>(size);
    }
}

// a, b, c, d are the inputs of one output times their taps, the oldest first.
template <typename Sample>
void ExpectDoubleExcitations(int order, int first, const char* of_eights, const char* of_rest) {
    // Fifteen outputs are one whole group of eight and a rest of seven, so both orders of addition
    // are met.
    constexpr int kCount = 15;
    for (unsigned seed = 0; seed < 20; ++seed) {
        const auto x = RandomElements<Sample>(first + order + kCount, seed);
        const auto taps = RandomValues<double>(8, 1, seed);
        double excitations[kCount];
        YSignal_IIRFeedForwardBlock(&x[first], excitations, kCount, taps.data(), order);
        for (int i = 0; i < kCount; ++i) {
            // Tap k is read at index 2 k, as each tap takes two lanes. For order 2, 'a' is taps[4]
            // times the oldest input and 'c' is taps[0] times the newest.
            const auto term = [&](char c) { return taps[2 * (order - (c - 'a'))] * x[first + i + c - 'a']; };
            ASSERT_EQ(excitations[i], SumInOrder(i < 8 ? of_eights : of_rest, term)) << order << ", output " << i;
        }
    }
}

TEST(FilterSums, DoubleExcitationsGroupWholeEightsTheirOwnWayUnlessDoublesAreMisaligned) {
    ExpectDoubleExcitations<int16_t>(2, 1, "a(bc)", "abc");
    ExpectDoubleExcitations<int32_t>(2, 1, "a(bc)", "abc");
    ExpectDoubleExcitations<float>(2, 1, "a(bc)", "abc");
    ExpectDoubleExcitations<double>(2, 0, "a(bc)", "abc");
    // One double further on, the input starts 8 bytes off a 16-byte boundary, and then whole
    // groups of eight are added like the rest.
    ExpectDoubleExcitations<double>(2, 1, "abc", "abc");
    ExpectDoubleExcitations<float>(3, 0, "(ab)(cd)", "(ab)(cd)");
}

// a and b are the last two outputs times their weights, A to D the excitations of a step times theirs.
template <typename T, typename Pass>
void ExpectBiquadRecursion(Pass pass, const char* of_lone_outputs) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        const auto e = RandomValues<T>(7, 1, seed), w = RandomValues<T>(8, 1, seed + 20);
        // The rows weigh a, b, A, B, C and D, the last four in the triangular shape that
        // ExpectBlocks builds. The weights are random and need not belong to a real filter, as
        // only the order of the sum is tested.
        const T matrix[6][4] = {{w[0], w[1], w[2], w[3]}, {w[4], w[5], w[6], w[7]}, {1, w[0], w[1], w[2]},
                                {0, 1, w[0], w[1]},       {0, 0, 1, w[0]},          {0, 0, 0, 1}};
        auto y = RandomValues<T>(9, 1, seed + 40);
        pass(e.data(), y.data(), 7, reinterpret_cast<const T*>(matrix));
        for (int i = 0; i < 7; ++i) {
            // The first four outputs come from one step and differ in their lane; the last three
            // are made one at a time, each in lane 0 of its own step. Output 5 thus uses y[6] as
            // 'a' and y[5] as 'b'.
            const int lane = i < 4 ? i : 0, step = i - lane;
            const auto term = [&](char c) {
                return islower(c) ? y[step + 1 - (c - 'a')] * matrix[c - 'a'][lane]
                                  : e[step + c - 'A'] * matrix[2 + c - 'A'][lane];
            };
            ASSERT_EQ(y[2 + i], SumInOrder(i < 4 ? "(ab)((AB)(CD))" : of_lone_outputs, term)) << "output " << i;
        }
    }
}

TEST(FilterSums, OnlyTheDoublePassOfAnyOrderAddsTheNewestOutputFirst) {
    const auto of_any_order = [](auto... arguments) { YSignal_IIRFeedbackBlock(arguments..., 2); };
    // "aAb" adds the newest output to the excitation first and the older output last, while "Aba"
    // starts with the older one.
    ExpectBiquadRecursion<double>(of_any_order, "aAb");
    ExpectBiquadRecursion<double>(YSignal_IIRBiquadFeedbackBlock<double>, "Aba");
    ExpectBiquadRecursion<float>(of_any_order, "Aba");
    ExpectBiquadRecursion<float>(YSignal_IIRBiquadFeedbackBlock<float>, "Aba");
}

// The new first memory value: x is the input times b1, y the output times its weight, s the second memory value.
template <typename T>
void ExpectBiquadMemory(const char* order) {
    constexpr int kB0 = 0, kB1 = sizeof(T) == 8 ? 2 : 1, kLast = 4;
    for (unsigned seed = 0; seed < 40; ++seed) {
        auto packed = RandomValues<T>(8, 1, seed), memory = RandomValues<T>(2, 1, seed + 40);
        const T x = 0.7f, y = packed[kB0] * x + memory[0];
        // This has to be computed before the step runs, because the step overwrites the memory it
        // reads.
        const T expected = SumInOrder(order, [&](char c) {
            return c == 'x' ? packed[kB1] * x : c == 'y' ? packed[kLast] * y : memory[1];
        });
        T output;
        // The plain taps are null, so a real biquad step has to work from the packed ones alone.
        YSignal_IIRBiquadStep(&x, &output, YIIRArrays<T>{nullptr, memory.data(), 0, 1, packed.data()});
        ASSERT_EQ(std::pair(output, memory[0]), std::pair(y, expected));
    }
}

TEST(FilterSums, ABiquadStepAddsItsMemoryByItsPrecision) {
    ExpectBiquadMemory<float>("xsy");
    ExpectBiquadMemory<double>("ysx");
}

TEST(FilterSamples, IntegersRoundToEvenAndSaturate) {
    const double y[] = {5, 7, -5, 1e30, -1e30, kNaN};
    int16_t samples[6];
    // Scale 1 halves the values: 2.5 and 3.5 become 2 and 4, and -2.5 becomes -2. Values out of
    // range stop at the limits, and NaN gives the upper one.
    YSignal_IIRDeliverBlock(y, 6, 0, samples, 1);
    EXPECT_THAT(samples, testing::ElementsAre(2, 4, -2, 32767, -32768, 32767));
}

}  // namespace
