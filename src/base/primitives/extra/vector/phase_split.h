#pragma once

#include <cstdint>

// YSignal_Phase_CF32 for a complex vector whose parts lie in two vectors.
void YSignal_PhaseSplit_F32_Kernel(const float* real, const float* imaginary, float* destination, int32_t count);
