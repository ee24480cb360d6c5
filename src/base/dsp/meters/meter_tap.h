#pragma once

#include "base/dsp/meters/meter_source.h"

namespace YMeters {

// Where the audio thread offers a signal to the meters. It belongs to the plug-in and outlives every editor; a view
// connects its source to it while there is one. Feed it with the processing lock held.
class YTap {
public:
    bool IsLive() const { return source_ && live; }  // else the signal needn't even be prepared

    void FeedChannels(const float* const* channels, int count, int channel_count) const {
        if (IsLive()) source_->ProcessChannels(channels, count, channel_count);
    }
    void FeedChannel(int channel, const float* samples, int count) const {
        if (IsLive()) source_->SetChannelSamples(channel, samples, count);
    }

    // For the view.
    void Connect(YSource* source) { source_ = source; }  // with the processing lock held; null disconnects
    YShared<bool> live = false;                          // somebody is looking

private:
    YSource* source_ = nullptr;
};

}  // namespace YMeters
