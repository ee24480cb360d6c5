#include "base/primitives/extra/iir/iir_complex_blocks.h"

namespace {

constexpr int32_t kRow = 16;

// `weight(k, lane)` is that of y[t - k] in y[t + lane]; `excited(e, lane)` what the excitations from t on give to it.
template <int32_t Lanes, typename Value, typename Weight, typename Excited>
void Recurse(const Value* excitations, Value* y, int32_t count, int32_t order, Weight weight, Excited excited) {
    for (int32_t i = 0; i < count; ++i) {
        const int32_t lane = i < count - count % Lanes ? i % Lanes : 0, step = i - lane;
        Value sum = lane ? excited(excitations + step, lane) : excitations[i];
        for (int32_t k = order; k >= 1; --k) sum = sum + weight(k, lane) * YLoadElement(y, order + step - k);
        YStoreElement(y, order + i, sum);
    }
}

}  // namespace

void YSignal_IIRFeedbackBlock(const YCF64* excitations, YCF64* y, int32_t count, const double* table, int32_t order) {
    const auto weight = [=](int32_t k, int32_t lane) { return YIIRValueAt<YCF64>(table + (k - 1) * kRow + 4 * lane); };
    Recurse<2>(excitations, y, count, order, weight,
               [=](const YCF64* e, int32_t) { return e[1] + weight(1, 0) * e[0]; });
}

void YSignal_IIRFeedbackBlock(const YCF32* excitations, YCF32* y, int32_t count, const float* matrix, int32_t order) {
    const auto weight = [=](int32_t k, int32_t lane) {
        return YIIRValueAt<YCF32>(matrix + (k - 1) * kRow + lane / 2 * 8 + lane % 2 * 2);
    };
    Recurse<4>(excitations, y, count, order, weight, [=](const YCF32* e, int32_t lane) {
        const YCF32 first = weight(order + 1, lane) * e[0];
        if (lane == 1) return first + e[1];
        // The later excitations act as the first one does, and as y[t - 1] does, two outputs earlier.
        const YCF32 three = first + (weight(1, lane - 2) * e[1] + weight(order + 1, lane - 2) * e[2]);
        return lane == 2 ? three : three + e[3];
    });
}
