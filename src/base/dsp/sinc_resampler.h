#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Reads a recording at another sample rate and keeps all of its treble that both rates can hold: a sinc under a
// Blackman window, cut off at half the lower rate. For whole recordings in memory. Reading changes nothing here, so
// that one resampler serves all channels.
class YSincResampler {
public:
    YSincResampler(double recorded_rate, double rate);

    int64_t Length(int64_t recorded_length) const;  // at the new rate
    // The samples from `position` on, at the new rate. Beyond its ends the recording is silent.
    void Read(std::span<const float> recording, int64_t position, std::span<float> destination) const;

private:
    static constexpr int32_t kPhases = 512;  // between two samples; the filter is interpolated between these

    double step_;  // recorded samples for one at the new rate
    int32_t taps_ = 0;
    std::vector<float> filters_;  // kPhases + 1 times `taps_`, one for each phase and the next sample
};
