/*
 * Computes each output sample as a weighted sum of the recorded samples around its position, with
 * weights from a table that the constructor builds and Read looks up. Equal rates need no table,
 * and Read then copies. Nothing is kept between calls, so a recording may be read in pieces and in
 * any order.
 */
#include "base/dsp/sinc_resampler.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr int32_t kZeroCrossings = 32;  // of the sinc on each side
constexpr int32_t kLanes = 4;           // sums that the compiler keeps in one vector

double BlackmanWindow(double x) {  // from -1 to 1
    const double angle = std::numbers::pi * x;
    return 0.42 + 0.5 * std::cos(angle) + 0.08 * std::cos(2 * angle);
}

double Sinc(double x) { return x == 0 ? 1 : std::sin(std::numbers::pi * x) / (std::numbers::pi * x); }

// The recording under two neighbouring filters, with the part `fraction` of the second.
float Interpolate(const float* samples, const float* filter, int32_t taps, float fraction) {
    std::array<float, kLanes> sums = {};
    // There is no loop for a remainder, so `taps` has to be a multiple of kLanes.
    for (int32_t i = 0; i < taps; i += kLanes) {
        for (int32_t lane = 0; lane < kLanes; ++lane) {
            const float here = filter[i + lane], next = filter[i + lane + taps];
            sums[lane] += samples[i + lane] * (here + fraction * (next - here));
        }
    }
    return (sums[0] + sums[1]) + (sums[2] + sums[3]);
}

}  // namespace

YSincResampler::YSincResampler(double recorded_rate, double rate) : step_(recorded_rate / rate) {
    if (step_ == 1) return;
    const double cutoff = std::min(1 / step_, 1.0);  // as a part of half the recorded rate
    // Even, so that `taps_` divides by 4. From 96000 to 48000 Hz the cutoff is 0.5, `half` 64 and
    // `taps_` 128; upwards in rate they are 32 and 64.
    const auto half = static_cast<int32_t>(std::ceil(kZeroCrossings / cutoff / 2)) * 2;
    taps_ = 2 * half;  // a multiple of kLanes
    filters_.reserve(static_cast<size_t>(taps_) * (kPhases + 1));
    // Interpolate also reads the row behind its own, so row 511 needs a row 512.
    for (int32_t phase = 0; phase <= kPhases; ++phase) {
        for (int32_t tap = 0; tap < taps_; ++tap) {
            // Tap half - 1 lies on the recorded sample at or before the position. The distance
            // stays within -half to half, where the window falls to 0.
            const double distance = tap - (half - 1) - static_cast<double>(phase) / kPhases;
            filters_.push_back(static_cast<float>(cutoff * Sinc(cutoff * distance) * BlackmanWindow(distance / half)));
        }
    }
}

int64_t YSincResampler::Length(int64_t recorded_length) const {
    return static_cast<int64_t>(static_cast<double>(recorded_length) / step_);
}

void YSincResampler::Read(std::span<const float> recording, int64_t position, std::span<float> destination) const {
    const int64_t length = std::ssize(recording);
    if (step_ == 1) {
        const auto rest = recording.subspan(static_cast<size_t>(std::min(position, length)));
        const size_t count = std::min(rest.size(), destination.size());
        std::copy_n(rest.begin(), count, destination.begin());
        std::ranges::fill(destination.subspan(count), 0.0f);
        return;
    }
    std::vector<float> edge(static_cast<size_t>(taps_));  // where the filter reaches beyond the recording
    for (float& sample : destination) {
        // Multiplied anew for each sample, so that rounding errors don't add up. With a step of
        // 0.91875, position 100 lies at 91.875: the taps cover samples 60 to 123, and 0.875 * 512
        // picks row 448.
        const double recorded_position = static_cast<double>(position) * step_;
        ++position;
        const auto before = static_cast<int64_t>(recorded_position);
        const int64_t first = before - (taps_ / 2 - 1);
        const float* samples = edge.data();
        if (first >= 0 && first + taps_ <= length) {
            samples = recording.data() + first;
        } else {
            for (int32_t i = 0; i < taps_; ++i) {
                const int64_t index = first + i;
                edge[i] = index >= 0 && index < length ? recording[index] : 0;
            }
        }
        const double phase = (recorded_position - static_cast<double>(before)) * kPhases;
        const auto filter = static_cast<int32_t>(phase);
        sample = Interpolate(samples, &filters_[static_cast<size_t>(filter) * taps_], taps_,
                             static_cast<float>(phase - filter));
    }
}
