#include <bit>
#include <numbers>

#include "base/primitives/extra/math/logarithm_frame.h"
#include "base/primitives/extra/math/more_math.h"

// log10 x = e log10 2 - log10 r + log10(m r), where r brings the mantissa m close to 1. The table holds r times kScale,
// nearly log10 e, so that the reduced argument is the first term of its own series.
namespace {

constexpr float kScale = 111 / 256.0f;

constexpr double CutTo(int significant_bits, double x) {
    const int dropped = 53 - significant_bits;
    return std::bit_cast<double>(std::bit_cast<uint64_t>(x) >> dropped << dropped);
}

// For 1/2 < x < 2, by the series of the inverse hyperbolic tangent.
constexpr long double MinusLog10(long double x) {
    const long double z = (1 - x) / (1 + x);
    long double sum = 0, power = z;
    for (int k = 1; k < 45; k += 2, power *= z * z) sum += power / k;
    return 2 * sum * std::numbers::log10e_v<long double>;
}

struct Table {
    float scaled_reciprocal[129];  // of 1 + j/128
    float high[129], low[129];     // of -log10 r; the upper half of the table counts for the next exponent
};
constexpr Table kTable = [] {
    Table table{};
    for (int j = 0; j <= 128; ++j) {
        const double reciprocal = CutTo(8, kScale / (1 + j / 128.0));
        const long double logarithm = MinusLog10((j < 64 ? 1.0L : 2.0L) * reciprocal / kScale);
        const double high = CutTo(9, static_cast<double>(logarithm));
        table.scaled_reciprocal[j] = static_cast<float>(reciprocal);
        table.high[j] = static_cast<float>(high);
        table.low[j] = static_cast<float>(logarithm - high);
    }
    return table;
}();

// Of a positive normal number, less `correction`.
YSIGNAL_INLINE float Log10(float x, float correction = 0) {
    const uint32_t bits = YBits<uint32_t>(x);
    const auto exponent = static_cast<float>(static_cast<int32_t>(bits - 0x3F3F8000) >> 23);
    const uint32_t j = ((bits >> 15 & 0xFF) + 1) >> 1;
    const uint32_t mantissa = (bits & 0x007FFFFF) | 0x3F800000;
    const float m_high = YBits<float>(mantissa & 0xFFFF8000);
    const float a = m_high * kTable.scaled_reciprocal[j] - kScale;
    const float b = (YBits<float>(mantissa) - m_high) * kTable.scaled_reciprocal[j];
    const float v = b + a;
    const float high = a + (0.3125f * exponent + kTable.high[j]);
    const float low = exponent * -0.011470003984868526f + kTable.low[j];
    const float series =
        ((-3.0718326568603516f * v + 1.7758978605270386f) * v - 1.1550167798995972f) * v + 0.00161610241048038f;
    const float small = v * series + low;
    // Next to 1 the high parts vanish, and b has to join them before the small terms do.
    return YSelect(low == 0, small + (high + b), ((small + b) - correction) + high);
}

YSIGNAL_BODY int32_t Log10Vector(const float* source, float* destination, int32_t count) {
    constexpr float kLogOf2To23 = 6.923689842224121f;
    return YLogarithms(
        source, destination, count, [](float x) YSIGNAL_LAMBDA { return Log10(x); },
        [](float x) YSIGNAL_LAMBDA { return __builtin_isfinite(x) ? Log10(x * 0x1p23f, kLogOf2To23) : x; });
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Log10_F32, Log10Vector, (const float* source, float* destination, int32_t count),
               (source, destination, count))
