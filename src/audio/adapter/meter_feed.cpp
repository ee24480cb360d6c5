#include "audio/adapter/meter_feed.h"

#include <algorithm>

#include "audio/plugin/processing/channel_groups.h"

void YMeterFeed::DelayedBus::Prepare(int32_t channels, int32_t latency) {
    channels_.resize(static_cast<size_t>(channels));
    for (Channel& channel : channels_) channel.delay.SetLength(latency);
    Pause();
}

const float* const* YMeterFeed::DelayedBus::Process(const float* const* sources, int32_t offset, int32_t count) {
    for (size_t c = 0; c < channels_.size(); ++c) {
        if (stale_) channels_[c].delay.Clear();
        channels_[c].delay.Process(sources[c] + offset, channels_[c].run.data(), count);
        runs_[c] = channels_[c].run.data();
    }
    stale_ = false;
    return runs_.data();
}

void YMeterFeed::Prepare(const Format& format, int32_t latency, bool side_chain) {
    format_ = format;
    format_.channels = std::min(format.channels.Get(), YMeters::kMaxChannels);
    has_side_chain_ = side_chain;
    input_.Prepare(format_.channels, latency);
    side_chain_.Prepare(side_chain ? format_.channels.Get() : 0, latency);
    restarts_ = restarts_ + 1;
}

bool YMeterFeed::IsWatched() const { return open && std::ranges::any_of(taps_, &YMeters::YTap::IsLive); }

void YMeterFeed::Feed(Signal first, Signal last, const float* const* channels, int32_t channel_count,
                      int32_t count) const {
    for (int32_t signal = first; signal <= last; ++signal) taps_[signal].FeedChannels(channels, count, channel_count);
}

void YMeterFeed::FeedInput(const float* const* inputs, int32_t count, bool bypass) {
    const bool watched = IsWatched();
    feeds_output_ = watched && !bypass;
    if (!watched || !inputs) {
        input_.Pause();
        side_chain_.Pause();
        return;
    }
    const int32_t channels = format_.channels;
    for (int32_t done = 0; done < count; done += kRun) {
        const int32_t length = std::min(count - done, kRun);
        const float* const* delayed = input_.Process(inputs, done, length);
        Feed(kInputPeak, kInputTruePeak, delayed, channels, length);
        if (bypass) Feed(kOutputPeak, kSide, delayed, channels, length);
        if (!has_side_chain_) continue;
        Feed(kSideChainPeak, kSideChainWaveform, side_chain_.Process(inputs + kYGroupSize, done, length), channels,
             length);
    }
}

void YMeterFeed::FeedGain(int32_t channel, std::span<const float> gains) const {
    if (!open || channel >= format_.channels) return;
    for (const Signal signal : {kGainReduction, kGain}) {
        taps_[signal].FeedChannel(channel, gains.data(), static_cast<int>(gains.size()));
    }
}

void YMeterFeed::FeedLevel(int32_t channel, std::span<const float> levels) const {
    if (!open || channel >= format_.channels) return;
    taps_[kLevelDetector].FeedChannel(channel, levels.data(), static_cast<int>(levels.size()));
}

void YMeterFeed::FeedOutput(const float* const* outputs, int32_t count) const {
    if (feeds_output_) Feed(kOutputPeak, kLoudnessRange, outputs, format_.channels, count);
}

void YMeterFeed::FeedFinalOutput(const float* const* outputs, int32_t channels, int32_t count) const {
    if (feeds_output_) Feed(kWidth, kSide, outputs, channels, count);
}
