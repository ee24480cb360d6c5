#include "base/primitives/math/vector_math_frame.h"
#include "base/primitives/math/vector_math_tables.h"

// ln x = e ln 2 - ln r + ln(m r), where r, a multiple of 1/256, brings the mantissa m to within 1/128 of 1. ln 2 and
// -ln r have a high part of few bits, so that these sum up exactly, and a low part.
namespace {

struct Reciprocals {
    float r[65];
    float high[65], low[65];  // of -ln r
};
constexpr Reciprocals kReciprocals = [] {
    Reciprocals table{};
    for (int j = 0; j <= 64; ++j) {
        const int r256 = (2 * 16384 / (64 + j) + 1) / 2;  // of 1 / (1 + j/64), rounded
        const double minus_ln = kYLogTable[256] - kYLogTable[2 * r256 - 256];
        const double high = static_cast<double>(static_cast<int>(minus_ln * 0x1p14)) * 0x1p-14;
        table.r[j] = static_cast<float>(r256) / 256;
        table.high[j] = static_cast<float>(high);
        table.low[j] = static_cast<float>(minus_ln - high);
    }
    return table;
}();

constexpr uint32_t kSmallestNormal = 0x00800000, kInfinity = 0x7F800000;

// Of the positive normal number with these bits, times 2^`scale`.
YSIGNAL_INLINE float Log(uint32_t bits, int32_t scale = 0) {
    const auto exponent = static_cast<float>(static_cast<int32_t>(bits >> 23) - 127 + scale);
    const uint32_t mantissa = (bits & 0x007FFFFF) | 0x3F800000;
    const uint32_t j = ((bits >> 16 & 0x7F) + 1) >> 1;
    const float m_high = YBits<float>(mantissa & 0x7FFFC000);
    const float m_low = YBits<float>(mantissa) - m_high;
    const float t = m_high * kReciprocals.r[j] - 1;
    const float l = m_low * kReciprocals.r[j];
    const float u = t + l;
    const float p = ((u * -0.25f + 0x1.555556p-2f) * u - 0.5f) * u * u;
    const float high = exponent * 0x1.62ep-1f + kReciprocals.high[j] + t;
    const float low = exponent * 0x1.0bfbe8p-15f + kReciprocals.low[j];
    // Between 127/128 and 65/64 the high parts cancel, and l has to join them before the small terms do.
    const bool near_one = (scale == 0) & (bits - 0x3F7E0001 <= 0x3F81FFFF - 0x3F7E0001);
    return YSelect(near_one, (p + low) + (high + l), ((p + low) + l) + high);
}

YSIGNAL_INLINE float LogOfAny(float x, int32_t& status) {
    const uint32_t bits = YBits<uint32_t>(x);
    if (x == 0) {
        status = kYSignalPole;
        return YBits<float>(0xFF800000);
    }
    if (x < 0) {
        status = kYSignalDomain;
        return YBits<float>(0x7FFC0000);
    }
    if (bits >= kInfinity) return x;  // infinity and NaN
    return bits < kSmallestNormal ? Log(YBits<uint32_t>(x * 0x1p23f), -23) : Log(bits);
}

YSIGNAL_BODY int32_t LogVector(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    int32_t status = kYSignalOk;
    YForEachElement(
        source, count,
        [](float x) YSIGNAL_LAMBDA { return YBits<uint32_t>(x) - kSmallestNormal < kInfinity - kSmallestNormal; },
        [=](int32_t i) YSIGNAL_LAMBDA { destination[i] = Log(YBits<uint32_t>(source[i])); },
        [&](int32_t i) YSIGNAL_LAMBDA { destination[i] = LogOfAny(source[i], status); });
    return status;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Ln_F32, LogVector, (const float* source, float* destination, int32_t count),
               (source, destination, count))
