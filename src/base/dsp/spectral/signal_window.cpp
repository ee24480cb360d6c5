/*
 * Fills a table with the chosen shape, optionally rebuilds its first half from the second, and
 * then takes the sums, which therefore describe the final values. Some shapes come from a formula
 * here, the others from primitives that multiply a table of ones.
 */
#include "base/dsp/spectral/signal_window.h"

#include <cmath>
#include <numbers>

#include "base/core/exception.h"
#include "base/dsp/filters/bessel.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"
#include "base/primitives/window.h"

namespace {

constexpr double kKaiserAttenuation = 170;  // dB

// Value i of n; d is one step of a scale from 0 to 1.
double ValueAt(YSignalWindowShape shape, int32_t i, int32_t n, double d) {
    using std::numbers::pi;
    switch (shape) {
        case YSignalWindowShape::Hamming: return 0.53836 - 0.46164 * std::cos(2 * pi * i * d);
        case YSignalWindowShape::Cosine: return std::sin(pi * i * d);
        case YSignalWindowShape::Lanczos: {
            const double x = 2 * i * d - 1;
            return x == 0 ? 1 : std::sin(x) / x;
        }
        case YSignalWindowShape::Gauss: {
            // The ends lie at x = -2.5 and 2.5, where the value is about 0.044.
            const double centre = (n - 1) / 2.0;
            const double x = (i - centre) / (0.4 * centre);
            return std::exp(-0.5 * x * x);
        }
        case YSignalWindowShape::Kaiser: {  // centred at n / 2, so that its two ends differ
            constexpr double kBeta = 0.1102 * (kKaiserAttenuation - 8.7);
            static const double peak = YBesselI0(kBeta);
            // From -1 up to 1 - 2 / n, so the root never gets a negative argument.
            const double x = 2.0 * i / n - 1;
            return YBesselI0(kBeta * std::sqrt(1 - x * x)) / peak;
        }
        // Rectangular is done with this; Hann, Blackman and Bartlett are multiplied onto it in
        // Generate.
        default: return 1;
    }
}

}  // namespace

void YSignalWindow::Generate(int32_t length, YSignalWindowShape shape, bool complement) {
    if (length == Length() && shape == shape_ && complement == complement_) return;
    // As unsigned, a negative value is too large as well. Thrown before anything changes, so the
    // old window stays usable.
    if (static_cast<uint32_t>(shape) >= static_cast<uint32_t>(YSignalWindowShape::Count)) {
        throw YException("Unknown signal window type.");
    }
    values_.resize(static_cast<size_t>(length));
    shape_ = shape;
    complement_ = complement;

    const double step = 1.0 / (length - 1);
    for (int32_t i = 0; i < length; ++i) values_[i] = static_cast<float>(ValueAt(shape, i, length, step));
    if (shape == YSignalWindowShape::Hann) YSignal_WindowHannInPlace_F32(values_.data(), length);
    if (shape == YSignalWindowShape::Blackman) YSignal_WindowBlackmanInPlace_F32(values_.data(), length);
    if (shape == YSignalWindowShape::Bartlett) YSignal_WindowBartlettInPlace_F32(values_.data(), length);
    if (complement) {
        // Reads the upper half only and writes the lower one only. A Hann window of 8 has 0.95 at
        // index 4, so index 0 becomes 0.05; the whole then sums to 4, half its length.
        for (int32_t i = 0; i < length / 2; ++i) values_[i] = 1 - values_[i + length / 2];
    }
    sum_ = YVectorSum(values_.data(), length);
    YSignal_DotProduct_F32(values_.data(), values_.data(), length, &sum_of_squares_);
}
