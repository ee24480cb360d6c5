#pragma once

#include <vector>

#include "audio/equalizer/section_fader.h"
#include "base/dsp/spectral/signal_window.h"

// Filters without phase shift: the sections run backwards over long overlapping frames of the signal, and then forwards
// over the sum of the frames. Each section acts twice, and the phase shifts cancel.
//
// A frame is two hops of two tapers each. The signal is weighted so that consecutive frames add up to it:
//
//     oldest                                          newest
//     | ringing    | rising     | full       | falling    |      this frame
//     | full       | falling    |                                the one before
//     |<--- played next ------->|
//
// "Ringing" is silent, for the backward pass to ring out into. New sections come in where their frame rises,
// and the forward pass fades to them there too: a change is heard once, smoothly. All channels share one grid of frames,
// so that equal inputs give equal outputs meanwhile. Prepare allocates; nothing else does.
class YZeroPhaseFilter {
public:
    static constexpr int32_t kTaper = 8192;
    static constexpr int32_t kHop = 2 * kTaper;
    static constexpr int32_t kFrame = 2 * kHop;
    static constexpr int32_t kLatency = kFrame;  // whatever the blocks

    void Prepare(int32_t channels, int32_t capacity);  // of the sets
    void Reset();

    // Separate buffers. The set counts from the next hop on.
    void Process(const YSectionSet& set, const float* const* sources, float* const* destinations, int32_t count);

private:
    // Where the parts of a frame begin when it is stored newest sample first, as the backward pass reads it.
    enum Part : int32_t { kFalling = 0, kFull = kTaper, kRising = 2 * kTaper, kRinging = 3 * kTaper };

    struct Channel {
        std::vector<float> input = std::vector<float>(kRinging);  // the next frame as it comes in, newest first
        std::vector<float> frame = std::vector<float>(kFrame);    // after the backward pass, newest first
        std::vector<float> output = std::vector<float>(kHop);     // the hop being played, newest first
    };

    void ProcessFrame(const YSectionSet& set);

    std::vector<Channel> channels_;
    int32_t missing_ = kHop;  // samples until the next frame is complete
    YSignalWindow window_;
    YSectionRunner backward_;
    YSectionFader forward_;
};
