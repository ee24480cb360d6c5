#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "base/core/object.h"
#include "base/dsp/meters/k_weighting.h"

// Loudness after ITU-R BS.1770 and EBU R 128. The computers measure the mean square of K-weighted, overlapping blocks;
// -0.691 + 10 log10 of a mean square is its loudness in LUFS.
//
//     YAudioIntegratedLoudnessComputer computer;
//     computer.SetFormat(2, 48000);
//     computer.Feed(channels, count);  // any number of samples at a time
//
// SetFormat allocates, the rest doesn't.
class YAudioBlockProcessor : public YObject {
public:
    void SetFormat(int32_t channels, double sample_rate);  // up to 8 channels; starts anew
    virtual void Reset();
    void Feed(const float* const* channels, int32_t count);

protected:
    // Blocks of this length, of which a new one begins `steps` times in that time; up to 8.
    YAudioBlockProcessor(double seconds, int32_t steps) : seconds_(seconds), steps_(steps) {}

    // `gated_mean` is the mean of all blocks so far that were louder than -70 LUFS.
    virtual void OnBlock(double mean_square, double gated_mean) = 0;

private:
    static constexpr int32_t kMaxChannels = YKWeighting::kMaxChannels;

    double MeasureEnergy(const float* const* channels, int32_t offset, int32_t count);
    void FinishStep();

    double seconds_;
    int32_t steps_;
    int32_t channels_ = 0;
    int32_t step_length_ = 0;  // samples
    int32_t fill_ = 0;         // samples in the current step
    int32_t finished_steps_ = 0;
    double energy_ = 0;  // of the current step
    std::array<double, 8> step_energies_{};
    double gated_sum_ = 0;
    int64_t gated_blocks_ = 0;
    YKWeighting k_weighting_;
};

// The loudness of a whole programme: the mean of the blocks of 400 ms that are not more than 8 LU quieter than the rest
// (the published standard says 10). Of a programme longer than an hour the last hour counts.
class YAudioIntegratedLoudnessComputer : public YAudioBlockProcessor {
public:
    YAudioIntegratedLoudnessComputer() : YAudioBlockProcessor(0.4, 4) { history_.reserve(kHistory); }

    void Reset() override;
    double Integrated() const { return integrated_; }  // mean square; 0: silence

private:
    static constexpr size_t kHistory = 36000;

    void OnBlock(double mean_square, double gated_mean) override;

    std::vector<double> history_;  // a ring once it is full
    size_t oldest_ = 0;
    double integrated_ = 0;
};

// The loudness that a programme's quietest and loudest passages have, without the extremes: the 10th and the 95th
// percentile of its blocks of 3 s. Their ratio is the loudness range (EBU Tech 3342).
class YAudioLoudnessRangeComputer : public YAudioBlockProcessor {
public:
    YAudioLoudnessRangeComputer() : YAudioBlockProcessor(3, 8) { sorted_.reserve(kReserved); }

    void Reset() override;
    double Low() const { return low_; }  // mean squares; 0: silence
    double High() const { return high_; }

private:
    static constexpr size_t kReserved = 4 * 3600 * 8 / 3;  // four hours

    void OnBlock(double mean_square, double gated_mean) override;

    std::vector<double> sorted_;
    double low_ = 0, high_ = 0;
};
