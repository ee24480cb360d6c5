#pragma once

#include "base/primitives/extra/iir/iir_sample.h"
#include "base/primitives/levels.h"

// A real filter of order N over a block, in two passes: first what the inputs give to each output, its excitation, then
// the recursion, four outputs at a time. The order of every sum belongs to the result.
//
// Inputs and outputs start with the N values before the block: `count` excitations come from count + N inputs, and give
// the outputs y[N] to y[N + count - 1].

// `lane_taps` hold each of b0 to bN as often as fills 16 bytes.
template <typename T>
constexpr int32_t kYIIRLanes = 16 / sizeof(T);

// `matrix` has N + 3 rows: the weights of y[t - 1] to y[t - N], then those of the excitations t to t + 2, in the four
// outputs from t on.
constexpr int32_t kYIIRMatrixRow = 4;

// A sum of five or more terms, four at a time.
template <typename Term>
auto YIIRSumInFours(int32_t terms, Term term) {
    decltype(term(0)) sum = 0;
    int32_t k = 0;
    for (; terms - k >= 4; k += 4) sum += (term(k) + term(k + 1)) + (term(k + 3) + term(k + 2));
    switch (terms - k) {
        case 1: return sum + term(k);
        case 2: return sum + (term(k) + term(k + 1));
        case 3: return (sum + term(k + 2)) + (term(k) + term(k + 1));
        default: return sum;
    }
}

template <typename Sample, std::floating_point T>
void YSignal_IIRFeedForwardBlock(const Sample* x, T* excitations, int32_t count, const T* lane_taps, int32_t order) {
    const bool in_eights = sizeof(T) == 8 && !(std::same_as<Sample, double> && YOffset(x, 16));
    const auto excitation = [=](int32_t i) {
        const auto term = [=](int32_t k) { return lane_taps[(order - k) * kYIIRLanes<T>] * YIIRRead<T>(x, i + k); };
        switch (order) {
            case 0: return term(0);
            case 1: return term(0) + term(1);
            case 2:
                return in_eights && i < (count & ~7) ? term(0) + (term(2) + term(1)) : (term(0) + term(1)) + term(2);
            case 3: return (term(0) + term(1)) + (term(3) + term(2));
        }
        if (i < (count & ~3)) return YIIRSumInFours(order + 1, term);
        T sum = 0;
        for (int32_t k = 0; k <= order; ++k) sum += term(k);
        return sum;
    };
    for (int32_t i = 0; i < count; ++i) excitations[i] = excitation(i);
}

// The recursion for the orders from 1 on.
template <std::floating_point T>
void YSignal_IIRFeedbackBlock(const T* excitations, T* y, int32_t count, const T* matrix, int32_t order);

// The same for order 2. In double the outputs behind the last whole four round differently.
template <std::floating_point T>
void YSignal_IIRBiquadFeedbackBlock(const T* excitations, T* y, int32_t count, const T* matrix);

// The outputs of a feedback pass, real or complex, as samples at the same indices of `destination`.
template <typename Value, typename Sample>
void YSignal_IIRDeliverBlock(const Value* y, int32_t count, int32_t order, Sample* destination, int32_t scale = 0) {
    for (int32_t t = order; t < order + count; ++t) YIIRDeliver(destination, t, YLoadElement(y, t), scale);
}
