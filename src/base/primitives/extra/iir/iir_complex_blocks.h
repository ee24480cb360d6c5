#pragma once

#include "base/primitives/extra/iir/iir_blocks.h"

// The two passes of iir_blocks.h for complex samples and complex taps.

// A tap is (re, im, im, re) in double; in float four times re, then (-im, im, -im, im).
template <typename Sample, std::floating_point T>
void YSignal_IIRFeedForwardBlock(const Sample* x, YComplexOf<T>* excitations, int32_t count, const T* taps,
                                 int32_t order) {
    constexpr int32_t kTapSize = sizeof(T) == 8 ? 4 : 8, kImaginary = sizeof(T) == 8 ? 1 : 5;
    for (int32_t i = 0; i < count; ++i) {
        const auto term = [=](int32_t k) {
            const T* tap = taps + (order - k) * kTapSize;
            return YComplexOf<T>{tap[0], tap[kImaginary]} * YIIRRead<T>(x, i + k);
        };
        YComplexOf<T> sum = term(0);
        for (int32_t k = 1; k <= order; ++k) sum = sum + term(k);
        YStoreElement(excitations, i, sum);
    }
}

// Two outputs a step. `table` has 16 numbers for each of y[t - 1] to y[t - N]: its weights in y[t] and y[t + 1] as two
// taps, and eight that are not read.
void YSignal_IIRFeedbackBlock(const YCF64* excitations, YCF64* y, int32_t count, const double* table, int32_t order);

// Four outputs a step. `matrix` has 16 numbers for each of y[t - 1] to y[t - N] and then for the excitation t: its
// weights in two outputs as (re, im, re, im) and as (-im, re, -im, re), then the same for the next two.
void YSignal_IIRFeedbackBlock(const YCF32* excitations, YCF32* y, int32_t count, const float* matrix, int32_t order);
