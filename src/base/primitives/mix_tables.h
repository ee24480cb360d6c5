#pragma once

// destination = x a + y b over waveform tables of 8192 points. The destination may be one of the two.
void YMixTables8192(float* destination, const float* x, float a, const float* y, float b);
