#pragma once

#include <cmath>

#include "base/primitives/extra/rounding.h"
#include "base/primitives/levels.h"

// Arithmetic, element by element.

// A NaN in `vector` stays, one in `source` is ignored.
template <typename T>
void YSignal_MinElementwiseInPlace_Kernel(const T* source, T* vector, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        YStoreElement(vector, i, YLesser(YLoadElement(source, i), YLoadElement(vector, i)));
    }
}

// The lowest integer gives the highest.
template <typename T>
void YSignal_Abs_Kernel(const T* source, T* destination, int32_t count) {
    YMapElements(source, destination, count, [](T x) {
        if constexpr (std::integral<T>) {
            return YSaturate<T>(std::abs(int64_t{x}));
        } else {
            return std::fabs(x);
        }
    });
}

// Of real and complex floating-point elements.
template <typename T>
void YSignal_Square_Kernel(const T* source, T* destination, int32_t count) {
    YMapElements(source, destination, count, [](T x) { return x * x; });
}

// The exact square times 2^-scale, rounded with ties to even and saturated. Of real and complex integers up to 16 bits.
template <typename T>
void YSignal_SquareScaled_Kernel(const T* source, T* destination, int32_t count, int32_t scale) {
    static_assert(sizeof(YPartOf<T>) <= 2);
    scale = std::clamp(scale, -17, 33);  // from there on everything saturates, or vanishes
    YMapElements(source, destination, count, [scale](T x) {
        const auto wide = YWithParts<int64_t>(x);
        return YEachPart(wide * wide,
                         [scale](int64_t part) { return YSaturate<YPartOf<T>>(YScaleRounded(part, scale)); });
    });
}

// vector + a * b. The last bits of the single-precision sums depend on the three addresses modulo 16.
void YSignal_MultiplyAccumulate_Kernel(const YCF32* a, const YCF32* b, YCF32* vector, int32_t count);
void YSignal_MultiplyAccumulate_Kernel(const YCF64* a, const YCF64* b, YCF64* vector, int32_t count);

// With the checks and the status of base/primitives/vector/vector.h.
int32_t YSignal_MultiplyAccumulate_CF32(const YCF32* a, const YCF32* b, YCF32* vector, int32_t count);
// By 0 everything becomes +0, NaN and infinity too; by 1 the bits are copied.
int32_t YSignal_MultiplyConstant_F32(const float* source, float constant, float* destination, int32_t count);
YSIGNAL_DECLARE_LEVELS(YSignal_MultiplyAccumulate_CF32);
YSIGNAL_DECLARE_LEVELS(YSignal_MultiplyConstant_F32);
