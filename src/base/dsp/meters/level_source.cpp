/*
 * Reduces each run of samples to a level per channel and one overall, and publishes them as meter
 * readings and graph points. The base class cuts blocks into runs and calls Measure for each,
 * FinishPoint when a graph column is full and Publish at the end of the block. Between Measure and
 * Publish a larger number means more for every kind; ToShown turns inverted kinds back into gains
 * at the very end. Prepare sets the fall times from the sample rate, so it has to come before the
 * first Measure.
 */
#include "base/dsp/meters/level_source.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/meters/true_peak.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace YMeters {
namespace {

// Seconds in which a level falls to 1/e.
constexpr double kLaneFallTime = 0.2, kDisplayFallTime = 0.01;
constexpr int kPointsHeld = 4;

// A gain of 0.5 gives 2. Gains above 1 and negative ones give 1, no reduction; 0 gives the largest
// reduction instead of a division by zero.
double ToReduction(double gain) {
    constexpr double kMaxReduction = 100000;
    return gain == 0 ? kMaxReduction : std::clamp(1 / gain, 1.0, kMaxReduction);
}

// A level that falls for ever ends here, long before it is a denormal number.
double FlushTiny(double level) {
    constexpr double kTiny = 1e-20;
    return level < kTiny ? 0 : level;
}

}  // namespace

// Falling by exp(-count / samples_) makes the speed independent of how blocks are cut: 480 samples
// of a 9600-sample fall give exp(-0.05), about 0.951.
double YLevelSource::Fall::Over(int count) {
    if (count != count_) factor_ = std::exp(-count / samples_);
    count_ = count;
    return factor_;
}

YLevelSource::YLevelSource(const YLevelKind& kind) : YSource(kind.lanes, WildSamples::Limit, kind.pause), kind_(kind) {
    scale = kind.scale;
    graph_uses_meter_scale = kind.graph_uses_meter_scale;
    floor = kind.inverted ? 1 : 0;
    if (kind.measure == YLevelKind::Measure::TruePeak) true_peak_ = std::make_unique<YTruePeakDetector>();
    // Puts the resting values into the readings before any audio comes: 1 for inverted kinds,
    // since ToShown(0) is 1 / max(0, 1), and 0 for the others.
    YLevelSource::Publish();
}

YLevelSource::~YLevelSource() = default;

void YLevelSource::Prepare() {
    lane_fall_.SetTime(kLaneFallTime * SampleRate());
    display_fall_.SetTime(kDisplayFallTime * SampleRate());
    if (true_peak_) true_peak_->SetFormat(ChannelCount(), SampleRate(), kRun);
}

void YLevelSource::Clear() {
    channels_ = {};
    all_channels_ = {};
    value_ = 0;
}

void YLevelSource::Measure(const float* const* channels, int count, int channel_count) {
    double level = 0;
    if (kind_.measure == YLevelKind::Measure::Mid || kind_.measure == YLevelKind::Measure::Side) {
        // With fewer than two channels there is no pair, and the level stays 0. The channel lanes
        // are not tracked for these kinds, just the overall one.
        if (channel_count >= 2) level = MeasurePair(channels, count);
    } else {
        for (int c = 0; c < channel_count; ++c) {
            const double channel_level = MeasureChannel(c, channels[c], count);
            Track(channels_[c], channel_level, count);
            level = std::max(level, channel_level);
        }
    }
    Track(all_channels_, level, count);
    if (kind_.display_hold) {
        HoldForDisplay(level, count);
    } else {
        value_ = level;
    }
}

double YLevelSource::MeasureChannel(int channel, const float* samples, int count) {
    float lowest = 0, highest = 0;
    switch (kind_.measure) {
        case YLevelKind::Measure::TruePeak: return true_peak_->Measure(channel, samples, count);
        case YLevelKind::Measure::SignedMaximum: YSignal_MinMax_F32(samples, count, &lowest, &highest); return highest;
        case YLevelKind::Measure::SmallestGain:
            YSignal_MinMax_F32(samples, count, &lowest, &highest);
            // The smallest gain is the largest reduction, so the maxima taken later find the
            // strongest reduction.
            return ToReduction(lowest);
        case YLevelKind::Measure::Excess: return std::max(1.f, YVectorMaxAbs(samples, count));
        default: return YVectorMaxAbs(samples, count);
    }
}

// The factor 0.5 keeps equal channels at their own level: 0.8 and 0.8 give a mid of 0.8 and a side
// of 0. A run must not exceed kRun, the size of the mix.
double YLevelSource::MeasurePair(const float* const* channels, int count) const {
    const float sign = kind_.measure == YLevelKind::Measure::Mid ? 1 : -1;
    float mix[kRun];
    for (int i = 0; i < count; ++i) mix[i] = channels[0][i] + sign * channels[1][i];
    return 0.5 * YVectorMaxAbs(mix, count);
}

void YLevelSource::Track(Lane& lane, double level, int count) {
    lane.level = std::max(level, FlushTiny(lane.level * lane_fall_.Over(count)));
    lane.maximum = std::max(lane.maximum, level);
    lane.hold.Track(level, count, SampleRate());
}

// A louder level is taken at once and restarts the age. At 240 samples per point the value then
// stays for 960 samples; after that it falls with each run, but not below the current level, until
// something louder comes.
void YLevelSource::HoldForDisplay(double level, int count) {
    if (level > value_) {
        value_ = level;
        value_age_ = 0;
        return;
    }
    value_age_ += count;
    if (value_age_ >= int64_t{kPointsHeld} * samples_per_point) {
        value_ = std::max(level, FlushTiny(value_ * display_fall_.Over(count)));
    }
}

double YLevelSource::ToShown(double level) const { return kind_.inverted ? 1 / std::max(level, 1.0) : level; }

void YLevelSource::Publish() {
    const auto reading = [this](double value, const Lane& lane) {
        return Reading{ToShown(value), ToShown(lane.hold.value), ToShown(lane.maximum)};
    };
    overall_ = reading(value_, all_channels_);
    for (int c = 0; c < ChannelCount(); ++c) lanes_[c] = reading(channels_[c].level, channels_[c]);
}

}  // namespace YMeters
