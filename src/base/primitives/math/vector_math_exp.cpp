#include <bit>
#include <cfenv>
#include <limits>

#include "base/primitives/math/vector_math_frame.h"
#include "base/primitives/math/vector_math_tables.h"

// e^x = 2^m * 2^(j/128) * e^r with |r| below ln 2 / 256. The float nearest below 2^(j/128) and the rest that it leaves
// give the result more bits than a float holds.
namespace {

struct Powers {
    float value[128], rest[128];
};
constexpr Powers kPowers = [] {
    Powers powers{};
    for (int j = 0; j < 128; ++j) {
        const auto bits = std::bit_cast<uint64_t>(kYExp2Table[j]);
        powers.value[j] = static_cast<float>(std::bit_cast<double>(bits >> 29 << 29));
        powers.rest[j] = kYExp2Rests[j];
    }
    return powers;
}();

constexpr float kNormal = 0x1.5d58ap+6f;      // below this magnitude the result is normal: 126 ln 2
constexpr float kOverflow = 0x1.62e43p+6f;    // the first result beyond the largest float
constexpr float kVanishes = -0x1.9d1da2p+6f;  // the first result that rounds to 0

// `DoubleLast` keeps the power of two in range where 2^m is 2^128 and the result still a float.
template <bool DoubleLast = false>
YSIGNAL_INLINE float Exp(float x) {
    constexpr float kShifter = 0x1.6p+23f;  // sums with it are integers
    const float shifted = x * 0x1.715476p+7f + kShifter;
    const float k = shifted - kShifter;
    const uint32_t bits = YBits<uint32_t>(shifted);
    const uint32_t j = bits & 127;
    const uint32_t exponent = (bits >> 7) + 127 - DoubleLast;
    const float r = (x - k * 0x1.63p-8f) - k * -0x1.bd0106p-20f;
    const float value = kPowers.value[j];
    const float p = (0.5f * (r * r) + (kPowers.rest[j] + r)) * value;
    const float result = (p + value) * YBits<float>(exponent << 23);
    return DoubleLast ? result * 2 : result;
}

// Results below the smallest normal float: in double, so that they are rounded only once.
YSIGNAL_INLINE float ExpToSubnormal(float x) {
    constexpr double kShifter = 0x1.8p+52;
    const double y = x * 0x1.71547652b82fep+0;
    const double shifted = y + kShifter;
    const double f = (kShifter - shifted) + y, q = f * f;
    const double p =
        (((0x1.5f456a8a729ecp-10 * q + 0x1.c6aed4b951dp-5) * q + 0x1.62e430c7e922cp-1) * f + 0x1.00000002614ffp+0) +
        (((0x1.41d33371366f6p-13 * q + 0x1.3b2dbbc0f45aep-7) * q + 0x1.ebfbdadcb0ca8p-3) * q);
    const uint64_t exponent = (YBits<uint64_t>(shifted) + 1023) & 0xFFF;
    return static_cast<float>(p * YBits<double>(exponent << 52));
}

YSIGNAL_INLINE float ExpOfAny(float x, int32_t& status) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    if (x != x) return x + x;
    if (x == kInfinity) return x;
    if (x == -kInfinity) return 0;
    if (x >= kOverflow) {
        status = kYSignalOverflow;
        std::feraiseexcept(FE_OVERFLOW | FE_INEXACT);
        return kInfinity;
    }
    if (x >= kNormal) return Exp<true>(x);
    if (x > -kNormal) return Exp(x);
    status = kYSignalUnderflow;
    if (x > kVanishes) return ExpToSubnormal(x);
    std::feraiseexcept(FE_UNDERFLOW | FE_INEXACT);
    return 0;
}

YSIGNAL_BODY int32_t ExpVector(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    int32_t status = kYSignalOk;
    YForEachElement(
        source, count, [](float x) YSIGNAL_LAMBDA { return __builtin_fabsf(x) < kNormal; },
        [=](int32_t i) YSIGNAL_LAMBDA { destination[i] = Exp(source[i]); },
        [&](int32_t i) YSIGNAL_LAMBDA { destination[i] = ExpOfAny(source[i], status); });
    return status;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Exp_F32, ExpVector, (const float* source, float* destination, int32_t count),
               (source, destination, count))
