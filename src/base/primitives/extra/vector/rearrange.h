/*
 * Fills a vector with one value or reverses its order, going through the element load and store
 * helpers.
 */
#pragma once

#include "base/primitives/extra/element.h"
#include "base/primitives/levels.h"

// Kernels that move elements as bit patterns.

template <typename T>
void YSignal_Set_Kernel(T value, T* destination, int32_t count) {
    for (int32_t i = 0; i < count; ++i) YStoreElement(destination, i, value);
}

template <typename T>
void YSignal_Reverse_Kernel(const T* source, T* destination, int32_t count) {
    // The middle of an odd count is exchanged with itself, which still copies it to another
    // destination. Loading both ends before storing lets source and destination be the same.
    for (int32_t front = 0, back = count - 1; front <= back; ++front, --back) {
        const T first = YLoadElement(source, front), last = YLoadElement(source, back);
        YStoreElement(destination, front, last);
        YStoreElement(destination, back, first);
    }
}

// With the checks and the status of base/primitives/vector/vector.h.
int32_t YSignal_Reverse_F32(const float* source, float* destination, int32_t count);
YSIGNAL_DECLARE_LEVELS(YSignal_Reverse_F32);
