/*
 * Feeds audio to a meter in short runs and collects graph points along the way. ProcessChannels
 * cuts each block at point boundaries, replaces missing channels and wild samples, and hands every
 * run to the derived Measure; Publish follows once per block. Audio that arrives channel by
 * channel is gathered first and takes the same path. Initialize must come first: it sizes the
 * buffers and sets the format that the derived Prepare reads.
 */
#include "base/dsp/meters/meter_source.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "base/core/decibels.h"
#include "base/core/text/value_texts.h"

namespace YMeters {
namespace {

constexpr float kLargestSample = 100000;
constexpr int kMinGathered = 8192;

template <size_t N>
constexpr std::array<float, N> Filled(float sample) {
    std::array<float, N> samples{};
    samples.fill(sample);
    return samples;
}

// As integers, magnitudes are ordered like floats, with infinity and NaN above all others.
bool HasWildSample(const float* samples, int count) {
    constexpr auto kLimit = std::bit_cast<int32_t>(kLargestSample);
    int32_t wild = 0;
    // The difference is negative for a magnitude above the limit, and the OR keeps its sign bit,
    // so the loop needs no branch. Exactly 100000 is not wild.
    for (int i = 0; i < count; ++i) wild |= kLimit - (std::bit_cast<int32_t>(samples[i]) & 0x7FFFFFFF);
    return wild < 0;
}

}  // namespace

double YDecibelScale::ToPosition(double level) const {
    constexpr double kSilence = 1e-20;  // stands for 0, which has no level in decibels
    // From -40 to 0 dB, a level of 0.1 is -20 dB and lies at 0.5. The result is not limited:
    // silence lies far below 0.
    return (YGainToDecibels(std::max(level, kSilence)) - lowest_db) / (highest_db - lowest_db);
}

void YSource::Hold::Track(double level, int count, double sample_rate) {
    age += count;
    // A louder level replaces the held one at once; after two seconds the current level does, even
    // if it is lower.
    if (level > value || age >= static_cast<int64_t>(2 * sample_rate)) *this = {level, 0};
}

YSource::YSource(int lane_count, WildSamples wild_samples, float pause)
    : lane_count_(lane_count), wild_samples_(wild_samples), pause_([pause] {
          static constexpr auto kZeros = Filled<kRun>(0), kOnes = Filled<kRun>(1);
          // The pause is a shared constant run of zeros or ones, so it costs no memory per source.
          // Any pause other than 0 gives ones. It is kRun long, which no run may exceed.
          return pause == 0 ? kZeros.data() : kOnes.data();
      }()) {}

void YSource::Initialize(int channel_count, double sample_rate, int block_length) {
    channel_count_ = std::clamp(channel_count, 0, kMaxChannels);
    sample_rate_ = sample_rate;
    tamed_.resize(channel_count_);
    gathered_.assign(channel_count_, std::vector<float>(std::max(block_length, kMinGathered)));
    gathered_channels_ = {};
    AlignPoints();
    Prepare();
    Publish();
}

void YSource::Reset() {
    Clear();
    Publish();
}

void YSource::ProcessChannels(const float* const* channels, int count, int channel_count) {
    channel_count = std::min(channel_count, channel_count_);
    if (channel_count < 1) return;
    // Read once, so that the whole block uses the same length even if the setting changes
    // meanwhile.
    const int point_length = samples_per_point;
    for (int done = 0; done < count;) {
        // For 240 samples per point, a block of 512 gives runs of 240, 240 and 32 if longest_run_
        // allows, and the last 32 count towards the next point. If the point length has shrunk
        // below the samples already counted, the difference is negative; the run is then 1 sample,
        // which ends the point.
        const int run = std::max(1, std::min({count - done, point_length - samples_since_point_, longest_run_}));
        const float* runs[kMaxChannels];
        // Fills all channels of the format, even those beyond channel_count, since a derived
        // Measure may read them.
        for (int c = 0; c < channel_count_; ++c) {
            runs[c] = channels && c < channel_count && channels[c] ? Tame(channels[c] + done, run, c) : pause_;
        }
        Measure(runs, run, channel_count);
        done += run;
        samples_since_point_ += run;
        if (samples_since_point_ >= point_length) {
            points_.Push(FinishPoint());
            samples_since_point_ = 0;
        }
    }
    Publish();
}

// A NaN repeats its neighbour, so that it moves no extreme.
const float* YSource::Tame(const float* samples, int count, int channel) {
    if (!HasWildSample(samples, count)) return samples;
    const float* first_number = std::find_if_not(samples, samples + count, [](float x) { return std::isnan(x); });
    if (wild_samples_ == WildSamples::SilenceTheRun || first_number == samples + count) return pause_;
    float last = *first_number;
    for (int i = 0; i < count; ++i) {
        if (!std::isnan(samples[i])) last = samples[i];
        tamed_[channel][i] = std::clamp(last, -kLargestSample, kLargestSample);
    }
    return tamed_[channel].data();
}

// The last channel sets off the processing with its own count, so it must come after the others
// and with as many samples. Samples beyond the buffer's size are dropped. A null pointer marks the
// channel as missing, and the pause takes its place.
void YSource::SetChannelSamples(int channel, const float* samples, int count) {
    if (channel < 0 || channel >= channel_count_) return;
    std::vector<float>& copy = gathered_[channel];
    count = std::clamp(count, 0, static_cast<int>(copy.size()));
    if (samples) std::copy_n(samples, count, copy.begin());
    gathered_channels_[channel] = samples ? copy.data() : nullptr;
    if (channel == channel_count_ - 1) ProcessChannels(gathered_channels_.data(), count, channel_count_);
}

YString YSource::GetValueText(double value) const {
    constexpr double kSilence = 1e-10;  // above kYDenormalGuard, which the processing adds
    return YFormatDecibelValue(std::fabs(value) < kSilence ? 0 : value);
}

double YSource::ToGraphScale(double value, double time_graph_floor_db) const {
    // The same level of -20 dB lies at 0.5 above a floor of -40 dB, but at 0.75 above one of -80
    // dB.
    return graph_uses_meter_scale ? ToMeterScale(value) : YDecibelScale{time_graph_floor_db, 0}.ToPosition(value);
}

}  // namespace YMeters
