/*
 * Multiplies complex vectors and takes their magnitudes and phases, the numbers being stored as
 * real, imaginary, real and so on. Each vector loop takes as many elements per step as its
 * registers hold; the rest goes through the same arithmetic from a partly filled register or a
 * padded buffer, so nothing beyond the vectors is read or written. Phases() computes four angles
 * at once and leaves the lanes it can't treat to PhaseOfAny().
 */
#include <emmintrin.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

// One complex number in the lower half of a vector.
YSIGNAL_INLINE __m128 LoadOne(const float* source) {
    // Reads 8 bytes only, which may be the last of the vector, and zeroes the upper half.
    return _mm_castsi128_ps(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(source)));
}

YSIGNAL_BODY int32_t Multiply(const float* a, const float* b, float* destination, int32_t count) {
    if (!a || !b || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const __m128 minus_real = _mm_setr_ps(-0.0f, 0, -0.0f, 0);
    // Multiplies y by the real part of x, and y with its parts swapped by the imaginary part, then
    // subtracts in the real lanes and adds in the others. For (1 + 2i)(3 + 4i) the products are
    // (3, 4) and (8, 6); the sign flip makes the latter (-8, 6), and the sum is (-5, 10).
    const auto multiply = [=](__m128 x, __m128 y) YSIGNAL_LAMBDA {
        const __m128 real = _mm_shuffle_ps(x, x, _MM_SHUFFLE(2, 2, 0, 0));
        const __m128 imaginary = _mm_shuffle_ps(x, x, _MM_SHUFFLE(3, 3, 1, 1));
        const __m128 swapped = _mm_shuffle_ps(y, y, _MM_SHUFFLE(2, 3, 0, 1));
        return _mm_add_ps(_mm_mul_ps(real, y), _mm_xor_ps(_mm_mul_ps(imaginary, swapped), minus_real));
    };
    // Both products are complete before the store, so the destination may be `a` or `b` itself.
    for (; count >= 2; count -= 2, a += 4, b += 4, destination += 4) {
        _mm_storeu_ps(destination, multiply(_mm_loadu_ps(a), _mm_loadu_ps(b)));
    }
    if (count) {
        const __m128 product = multiply(LoadOne(a), LoadOne(b));
        _mm_storel_epi64(reinterpret_cast<__m128i*>(destination), _mm_castps_si128(product));
    }
    return kYSignalOk;
}

// Takes one complex number in each argument. The unpacking puts the real squares in one register
// and the imaginary ones in the other: (3, 4) and (5, 12) give 5 and 13.
YSIGNAL_INLINE __m128d Lengths(__m128d x, __m128d y) {
    x = _mm_mul_pd(x, x);
    y = _mm_mul_pd(y, y);
    return _mm_sqrt_pd(_mm_add_pd(_mm_unpacklo_pd(x, y), _mm_unpackhi_pd(x, y)));
}

YSIGNAL_BODY int32_t MagnitudeF64(const double* source, double* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    for (; count >= 2; count -= 2, source += 4, destination += 2) {
        _mm_storeu_pd(destination, Lengths(_mm_loadu_pd(source), _mm_loadu_pd(source + 2)));
    }
    // The zero operand is padding; its length lands in the upper lane and is dropped.
    if (count) {
        YLoose<double>* out = destination;
        *out = _mm_cvtsd_f64(Lengths(_mm_loadu_pd(source), _mm_setzero_pd()));
    }
    return kYSignalOk;
}

// Level 0 computes in double and rounds once, the others in single precision throughout.
YSIGNAL_BODY int32_t MagnitudeF32(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const auto lengths = [](__m128 x, __m128 y) YSIGNAL_LAMBDA {  // of two complex numbers in `x` and two in `y`
        // The square of a float can't overflow in double, but it can in single precision: (3e20,
        // 4e20) gives 5e20 at level 0 and infinity at the others.
        if constexpr (Level == 0) {
            const __m128d low = Lengths(_mm_cvtps_pd(x), _mm_cvtps_pd(_mm_movehl_ps(x, x)));
            const __m128d high = Lengths(_mm_cvtps_pd(y), _mm_cvtps_pd(_mm_movehl_ps(y, y)));
            return _mm_movelh_ps(_mm_cvtpd_ps(low), _mm_cvtpd_ps(high));
        } else {
            x = _mm_mul_ps(x, x);
            y = _mm_mul_ps(y, y);
            return _mm_sqrt_ps(_mm_add_ps(_mm_shuffle_ps(x, y, _MM_SHUFFLE(2, 0, 2, 0)),
                                          _mm_shuffle_ps(x, y, _MM_SHUFFLE(3, 1, 3, 1))));
        }
    };
    for (; count >= 4; count -= 4, source += 8, destination += 4) {
        _mm_storeu_ps(destination, lengths(_mm_loadu_ps(source), _mm_loadu_ps(source + 4)));
    }
    for (; count; --count, source += 2, ++destination) {
        YLoose<float>* out = destination;
        *out = _mm_cvtss_f32(lengths(LoadOne(source), _mm_setzero_ps()));
    }
    return kYSignalOk;
}

// Zeros, infinities and NaN, and what else Phases() can't do.
float PhaseOfAny(float real, float imaginary) {
    // A NaN comes back with its sign cleared, the real part's before the imaginary part's.
    if (std::isnan(real)) return std::fabs(real);
    if (std::isnan(imaginary)) return std::fabs(imaginary);
    if (real == 0 && imaginary == 0) return 0;  // whatever their signs
    // For a negative imaginary part atan2 would give -0.0 here.
    if (real == std::numeric_limits<float>::infinity() && std::isfinite(imaginary)) return 0;
    return static_cast<float>(std::atan2(static_cast<double>(imaginary), static_cast<double>(real)));
}

YSIGNAL_INLINE __m128 Select(__m128 mask, __m128 then, __m128 otherwise) {
    return _mm_or_ps(_mm_and_ps(mask, then), _mm_andnot_ps(mask, otherwise));
}

// The phases of four complex numbers, two in `x` and two in `y`.
YSIGNAL_INLINE void Phases(const float* source, float* destination) {
    const __m128 x = _mm_loadu_ps(source), y = _mm_loadu_ps(source + 4);
    const __m128 real = _mm_shuffle_ps(x, y, _MM_SHUFFLE(2, 0, 2, 0));
    const __m128 imaginary = _mm_shuffle_ps(x, y, _MM_SHUFFLE(3, 1, 3, 1));
    const __m128 sign = _mm_set1_ps(-0.0f), half_pi = _mm_set1_ps(1.57079637f), pi = _mm_set1_ps(3.14159274f);
    const __m128 width = _mm_andnot_ps(sign, real), height = _mm_andnot_ps(sign, imaginary);

    // The arc tangent of t from 0 to 1: a rational function that stays within 2e-9 of it.
    const __m128 t = _mm_div_ps(_mm_min_ps(width, height), _mm_max_ps(width, height));
    const __m128 z = _mm_mul_ps(t, t);
    // Horner's scheme in z with a constant term of 1. At t = 1 the two sums are about 2.40930 and
    // 3.06762, and their quotient is 0.785398, a quarter of pi.
    const auto cubic = [=](float c3, float c2, float c1) YSIGNAL_LAMBDA {
        __m128 sum = _mm_add_ps(_mm_mul_ps(_mm_set1_ps(c3), z), _mm_set1_ps(c2));
        sum = _mm_add_ps(_mm_mul_ps(sum, z), _mm_set1_ps(c1));
        return _mm_add_ps(_mm_mul_ps(sum, z), _mm_set1_ps(1));
    };
    __m128 angle = _mm_div_ps(_mm_mul_ps(cubic(0.00856118929f, 0.280504555f, 1.12023401f), t),
                              cubic(0.0490175895f, 0.565030992f, 1.45356715f));
    // Undoes the folding into 0 to 1, in this order. For (-1, -2), t is 0.5 and the angle 0.464;
    // the height is larger, so it becomes 1.107; the real part is negative, so 2.034; the sign of
    // the imaginary part makes it -2.034.
    angle = Select(_mm_cmpgt_ps(height, width), _mm_sub_ps(half_pi, angle), angle);
    angle = Select(_mm_cmplt_ps(real, _mm_setzero_ps()), _mm_sub_ps(pi, angle), angle);
    _mm_storeu_ps(destination, _mm_or_ps(angle, _mm_and_ps(sign, imaginary)));

    // Both comparisons are false for NaN, and a zero or infinite size fails one of them. Finite
    // parts whose sum overflows are sorted out too and go to atan2.
    const __m128 size = _mm_add_ps(width, height), infinity = _mm_set1_ps(std::numeric_limits<float>::infinity());
    const __m128 ordinary = _mm_and_ps(_mm_cmpgt_ps(size, _mm_setzero_ps()), _mm_cmplt_ps(size, infinity));
    // Walks the set bits from the lowest up: if only lane 2 is not ordinary, `special` is 4 and
    // `lane` is 2.
    for (int special = ~_mm_movemask_ps(ordinary) & 15; special; special &= special - 1) {
        const int lane = __builtin_ctz(special);
        const YLoose<float>* number = source + 2 * lane;
        YLoose<float>* out = destination + lane;
        *out = PhaseOfAny(number[0], number[1]);
    }
}

YSIGNAL_BODY int32_t Phase(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if constexpr (Level == 0) {
        const YLoose<float>* x = source;
        YLoose<float>* out = destination;
        for (int32_t i = 0; i < count; ++i) {
            // Unlike PhaseOfAny(), this follows the signs of zeros: a real part of -0.0 with an
            // imaginary part of +0.0 gives pi, not 0.
            out[i] = static_cast<float>(std::atan2(double{x[2 * i + 1]}, double{x[2 * i]}));
        }
    } else {
        for (; count >= 4; count -= 4, source += 8, destination += 4) Phases(source, destination);
        if (count) {
            // The ones keep unused lanes ordinary, so they neither divide 0 by 0 nor reach
            // PhaseOfAny().
            float numbers[8] = {1, 1, 1, 1, 1, 1, 1, 1}, phases[4];
            std::memcpy(numbers, source, count * 2 * sizeof(float));
            Phases(numbers, phases);
            std::memcpy(destination, phases, count * sizeof(float));
        }
        constexpr unsigned kInvalid = 0x01, kUnderflow = 0x10;  // raised by special elements
        // The flags are sticky and stay set until cleared. The other bits, the rounding mode among
        // them, are written back as they were.
        if (const unsigned state = _mm_getcsr(); state & (kInvalid | kUnderflow)) {
            _mm_setcsr(state & ~(kInvalid | kUnderflow));
        }
    }
    return kYSignalOk;
}

}  // namespace

// The count is in complex elements: sources hold twice as many numbers, while magnitudes and
// phases fill just `count`.
YSIGNAL_LEVELS(YSignal_Multiply_CF32, Multiply, (const float* a, const float* b, float* destination, int32_t count),
               (a, b, destination, count))
YSIGNAL_LEVELS(YSignal_Magnitude_CF32, MagnitudeF32, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_Magnitude_CF64, MagnitudeF64, (const double* source, double* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_Phase_CF32, Phase, (const float* source, float* destination, int32_t count),
               (source, destination, count))
