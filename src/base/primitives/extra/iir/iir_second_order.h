#pragma once

#include <cstdint>

// How processor level 4 runs a single-precision section of order 2: eight outputs at a time, as the product of a matrix
// with ten inputs and the last two outputs. `taps` are b0, b1, b2, a1, a2.

constexpr int32_t kYIIRSecondOrderTable = 12 * 8;  // floats

void YIIRBuildSecondOrderTable(const float* taps, float* table);

// Writes y[0] to y[count - 1] behind y[-2] and y[-1]. The input of y[t] is x[t + 2]; `x` and `y` lie apart.
void YSignal_IIRSecondOrderBlock_F32(const float* x, float* y, int32_t count, const float* taps, const float* table);
