#pragma once

#include <cstddef>

#include "base/primitives/iir/iir.h"
#include "base/primitives/levels.h"
#include "base/primitives/status.h"

// What a filter state holds: this head, then one YIIRStage for each biquad stage, all in one YSignal_Malloc block. The
// layout is the same at every processor level.
enum YIIRKind : uint32_t {
    kYIIRFloatTaps = 0x49493032,
    kYIIRDoubleTaps = 0x49493138,
    kYIIRFloatSection = 0x49493031,  // this and the next two are a YIIRSelfServed
    kYIIRDoubleSection = 0x49493137,
    kYIIRDirectBiquads = 0x49493239,
    kYIIRKind13 = 0x49493133,
    kYIIRKind14 = 0x49493134,
};

struct alignas(32) YSignal_IIRState {
    uint32_t kind;  // a YIIRKind, tested before anything else is touched
    int32_t stageCount;
};

// The head of the kinds that primitives/extra/iir/ makes. They bring their routines along, so that a program that makes
// none links none.
template <typename T>
struct YIIRSelfServed : YSignal_IIRState {
    int32_t (*load)(const T* taps, YSignal_IIRState* self);
    int32_t (*filter)(const float* source, float* destination, int32_t count, YSignal_IIRState* self, int level);

    // These refuse a state that is of no such kind, or has taps of the other type. One copy serves all levels.
    [[gnu::noinline]] static int32_t Load(const T* taps, YSignal_IIRState* state) {
        return IsOne(state) ? static_cast<YIIRSelfServed*>(state)->load(taps, state) : kYSignalWrongKind;
    }
    [[gnu::noinline]] static int32_t Filter(const float* source, float* destination, int32_t count,
                                            YSignal_IIRState* state, int level) {
        if (!IsOne(state)) return kYSignalWrongKind;
        return static_cast<YIIRSelfServed*>(state)->filter(source, destination, count, state, level);
    }

    static bool IsOne(const YSignal_IIRState* state) {
        return sizeof(T) == 8 ? state->kind == kYIIRDoubleSection
                              : state->kind == kYIIRFloatSection || state->kind == kYIIRDirectBiquads;
    }
};

// One biquad stage, normalised by a0: y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + last[0] y[n-1] + before[0] y[n-2].
template <typename T>
struct alignas(32) YIIRStage {
    // The weights of y[n-1] and of y[n-2] in the four outputs y[n] to y[n+3]. last[k] also is the weight of what the
    // inputs give to one output in the output k + 1 later.
    T last[4], before[4];
    T b0, b1, b2;
    T s1, s2;  // the memory, in transposed direct form II
};

// Levels 1 to 4 filter blocks of this length, each as if it had come alone.
constexpr int32_t kYIIRBlock = 1024;

template <typename T>
YSIGNAL_INLINE YIIRStage<T>* YIIRStages(YSignal_IIRState* state) {
    return reinterpret_cast<YIIRStage<T>*>(state + 1);
}

YSIGNAL_DECLARE_LEVELS(YSignal_IIRSetTaps_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_IIRFilter_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_IIRFilterDoubleTaps_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_IIRFilterChainDoubleTaps_F32);
