#pragma once

#include <array>
#include <span>
#include <vector>

#include "base/dsp/delay.h"
#include "base/dsp/meters/meter_tap.h"

// The signals that a plug-in offers to the meters of its editor. Inputs are delayed by the effect's latency, so that
// all meters show the same moment. Under the processing lock, but for `open` and GetFormat; only Prepare allocates.
class YMeterFeed {
public:
    // clang-format off
    enum Signal {
        kInputPeak, kInputWaveform, kInputTruePeak,
        kSideChainPeak, kSideChainWaveform,
        kOutputPeak, kOutputWaveform, kOutputTruePeak, kLoudness, kLoudnessRange,
        kWidth, kMid, kSide,  // of the final output, whatever the channel mode gives to the effect
        kGainReduction, kGain, kLevelDetector,
        kSaturation,          // for a product to feed
        kSignalCount
    };
    // clang-format on

    struct Format {
        YShared<int32_t> channels = 0;
        YShared<double> sample_rate = 44100;
        YShared<int32_t> longest_block = 0;
    };

    YShared<bool> open = false;  // the editor; without one nothing is fed

    YMeters::YTap& Tap(Signal signal) { return taps_[signal]; }
    const Format& GetFormat() const { return format_; }
    int32_t Restarts() const { return restarts_; }  // counts the calls of Prepare, after which meters begin anew

    void Prepare(const Format& format, int32_t latency, bool side_chain);

    // In this order for each piece of a block. In bypass the input is what the output meters get.
    void FeedInput(const float* const* inputs, int32_t count, bool bypass);  // null: the plug-in has none
    void FeedGain(int32_t channel, std::span<const float> gains) const;
    void FeedLevel(int32_t channel, std::span<const float> levels) const;
    void FeedOutput(const float* const* outputs, int32_t count) const;
    void FeedFinalOutput(const float* const* outputs, int32_t channels, int32_t count) const;  // once a block

private:
    static constexpr int32_t kRun = 1024;

    // The channels of one bus, as late as the output.
    class DelayedBus {
    public:
        void Prepare(int32_t channels, int32_t latency);
        void Pause() { stale_ = true; }
        const float* const* Process(const float* const* sources, int32_t offset, int32_t count);  // at most kRun

    private:
        struct Channel {
            YAudioFilters::Delay delay;
            std::array<float, kRun> run;
        };
        std::vector<Channel> channels_;
        std::array<const float*, YMeters::kMaxChannels> runs_{};
        bool stale_ = false;
    };

    bool IsWatched() const;
    void Feed(Signal first, Signal last, const float* const* channels, int32_t channel_count, int32_t count) const;

    std::array<YMeters::YTap, kSignalCount> taps_;
    Format format_;
    YShared<int32_t> restarts_ = 0;
    DelayedBus input_, side_chain_;
    bool has_side_chain_ = false;
    bool feeds_output_ = false;  // of this piece
};
