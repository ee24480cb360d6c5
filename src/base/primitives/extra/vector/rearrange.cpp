/*
 * Puts checks of the pointers, then of the count, in front of the reversing kernel and offers the
 * result for the processor levels.
 */
#include "base/primitives/extra/vector/rearrange.h"

#include "base/primitives/status.h"

namespace {

YSIGNAL_BODY int32_t Reverse(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    YSignal_Reverse_Kernel(source, destination, count);
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Reverse_F32, Reverse, (const float* source, float* destination, int32_t count),
               (source, destination, count))
