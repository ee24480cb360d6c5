#pragma once

#include <concepts>

#include "base/primitives/extra/element.h"

// Smallest and largest elements.

template <std::integral T>
void YSignal_MinMax_Kernel(const T* source, int32_t count, T* min, T* max) {
    T lowest = YLoadElement(source, 0), highest = lowest;
    for (int32_t i = 1; i < count; ++i) {
        lowest = YLesser(lowest, YLoadElement(source, i));
        highest = YGreater(highest, YLoadElement(source, i));
    }
    *min = lowest;
    *max = highest;
}

template <std::integral T>
void YSignal_Min_Kernel(const T* source, int32_t count, T* min) {
    T max;
    YSignal_MinMax_Kernel(source, count, min, &max);
}

template <std::integral T>
void YSignal_Max_Kernel(const T* source, int32_t count, T* max) {
    T min;
    YSignal_MinMax_Kernel(source, count, &min, max);
}

// The first index of an element with the bits of `value`; `count` if there is none.
template <typename T>
int32_t YSignal_FindValue_Kernel(const T* source, int32_t count, T value) {
    const auto* bytes = reinterpret_cast<const std::byte*>(source);
    int32_t index = 0;
    while (index < count && std::memcmp(bytes + index * sizeof(T), &value, sizeof(T)) != 0) ++index;
    return index;
}

// Whether a NaN comes out, and which of two zeros, depends on their indices and on the address modulo 16.
void YSignal_Min_Kernel(const double* source, int32_t count, double* min);
void YSignal_MinMax_Kernel(const double* source, int32_t count, double* min, double* max);
void YSignal_MinIndex_Kernel(const double* source, int32_t count, double* min, int32_t* index);
void YSignal_MaxIndex_Kernel(const double* source, int32_t count, double* max, int32_t* index);
