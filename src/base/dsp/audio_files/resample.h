#pragma once

#include <cstdint>

// Stretches or shrinks the first `from` values of an array to `to` values in place, by linear interpolation; the first
// and the last stay. The array must hold the larger of both. Nothing happens for a `to` below 2.
void YResampleLinearInPlace(float* values, int32_t from, int32_t to);
