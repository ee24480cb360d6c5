#pragma once

#include <span>

// Rounds the peaks off as analog equalizers do. The amount is from 0, which changes nothing, to 1.
void YSaturateSoftly(std::span<float> samples, float amount);
