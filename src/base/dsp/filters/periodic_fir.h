#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/dsp/spectral/real_fft.h"

namespace YAudioFilters {

// Filters one period of an endless waveform round its ends, without a delay.
class PeriodicFIR {
public:
    static constexpr int32_t kPeriod = 8192;  // samples

    // An odd number of taps, the middle one of which stands for the sample itself. Allocates.
    explicit PeriodicFIR(std::span<const float> taps);

    void Process(float* destination, const float* period);  // may be the same

private:
    YRealFFT fft_;
    std::vector<float> spectrum_;
};

}  // namespace YAudioFilters
