#include <algorithm>

#include "base/primitives/fft/fft_spec.h"

// Transforms of up to 32 points: templates that call themselves for half the length, unrolled by the compiler. They run
// the same way at every processor level. A value times a factor of 1 keeps its bits, so there are no unscaled twins.

namespace {

struct Complex {
    float re, im;
};

constexpr float kCosine[] = {1,           0.98078525f, 0.9238795f,  0.8314696f, 0.70710677f,  // of k * pi / 16
                             0.55557024f, 0.38268343f, 0.19509032f, 0};

// x * e^(-i pi k / 16), k = 0 to 15
Complex Turn(Complex x, int k) {
    if (k >= 8) {
        x = {x.im, -x.re};
        k -= 8;
    }
    if (k == 0) return x;
    if (k == 4) return {kCosine[4] * (x.re + x.im), kCosine[4] * (x.im - x.re)};
    const float c = kCosine[k], s = kCosine[8 - k];
    return {x.re * c + x.im * s, x.im * c - x.re * s};
}

// out[k] = sum of x[n * stride] * e^(-2 pi i k n / N)
template <int N>
void Dft(const Complex* x, int stride, Complex* out) {
    if constexpr (N == 1) {
        out[0] = x[0];
    } else {
        Complex even[N / 2], odd[N / 2];
        Dft<N / 2>(x, stride * 2, even);
        Dft<N / 2>(x + stride, stride * 2, odd);
        for (int k = 0; k < N / 2; ++k) {
            const Complex e = even[k], o = Turn(odd[k], k * 32 / N);
            out[k] = {e.re + o.re, e.im + o.im};
            out[k + N / 2] = {e.re - o.re, e.im - o.im};
        }
    }
}

// The bins 4j + 1, j = 0 to N/4 - 1, are a complex transform of N/4 points; from N/2 on they are the conjugates of the
// odd bins that are still missing. The even bins are the real transform of the sums x[n] + x[n + N/2].
template <int N>
void RealForward(const float* x, float* out, float scale) {
    float sum[N / 2], difference[N / 2];
    for (int n = 0; n < N / 2; ++n) {
        sum[n] = (x[n] + x[n + N / 2]) * scale;
        difference[n] = (x[n] - x[n + N / 2]) * scale;
    }
    if constexpr (N == 2) {
        out[0] = sum[0];
        out[1] = difference[0];
    } else {
        float even[N / 2];
        RealForward<N / 2>(sum, even, 1);
        Complex y[N / 4], odd[N / 4];
        for (int n = 0; n < N / 4; ++n) y[n] = Turn({difference[n], -difference[n + N / 4]}, n * 32 / N);
        Dft<N / 4>(y, 1, odd);
        out[0] = even[0];
        out[1] = even[1];
        for (int j = 1; j < N / 4; ++j) {
            out[4 * j] = even[2 * j];
            out[4 * j + 1] = even[2 * j + 1];
        }
        for (int j = 0; j < N / 4; ++j) {
            const int bin = 4 * j + 1;
            const int slot = 2 * (bin < N / 2 ? bin : N - bin);
            out[slot] = odd[j].re;
            out[slot + 1] = bin < N / 2 ? odd[j].im : -odd[j].im;
        }
    }
}

// The mirror image of RealForward. Its complex numbers have their parts exchanged: that makes the inverse sum of the
// forward one.
template <int N>
void RealInverse(const float* x, float* out) {
    if constexpr (N == 2) {
        out[0] = x[0] + x[1];
        out[1] = x[0] - x[1];
    } else {
        float even[N / 2], sum[N / 2];
        even[0] = x[0];
        even[1] = x[1];
        for (int j = 1; j < N / 4; ++j) {
            even[2 * j] = x[4 * j];
            even[2 * j + 1] = x[4 * j + 1];
        }
        RealInverse<N / 2>(even, sum);
        Complex odd[N / 4], y[N / 4];
        for (int j = 0; j < N / 4; ++j) {
            const int bin = 4 * j + 1;
            const int slot = 2 * (bin < N / 2 ? bin : N - bin);
            odd[j] = {bin < N / 2 ? x[slot + 1] : -x[slot + 1], x[slot]};
        }
        Dft<N / 4>(odd, 1, y);
        for (int n = 0; n < N / 4; ++n) {
            const Complex turned = Turn(y[n], n * 32 / N);
            const float first = turned.im + turned.im, second = turned.re + turned.re;
            out[n] = sum[n] + first;
            out[n + N / 2] = sum[n] - first;
            out[n + N / 4] = sum[n + N / 4] - second;
            out[n + 3 * N / 4] = sum[n + N / 4] + second;
        }
    }
}

template <int N>
void SmallReal(float* block, bool inverse, float scale) {
    float x[N];
    std::copy_n(block, N, x);
    if (!inverse) return RealForward<N>(x, block, scale);
    for (float& value : x) value *= scale;
    RealInverse<N>(x, block);
}

template <int N>
void SmallComplex(float* block) {
    Complex x[N], out[N];
    for (int n = 0; n < N; ++n) x[n] = {block[2 * n], block[2 * n + 1]};
    Dft<N>(x, 1, out);
    for (int n = 0; n < N; ++n) {
        block[2 * n] = out[n].re;
        block[2 * n + 1] = out[n].im;
    }
}

}  // namespace

void FftSmallReal(float* block, int order, bool inverse, float scale) {
    switch (order) {
        case 0:
            if (scale != 1) block[0] *= scale;  // else even a NaN keeps its bits
            break;
        case 1: SmallReal<2>(block, false, scale); break;  // both directions coincide
        case 2: SmallReal<4>(block, inverse, scale); break;
        case 3: SmallReal<8>(block, inverse, scale); break;
        case 4: SmallReal<16>(block, inverse, scale); break;
        case 5: SmallReal<32>(block, inverse, scale); break;
    }
}

void FftSmallComplex(float* block, int order) {
    if (order == 4) {
        SmallComplex<16>(block);
    } else {
        SmallComplex<32>(block);
    }
}
