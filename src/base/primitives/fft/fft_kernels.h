#pragma once

#include "base/primitives/fft/fft_lanes.h"

// The transforms, once for all vector widths W. Forward<W> and Inverse<W> at the end are all that a processor needs.
//
// There is one direction only. The inverse transform of x is the conjugate of the forward transform of the conjugate of
// x: the inverse recombination conjugates on its way in, the last pass on its way out. Both cost nothing.
//
// Every width computes the same sums in the same order, and no product is fused with a sum.

namespace {

template <int W>
FFT_INLINE Complex<W> operator+(Complex<W> a, Complex<W> b) {
    return {a.re + b.re, a.im + b.im};
}

template <int W>
FFT_INLINE Complex<W> operator-(Complex<W> a, Complex<W> b) {
    return {a.re - b.re, a.im - b.im};
}

template <int W>
FFT_INLINE Complex<W> operator*(Complex<W> a, Complex<W> b) {
    return {a.re * b.re - a.im * b.im, a.im * b.re + a.re * b.im};
}

template <int W>
FFT_INLINE Complex<W> PlusI(Complex<W> a, Complex<W> b) {  // a + i b
    return {a.re - b.im, a.im + b.re};
}

template <int W>
FFT_INLINE Complex<W> MinusI(Complex<W> a, Complex<W> b) {  // a - i b
    return {a.re + b.im, a.im - b.re};
}

// Transforms the R points x[0], x[S], x[2 S] ... from bit-reversed into natural order.
template <int R, int S, int W>
FFT_INLINE void Butterfly(Complex<W>* x) {
    if constexpr (R == 2) {
        const Complex<W> a = x[0], b = x[S];
        x[0] = a + b;
        x[S] = a - b;
    } else if constexpr (R == 4) {
        const Complex<W> a = x[0] + x[S], b = x[0] - x[S], c = x[2 * S] + x[3 * S], d = x[2 * S] - x[3 * S];
        x[0] = a + c;
        x[S] = MinusI(b, d);
        x[2 * S] = a - c;
        x[3 * S] = PlusI(b, d);
    } else {
        Butterfly<4, S>(x);
        Butterfly<4, S>(x + 4 * S);
        constexpr float kRoot = 0x1.6a09e8p-1f;  // sqrt(1/2), rounded up
        const Complex<W> second = x[6 * S], p = {x[5 * S].re * kRoot, x[5 * S].im * kRoot},
                         q = {x[7 * S].re * kRoot, x[7 * S].im * kRoot};
        // times e^(-2 pi i k / 8)
        const Complex<W> odd[] = {x[4 * S], MinusI(p, p), {second.im, -second.re}, {q.im - q.re, -(q.re + q.im)}};
        Repeat<4>([&](auto k) FFT_LAMBDA {
            const Complex<W> even = x[k * S];
            x[k * S] = even + odd[k];
            x[(k + 4) * S] = even - odd[k];
        });
    }
}

// x * e^(-2 pi i K / 16)
template <int K, int W>
FFT_INLINE Complex<W> Turn(Complex<W> x) {
    constexpr float kCosine[] = {1, 0.9238795f, 0.70710677f, 0.38268343f, 0};
    if constexpr (K == 0) {
        return x;
    } else if constexpr (K >= 4) {
        return Turn<K - 4>(Complex<W>{x.im, -x.re});
    } else {
        return {x.re * kCosine[K] + x.im * kCosine[4 - K], x.im * kCosine[K] - x.re * kCosine[4 - K]};
    }
}

// The first stages: in each lane the transform of the N points load(0), load(1) ..., given in bit-reversed order. The
// results of lane i go side by side to `to` + offset(i).
template <int W, int N, typename Points, typename Offset>
FFT_INLINE void StartLanes(Points load, float* to, Offset offset) {
    Complex<W> x[N];
    Repeat<N / 4>([&](auto i) FFT_LAMBDA {  // each four right after its loads: few registers hold more
        Repeat<4>([&](auto j) FFT_LAMBDA { x[4 * i + j] = load(Constant<4 * i + j>{}); });
        Butterfly<4, 1>(x + 4 * i);
    });
    if constexpr (N == 16) {
        Repeat<4>([&](auto i) FFT_LAMBDA {
            x[4 + i] = Turn<2 * i>(x[4 + i]);
            x[8 + i] = Turn<i>(x[8 + i]);
            x[12 + i] = Turn<3 * i>(x[12 + i]);
            Butterfly<4, 4>(x + i);
        });
    }
    Repeat<N / W>([&](auto group) FFT_LAMBDA {
        Complex<W> rows[W];
        Repeat<W>([&](auto i) FFT_LAMBDA { rows[i] = x[group * W + FftPointInLane(W, i)]; });
        Transpose<W>(rows);
        Repeat<W>([&](auto i) FFT_LAMBDA { StoreSplit<W>(to + offset(i) + group * 2 * W, rows[i]); });
    });
}

// First pass of a middle order, from pairs in natural order. The table leads through the source so that the results are
// written in sequence, a run for each lane: scattered writes are what costs time here.
template <int W>
void FirstPass(const float* from, float* to, int m, const int32_t* table) {
    constexpr int kStages = FftFirstStages(W), N = 1 << kStages;
    const long apart = 2l << (m - kStages), run = 2l << (m - FftLog2(W));
    for (const float* end = to + run; to < end; to += 2 * N) {
        const float* source = from + *table++;
        StartLanes<W, N>([&](auto i) FFT_LAMBDA { return LoadPairs<W>(source + FftReverse(i, kStages) * apart); }, to,
                         [&](auto i) FFT_LAMBDA { return FftReverse(FftPointInLane(W, i), FftLog2(W)) * run; });
    }
}

// First pass over pairs that are in bit-reversed order already. May work in place.
template <int W>
void FirstPassReversed(const float* from, float* to, int m) {
    constexpr int N = 1 << FftFirstStages(W);
    for (const float* end = from + (2l << m); from < end; from += 2 * N * W, to += 2 * N * W) {
        Complex<W> x[N];
        Repeat<N / W>([&](auto group) FFT_LAMBDA {
            Complex<W> rows[W];
            Repeat<W>([&](auto i) FFT_LAMBDA { rows[i] = LoadPairs<W>(from + 2 * (i * N + group * W)); });
            Transpose<W>(rows);
            Repeat<W>([&](auto i) FFT_LAMBDA { x[group * W + FftPointInLane(W, i)] = rows[i]; });
        });
        StartLanes<W, N>([&](auto i) FFT_LAMBDA { return x[i]; }, to, [](auto i) FFT_LAMBDA { return i * 2 * N; });
    }
}

// A pass of radix R joins R neighbouring transforms of `length` points, given in bit-reversed order, wherever there are
// such among the `points` points. May work in place. Returns the twiddles of the next pass.
template <int R, int W, bool Pairs>
const float* RadixPass(const float* from, float* to, long points, long length, const float* twiddles,
                       Complex<1> scale) {
    const long leg = 2 * length;
    const float* twiddle = twiddles;
    for (const float* end = from + 2 * points; from < end; from += (R - 1) * leg, to += (R - 1) * leg) {
        twiddle = twiddles;
        for (const float* next = from + leg; from < next; from += 2 * W, to += 2 * W, twiddle += (R - 1) * 2 * W) {
            Complex<W> x[R];
            x[0] = LoadSplit<W>(from);
            Repeat<R - 1>([&](auto i) FFT_LAMBDA {
                constexpr int factor = FftReverse(i + 1, FftLog2(R)) - 1;
                x[i + 1] = LoadSplit<W>(from + (i + 1) * leg) * LoadSplit<W>(twiddle + factor * 2 * W);
            });
            Butterfly<R, 1>(x);
            Repeat<R>([&](auto i) FFT_LAMBDA {
                if constexpr (Pairs) {
                    StorePairs<W>(to + i * leg, {x[i].re * scale.re, x[i].im * scale.im});
                } else {
                    StoreSplit<W>(to + i * leg, x[i]);
                }
            });
        }
    }
    return twiddle;
}

template <int W, bool Pairs>
const float* Pass(int stages, const float* from, float* to, long points, long length, const float* twiddles,
                  Complex<1> scale = {}) {
    if constexpr (W == 1) {
        if (stages == 1) return RadixPass<2, W, Pairs>(from, to, points, length, twiddles, scale);
    }
    if (stages == 3) return RadixPass<8, W, Pairs>(from, to, points, length, twiddles, scale);
    return RadixPass<4, W, Pairs>(from, to, points, length, twiddles, scale);
}

// All passes of order m but the first: in place in `work`, the last one into `to`.
template <int W, bool Pairs>
void ComplexPasses(const YSignal_FFTSpec& spec, int m, float* work, float* to, Complex<1> scale = {}) {
    const float* twiddles = spec.complexTwiddles;
    for (int done = FftFirstStages(W);;) {
        const int stages = FftPassStages(spec.level->plan, m, done);
        if (done + stages == m) {
            Pass<W, Pairs>(stages, work, to, 1l << m, 1l << done, twiddles, scale);
            return;
        }
        twiddles = Pass<W, false>(stages, work, work, 1l << m, 1l << done, twiddles);
        done += stages;
    }
}

// A large order, in place, from pairs in bit-reversed order: transforms the rows, which lie one after another, and
// joins them column by column. Each piece of columns passes through the work buffer. At depth 1, for a row that is
// large itself, the result stays split.
template <int W, int Depth>
void RowColumn(const YSignal_FFTSpec& spec, float* data, int m, float* work, Complex<1> scale) {
    const FftLevel& level = *spec.level;
    const int split = level.split[m - kFftMinLarge], piece = level.piece[m - kFftMinLarge], row_order = m - split;
    const long rows = 1l << split, row = 2l << row_order;
    for (float* points = data; points < data + rows * row; points += row) {
        if (row_order <= level.middle) {
            float* area = W == 1 ? points : work;
            FirstPassReversed<W>(points, area, row_order);
            ComplexPasses<W, false>(spec, row_order, area, points);
        } else if constexpr (Depth == 0) {
            RowColumn<W, 1>(spec, points, row_order, work, {});
        }
    }
    const long columns = 1l << (piece - split);
    const float* twiddles = spec.columnTwiddles[Depth];
    for (float* first = data; first < data + row; first += 2 * columns) {
        const long bytes = 2 * columns * long{sizeof(float)};
        for (long i = 0; i < rows; ++i) __builtin_memcpy(work + 2 * columns * i, first + row * i, bytes);
        for (int done = 0; done < split;) {
            const int stages = FftColumnStages(split - done);
            const long length = columns << done;
            done += stages;
            twiddles = done == split && Depth == 0
                           ? Pass<W, true>(stages, work, work, 1l << piece, length, twiddles, scale)
                           : Pass<W, false>(stages, work, work, 1l << piece, length, twiddles);
        }
        for (long i = 0; i < rows; ++i) __builtin_memcpy(first + row * i, work + 2 * columns * i, bytes);
    }
}

// The complex transform of the pairs of the block, its results multiplied by `scale`, part by part.
template <int W>
void Transform(const YSignal_FFTSpec& spec, float* block, float* work, Complex<1> scale) {
    const int m = spec.order - 1;
    if (m > spec.level->middle) {
        FftBitReverse(block, m, spec.bitReverseTable, W > 1, work);
        RowColumn<W, 0>(spec, block, m, work, scale);
    } else if constexpr (W > 1) {
        FirstPass<W>(block, work, m, spec.bitReverseTable);
        ComplexPasses<W, true>(spec, m, work, block, scale);
    } else if (m > 5) {
        FftBitReverse(block, m, spec.bitReverseTable, false, nullptr);
        FirstPassReversed<W>(block, block, m);
        ComplexPasses<W, true>(spec, m, block, block, scale);
    } else {
        FftSmallComplex(block, m);
        for (float* pair = block; pair < block + (2 << m); pair += 2) {
            pair[0] *= scale.re;
            pair[1] *= scale.im;
        }
    }
}

// Between Z, the spectrum of the M pairs taken as complex numbers, and X, that of the N = 2 M samples, in place. Each
// bin k depends on its mirror image M - k; the last lane of the last step is the middle bin, its own mirror image.
template <int W, typename Join>
FFT_INLINE void Recombine(float* block, int m, const float* twiddles, Join join) {
    float *low = block + 2, *high = block + (2l << m) - 2 * W;
    for (; low <= high; low += 2 * W, high -= 2 * W, twiddles += 2 * W) {
        Complex<W> a = LoadPairs<W>(low), b = Reverse(LoadPairs<W>(high));
        join(a, b, LoadSplit<W>(twiddles));
        StorePairs<W>(low, a);
        StorePairs<W>(high, Reverse(b));
    }
}

// X[k] = (Z[k] + Z*[M - k]) / 2 - i / 2 * e^(-2 pi i k / N) * (Z[k] - Z*[M - k])
template <int W>
void Forward(const YSignal_FFTSpec& spec, float* block, float* work) {
    const float scale = spec.forwardScaled ? spec.scale : 1;
    Transform<W>(spec, block, work, {scale, scale});
    const float even = block[0], odd = block[1];  // the sums of the even and of the odd samples
    block[0] = even + odd;
    block[1] = even - odd;
    Recombine<W>(block, spec.order - 1, spec.forwardRealTwiddles, [](auto& a, auto& b, auto w) FFT_LAMBDA {
        const auto z = a;
        const auto re = a.re - b.re, im = a.im + b.im;
        const auto p = w.im * re + w.re * im, q = w.im * im - w.re * re;
        a = {b.re + p, q - b.im};
        b = {z.re - p, q - z.im};
    });
}

// 2 Z[k] = (X[k] + X*[M - k]) + i * e^(2 pi i k / N) * (X[k] - X*[M - k]), conjugated
template <int W>
void Inverse(const YSignal_FFTSpec& spec, float* block, float* work) {
    const float constant = block[0], nyquist = block[1];
    block[0] = constant + nyquist;
    block[1] = nyquist - constant;
    Recombine<W>(block, spec.order - 1, spec.inverseRealTwiddles, [](auto& a, auto& b, auto w) FFT_LAMBDA {
        const auto sum = a.re + b.re, difference = a.im - b.im;
        const auto re = a.re - b.re, im = a.im + b.im;
        const auto p = w.im * re - w.re * im, q = w.re * re + w.im * im;
        a = {sum + p, -(difference + q)};
        b = {sum - p, difference - q};
    });
    const float scale = spec.inverseScaled ? spec.scale : 1;
    Transform<W>(spec, block, work, {scale, -scale});
}

}  // namespace
