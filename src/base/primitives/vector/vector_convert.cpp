/*
 * Turns 16-bit and 32-bit integer samples into floats, without scaling, by one templated loop that
 * runs after the null and count checks.
 */
#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

// Rounds in the caller's mode, as the processor's conversion does.
template <int Level, typename Integer>
YSIGNAL_INLINE int32_t ToFloat(const Integer* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YLoose<Integer>* x = source;
    YLoose<float>* out = destination;
    // Every 16-bit value is exact in a float. Beyond 2^24 a 32-bit one may not be: 16777217
    // becomes 16777216 when rounding to nearest.
    YSIGNAL_INDEPENDENT YSIGNAL_UNROLLED for (int32_t i = 0; i < count; ++i) out[i] = static_cast<float>(x[i]);
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Convert_I16ToF32, ToFloat, (const int16_t* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_Convert_I32ToF32, ToFloat, (const int32_t* source, float* destination, int32_t count),
               (source, destination, count))
