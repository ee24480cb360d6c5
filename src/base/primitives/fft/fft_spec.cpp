/*
 * Works out how much memory a real transform needs at a processor level, and lays its record and
 * tables into memory that the caller brings. The caller asks YSignal_FFTGetSpecSize_F32 for the
 * three sizes, then passes blocks of those sizes to YSignal_FFTInitSpec_F32. Both go by the same
 * row of kLevels, but the sizes are summed apart from the filling: whoever changes what FillTables
 * writes must change the size functions too.
 */
#include "base/primitives/fft/fft_spec.h"

#include <algorithm>
#include <cmath>
#include <new>

#include "base/primitives/fft/fft_tables.h"

namespace {

// The complex transform is one order lower, so 27 leads to 26, the last entry of split and piece.
// Twice the bytes of order 27, about 1.14e9, would not fit int32_t.
constexpr int kMaxOrder = 27;

// clang-format off
constexpr FftLevel kLevels[] = {
    // small, middle, width, plan, then split and piece for the orders 13 to 26
    {5, 12,  1, 0, {6, 6, 7, 8, 8, 8, 10, 10, 10, 10, 10, 10, 10, 10}, {8, 8, 9, 10, 10, 10, 12, 12, 12, 12, 12, 12, 12, 12}},
    {4, 16,  4, 1, {0, 0, 0, 0, 3, 4,  4,  4,  5,  8,  8,  8,  8,  8}, {0, 0, 0,  0,  9, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17,  4, 2, {0, 0, 0, 0, 0, 4,  4,  4,  5,  8,  8,  8,  8,  8}, {0, 0, 0,  0,  0, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17,  4, 2, {0, 0, 0, 0, 0, 4,  4,  6,  6,  6,  8,  8,  8,  8}, {0, 0, 0,  0,  0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17,  8, 3, {0, 0, 0, 0, 0, 4,  4,  6,  6,  6,  8,  8,  8,  8}, {0, 0, 0,  0,  0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17, 16, 3, {0, 0, 0, 0, 0, 4,  4,  6,  6,  6,  8,  8,  8,  8}, {0, 0, 0,  0,  0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
};
// clang-format on

// Of the vectors for order m: the first pass reads 16 runs as long as a vector.
int Width(const FftLevel& level, int m) { return m < 6 ? 1 : std::min(level.width, 1 << (m - 4)); }

// Kernel and tables must agree on the width, because the factors stand in groups of that many
// lanes. Width yields only 1, 4, 8 or 16.
const FftKernels* Kernels(int width) {
    switch (width) {
        case 1: return &kFftKernels1;
        case 4: return &kFftKernels4;
        case 8: return &kFftKernels8;
        default: return &kFftKernels16;
    }
}

constexpr int32_t Ceil32(int64_t bytes) { return static_cast<int32_t>((bytes + 31) & ~int64_t{31}); }

// A complex point takes 8 bytes. A large order needs the larger of one piece of columns and the
// work of its rows: order 26 at level 0 takes 8 << 12 = 32768 bytes, since its rows need less.
int32_t WorkBytes(const FftLevel& level, int m) {
    if (m <= level.middle) return m < 6 || level.width == 1 ? 0 : 8 << m;
    const int large = m - kFftMinLarge;
    return std::max(8 << level.piece[large], WorkBytes(level, m - level.split[large]));
}

// Joining 2^split rows of order r takes 2^m - 2^r factors of 8 bytes, so 8 << m leaves 8 << r
// bytes over for alignment. With m = 18 and split 4 that is 15 * 2^14 factors.
int32_t TwiddleBytes(const FftLevel& level, int m) {
    if (m <= level.middle) return Ceil32((8 << m) + 8);
    return (8 << m) + TwiddleBytes(level, m - level.split[m - kFftMinLarge]);
}

// Vectors must not straddle cache lines: that costs up to half of the speed.
template <typename T>
T* AlignUp(void* address, int width) {
    const uintptr_t vector = std::max(32, 4 * width);
    return reinterpret_cast<T*>((reinterpret_cast<uintptr_t>(address) + vector - 1) & ~(vector - 1));
}

// Where in the source the first pass takes its points from, step by step. Returns the end of the table.
int32_t* InitFirstPass(int32_t* table, int m, int width) {
    // Entries count floats, two for each point. For m = 6 and width 4 there are 2 bits left, and
    // the table reads 0, 16, 8, 24.
    const int bits = m - FftFirstStages(width) - FftLog2(width);
    for (int i = 0; i < 1 << bits; ++i) *table++ = FftReverse(i, bits) * 2 * width;
    return table;
}

// Lays the tables behind the record, one after another.
void FillTables(YSignal_FFTSpec& spec, const FftSines& sines, int width) {
    const FftLevel& level = *spec.level;
    const FftTableWriter writer(sines, width);
    const int m = spec.order - 1;
    void* next = &spec + 1;
    if (m >= 6) {
        spec.bitReverseTable = static_cast<int32_t*>(next);
        if (width > 1 && m <= level.middle) {
            next = InitFirstPass(spec.bitReverseTable, m, width);
        } else {
            FftInitBitReverse(spec.bitReverseTable, m, width > 1);
            next = spec.bitReverseTable + (1 << m) / 4 + 1;
        }
        // Peels off column steps until the rows are of a middle order. The splits in kLevels get
        // there in two steps at most, as columnTwiddles has two slots: 26, 16, 8 at level 0.
        int rows = m;
        for (int depth = 0; rows > level.middle; ++depth) {
            const int split = level.split[rows - kFftMinLarge], piece = level.piece[rows - kFftMinLarge];
            rows -= split;
            spec.columnTwiddles[depth] = AlignUp<float>(next, width);
            next = writer.Columns(spec.columnTwiddles[depth], split, piece, rows);
        }
        spec.complexTwiddles = AlignUp<float>(next, width);
        next = writer.Passes(spec.complexTwiddles, level.plan, rows);
    }
    spec.forwardRealTwiddles = AlignUp<float>(next, width);
    // The forward table fills exactly 2 << order bytes, a multiple of the alignment, so the
    // inverse one can start at its end without AlignUp.
    spec.inverseRealTwiddles = writer.Recombination(spec.forwardRealTwiddles, spec.order, false);
    writer.Recombination(spec.inverseRealTwiddles, spec.order, true);
}

bool IsFlag(int32_t flag) {
    return flag == kYSignalFftDivideForward || flag == kYSignalFftDivideInverse || flag == kYSignalFftDivideBoth ||
           flag == kYSignalFftDivideNothing;
}

// For order 10 the scale is 1/1024 in one direction or 1/32 in both. With kYSignalFftDivideNothing
// it stays 0, so the two flags must decide whether it is applied.
void SetScale(YSignal_FFTSpec& spec, int32_t flag) {
    const float length = static_cast<float>(1 << spec.order);
    spec.forwardScaled = flag == kYSignalFftDivideForward || flag == kYSignalFftDivideBoth;
    spec.inverseScaled = flag == kYSignalFftDivideInverse || flag == kYSignalFftDivideBoth;
    if (flag == kYSignalFftDivideBoth) {
        spec.scale = static_cast<float>(1 / std::sqrt(double{length}));
    } else if (flag != kYSignalFftDivideNothing) {
        spec.scale = 1 / length;
    }
}

}  // namespace

int32_t YSignal_FFTGetSpecSize_F32(int level, int32_t order, int32_t flag, int32_t, int32_t* spec_bytes,
                                   int32_t* setup_bytes, int32_t* work_bytes) {
    // The order of the checks decides the status: 28 to 30 are refused only after the pointers and
    // the flag, other bad orders before them.
    if (order < 0 || order > 30) return kYSignalBadFftOrder;
    if (!spec_bytes || !setup_bytes || !work_bytes) return kYSignalNullPointer;
    if (!IsFlag(flag)) return kYSignalBadFftFlag;
    if (order > kMaxOrder) return kYSignalBadFftOrder;

    const FftLevel& limits = kLevels[level];
    const int m = order - 1;
    const int32_t header = sizeof(YSignal_FFTSpec);
    *spec_bytes = header + 32;  // the record starts at a multiple of 32 in it
    *setup_bytes = *work_bytes = 0;
    if (order <= limits.small) return kYSignalOk;

    *spec_bytes = Ceil32(header) + 32 + 2 * Ceil32(2 << order);
    if (m >= 6) *spec_bytes += Ceil32((1 << m) + 4) + TwiddleBytes(limits, m);
    // A quarter circle has 2^order / 4 + 1 floats; the extra 32 bytes let InitSpec align the
    // block.
    if (order > kFftSharedSines) *setup_bytes = Ceil32((1 << order) + 4) + 32;
    const int32_t work = WorkBytes(limits, m);
    *work_bytes = work > 0 ? work + 32 : 0;
    return kYSignalOk;
}

int32_t YSignal_FFTInitSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint,
                                void* memory, void* setup) {
    if (!spec) return kYSignalNullPointer;
    if (order < 0 || order > kMaxOrder) return kYSignalBadFftOrder;
    if (!memory) return kYSignalNullPointer;
    if (!IsFlag(flag)) return kYSignalBadFftFlag;

    // The braces zero the record, which leaves the pointers of absent tables null. `*spec` is
    // written only on success.
    auto* made = new (AlignUp<void>(memory, 1)) YSignal_FFTSpec{};
    made->order = order;
    made->hint = hint;
    SetScale(*made, flag);
    made->kind = kFftKind;
    made->level = &kLevels[level];
    if (order > made->level->small) {
        if (order > kFftSharedSines && !setup) return kYSignalNullPointer;
        // The sines are needed only while the tables are filled. The record keeps no pointer into
        // `setup`, so the caller may release it afterwards.
        const FftSines sines =
            order > kFftSharedSines ? FftFillSines(AlignUp<float>(setup, 1), order) : FftSharedSines();
        const int width = Width(*made->level, order - 1);
        made->kernels = Kernels(width);
        // Counted from an aligned address, hence without the 32 spare bytes that GetSpecSize adds.
        made->workSize = WorkBytes(*made->level, order - 1);
        FillTables(*made, sines, width);
    }
    *spec = made;
    return kYSignalOk;
}
