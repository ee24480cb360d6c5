#pragma once

#include <cstdint>

#include "base/primitives/status.h"

// Real Fourier transform of 2^order floats in place, single precision, orders 0 to 27.
//
// The spectrum of N = 2^order samples takes the N floats of the block:
//     slot 0          X[0], the constant part (real)
//     slot 1          X[N/2], the Nyquist bin (real)
//     slots 2k, 2k+1  real and imaginary part of X[k], k = 1 to N/2 - 1
// with X[k] = sum of x[n] * e^(-2 pi i k n / N).
//
//     YSignal_FFTSpec* spec = nullptr;
//     int32_t bytes = 0;
//     YSignal_FFTCreateSpec_F32(&spec, 12, kYSignalFftDivideInverse, 1);
//     YSignal_FFTGetBufferSize_F32(spec, &bytes);
//     void* work = YSignal_Malloc(bytes);  // null when bytes is 0, which is fine
//     YSignal_FFTForwardInPlace_F32(block, spec, work);
//
// A spec is only read by the transforms: any number of threads may share one, each with its own block and work buffer.
// With a work buffer a transform allocates nothing. Buffers from YSignal_Malloc are the fastest, any others work too.

// Which direction is divided by what.
enum YSignalFftFlag : int32_t {
    kYSignalFftDivideForward = 1,  // forward: 1/N
    kYSignalFftDivideInverse = 2,  // inverse: 1/N
    kYSignalFftDivideBoth = 4,     // each: 1/sqrt(N)
    kYSignalFftDivideNothing = 8,  // forward and back again gives N times the block
};

struct YSignal_FFTSpec;

// `*spec` stays as it was when creation fails. `hint` has no effect; callers pass 1.
int32_t YSignal_FFTCreateSpec_F32(YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint);
int32_t YSignal_FFTFreeSpec_F32(YSignal_FFTSpec* spec);

// Bytes of work buffer to pass to each transform; 0: none is needed. Writes nothing when it fails.
int32_t YSignal_FFTGetBufferSize_F32(const YSignal_FFTSpec* spec, int32_t* bytes);

// `work` null: the transform allocates its work buffer itself.
int32_t YSignal_FFTForwardInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work);
