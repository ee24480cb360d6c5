#pragma once

#include "base/primitives/extra/iir/iir_sample.h"

// One sample through a filter in transposed direct form II. `x` and `y` may be the same sample.

// A filter's arrays. For complex samples every tap and every delay value is two numbers.
template <typename T>
struct YIIRArrays {
    T* taps = nullptr;         // divided by a0. A section: b0 to bN, a1 to aN. A cascade: b0, b1, b2, a1, a2 a stage
    T* delay_line = nullptr;   // a section: N values and a 0. A cascade: two a stage
    int32_t order = 0;         // of a section
    int32_t stage_count = 0;   // of a cascade
    T* packed_taps = nullptr;  // the taps laid out for vectors, as the two readers below tell
};

// b[k] and a[k] of a section, wherever its layout has them; there is no a[0].
template <typename Value, typename T = YPartOf<Value>>
struct YIIRSectionTaps {
    const YIIRArrays<T>& filter;

    Value B(int32_t k) const {
        if constexpr (kYIsComplex<Value>) {
            const T* head = filter.packed_taps;
            if (sizeof(T) == 8) return YIIRValueAt<Value>(k ? Group(k) : head);
            if (IsPacked()) return k ? Value{Group(k)[0], Group(k)[5]} : Value{head[0], head[3]};
        }
        return Plain(k);
    }
    Value A(int32_t k) const {
        return IsPacked() ? -YIIRValueAt<Value>(Group(k) + (sizeof(T) == 8 ? 4 : 8)) : Plain(filter.order + k);
    }

private:
    bool IsPacked() const { return kYIsComplex<Value> && (sizeof(T) == 8 || filter.order >= 4); }
    Value Plain(int32_t index) const { return YLoadElement(reinterpret_cast<const Value*>(filter.taps), index); }
    // Behind a head of four numbers: eight doubles for each k, or four rows of four floats that two k share.
    const T* Group(int32_t k) const {
        return filter.packed_taps + 4 + (sizeof(T) == 8 ? 8 * (k - 1) : (k - 1) / 2 * 16 + (k - 1) % 2 * 2);
    }
};

// y = b0 x + b1 x' + b2 x'' + last y' + before y''
template <typename Value>
struct YIIRStageTaps {
    Value b0, b1, b2, last, before;
};

template <typename Value, typename T>
YIIRStageTaps<Value> YIIRReadStage(const YIIRArrays<T>& filter, int32_t stage) {
    struct Layout {
        int32_t size, b0, b1, b2, last, before;
    };
    // clang-format off
    constexpr Layout kPacked[2][2] = {
        // float                  double
        {{ 8, 0, 1, 2,  4,  5}, { 6, 0, 2, 3,  4,  5}},  // real
        {{20, 0, 4, 6, 12, 14}, {20, 0, 4, 8, 12, 16}},  // complex
    };
    // clang-format on
    constexpr Layout kPlainComplex{10, 0, 2, 4, 6, 8};
    const bool plain = std::same_as<Value, YCF32> && filter.stage_count < 5;
    const Layout at = plain ? kPlainComplex : kPacked[kYIsComplex<Value>][sizeof(T) == 8];
    const T* numbers = (plain ? filter.taps : filter.packed_taps) + stage * at.size;
    const auto tap = [=](int32_t offset) { return YIIRValueAt<Value>(numbers + offset); };
    const auto feedback = [=](int32_t offset) { return plain ? -tap(offset) : tap(offset); };
    return {tap(at.b0), tap(at.b1), tap(at.b2), feedback(at.last), feedback(at.before)};
}

// A section of any order. Returns the output as it is before scaling and rounding.
template <typename Sample, typename T>
YIIRValue<Sample, T> YSignal_IIRStep(const Sample* x, Sample* y, const YIIRArrays<T>& filter, int32_t scale = 0) {
    using Value = YIIRValue<Sample, T>;
    const YIIRSectionTaps<Value> taps{filter};
    auto* delay = reinterpret_cast<Value*>(filter.delay_line);
    const Value input = YIIRRead<T>(x, 0);
    const Value output = filter.order ? taps.B(0) * input + YLoadElement(delay, 0) : taps.B(0) * input;
    for (int32_t k = 1; k <= filter.order; ++k) {
        YStoreElement(delay, k - 1, (taps.B(k) * input - taps.A(k) * output) + YLoadElement(delay, k));
    }
    YIIRDeliver(y, 0, output, scale);
    return output;
}

// A cascade of biquads.
template <typename Sample, typename T>
void YSignal_IIRBiquadStep(const Sample* x, Sample* y, const YIIRArrays<T>& filter, int32_t scale = 0) {
    using Value = YIIRValue<Sample, T>;
    auto* delay = reinterpret_cast<Value*>(filter.delay_line);
    Value input = YIIRRead<T>(x, 0);
    for (int32_t stage = 0; stage < filter.stage_count; ++stage, delay += 2) {
        const YIIRStageTaps<Value> taps = YIIRReadStage<Value>(filter, stage);
        const Value output = taps.b0 * input + YLoadElement(delay, 0), second = YLoadElement(delay, 1);
        YStoreElement(delay, 0,
                      std::same_as<Value, double> ? taps.b1 * input + (taps.last * output + second)
                                                  : (taps.b1 * input + second) + taps.last * output);
        YStoreElement(delay, 1, taps.b2 * input + taps.before * output);
        input = output;
    }
    YIIRDeliver(y, 0, input, scale);
}
