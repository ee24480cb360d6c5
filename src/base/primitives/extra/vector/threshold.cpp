/*
 * Bounds a vector in place from one side after checking pointer, count and mode in this order.
 */
#include "base/primitives/extra/vector/threshold.h"

#include "base/primitives/status.h"

namespace {

template <int Level, typename T>
YSIGNAL_INLINE int32_t Threshold(T* vector, int32_t count, T level, int32_t mode) {
    if (!vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if (mode != kYSignalBelow && mode != kYSignalAbove) return kYSignalBadMode;
    // The single-precision kernel takes only 1 for the upper side, so passing the mode itself, 4,
    // would select the lower one.
    const bool above = mode == kYSignalAbove;
    if constexpr (Level == 0) {
        // With x as the second operand NaN stays; the kernel has the level there.
        YMapElements(vector, vector, count, [=](T x) { return above ? YLesser(level, x) : YGreater(level, x); });
    } else {
        YSignal_Threshold_Kernel(level, vector, vector, count, above);
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_ThresholdInPlace_F32, Threshold, (float* vector, int32_t count, float level, int32_t mode),
               (vector, count, level, mode))
YSIGNAL_LEVELS(YSignal_ThresholdInPlace_F64, Threshold, (double* vector, int32_t count, double level, int32_t mode),
               (vector, count, level, mode))
