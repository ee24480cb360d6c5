/*
 * Makes noise by sending seeded white Gaussian values through six one-pole filters in parallel and
 * summing them, and reshapes samples in place with one designed filter.
 */
#pragma once

#include <random>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"

// Noise with as much energy in every octave, the same on every run.
inline std::vector<float> PinkNoise(int32_t count, unsigned seed) {
    std::mt19937 random(seed);
    std::normal_distribution<double> white;
    double state[6] = {};
    constexpr double poles[6] = {0.99886, 0.99332, 0.96900, 0.86650, 0.55000, -0.7616};
    constexpr double shares[6] = {0.0555179, 0.0750759, 0.1538520, 0.3104856, 0.5329522, -0.0168980};
    std::vector<float> samples(static_cast<size_t>(count));
    for (float& sample : samples) {
        const double value = white(random);
        double sum = value * 0.5362;
        // A leaky sum: a pole near 1, such as 0.99886, forgets slowly and so favours low
        // frequencies, while the negative one favours the highest.
        for (int i = 0; i < 6; ++i) {
            state[i] = poles[i] * state[i] + value * shares[i];
            sum += state[i];
        }
        sample = static_cast<float>(sum * 0.02);
    }
    return samples;
}

inline void Colour(std::vector<float>& samples, YAudioFilters::FilterType type, double gain, double frequency, double q,
                   double sample_rate = 44100) {
    YAudioFilters::Filter<double> filter;
    YAudioFilters::FilterState state;
    YAudioFilters::Design(filter, type, gain, frequency, sample_rate, q);
    // Input and output are the same array, and the state starts afresh with each call.
    YVectorStage(filter, state, samples.data(), samples.data(), static_cast<int32_t>(samples.size()));
}
