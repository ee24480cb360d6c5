/*
 * Filters one period of a repeating signal by multiplying spectra, which convolves circularly.
 */
#include "dsp/periodic_fir.h"

#include <algorithm>

namespace YAudioFilters {

PeriodicFIR::PeriodicFIR(std::span<const float> taps) : spectrum_(kPeriod) {
    const size_t half = taps.size() / 2;
    // The middle tap lands on 0, so symmetric taps delay nothing; taps on the same place add up.
    for (size_t i = 0; i < taps.size(); ++i) spectrum_[(i - half) % kPeriod] += taps[i];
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
