#pragma once

#include <utility>

#include "base/primitives/fft/fft_spec.h"

// Complex numbers in vectors of 1, 4, 8 or 16 floats, for the kernels. See fft_spec.h: all of it has internal linkage.

#define FFT_INLINE __attribute__((always_inline)) inline
#define FFT_LAMBDA __attribute__((always_inline))

namespace {

template <int W>
struct LanesOf {
    typedef float Type __attribute__((vector_size(4 * W)));
};
template <>
struct LanesOf<1> {
    using Type = float;
};
template <int W>
using Lanes = typename LanesOf<W>::Type;

template <int W>
struct Complex {
    Lanes<W> re, im;
};

template <int I>
struct Constant {
    constexpr operator int() const { return I; }
};

// Calls f(0) to f(N - 1), the argument a constant each time.
template <int N, typename F>
FFT_INLINE void Repeat(F f) {
    [&]<int... I>(std::integer_sequence<int, I...>) FFT_LAMBDA { (f(Constant<I>{}), ...); }
    (std::make_integer_sequence<int, N>{});
}

// Lane i of the result is lane Index(i) of a, or lane Index(i) - W of b. With four lanes in a row that only move within
// their four this is one cheap instruction at every width.
template <int W, auto Index>
FFT_INLINE Lanes<W> Shuffle(Lanes<W> a, Lanes<W> b) {
    if constexpr (W == 1) {
        return Index(0) == 0 ? a : b;
    } else {
        return [&]<int... I>(std::integer_sequence<int, I...>) FFT_LAMBDA {
            return __builtin_shufflevector(a, b, Index(I)...);
        }
        (std::make_integer_sequence<int, W>{});
    }
}

template <int W>
FFT_INLINE Lanes<W> Load(const float* from) {
    Lanes<W> lanes;
    __builtin_memcpy(&lanes, from, sizeof lanes);
    return lanes;
}

template <int W>
FFT_INLINE void Store(float* to, Lanes<W> lanes) {
    __builtin_memcpy(to, &lanes, sizeof lanes);
}

// Between the first and the last pass points are split: the real parts of a group, then its imaginary parts.
template <int W>
FFT_INLINE Complex<W> LoadSplit(const float* from) {
    return {Load<W>(from), Load<W>(from + W)};
}

template <int W>
FFT_INLINE void StoreSplit(float* to, Complex<W> x) {
    Store<W>(to, x.re);
    Store<W>(to + W, x.im);
}

// The block of the caller holds pairs: real part, imaginary part.
template <int W>
FFT_INLINE Complex<W> LoadPairs(const float* from) {
    const Lanes<W> a = Load<W>(from), b = Load<W>(from + W);
    return {Shuffle<W, [](int i) { return i / 4 * 4 + i % 2 * 2 + i % 4 / 2 * W; }>(a, b),
            Shuffle<W, [](int i) { return i / 4 * 4 + i % 2 * 2 + i % 4 / 2 * W + 1; }>(a, b)};
}

template <int W>
FFT_INLINE void StorePairs(float* to, Complex<W> x) {
    Store<W>(to, Shuffle<W, [](int i) { return i / 4 * 4 + i % 4 / 2 + i % 2 * W; }>(x.re, x.im));
    Store<W>(to + W, Shuffle<W, [](int i) { return i / 4 * 4 + i % 4 / 2 + i % 2 * W + 2; }>(x.re, x.im));
}

// The points of a group from last to first.
template <int W>
FFT_INLINE Complex<W> Reverse(Complex<W> x) {
    constexpr auto last = [](int i) { return W - 1 - i; };
    return {Shuffle<W, last>(x.re, x.re), Shuffle<W, last>(x.im, x.im)};
}

// Lane j of row i changes places with lane i of row j.
template <int W>
FFT_INLINE void Transpose(Lanes<W>* rows) {
    if constexpr (W > 1) {
        Lanes<W> x[W];
        Repeat<W / 4>([&](auto q) FFT_LAMBDA {  // four by four lanes
            constexpr auto low = [](int i) { return i / 4 * 4 + i % 4 / 2 + i % 2 * W; };
            constexpr auto high = [](int i) { return i / 4 * 4 + i % 4 / 2 + i % 2 * W + 2; };
            constexpr auto front = [](int i) { return i / 4 * 4 + i % 2 + i % 4 / 2 * W; };
            constexpr auto back = [](int i) { return i / 4 * 4 + i % 2 + i % 4 / 2 * W + 2; };
            const Lanes<W>* row = rows + 4 * q;
            const Lanes<W> a = Shuffle<W, low>(row[0], row[1]), b = Shuffle<W, low>(row[2], row[3]);
            const Lanes<W> c = Shuffle<W, high>(row[0], row[1]), d = Shuffle<W, high>(row[2], row[3]);
            x[4 * q] = Shuffle<W, front>(a, b);
            x[4 * q + 1] = Shuffle<W, back>(a, b);
            x[4 * q + 2] = Shuffle<W, front>(c, d);
            x[4 * q + 3] = Shuffle<W, back>(c, d);
        });
        Repeat<4>([&](auto j) FFT_LAMBDA {  // then the fours
            constexpr auto front = [](int i) { return i % (W / 2) + i / (W / 2) * W; };
            constexpr auto back = [](int i) { return i % (W / 2) + i / (W / 2) * W + W / 2; };
            constexpr auto even = [](int i) { return i % 4 + i / 4 * 8; };
            constexpr auto odd = [](int i) { return i % 4 + i / 4 * 8 + 4; };
            if constexpr (W == 4) {
                rows[j] = x[j];
            } else if constexpr (W == 8) {
                rows[j] = Shuffle<W, front>(x[j], x[j + 4]);
                rows[j + 4] = Shuffle<W, back>(x[j], x[j + 4]);
            } else {
                const Lanes<W> a = Shuffle<W, front>(x[j], x[j + 4]), b = Shuffle<W, front>(x[j + 8], x[j + 12]);
                const Lanes<W> c = Shuffle<W, back>(x[j], x[j + 4]), d = Shuffle<W, back>(x[j + 8], x[j + 12]);
                rows[j] = Shuffle<W, even>(a, b);
                rows[j + 4] = Shuffle<W, odd>(a, b);
                rows[j + 8] = Shuffle<W, even>(c, d);
                rows[j + 12] = Shuffle<W, odd>(c, d);
            }
        });
    }
}

template <int W>
FFT_INLINE void Transpose(Complex<W>* rows) {
    Lanes<W> re[W], im[W];
    Repeat<W>([&](auto i) FFT_LAMBDA {
        re[i] = rows[i].re;
        im[i] = rows[i].im;
    });
    Transpose<W>(re);
    Transpose<W>(im);
    Repeat<W>([&](auto i) FFT_LAMBDA { rows[i] = {re[i], im[i]}; });
}

}  // namespace
