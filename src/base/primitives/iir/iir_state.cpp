/*
 * Makes, loads, resets, copies, scales and frees the states that the biquad filters run on.
 * Creation sizes one block for head and stages, writes the head, fills the stage memory, then
 * hands over to the same tap loader that callers use to change taps later. The loader turns six
 * taps for each stage into normalised weights for four outputs at a time. The functions that take
 * a finished state test its kind first, since the kind decides whether the stages hold float or
 * double.
 */
#include "base/primitives/iir/iir_state.h"

#include <limits>
#include <new>

#include "base/primitives/memory.h"
#include "base/primitives/status.h"

namespace {

// A refused stage keeps its taps, and so do those behind it.
template <int Level, typename T>
YSIGNAL_INLINE int32_t LoadTaps(const T* taps, YSignal_IIRState* state) {
    auto* stage = YIIRStages<T>(state);
    for (int32_t s = 0; s < state->stageCount; ++s, ++stage, taps += 6) {
        const T b0 = taps[0], a0 = taps[3];
        // Stages before the refused one already carry their new taps by now. A zero b0 is refused
        // as well, though only a0 divides here.
        if (a0 == 0 || b0 == 0) return kYSignalDivideByZero;
        const T r = 1 / a0;
        // The signs are turned here so that the recursion only adds.
        const T a1 = -r * taps[4], a2 = -r * taps[5];
        // Each further weight follows the recursion itself. With a1 = 0.5 and a2 = 0.25, h2 is
        // 0.5, h3 is 0.375 and the fourth, a1 * h3 + a2 * h2, is 0.3125. Regrouping these sums can
        // change the last bits of the filter's output.
        const T h2 = a1 * a1 + a2;
        // The single-precision filter of the highest level rounds this weight its own way.
        const T h3 = Level == 4 && sizeof(T) == 4 ? a1 * h2 + a2 * a1 : (h2 + a2) * a1;
        const T g2 = a1 * a2;
        const T g3 = a2 * a2 + a1 * g2;
        // s1 and s2 stay as they are, so taps can change in the middle of a signal.
        stage->b0 = b0 * r;
        stage->b1 = taps[1] * r;
        stage->b2 = taps[2] * r;
        stage->last[0] = a1;
        stage->last[1] = h2;
        stage->last[2] = h3;
        stage->last[3] = h2 * a2 + a1 * h3;
        stage->before[0] = a2;
        stage->before[1] = g2;
        stage->before[2] = g3;
        stage->before[3] = a2 * g2 + g3 * a1;
    }
    return kYSignalOk;
}

template <typename T>
int32_t Create(YSignal_IIRState** state, const T* taps, int32_t stages, const T* initial, YIIRKind kind,
               int32_t (*load)(const T*, YSignal_IIRState*)) {
    if (!taps || !state) return kYSignalNullPointer;
    if (stages < 1) return kYSignalBadIirOrder;
    // In 64 bits, so that a huge stage count can't wrap before the test below. Two float stages
    // take 32 + 2 * 64 = 160 bytes, two double stages 32 + 2 * 128 = 288.
    const int64_t bytes = sizeof(YSignal_IIRState) + int64_t{stages} * sizeof(YIIRStage<T>);
    if (bytes > std::numeric_limits<int32_t>::max()) return kYSignalNoMemory;
    void* block = YSignal_Malloc(static_cast<int32_t>(bytes));
    if (!block) return kYSignalNoMemory;

    *state = new (block) YSignal_IIRState{kind, stages};
    auto* stage = YIIRStages<T>(*state);
    for (int32_t s = 0; s < stages; ++s) {
        // Value-initialisation clears s1 and s2, so without initial values the filter starts from
        // silence.
        new (stage + s) YIIRStage<T>{};
        if (initial) {
            stage[s].s1 = initial[2 * s];
            stage[s].s2 = initial[2 * s + 1];
        }
    }
    // The loader reads kind and stageCount, so the head must be complete before this call.
    const int32_t status = load(taps, *state);
    // From here on a failure leaves a null pointer with the caller; the earlier returns leave
    // *state untouched.
    if (status < 0) {
        YSignal_Free(block);
        *state = nullptr;
    }
    return status;
}

template <typename... Kinds>
int32_t Free(YSignal_IIRState* state, Kinds... kinds) {
    if (!state) return kYSignalNullPointer;
    // True only if the kind matches none of those listed; the block then stays allocated.
    if (((state->kind != kinds) && ...)) return kYSignalWrongKind;
    YSignal_Free(state);
    return kYSignalOk;
}

YSIGNAL_BODY int32_t SetFloatTaps(const float* taps, YSignal_IIRState* state) {
    if (!taps || !state) return kYSignalNullPointer;
    if (state->kind != kYIIRFloatTaps) return YIIRSelfServed<float>::Load(taps, state);
    return LoadTaps<Level>(taps, state);
}

}  // namespace

YSIGNAL_LEVELS(YSignal_IIRSetTaps_F32, SetFloatTaps, (const float* taps, YSignal_IIRState* state), (taps, state))

int32_t YSignal_IIRSetDoubleTaps_F32(const double* taps, YSignal_IIRState* state) {
    if (!taps || !state) return kYSignalNullPointer;
    if (state->kind != kYIIRDoubleTaps) return YIIRSelfServed<double>::Load(taps, state);
    // One level is enough: the only weight that depends on the level does so in single precision
    // alone.
    return LoadTaps<0>(taps, state);
}

int32_t YSignal_IIRCreateBiquad_F32(YSignal_IIRState** state, const float* taps, int32_t stages, const float* initial) {
    return Create(state, taps, stages, initial, kYIIRFloatTaps, YSignal_IIRSetTaps_F32);
}

int32_t YSignal_IIRCreateBiquadDoubleTaps_F32(YSignal_IIRState** state, const double* taps, int32_t stages,
                                              const double* initial) {
    return Create(state, taps, stages, initial, kYIIRDoubleTaps, YSignal_IIRSetDoubleTaps_F32);
}

int32_t YSignal_IIRResetDoubleTaps_F32(YSignal_IIRState* state) {
    if (!state) return kYSignalNullPointer;
    if (state->kind != kYIIRDoubleTaps) return kYSignalWrongKind;
    auto* stage = YIIRStages<double>(state);
    for (int32_t s = 0; s < state->stageCount; ++s) stage[s].s1 = stage[s].s2 = 0;
    return kYSignalOk;
}

int32_t YSignal_IIRCopyDoubleTaps_F32(YSignal_IIRState* source, YSignal_IIRState* destination) {
    if (!source || !destination) return kYSignalNullPointer;
    // Equal counts are needed because the destination's block has room for its own stages only.
    if (source->kind != kYIIRDoubleTaps || destination->kind != kYIIRDoubleTaps ||
        source->stageCount != destination->stageCount) {
        return kYSignalWrongKind;
    }
    // Whole stages are copied, taps and memory alike.
    for (int32_t s = 0; s < source->stageCount; ++s) YIIRStages<double>(destination)[s] = YIIRStages<double>(source)[s];
    return kYSignalOk;
}

int32_t YSignal_IIRScaleMemoryDoubleTaps_F32(double sum_factor, double difference_factor, YSignal_IIRState* state) {
    if (!state) return kYSignalNullPointer;
    if (state->kind != kYIIRDoubleTaps) return kYSignalWrongKind;
    auto* stage = YIIRStages<double>(state);
    for (int32_t s = 0; s < state->stageCount; ++s) {
        // Both are taken from the old s1 and s2 before either is overwritten. Memory 3 and 1 with
        // factors 0.5 and 2 gives sum 2 and difference 4, hence 3 and -1.
        const double sum = (stage[s].s1 + stage[s].s2) * sum_factor;
        const double difference = (stage[s].s1 - stage[s].s2) * difference_factor;
        stage[s].s1 = (sum + difference) / 2;
        stage[s].s2 = (sum - difference) / 2;
    }
    return kYSignalOk;
}

int32_t YSignal_IIRFree_F32(YSignal_IIRState* state) {
    return Free(state, kYIIRFloatTaps, kYIIRFloatSection, kYIIRDirectBiquads);
}
int32_t YSignal_IIRFreeDoubleTaps_F32(YSignal_IIRState* state) {
    return Free(state, kYIIRDoubleTaps, kYIIRDoubleSection);
}
int32_t YSignal_IIRFreeKind13_F32(YSignal_IIRState* state) { return Free(state, kYIIRKind13, kYIIRKind14); }
