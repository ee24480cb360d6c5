#pragma once

#include <cstddef>
#include <cstdint>

#include "base/primitives/processor.h"

// One source for all processor levels. Write the body of a primitive once, as a template over the level, and let
// YSIGNAL_LEVELS write the functions around it:
//
//   YSIGNAL_BODY int32_t Add(const float* a, const float* b, float* destination, int32_t count) {
//       if (!a || !b || !destination) return kYSignalNullPointer;  // the checks belong to the body: every level
//       if (count < 1) return kYSignalBadLength;                   // is also called by its own name
//       const YLoose<float> *x = a, *y = b;
//       YLoose<float>* out = destination;
//       YSIGNAL_INDEPENDENT
//       for (int32_t i = 0; i < count; ++i) out[i] = x[i] + y[i];
//       return kYSignalOk;
//   }
//   YSIGNAL_LEVELS(YSignal_Add_F32, Add, (const float* a, const float* b, float* destination, int32_t count),
//                  (a, b, destination, count))
//
// That gives YSignal_Add_F32_L0 to YSignal_Add_F32_L4 and the dispatcher YSignal_Add_F32, which jumps to the one of
// YSignal_ProcessorLevel. Declare the dispatcher in a header, and its levels with YSIGNAL_DECLARE_LEVELS.
//
// Inside a body, and in everything it calls:
// - Mark every helper YSIGNAL_INLINE (a lambda: [](...) YSIGNAL_LAMBDA {...}), or it keeps the code of the baseline.
// - Use C++ and SSE2 intrinsics only. Higher ones don't compile in a template of the baseline, and the compiler
//   finds the level's instructions by itself.
// - Where results differ by level, ask `if constexpr (Level == 0)`. Nothing else depends on it. A level variant of
//   another primitive is called as YSIGNAL_AT(Level, YSignal_Zero_F32)(destination, count).
// - std::sqrt and the like keep a call for errno and are not vectorised: take _mm_sqrt_ps.

#define YSIGNAL_INLINE __attribute__((always_inline)) static inline
#define YSIGNAL_LAMBDA __attribute__((always_inline))
#define YSIGNAL_BODY     \
    template <int Level> \
    YSIGNAL_INLINE

// Before a loop: its vectors are the same or apart, never partly overlapping. Without this the compiler takes the
// slow loop whenever the destination is one of the sources. And behind that, for loops of one or two operations, which
// would otherwise spend half their time on counting: YSIGNAL_UNROLLED.
#ifdef __clang__  // unrolls by itself
#define YSIGNAL_INDEPENDENT _Pragma("clang loop vectorize(assume_safety)")
#define YSIGNAL_UNROLLED
#else
#define YSIGNAL_INDEPENDENT _Pragma("GCC ivdep")
#define YSIGNAL_UNROLLED _Pragma("GCC unroll 4")
#endif

#define YSIGNAL_TARGET_0
#define YSIGNAL_TARGET_1 __attribute__((target("sse3")))
#define YSIGNAL_TARGET_2 __attribute__((target("ssse3")))
#define YSIGNAL_TARGET_3 __attribute__((target("sse4.1")))
#ifdef __clang__
#define YSIGNAL_TARGET_4 __attribute__((target("avx")))
#else  // 16-byte vectors here too: wider ones gain little on short blocks and slow down what runs beside them
#define YSIGNAL_TARGET_4 __attribute__((target("avx,prefer-vector-width=128")))
#endif

#define YSIGNAL_LEVELS(name, body, parameters, arguments) \
    YSIGNAL_LEVELS_OF(name, parameters, arguments, body, arguments)

// The same for a body that takes other arguments than the primitive: a vector twice, a size.
#define YSIGNAL_LEVELS_OF(name, parameters, arguments, body, body_arguments)                                      \
    int32_t name##_L0 parameters { return body<0> body_arguments; }                                               \
    YSIGNAL_TARGET_1 int32_t name##_L1 parameters { return body<1> body_arguments; }                              \
    YSIGNAL_TARGET_2 int32_t name##_L2 parameters { return body<2> body_arguments; }                              \
    YSIGNAL_TARGET_3 int32_t name##_L3 parameters { return body<3> body_arguments; }                              \
    YSIGNAL_TARGET_4 int32_t name##_L4 parameters { return body<4> body_arguments; }                              \
    int32_t name parameters {                                                                                     \
        static constexpr decltype(&name##_L0) levels[] = {name##_L0, name##_L1, name##_L2, name##_L3, name##_L4}; \
        return levels[YSignal_ProcessorLevel] arguments;                                                          \
    }

// After the declaration of a dispatcher: declares its five levels.
#define YSIGNAL_DECLARE_LEVELS(name) decltype(name) name##_L0, name##_L1, name##_L2, name##_L3, name##_L4

// The variant of `name` for a constant level.
#define YSIGNAL_AT(level, name) YSignalAt<level>(name##_L0, name##_L1, name##_L2, name##_L3, name##_L4)

template <int Level, typename Function>
YSIGNAL_INLINE Function* YSignalAt(Function* l0, Function* l1, Function* l2, Function* l3, Function* l4) {
    if constexpr (Level == 0) {
        return l0;
    } else if constexpr (Level == 1) {
        return l1;
    } else if constexpr (Level == 2) {
        return l2;
    } else if constexpr (Level == 3) {
        return l3;
    } else {
        return l4;
    }
}

// Elements at any byte address: callers may pass vectors that are not even aligned to their elements. Name the type,
// `const YLoose<float>* x = source`; `auto` and templates forget the alignment.
template <typename T>
struct YLooseElement {
    using Type [[gnu::aligned(1)]] = T;
};
template <typename T>
using YLoose = typename YLooseElement<T>::Type;

// Bytes from the last multiple of `boundary` to an address.
YSIGNAL_INLINE size_t YOffset(const void* address, size_t boundary) {
    return reinterpret_cast<uintptr_t>(address) % boundary;
}
