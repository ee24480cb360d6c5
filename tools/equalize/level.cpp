#include "equalize/level.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/core/decibels.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/vector_block.h"

namespace {

constexpr double kHighestPeakDb = -1;

}  // namespace

double GetEnergy(const YAudioSampleBuffer& audio) {
    YAudioFilters::FilterCascade<2> weighting;
    DesignKWeighting(weighting, audio.sample_rate);
    double energy = 0;
    for (int32_t c = 0; c < audio.Channels(); ++c) {
        YAudioFilters::FilterCascade<2>::States states;
        float block[4096];
        for (int32_t position = 0; position < audio.Length(); position += std::size(block)) {
            const auto count = std::min<int32_t>(audio.Length() - position, std::size(block));
            weighting.Process(states, audio.Channel(c) + position, block, count);
            for (const double sample : std::span(block, count)) energy += sample * sample;
        }
    }
    return energy;
}

LevelChange MatchLevel(double original_energy, YAudioSampleBuffer& result) {
    double peak = 0;
    for (int32_t c = 0; c < result.Channels(); ++c) {
        peak = std::max<double>(peak, YVectorMaxAbs(result.Channel(c), result.Length()));
    }
    if (peak == 0) return {};

    const double wanted = 10 * std::log10(original_energy / GetEnergy(result));
    const double gain = std::min(wanted, kHighestPeakDb - YGainToDecibels(peak));
    for (int32_t c = 0; c < result.Channels(); ++c) {
        YVectorScale(result.Channel(c), result.Length(), static_cast<float>(YDecibelsToGain(gain)));
    }
    return {gain, wanted - gain};
}
