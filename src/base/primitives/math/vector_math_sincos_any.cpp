#include <cmath>
#include <utility>

#include "base/primitives/math/vector_math_sincos.h"

namespace {

// x = (a multiple of 4 + quadrant) * pi/2 + high + low, with high + low between -pi/4 and pi/4.
struct Reduced {
    double high, low;
    int quadrant;
};

// For |x| from 2^17 on. Multiplies the 53 bits of x by those 192 bits of 2/pi that decide about the quadrant and the
// remainder; higher ones give whole turns. What is cut off stays below 2^-137 quadrants.
Reduced YSignal_SinCosReduce(double x) {
    const uint64_t bits = YBits<uint64_t>(x);
    const int exponent = static_cast<int>(bits >> 52 & 2047) - 1075;
    const uint64_t mantissa = (bits & 0x000FFFFFFFFFFFFF) | 0x0010000000000000;
    const int first = exponent + 62, word = first / 64, shift = first % 64;
    const auto window = [=](int i) {
        const uint64_t* from = kYTwoOverPi + word + i;
        return shift ? from[0] << shift | from[1] >> (64 - shift) : from[0];
    };
    using Wide = unsigned __int128;
    const Wide low = Wide{mantissa} * window(2);
    const Wide middle = Wide{mantissa} * window(1) + (low >> 64);
    const uint64_t top = mantissa * window(0) + static_cast<uint64_t>(middle >> 64);

    // Two bits of quadrant, then its fraction. A fraction of a half or more counts from the next quadrant.
    const auto fraction = static_cast<__int128>((Wide{top} << 64 | static_cast<uint64_t>(middle)) << 2 |
                                                static_cast<uint64_t>(low) >> 62) >>
                          1;
    int quadrant = static_cast<int>(top >> 62) + (fraction < 0);

    // Into radians, with twice the precision of a double.
    constexpr double kHigh = 0x1.921fb54442d18p+0 * 0x1p-127, kLow = 0x1.1a62633145c07p-54 * 0x1p-127;
    const auto f = static_cast<double>(fraction);
    const auto f_rest = static_cast<double>(fraction - static_cast<__int128>(f));
    const double product = f * kHigh;
    const double rest = std::fma(f, kHigh, -product) + (f * kLow + f_rest * kHigh);
    double high = product + rest;
    double low_part = rest - (high - product);
    if (std::signbit(x)) {
        high = -high;
        low_part = -low_part;
        quadrant = -quadrant;
    }
    return {high, low_part, quadrant & 3};
}

}  // namespace

void YSignal_SinCosElementCore(double x, double& sine, double& cosine) {
    if (!std::isfinite(x)) {
        sine = cosine = x - x;
        return;
    }
    if (x == 0) {
        sine = x;
        cosine = 1;
        return;
    }
    const Reduced reduced = std::fabs(x) < 0x1p17 ? Reduced{x, 0, 0} : YSignal_SinCosReduce(x);

    // Take off the nearest multiple of pi/32: r, with the correction c, remains.
    constexpr double kShifter = 0x1.8p+52;
    const double shifted = reduced.high * 0x1.45f306dc9c883p+3 + kShifter;
    const double k = shifted - kShifter;
    const double a = reduced.high - k * 0x1.921fb544p-4;
    const double r = a - k * 0x1.0b4611a6p-38;
    const double c = (((a - r) - k * 0x1.0b4611a6p-38) - k * 0x1.3198a2e037073p-73) + reduced.low;

    const double z = r * r;
    const double sine_rest = ((((1 / 362880.0 * z - 1 / 5040.0) * z + 1 / 120.0) * z - 1 / 6.0) * z) * r;
    const double cosine_rest = (((1 / 40320.0 * z - 1 / 720.0) * z + 1 / 24.0) * z - 0.5) * z;
    const auto near = [=](uint32_t j) {
        const YSinCosEntry& entry = kYSinCosTable[j * 2 & 127];
        const double cosine = entry.cosine_rest + entry.cosine_power;
        const double exact = entry.cosine_power * r, rounded = entry.cosine_rest * r;
        const double sum = entry.sine + exact, sum_rest = exact + (entry.sine - sum);
        const double total = sum + rounded, total_rest = rounded + (sum - total);
        return total +
               ((((cosine * sine_rest + entry.sine * cosine_rest) + ((cosine - entry.sine * r) * c + entry.sine_rest)) +
                 sum_rest) +
                total_rest);
    };
    const uint32_t j = static_cast<uint32_t>(YBits<uint64_t>(shifted)) + 16 * reduced.quadrant;
    sine = near(j);
    cosine = near(j + 16);
}
