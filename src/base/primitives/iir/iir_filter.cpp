#include <algorithm>
#include <type_traits>

#include "base/primitives/iir/iir_state.h"
#include "base/primitives/status.h"

// Levels 1 to 4 take the samples in blocks. In a block of more than four samples for each stage one stage after the
// other runs over the whole block: first all that the inputs give, which needs no earlier output, then the recursion
// with four outputs at a time. Shorter blocks, and level 0, go sample by sample through all stages.
//
// The order of every sum below belongs to the result: levels 1 to 4 give the same bits, and so must any other code for
// this filter.
namespace {

// One sample through all stages.
template <int Level, typename T>
YSIGNAL_INLINE T Step(T x, YIIRStage<T>* stages, int32_t count) {
    for (int32_t s = 0; s < count; ++s) {
        auto& stage = stages[s];
        const T y = stage.b0 * x + stage.s1;
        if constexpr (Level > 0 && sizeof(T) == 8) {
            stage.s1 = stage.b1 * x + (stage.last[0] * y + stage.s2);
        } else {
            stage.s1 = (stage.b1 * x + stage.s2) + stage.last[0] * y;
        }
        stage.s2 = stage.b2 * x + stage.before[0] * y;
        x = y;
    }
    return x;
}

// One stage over a block of at least five samples. `x` and `y` may be the same array.
template <int Level, typename T, typename In, typename Out>
YSIGNAL_INLINE void FilterStage(const In* x, Out* y, int32_t count, YIIRStage<T>& stage) {
    constexpr bool kDouble = sizeof(T) == 8;
    const T b0 = stage.b0, b1 = stage.b1, b2 = stage.b2;
    const T a1 = stage.last[0], h2 = stage.last[1], h3 = stage.last[2], h4 = stage.last[3];
    const T a2 = stage.before[0], g2 = stage.before[1], g3 = stage.before[2], g4 = stage.before[3];

    // What the inputs give to the outputs from the third on.
    alignas(32) T e[kYIIRBlock];
    const int32_t n = count - 2;
    int32_t i = 0;
    if constexpr (kDouble) {
        for (; i < (n & ~7); ++i) e[i] = b2 * x[i] + (b0 * x[i + 2] + b1 * x[i + 1]);
    }
    for (; i < n; ++i) e[i] = (b2 * x[i] + b1 * x[i + 1]) + b0 * x[i + 2];

    const T x0 = x[0], x1 = x[1];
    T before = b0 * x0 + stage.s1;
    // The second output's last sums: from the caller's samples b0 comes first, except in single precision at level 4.
    constexpr bool kB0First = std::is_same_v<In, float> && (kDouble || Level < 4);
    T last = kB0First ? ((stage.s2 + a1 * before) + b0 * x1) + b1 * x0 : ((stage.s2 + a1 * before) + b1 * x0) + b0 * x1;
    const T s1 = b2 * T(x[count - 2]) + b1 * T(x[count - 1]);
    const T s2 = b2 * T(x[count - 1]);

    y[0] = static_cast<Out>(before);
    y[1] = static_cast<Out>(last);
    y += 2;
    for (i = 0; i < (n & ~3); i += 4) {
        const T e0 = e[i], e1 = e[i + 1], e2 = e[i + 2], e3 = e[i + 3];
        const T y0 = (a1 * last + a2 * before) + e0;
        const T y1 = (h2 * last + g2 * before) + (e1 + a1 * e0);
        const T y2 = (h3 * last + g3 * before) + ((a1 * e1 + h2 * e0) + e2);
        const T y3 = (h4 * last + g4 * before) + ((h2 * e1 + h3 * e0) + (a1 * e2 + e3));
        y[i] = static_cast<Out>(y0);
        y[i + 1] = static_cast<Out>(y1);
        y[i + 2] = static_cast<Out>(y2);
        y[i + 3] = static_cast<Out>(y3);
        before = y2;
        last = y3;
    }
    for (; i < n; ++i) {
        const T next = kDouble ? (a1 * last + e[i]) + a2 * before : (e[i] + a2 * before) + a1 * last;
        y[i] = static_cast<Out>(next);
        before = last;
        last = next;
    }
    stage.s1 = (a2 * before + a1 * last) + s1;
    stage.s2 = a2 * last + s2;
}

template <int Level, typename T>
YSIGNAL_INLINE void FilterBlock(const float* source, float* destination, int32_t count, YIIRStage<T>* stages,
                                int32_t stage_count) {
    if (stage_count == 1) return FilterStage<Level>(source, destination, count, *stages);
    if constexpr (sizeof(T) == 4) {
        FilterStage<Level>(source, destination, count, stages[0]);
        for (int32_t s = 1; s < stage_count; ++s) FilterStage<Level>(destination, destination, count, stages[s]);
    } else {
        double between[kYIIRBlock];  // rounded to float behind the last stage only
        FilterStage<Level>(source, between, count, stages[0]);
        for (int32_t s = 1; s < stage_count - 1; ++s) FilterStage<Level>(between, between, count, stages[s]);
        FilterStage<Level>(between, destination, count, stages[stage_count - 1]);
    }
}

template <int Level, typename T>
YSIGNAL_INLINE int32_t Filter(const float* source, float* destination, int32_t count, YSignal_IIRState* state,
                              YIIRKind kind) {
    if (!state || !source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if (state->kind != kind) return YIIRSelfServed<T>::Filter(source, destination, count, state, Level);
    auto* stages = YIIRStages<T>(state);
    const int32_t stage_count = state->stageCount;
    while (count > 0) {
        const int32_t block = Level == 0 ? count : std::min(count, kYIIRBlock);
        if (Level == 0 || block <= int64_t{4} * stage_count) {
            for (int32_t i = 0; i < block; ++i) {
                destination[i] = static_cast<float>(Step<Level, T>(source[i], stages, stage_count));
            }
        } else {
            FilterBlock<Level>(source, destination, block, stages, stage_count);
        }
        source += block;
        destination += block;
        count -= block;
    }
    return kYSignalOk;
}

YSIGNAL_BODY int32_t FilterDoubleTaps(const float* source, float* destination, int32_t count, YSignal_IIRState* state) {
    return Filter<Level, double>(source, destination, count, state, kYIIRDoubleTaps);
}

YSIGNAL_BODY int32_t FilterFloatTaps(const float* source, float* destination, int32_t count, YSignal_IIRState* state) {
    return Filter<Level, float>(source, destination, count, state, kYIIRFloatTaps);
}

}  // namespace

YSIGNAL_LEVELS(YSignal_IIRFilterDoubleTaps_F32, FilterDoubleTaps,
               (const float* source, float* destination, int32_t count, YSignal_IIRState* state),
               (source, destination, count, state))
YSIGNAL_LEVELS(YSignal_IIRFilter_F32, FilterFloatTaps,
               (const float* source, float* destination, int32_t count, YSignal_IIRState* state),
               (source, destination, count, state))
