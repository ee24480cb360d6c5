#pragma once

#include <cstdint>

#include "primitives/status.h"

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
    kYSignalFftDivideForward = 1,   // forward: 1/N
    kYSignalFftDivideInverse = 2,   // inverse: 1/N
    kYSignalFftDivideBoth = 4,      // each: 1/sqrt(N)
    kYSignalFftDivideNothing = 8,   // forward and back again gives N times the block
};

// Head of a block of memory that also holds the tables it points to. Null: this order has no such table.
struct YSignal_FFTSpec {
    int32_t kind;              // 6 while alive
    int32_t order;
    int32_t forwardScaled;     // 1: the forward transform multiplies by `scale`
    int32_t inverseScaled;
    float scale;
    int32_t hint;              // the creator's; nothing reads it
    int32_t workSize;          // bytes that a transform needs, from a 32-byte boundary on
    int32_t libraryAllocated;  // 1: YSignal_FFTFreeSpec_F32 releases the memory
    void* spare0;
    int32_t* bitReverseTable;
    float* complexTwiddles;
    float* quarterWaveTwiddles;
    void* spare1;
    float* forwardRealTwiddles;
    float* inverseRealTwiddles;
    float* columnTransformTwiddles[3];  // by recursion depth
    float* columnTwiddles[3];
};
static_assert(sizeof(YSignal_FFTSpec) == 136);

// `*spec` stays as it was when creation fails. `hint` has no effect; callers pass 1.
int32_t YSignal_FFTCreateSpec_F32(YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint);
int32_t YSignal_FFTFreeSpec_F32(YSignal_FFTSpec* spec);

// Bytes of work buffer to pass to each transform; 0: none is needed. Writes nothing when it fails.
int32_t YSignal_FFTGetBufferSize_F32(const YSignal_FFTSpec* spec, int32_t* bytes);

// `work` null: the transform allocates its work buffer itself.
int32_t YSignal_FFTForwardInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work);
