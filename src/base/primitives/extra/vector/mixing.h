#pragma once

#include <cstdint>

// More of what base/dsp/vector_block.h does to blocks of audio: no checks, any count, a destination may be a source.

// The last bits depend on the address modulo 16.
float YVectorSumAbs(const float* samples, int32_t count);
void YVectorScaleCopy2(float* first, float* second, const float* source, int32_t count, float gain);
void YVectorMix2(float* destination, const float* a, float gain_a, const float* b, float gain_b, int32_t count);
void YVectorMix2x2(float* first, float* second, const float* a, const float* b, int32_t count, float a_to_first,
                   float b_to_first, float a_to_second, float b_to_second);

// Four-point Hermite interpolation at position, position + step, ...; behind the sample `last` it extrapolates. Reads
// from one sample before the first position to two behind `last`. 16-bit samples come out between -1 and 1.
void YVectorResampleHermite(double position, double step, int32_t count, const float* source, float* destination,
                            int32_t last);
void YVectorResampleHermite(double position, double step, int32_t count, const int16_t* source, float* destination,
                            int32_t last);
