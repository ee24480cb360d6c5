#pragma once

#include <array>
#include <optional>
#include <vector>

#include "base/core/text/string.h"
#include "base/core/threads/shared.h"
#include "base/dsp/meters/point_ring.h"

struct YStoreContext;

namespace YMeters {

constexpr int kMaxChannels = 8;

// A scale from 0 at the lowest level to 1 at the highest; levels outside it lie beyond.
struct YDecibelScale {
    double lowest_db, highest_db;

    double ToPosition(double level) const;
};

// Turns audio into the numbers of a bar meter and the points of a time graph (see YHistory).
//
//     YLevelSource peak(kPeak);
//     peak.Initialize(2, 48000, 512);
//     peak.ProcessChannels(channels, count, 2);                   // audio thread
//     bar.length = peak.ToMeterScale(peak.GetChannelValue(0));    // any thread, no lock
//
// Feeding allocates nothing. Initialize, Reset and AlignPoints must not overlap it: hold the processing lock.
class YSource {
public:
    virtual ~YSource() = default;

    void Initialize(int channel_count, double sample_rate, int block_length);
    void Reset();
    void AlignPoints() { samples_since_point_ = 0; }  // the next point begins with the next sample

    // Null in place of a channel's samples is a pause.
    void ProcessChannels(const float* const* channels, int count, int channel_count);
    // For callers that have one channel at a time; the last channel completes the block. Since it has to be copied,
    // what exceeds both the announced length and 8192 samples is not measured.
    void SetChannelSamples(int channel, const float* samples, int count);

    double GetValue() const { return overall_.value; }
    double GetHold() const { return overall_.hold; }  // of the last two seconds; of an interval, its upper end
    double GetMaximum() const { return overall_.maximum; }
    // The bars of a meter: 1 for the overall numbers, 8 when each channel has its own, 0 for a source without a bar.
    int GetLaneCount() const { return lane_count_; }
    double GetChannelValue(int channel) const { return lanes_[channel].value; }
    double GetChannelHold(int channel) const { return lanes_[channel].hold; }
    double GetChannelMaximum(int channel) const { return lanes_[channel].maximum; }
    const YPointRing& Points() const { return points_; }

    virtual YString GetValueText(double value) const;
    double ToMeterScale(double value) const { return scale ? scale->ToPosition(value) : value; }
    double ToGraphScale(double value, double time_graph_floor_db) const;

    virtual bool HasSettings() const { return false; }
    virtual void StoreSettings(const YStoreContext&) {}

    YShared<int> samples_per_point = 240;

    // These belong to the reader; feeding never looks at them.
    std::optional<YDecibelScale> scale;  // none: the values are positions already
    bool graph_uses_meter_scale = true;  // else the graph runs from the panel's floor to 0 dB
    double floor = 0;                    // the position on the scale that means "nothing"

protected:
    static constexpr int kRun = 1024;  // Measure never gets more samples

    // What becomes of samples that are not finite or absurdly large.
    enum class WildSamples { Limit, SilenceTheRun };

    struct Reading {
        YShared<double> value, hold, maximum = 0;
    };
    // The largest value, for two seconds.
    struct Hold {
        void Track(double level, int count, double sample_rate);

        double value = 0;
        int64_t age = 0;  // samples
    };

    // `pause` is the sample that stands for missing ones: 0 for audio, 1 for gains.
    YSource(int lane_count, WildSamples wild_samples, float pause = 0);

    virtual void Prepare() {}  // for ChannelCount and SampleRate; may allocate
    virtual void Clear() = 0;
    virtual void Measure(const float* const* channels, int count, int channel_count) = 0;
    virtual YHistoryPoint FinishPoint() = 0;
    virtual void Publish() = 0;  // into the readings, at the end of a block

    int ChannelCount() const { return channel_count_; }
    double SampleRate() const { return sample_rate_; }

    Reading overall_;
    std::array<Reading, kMaxChannels> lanes_;
    int longest_run_ = kRun;

private:
    const float* Tame(const float* samples, int count, int channel);

    const int lane_count_;
    const WildSamples wild_samples_;
    const float* const pause_;  // kRun samples
    int channel_count_ = 0;
    double sample_rate_ = 0;
    int samples_since_point_ = 0;
    std::vector<std::array<float, kRun>> tamed_;
    std::vector<std::vector<float>> gathered_;
    std::array<const float*, kMaxChannels> gathered_channels_{};
    YPointRing points_;
};

}  // namespace YMeters
