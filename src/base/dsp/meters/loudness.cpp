/*
 * Splits audio into steps, sums their K-weighted energy and joins the latest steps into
 * overlapping blocks, whose mean squares go to OnBlock. The base class also keeps the running mean
 * of blocks above the absolute gate, from which each computer derives its own relative gate. One
 * computer averages the blocks that pass, the other takes percentiles of them. SetFormat must come
 * before Feed, which ignores samples while no step length is set.
 */
#include "base/dsp/meters/loudness.h"

#include <algorithm>
#include <numeric>

#include "base/primitives/vector/vector.h"

void YAudioBlockProcessor::SetFormat(int32_t channels, double sample_rate) {
    channels_ = std::clamp(channels, 0, kMaxChannels);
    // At 48000 Hz, 0.4 s in 4 steps gives 19200 / 4 = 4800 samples, so a new block ends every 100
    // ms.
    step_length_ = static_cast<int32_t>(sample_rate * seconds_) / steps_;
    k_weighting_.SetFormat(channels_, sample_rate);
    // The call is virtual, so a new format also drops the history of the derived computer.
    Reset();
}

void YAudioBlockProcessor::Reset() {
    k_weighting_.Reset();
    fill_ = finished_steps_ = 0;
    energy_ = gated_sum_ = 0;
    gated_blocks_ = 0;
}

void YAudioBlockProcessor::Feed(const float* const* channels, int32_t count) {
    // A step of no samples would make every run 0 long, and the loop below would not end.
    if (step_length_ < 1) return;
    for (int32_t done = 0; done < count;) {
        const int32_t run = std::min(count - done, step_length_ - fill_);
        energy_ += MeasureEnergy(channels, done, run);
        done += run;
        fill_ += run;
        if (fill_ == step_length_) FinishStep();
    }
}

// Works in pieces of 512 samples to fit the stack buffers. The filters carry state from piece to
// piece, so each sample must pass through here once and in order.
double YAudioBlockProcessor::MeasureEnergy(const float* const* channels, int32_t offset, int32_t count) {
    constexpr int32_t kRun = 512;
    float weighted[kMaxChannels][kRun];
    const float* sources[kMaxChannels];
    float* destinations[kMaxChannels];
    for (int32_t c = 0; c < channels_; ++c) destinations[c] = weighted[c];

    double energy = 0;
    for (int32_t end = offset + count; offset < end; offset += kRun) {
        const int32_t run = std::min(kRun, end - offset);
        for (int32_t c = 0; c < channels_; ++c) sources[c] = channels[c] + offset;
        k_weighting_.Process(sources, destinations, run);
        for (int32_t c = 0; c < channels_; ++c) {
            float square = 0;
            YSignal_DotProduct_F32(weighted[c], weighted[c], run, &square);
            energy += YKWeighting::ChannelWeight(c) * square;
        }
    }
    return energy;
}

void YAudioBlockProcessor::FinishStep() {
    // The steps form a ring: the newest energy replaces the one from steps_ steps ago, so the sum
    // below covers exactly the latest block.
    step_energies_[finished_steps_++ % steps_] = energy_;
    fill_ = 0;
    energy_ = 0;
    if (finished_steps_ < steps_) return;

    constexpr double kAbsoluteGate = 1.1724653045822964e-7;  // -70 LUFS
    const double energy = std::accumulate(step_energies_.begin(), step_energies_.begin() + steps_, 0.0);
    const double mean_square = energy / (static_cast<double>(step_length_) * steps_);
    if (mean_square > kAbsoluteGate) {
        gated_sum_ += mean_square;
        ++gated_blocks_;
    }
    OnBlock(mean_square, gated_blocks_ > 0 ? gated_sum_ / static_cast<double>(gated_blocks_) : 0);
}

void YAudioIntegratedLoudnessComputer::Reset() {
    YAudioBlockProcessor::Reset();
    history_.clear();
    oldest_ = 0;
    integrated_ = 0;
}

// The gate moves with every block, so the whole history is tested anew each time. The comparison
// is strict: silent blocks don't count even when the gate is 0.
void YAudioIntegratedLoudnessComputer::OnBlock(double mean_square, double gated_mean) {
    if (history_.size() < kHistory) {
        history_.push_back(mean_square);
    } else {
        history_[oldest_] = mean_square;
        oldest_ = (oldest_ + 1) % kHistory;
    }
    const double gate = gated_mean * 0.15848931924611134;  // -8 LU
    double sum = 0;
    int32_t count = 0;
    for (const double block : history_) {
        sum += block > gate ? block : 0;
        count += block > gate;
    }
    integrated_ = count > 0 ? sum / count : 0;
}

void YAudioLoudnessRangeComputer::Reset() {
    YAudioBlockProcessor::Reset();
    sorted_.clear();
    low_ = high_ = 0;
}

void YAudioLoudnessRangeComputer::OnBlock(double mean_square, double gated_mean) {
    // Keeping the blocks sorted makes the gate a binary search and a percentile a plain index.
    // Equal values are kept, as each block counts.
    sorted_.insert(std::ranges::lower_bound(sorted_, mean_square), mean_square);
    const auto first = std::ranges::upper_bound(sorted_, gated_mean * 0.01);  // -20 LU
    const auto count = sorted_.end() - first;
    // With 40 blocks above the gate these are entries 4 and 38. The indices stay below count, so
    // they need no further check.
    low_ = count > 0 ? first[count / 10] : 0;
    high_ = count > 0 ? first[count * 95 / 100] : 0;
}
