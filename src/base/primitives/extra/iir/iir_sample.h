#pragma once

#include "base/primitives/extra/rounding.h"

// The filter kernels of this folder take real and complex samples of 16- and 32-bit integers, floats and doubles, and
// compute in the type of their taps, `T`: float or double.

template <typename Sample, typename T>
using YIIRValue = std::conditional_t<kYIsComplex<Sample>, YComplexOf<T>, T>;

template <typename T, typename Sample>
YIIRValue<Sample, T> YIIRRead(const Sample* samples, ptrdiff_t index) {
    return YWithParts<T>(YLoadElement(samples, index));
}

// Integer samples are multiplied by 2^-scale, which must be a normal number, and saturated; NaN gives the highest.
template <typename Sample, typename Value>
void YIIRDeliver(Sample* samples, ptrdiff_t index, Value value, int32_t scale) {
    using Part = YPartOf<Sample>;
    if constexpr (std::integral<Part>) {
        const Value scaled = YScaleMultiplier<YPartOf<Value>>(scale) * value;
        YStoreElement(samples, index, YEachPart(scaled, YRoundSaturated<Part>));
    } else {
        YStoreElement(samples, index, YWithParts<Part>(value));
    }
}

// A real number, or a complex one from two in a row.
template <typename Value, typename T>
Value YIIRValueAt(const T* numbers) {
    return YLoadElement(reinterpret_cast<const Value*>(numbers), 0);
}
