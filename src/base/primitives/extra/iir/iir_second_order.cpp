/*
 * Computes a second-order section eight outputs at a time by unrolling its recursion into a table
 * of weights. The builder derives the table from normalized taps, and the block function needs
 * both, since outputs after the last whole eight use the taps directly.
 */
#include "base/primitives/extra/iir/iir_second_order.h"

#include <algorithm>

// A row holds the weights of one sample in the eight outputs: ten rows for the inputs, then y[-2] and y[-1].
namespace {

constexpr int kOutputs = 8, kBeforeLast = 10, kLast = 11, kRows = 12;

}  // namespace

void YIIRBuildSecondOrderTable(const float* taps, float* table) {
    const float a1 = taps[3], a2 = taps[4];
    const auto row = [table](int r) { return table + r * kOutputs; };
    std::fill_n(table, kYIIRSecondOrderTable, 0.0f);
    for (int k = 0; k < kOutputs; ++k) {
        for (int age = 0; age <= 2; ++age) row(k + 2 - age)[k] = taps[age];
    }
    // y[-1] acts on y[0] through a1 and on y[1] through a2; y[-2] acts directly on y[0] alone.
    row(kBeforeLast)[0] = row(kLast)[1] = 0 - a2;
    row(kLast)[0] = 0 - a1;
    for (int r = 0; r < kRows; ++r) {
        float* w = row(r);
        // Adds what arrives through earlier outputs. With b = 1, 2, 1, a1 = -0.5 and a2 = 0.25,
        // row 2 becomes 1, 2.5, 2 in its first three columns.
        w[1] -= a1 * w[0];
        for (int k = 2; k < kOutputs; ++k) {
            w[k] = r < kOutputs ? w[k] + (-a1 * w[k - 1] - a2 * w[k - 2]) : (-a1 * w[k - 1] + w[k]) - a2 * w[k - 2];
        }
    }
}

void YSignal_IIRSecondOrderBlock_F32(const float* x, float* y, int32_t count, const float* taps, const float* table) {
    for (; count >= kOutputs; count -= kOutputs, x += kOutputs, y += kOutputs) {
        for (int k = 0; k < kOutputs; ++k) {
            const auto pair = [=](const float* samples, int r) {
                return samples[0] * table[r * kOutputs + k] + samples[1] * table[(r + 1) * kOutputs + k];
            };
            y[k] = ((pair(x, 0) + pair(x + 2, 2)) + (pair(x + 4, 4) + pair(x + 6, 6))) +
                   (pair(y - 2, kBeforeLast) + pair(x + 8, 8));
        }
    }
    // `y` has moved along, so y[-1] is the last output written above.
    const float b0 = taps[0], b1 = taps[1], b2 = taps[2], a1 = taps[3], a2 = taps[4];
    for (int32_t t = 0; t < count; ++t) {
        y[t] = (((b2 * x[t] + b1 * x[t + 1]) + b0 * x[t + 2]) - a1 * y[t - 1]) - a2 * y[t - 2];
    }
}
