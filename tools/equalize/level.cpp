#include "equalize/level.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/core/decibels.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/vector_block.h"

namespace {

constexpr double kHighestPeakDb = -1;

// As the ear weights it.
double Energy(std::span<const float> channel, double sample_rate) {
    YAudioFilters::FilterCascade<2> weighting;
    YAudioFilters::FilterCascade<2>::States states;
    DesignKWeighting(weighting, sample_rate);
    std::vector<float> weighted(channel.size());
    weighting.Process(states, channel.data(), weighted.data(), static_cast<int32_t>(channel.size()));
    double energy = 0;
    for (const double sample : weighted) energy += sample * sample;
    return energy;
}

}  // namespace

LevelChange MatchLevel(const YAudioSampleBuffer& original, Audio& result) {
    const int32_t length = original.Length();
    double before = 0, after = 0, peak = 0;
    for (int32_t c = 0; c < original.Channels(); ++c) {
        before += Energy({original.Channel(c), static_cast<size_t>(length)}, original.sample_rate);
        after += Energy(result[c], original.sample_rate);
        peak = std::max<double>(peak, YVectorMaxAbs(result[c].data(), length));
    }
    if (peak == 0) return {};

    const double wanted = 10 * std::log10(before / after);
    const double gain = std::min(wanted, kHighestPeakDb - YGainToDecibels(peak));
    for (auto& channel : result) YVectorScale(channel.data(), length, static_cast<float>(YDecibelsToGain(gain)));
    return {gain, wanted - gain};
}
