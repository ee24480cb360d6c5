#pragma once

#include <cstdint>

#include "base/primitives/fft/fft.h"

// The record of a transform, and what the files of this folder share.
//
// A real transform of order o is a complex one of order m = o - 1 over the same floats, taken as pairs, and a
// recombination. The files for newer processors include this header: nothing in it may have a body and external
// linkage, or the linker would keep one copy for all, perhaps one that older processors can't run.

constexpr int32_t kFftKind = 6;
constexpr int kFftMinLarge = 13, kFftMaxLarge = 26;

// What the processor levels do differently. All orders but `small` are those of the complex transform.
struct FftLevel {
    int small;   // up to this real order one small kernel does everything
    int middle;  // largest order transformed in one piece, also as a row of a large one
    int width;   // floats in a vector
    int plan;    // see FftPassStages
    // From kFftMinLarge on: a large order is 2^split rows; its columns are joined in pieces of 2^piece points.
    int8_t split[kFftMaxLarge - kFftMinLarge + 1];
    int8_t piece[kFftMaxLarge - kFftMinLarge + 1];
};

// The kernels for vectors of one width. Both directions take the packed layout of fft.h.
struct FftKernels {
    void (*forward)(const YSignal_FFTSpec& spec, float* block, float* work);
    void (*inverse)(const YSignal_FFTSpec& spec, float* block, float* work);
};
extern const FftKernels kFftKernels1, kFftKernels4, kFftKernels8, kFftKernels16;

// Head of a block of memory that also holds the tables it points to. Null: this order has no such table.
//
// Factors e^(-2 pi i x) stand in groups as wide as the vectors: the real parts of a group, then its imaginary parts.
// Lane i of a group belongs to its point FftPointInLane(width, i).
struct YSignal_FFTSpec {
    int32_t kind;  // kFftKind while alive
    int32_t order;
    int32_t forwardScaled;  // 1: the forward transform multiplies by `scale`
    int32_t inverseScaled;
    float scale;
    int32_t hint;              // the creator's; nothing reads it
    int32_t workSize;          // bytes that a transform needs, from a 32-byte boundary on
    int32_t libraryAllocated;  // 1: YSignal_FFTFreeSpec_F32 releases the memory
    const FftLevel* level;
    const FftKernels* kernels;
    int32_t* bitReverseTable;
    float* complexTwiddles;      // of a middle order, or of the rows of a large one
    float* columnTwiddles[2];    // of a large order and of its rows, when these are large too
    float* forwardRealTwiddles;  // of the recombinations
    float* inverseRealTwiddles;
    void* reserved[5];  // keeps the record at 136 bytes
};
static_assert(sizeof(YSignal_FFTSpec) == 136);

// Vectors are loaded from pairs with the cheapest shuffles, which leave the points of a group in this order:
// 0 1 2 3 for four lanes, 0 1 4 5 2 3 6 7 for eight.
static constexpr int FftPointInLane(int width, int lane) {
    return width < 4 ? lane : lane / 4 * 2 + lane % 2 + lane % 4 / 2 * (width / 2);
}

static constexpr int FftLog2(int n) { return n == 1 ? 0 : 1 + FftLog2(n / 2); }

static constexpr int FftReverse(int value, int bits) {
    int reversed = 0;
    for (; bits > 0; --bits, value >>= 1) reversed = reversed << 1 | (value & 1);
    return reversed;
}

// The first pass reads the points in bit-reversed order and does this many stages at once.
static constexpr int FftFirstStages(int width) { return width < 8 ? 2 : 4; }

// A transform of order m whose first `done` stages are finished goes on with a pass of 1, 2 or 3 stages
// (radix 2, 4 or 8).
static constexpr int FftPassStages(int plan, int m, int done) {
    const int left = m - done;
    if (plan == 0) return done == 2 && left % 2 == 1 ? 1 : 2;
    if (plan == 2) return left % 3 == 0 ? 3 : 2;
    const bool early = plan == 1 && done == 2 && (m == 7 || m == 10 || m == 11 || m == 13 || m == 14);
    return left == 3 || (left >= 5 && done >= 3) || early ? 3 : 2;
}

// The same for the `left` last stages of a large order, which join its rows.
static constexpr int FftColumnStages(int left) { return left == 2 || left == 4 ? 2 : 3; }

// Whole transforms in place and in natural order: a real one of up to 32 points, and a complex one of 16 or 32, which is
// forward only.
void FftSmallReal(float* block, int order, bool inverse, float scale);
void FftSmallComplex(float* block, int order);

// Puts 2^m complex points into bit-reversed order. The table has 2^m / 4 + 1 entries at most. From order 13 on `tiled`
// goes faster through the memory; it needs 64 KB of work buffer.
void FftInitBitReverse(int32_t* table, int m, bool tiled);
void FftBitReverse(float* data, int m, const int32_t* table, bool tiled, float* work);

// Creation for a processor level of one's choice, and its steps. The transforms then run as on that level.
// Levels are those of YSignal_ProcessorLevel, and 5 for AVX-512.
int FftBestLevel();
int32_t YSignal_FFTCreateSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint);
int32_t YSignal_FFTGetSpecSize_F32(int level, int32_t order, int32_t flag, int32_t hint, int32_t* spec_bytes,
                                   int32_t* setup_bytes, int32_t* work_bytes);
int32_t YSignal_FFTInitSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint,
                                void* memory, void* setup);
