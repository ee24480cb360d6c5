#pragma once

#include <cstdint>

// What audio code does to every block, beside the primitives of base/primitives/vector/vector.h: no status, no checks,
// any count. A destination may be the source itself.

float YVectorMaxAbs(const float* samples, int32_t count);  // count at least 1
float YVectorSum(const float* samples, int32_t count);
void YVectorClamp(float* samples, int32_t count, float low, float high);  // NaN becomes `low`
// Adds `offset`; a sample beyond +-limit, or NaN, counts as 0.
void YVectorDropBroken(float* destination, const float* source, int32_t count, float limit, float offset);
void YVectorScale(float* samples, int32_t count, float gain);
void YVectorScaleCopy(float* destination, const float* source, int32_t count, float gain);
void YVectorMultiplyAdd(float* destination, const float* source, int32_t count, float gain);

// Every `stride`-th sample of the source, copied or added.
void YGatherStrided(float* destination, const float* source, int32_t count, int32_t stride);
void YAccumulateStrided(float* destination, const float* source, int32_t count, int32_t stride);

// The gain of sample i is start + i * step. A step of 0 copies or scales.
void YApplyGainRamp(float* destination, const float* source, int32_t count, float start, float step);
