#pragma once

#include <cstdint>

#include "primitives/fft/fft.h"

// What the processor levels do differently, and the parts of the transform that the files of this folder share.
// The files for newer processors include this header, so nothing in it may have external linkage and a body: the linker
// would keep one copy for all, perhaps one that older processors can't run.

// The processor levels 0 to 4, and level 4 on processors that have 512-bit vectors.
constexpr int kFftLevelWide = 5;
constexpr int kFftLevels = 6;

constexpr int32_t kFftKind = 6;
constexpr int kFftMaxComplexOrder = 26;

// All orders but `small` are those of the half-length complex transform.
struct FftLevel {
    int small;          // up to this real order one small kernel does everything
    int middle;         // largest order transformed in one piece, also as a row of a large one
    int blockReversal;  // from this order on bits are reversed in blocks of 64 x 64
    int width;          // factors in a row of the twiddle tables
    // Large orders are 2^split[m - 11] rows; their columns are joined in pieces of 2^piece[m - 11] points.
    // At level 0 a split of 0 stands for radix-2 steps over pieces of 1024 points.
    int8_t split[16];
    int8_t piece[16];
};

constexpr FftLevel kFftLevel[kFftLevels] = {
    {5, 10, 99, 1, {0, 0, 6, 6, 7, 8, 8, 8, 10, 10, 10, 10, 10, 10, 10, 10}, {}},
    {4, 16, 20, 4, {0, 0, 0, 0, 0, 0, 3, 4, 4, 4, 5, 8, 8, 8, 8, 8},
                   {0, 0, 0, 0, 0, 0, 9, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17, 19, 4, {0, 0, 0, 0, 0, 0, 3, 4, 4, 4, 5, 8, 8, 8, 8, 8},
                   {0, 0, 0, 0, 0, 0, 9, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17, 19, 4, {0, 0, 0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8},
                   {0, 0, 0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17, 19, 8, {0, 0, 0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8},
                   {0, 0, 0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17, 19, 16, {0, 0, 0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8},
                    {0, 0, 0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
};

static constexpr int FftSplit(int level, int m) { return kFftLevel[level].split[m - 11]; }
static constexpr int FftPiece(int level, int m) { return kFftLevel[level].piece[m - 11]; }

// Levels 1 to 5: a transform of order m whose first `done` stages are finished goes on with a pass of this many stages,
// 2 (radix 4) or 3 (radix 8). The first pass always has 2.
static constexpr int FftPassStages(int level, int m, int done) {
    const int left = m - done;
    if (level == 2 || level == 3) return left % 3 == 0 ? 3 : 2;
    const bool early = level == 1 && done == 2 && (m == 7 || m == 10 || m == 11 || m == 13 || m == 14);
    return left == 3 || (left >= 5 && done >= 3) || early ? 3 : 2;
}

// The same for the `left` last stages of a large order, which join its rows.
static constexpr int FftColumnStages(int left) { return left == 2 || left == 4 ? 2 : 3; }

static constexpr uint32_t FftReverse(uint32_t value, int bits) {
    uint32_t reversed = 0;
    for (; bits > 0; --bits, value >>= 1) reversed = reversed << 1 | (value & 1);
    return reversed;
}

// The level whose specs and transforms this process uses.
int FftLevelInUse();

// The steps of creation, and creation for a given level. A spec must go to the transforms of its own level.
int32_t YSignal_FFTGetSpecSize_F32(int level, int32_t order, int32_t flag, int32_t hint, int32_t* specBytes,
                                   int32_t* setupBytes, int32_t* workBytes);
int32_t YSignal_FFTInitSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint,
                                void* memory, void* setup);
int32_t YSignal_FFTCreateSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint);

// Whole transforms of up to 32 points, in place, every result multiplied by `scale`.
void FftSmallReal(float* block, int order, bool inverse, float scale);
void FftSmallComplex(float* block, int order, bool inverse);

int32_t YSignal_FFTForwardInPlace_F32_L0(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTForwardInPlace_F32_L1(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTForwardInPlace_F32_L2(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTForwardInPlace_F32_L3(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTForwardInPlace_F32_L4(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTForwardInPlace_F32_L5(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L0(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L1(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L2(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L3(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L4(float* block, const YSignal_FFTSpec* spec, void* work);
int32_t YSignal_FFTInverseInPlace_F32_L5(float* block, const YSignal_FFTSpec* spec, void* work);
