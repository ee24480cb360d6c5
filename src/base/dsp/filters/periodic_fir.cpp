/*
 * Filters a period by circular convolution, with the spectrum of the taps computed once in the
 * constructor.
 */
#include "base/dsp/filters/periodic_fir.h"

#include <algorithm>

namespace YAudioFilters {

PeriodicFIR::PeriodicFIR(std::span<const float> taps) : spectrum_(kPeriod) {
    const auto half = static_cast<int32_t>(taps.size() / 2);
    // The mask puts tap -1 at 8191 and the middle tap at 0, hence no delay; taps beyond the period
    // add up.
    for (int32_t i = -half; i <= half; ++i) spectrum_[i & (kPeriod - 1)] += taps[i + half];
    fft_.SetSize(kPeriod);
    fft_.Forward(spectrum_.data());
}

void PeriodicFIR::Process(float* destination, const float* period) {
    if (destination != period) std::copy_n(period, kPeriod, destination);
    fft_.Forward(destination);
    fft_.Multiply(destination, spectrum_.data());
    fft_.InverseScaled(destination);
}

}  // namespace YAudioFilters
