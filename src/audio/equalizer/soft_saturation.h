#pragma once

#include <span>

// Rounds the peaks off as analog equalizers do. The amount is between 0, which changes nothing, and 1, and glides over
// the samples.
void YSaturateSoftly(std::span<float> samples, float from, float to);
float YSoftSaturationGain(float amount);  // of a quiet sound
