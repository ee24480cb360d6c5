#pragma once

#include <cstdint>

// Multiplies a vector by a symmetric analysis window of its length: the ends become 0, the middle stays. For a table of
// the window's coefficients fill the vector with 1 first. Needs at least three points; a shorter vector is refused and
// left as it was.
int32_t YSignal_WindowHannInPlace_F32(float* vector, int32_t count);
int32_t YSignal_WindowBartlettInPlace_F32(float* vector, int32_t count);
int32_t YSignal_WindowBlackmanInPlace_F32(float* vector, int32_t count);
