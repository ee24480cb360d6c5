/*
 * Sizes and builds the record and the tables that a real transform of a given order and processor
 * level reads. A caller asks YSignal_FFTGetSpecSize_F32 for the sizes, provides the memory and
 * passes it to YSignal_FFTInitSpec_F32, which lays out the record and its tables one behind the
 * other. Both rely on the same rows of kLevels, so a change to the layout in one needs the same
 * change in the other. The factors come from a quarter wave of sines, read through Sines and
 * arranged by TableWriter.
 */
#include "primitives/fft/fft_spec.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <new>
#include <numbers>

namespace {

constexpr int kMaxOrder = 27;

// The columns of split and piece are the orders 13 to 26.
constexpr FftLevel kLevels[] = {
    {5, 12, 1, 0, {6, 6, 7, 8, 8, 8, 10, 10, 10, 10, 10, 10, 10, 10},
                  {8, 8, 9, 10, 10, 10, 12, 12, 12, 12, 12, 12, 12, 12}},
    {4, 16, 4, 1, {0, 0, 0, 0, 3, 4, 4, 4, 5, 8, 8, 8, 8, 8}, {0, 0, 0, 0, 9, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17, 4, 2, {0, 0, 0, 0, 0, 4, 4, 4, 5, 8, 8, 8, 8, 8}, {0, 0, 0, 0, 0, 10, 10, 10, 13, 15, 15, 15, 15, 15}},
    {4, 17, 4, 2, {0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8}, {0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17, 8, 3, {0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8}, {0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
    {4, 17, 16, 3, {0, 0, 0, 0, 0, 4, 4, 6, 6, 6, 8, 8, 8, 8}, {0, 0, 0, 0, 0, 10, 10, 13, 13, 13, 14, 14, 14, 14}},
};

// The vectors that a transform of order m uses: the first pass fills them with one start after the other.
int Width(const FftLevel& level, int m) { return m < 6 ? 1 : std::min(level.width, 1 << (m - 4)); }

const FftKernels* Kernels(int width) {
    return width == 1 ? &kFftKernels1 : width == 4 ? &kFftKernels4 : width == 8 ? &kFftKernels8 : &kFftKernels16;
}

constexpr int32_t Ceil32(int64_t bytes) { return static_cast<int32_t>((bytes + 31) & ~int64_t{31}); }

// A transform in one piece needs 8 bytes, one complex float, for each of its 2^m points, or
// nothing at width 1 or below order 6. A large one takes the maximum of piece and rows, not the
// sum: at level 1, m = 17 gives max(8 << 9, 8 << 14) = 131072 bytes.
int32_t WorkBytes(const FftLevel& level, int m) {
    if (m <= level.middle) return m < 6 || level.width == 1 ? 0 : 8 << m;
    const int large = m - kFftLeastLarge;
    return std::max(8 << level.piece[large], WorkBytes(level, m - level.split[large]));
}

// Columns writes 8 * (2^m - 2^row) bytes, so 8 << m leaves some room for alignment: at level 0, m
// = 13 with rows of order 7 fills 64512 of 65536 bytes.
int32_t TwiddleBytes(const FftLevel& level, int m) {
    if (m <= level.middle) return Ceil32((8 << m) + 8);
    return (8 << m) + TwiddleBytes(level, m - level.split[m - kFftLeastLarge]);
}

// sin(2 pi i / 2^order) for the first quarter of the circle. Every factor in every table is one of these values, so
// that symmetric factors are exactly equal.
struct Sines {
    const float* quarter;
    int order;

    float Sine(int64_t i) const {
        // The two bits above rest name the quarter: the lower one mirrors the index, the upper one
        // flips the sign, and higher bits are whole turns that drop out. At order 10, i = 300
        // reads quarter[256 - 44] and i = 600 gives -quarter[88].
        const int64_t turn = int64_t{1} << (order - 2), rest = i & (turn - 1);
        const float value = quarter[i & turn ? turn - rest : rest];
        // The subtraction gives +0 where the sine is zero; a plain minus sign would give -0.
        return i & 2 * turn ? 0 - value : value;
    }
    float Cosine(int64_t i) const { return Sine(i + (int64_t{1} << (order - 2))); }
};

void FillSines(float* quarter, int order) {
    const double step = 2 * std::numbers::pi / (1 << order);
    const int last = 1 << (order - 2);
    for (int i = 0; i <= last; ++i) {
        // Above 45 degrees the cosine of the remaining angle is used, which makes the last entry
        // cos(0), exactly 1.
        quarter[i] = static_cast<float>(i <= last / 2 ? std::sin(i * step) : std::cos((last - i) * step));
    }
}

constexpr int kSharedSines = 10;

const float* SharedSines() {
    // Filled on the first call, while the language makes other threads wait. Smaller orders read
    // it with a stride, order 8 every fourth value.
    static const auto sines = [] {
        std::array<float, (1 << kSharedSines) / 4 + 1> quarter;
        FillSines(quarter.data(), kSharedSines);
        return quarter;
    }();
    return sines.data();
}

// Writes the tables of one spec, in the order in which the kernels read them.
class TableWriter {
public:
    TableWriter(const Sines& sines, int width) : sines_(sines), width_(width) {}

    // The twiddles of the passes of order m. The first pass has its own.
    float* Passes(float* to, int plan, int m) const {
        for (int done = FftFirstStages(width_); done < m;) {
            const int stages = FftPassStages(plan, m, done);
            for (int i = 0; i < 1 << done; i += width_) to = Twiddles(to, i, stages, done + stages);
            done += stages;
        }
        return to;
    }

    // The twiddles that join the columns of the rows of order `row`, for one piece after the other.
    float* Columns(float* to, int split, int piece, int row) const {
        // At level 1, m = 17 has split 3 and piece 9: a piece is 8 rows by 64 columns, and the
        // 2^14 columns make 256 pieces.
        const int columns = 1 << (piece - split);
        for (int column = 0; column < 1 << row; column += columns) {
            for (int done = 0; done < split;) {
                const int stages = FftColumnStages(split - done);
                for (int joined = 0; joined < 1 << done; ++joined) {
                    for (int i = 0; i < columns; i += width_) {
                        to = Twiddles(to, (int64_t{joined} << row) + column + i, stages, row + done + stages);
                    }
                }
                done += stages;
            }
        }
        return to;
    }

    // The factors that take the spectrum of 2^order / 2 pairs apart, or put it together, from bin 1 to the middle.
    float* Recombination(float* to, int order, bool inverse) const {
        for (int first = 1; first <= (1 << order) / 4; first += width_, to += 2 * width_) {
            for (int lane = 0; lane < width_; ++lane) {
                const int64_t i = int64_t{first + FftPlace(width_, lane)} << (sines_.order - order);
                const float cosine = sines_.Cosine(i), sine = sines_.Sine(i);
                // The forward factors already contain the one half of the separation, the inverse
                // ones don't. The forward sine part is worked out in double and rounded to float
                // at the end.
                to[lane] = inverse ? cosine : 0.5f * cosine;
                to[lane + width_] = inverse ? 0 - sine : static_cast<float>(0.5 - 0.5 * sine);
            }
        }
        return to;
    }

private:
    // e^(-2 pi i f p / 2^order) for the factors f = 1 to 2^stages - 1 and the group of places p from `first` on.
    float* Twiddles(float* to, int64_t first, int stages, int order) const {
        for (int factor = 1; factor < 1 << stages; ++factor, to += 2 * width_) {
            for (int lane = 0; lane < width_; ++lane) {
                // The product is scaled to the circle of the sine table: order 6, factor 3 and
                // place 5 give 15 << 4 = 240 of 1024 steps when the sines have order 10.
                const int64_t i = factor * (first + FftPlace(width_, lane)) << (sines_.order - order);
                to[lane] = sines_.Cosine(i);
                to[lane + width_] = 0 - sines_.Sine(i);
            }
        }
        return to;
    }

    Sines sines_;
    int width_;
};

// Rounds up to the vector size in bytes, but at least to 32: width 16 takes address 96 to 128. The
// caller must have left room for the shift.
template <typename T>
T* AlignUp(void* address, int width) {
    const uintptr_t vector = std::max(32, 4 * width);
    return reinterpret_cast<T*>((reinterpret_cast<uintptr_t>(address) + vector - 1) & ~(vector - 1));
}

// Which of the source's points the first pass starts with, step by step. Returns the end of the table.
int32_t* InitFirstPass(int32_t* table, int m, int width) {
    const int bits = m - FftFirstStages(width) - FftLog2(width);
    // The entries count floats, and a vector of complex points takes 2 * width of them. With 3
    // bits and width 4, step 1 starts at 4 * 8 = 32.
    for (int i = 0; i < 1 << bits; ++i) *table++ = FftReverse(i, bits) * 2 * width;
    return table;
}

}  // namespace

int32_t YSignal_FFTGetSpecSize_F32(int level, int32_t order, int32_t flag, int32_t, int32_t* specBytes,
                                   int32_t* setupBytes, int32_t* workBytes) {
    if (order < 0 || order > 30) return kYSignalBadFftOrder;
    if (!specBytes || !setupBytes || !workBytes) return kYSignalNullPointer;
    if (flag != 1 && flag != 2 && flag != 4 && flag != 8) return kYSignalBadFftFlag;
    // Orders 28 to 30 fail only here, so a null pointer or a bad flag is reported before them.
    if (order > kMaxOrder) return kYSignalBadFftOrder;

    const FftLevel& limits = kLevels[level];
    const int m = order - 1;
    const int32_t header = sizeof(YSignal_FFTSpec);
    *specBytes = header + 32;  // the record starts at a multiple of 32 in it
    *setupBytes = *workBytes = 0;
    if (order <= limits.small) return kYSignalOk;

    *specBytes = Ceil32(header) + 32 + 2 * Ceil32(2 << order);
    if (m >= 6) *specBytes += Ceil32((1 << m) + 4) + TwiddleBytes(limits, m);
    if (order > kSharedSines) *setupBytes = Ceil32((1 << order) + 4) + 32;
    const int32_t work = WorkBytes(limits, m);
    *workBytes = work > 0 ? work + 32 : 0;
    return kYSignalOk;
}

int32_t YSignal_FFTInitSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint,
                                void* memory, void* setup) {
    if (!spec) return kYSignalNullPointer;
    if (order < 0 || order > kMaxOrder) return kYSignalBadFftOrder;
    if (!memory) return kYSignalNullPointer;

    const FftLevel& limits = kLevels[level];
    const int m = order - 1, width = Width(limits, m);
    // The braces clear the record: a table pointer that isn't set below stays null, and
    // kYSignalFftDivideNothing leaves both scaled fields at 0.
    auto* made = new (AlignUp<void>(memory, width)) YSignal_FFTSpec{};
    made->order = order;
    made->hint = hint;
    made->level = &limits;
    made->kernels = Kernels(width);
    const float length = static_cast<float>(1 << order);
    switch (flag) {
        case kYSignalFftDivideForward: made->forwardScaled = 1, made->scale = 1 / length; break;
        case kYSignalFftDivideInverse: made->inverseScaled = 1, made->scale = 1 / length; break;
        case kYSignalFftDivideBoth:
            made->forwardScaled = made->inverseScaled = 1;
            made->scale = static_cast<float>(1 / std::sqrt(static_cast<double>(length)));
            break;
        case kYSignalFftDivideNothing: break;
        default: return kYSignalBadFftFlag;
    }
    made->kind = kFftKind;
    if (order > limits.small) {
        Sines sines{SharedSines(), kSharedSines};
        if (order > kSharedSines) {
            if (!setup) return kYSignalNullPointer;
            auto* quarter = AlignUp<float>(setup, 1);
            // Only the writer reads this quarter wave. The record keeps no pointer to it, so the
            // memory behind `setup` isn't needed after this call.
            FillSines(quarter, order);
            sines = {quarter, order};
        }
        const TableWriter writer(sines, width);
        void* next = made + 1;
        if (m >= 6) {
            made->bitReverseTable = static_cast<int32_t*>(next);
            const bool large = m > limits.middle;
            if (width > 1 && !large) {
                next = InitFirstPass(made->bitReverseTable, m, width);
            } else {
                FftInitBitReverse(made->bitReverseTable, m, width > 1);
                next = made->bitReverseTable + (1 << m) / 4 + 1;
            }
            int rows = m;
            // A large order may split twice: at level 1, m = 26 goes to rows of order 18 and then
            // 14, which fit in one piece.
            for (int depth = 0; rows > limits.middle; ++depth) {
                const int split = limits.split[rows - kFftLeastLarge], piece = limits.piece[rows - kFftLeastLarge];
                rows -= split;
                made->columnTwiddles[depth] = AlignUp<float>(next, width);
                next = writer.Columns(made->columnTwiddles[depth], split, piece, rows);
            }
            made->complexTwiddles = AlignUp<float>(next, width);
            next = writer.Passes(made->complexTwiddles, limits.plan, rows);
            made->workSize = WorkBytes(limits, m);
        }
        made->forwardRealTwiddles = AlignUp<float>(next, width);
        // The forward table takes 2 << order bytes, a multiple of the vector size, so the inverse
        // one right behind it is aligned too.
        made->inverseRealTwiddles = writer.Recombination(made->forwardRealTwiddles, order, false);
        writer.Recombination(made->inverseRealTwiddles, order, true);
    }
    *spec = made;
    return kYSignalOk;
}
