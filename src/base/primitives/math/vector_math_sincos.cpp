/*
 * Fills two arrays with the sines and cosines of a third, in float or double. SinCosVector checks
 * its arguments and passes Accurate to YSinCosOfVector, which asks IsOrdinary about a group of
 * angles and calls the SinCos of the same type if all pass. Other groups go to
 * YSignal_SinCosElementCore, so the limits in IsOrdinary must stay within what the reductions in
 * SinCos can bear.
 */
#include "base/primitives/math/vector_math_sincos.h"

namespace {

// For YSinCosOfVector.
struct Accurate {
    // Angles up to 10000: less a multiple of pi/2, then two polynomials in double.
    YSIGNAL_INLINE void SinCos(float x, float& sine, float& cosine) {
        constexpr float kShifter = 0x1.8p+23f;
        // The sum rounds to an integer that also sits in the low bits. For x = 2, 1.273 gives k =
        // 1 and r = 0.429; quadrant 1 then makes the sine cos r = 0.909 and the cosine -sin r =
        // -0.416.
        const float shifted = x * 0x1.45f306p-1f + kShifter;
        const double k = shifted - kShifter;
        const uint32_t quadrant = YBits<uint32_t>(shifted);
        // k stays below 2^13 and the first part of pi/2 has 35 bits, so their product is exact.
        const double r = (x + k * -0x1.921fb5444p+0) - k * 0x1.68c234c4c6629p-39;
        const double z = r * r;
        const auto s = static_cast<float>(
            ((((-0x1.9943e0fbea90ap-13 * z + 0x1.11073afce563fp-7) * z - 0x1.55554527af34p-3) * z) + 1) * r);
        const auto c = static_cast<float>(
            ((((0x1.99eb9c49f772ep-16 * z - 0x1.6c0c33a81bd97p-10) * z + 0x1.55554a115b568p-5) * z - 0.5) * z) + 1);
        YTurnByQuadrants(quadrant, s, c, sine, cosine);
    }

    // Angles below 90112: the nearest multiple of pi/64 from the table, and short polynomials for what remains.
    YSIGNAL_INLINE void SinCos(double x, double& sine, double& cosine) {
        constexpr double kShifter = 0x1.8p+52;
        const double shifted = x * 0x1.45f306dc9c883p+4 + kShifter;
        const double k = shifted - kShifter;
        // Below 90112, k has at most 21 bits; the first two parts of pi/64 have 31 and 32, so both
        // products are exact. A larger limit would break this.
        const double a = x - k * 0x1.921fb544p-5;
        const double r = a - k * 0x1.0b4611a6p-39;
        // What rounding took from r, and the third part of pi/64. It enters the sum below through
        // the derivative, cosine - sine * r.
        const double c = ((a - r) - k * 0x1.0b4611a6p-39) - k * 0x1.3198a2e037073p-74;
        const double z = r * r;
        const double sine_rest = (((-1 / 5040.0 * z + 1 / 120.0) * z - 1 / 6.0) * z) * r;
        const double cosine_rest = ((-1 / 720.0 * z + 1 / 24.0) * z - 0.5) * z;
        const auto near = [=](uint32_t j) YSIGNAL_LAMBDA {
            const YSinCosEntry& entry = kYSinCosTable[j & 127];
            const double cosine = entry.cosine_power + entry.cosine_rest;
            const double exact = entry.cosine_power * r, rounded = entry.cosine_rest * r;
            // The rounding error comes out exactly only if the sine is 0 or at least as large as
            // the product. It is: r is at most pi/128 = 0.025, and the smallest other sine is
            // 0.049.
            const double sum = entry.sine + exact, sum_rest = exact + (entry.sine - sum);
            const double total = rounded + sum, total_rest = (sum - total) + rounded;
            return ((((sum_rest + ((cosine - entry.sine * r) * c + entry.sine_rest)) + total_rest) +
                     cosine * sine_rest) +
                    entry.sine * cosine_rest) +
                   total;
        };
        const auto j = static_cast<uint32_t>(YBits<uint64_t>(shifted));
        sine = near(j);
        // A cosine is the sine a quarter turn on, 32 steps of pi/64.
        cosine = near(j + 32);
    }

    // NaN fails both comparisons and so takes the long way, as infinities do.
    YSIGNAL_INLINE bool IsOrdinary(float x) { return __builtin_fabsf(x) <= 10000; }
    YSIGNAL_INLINE bool IsOrdinary(double x) { return __builtin_fabs(x) < 90112; }
};

template <int Level, typename T>
YSIGNAL_INLINE int32_t SinCosVector(const T* source, T* sines, T* cosines, int32_t count) {
    if (!source || !sines || !cosines) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    return YSinCosOfVector<Accurate>(source, sines, cosines, count);
}

}  // namespace

YSIGNAL_LEVELS(YSignal_SinCos_F32, SinCosVector, (const float* source, float* sines, float* cosines, int32_t count),
               (source, sines, cosines, count))
YSIGNAL_LEVELS(YSignal_SinCos_F64, SinCosVector, (const double* source, double* sines, double* cosines, int32_t count),
               (source, sines, cosines, count))
