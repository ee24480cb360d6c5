#pragma once

#include <vector>

#include "dsp/spectral/signal_window.h"
#include "equalizer/section_runner.h"

// Filters without phase shift: sections run backwards over long overlapping frames of the signal and then, by the
// equalizer, forwards over what comes out. Each section acts twice, and the phase shifts cancel.
//
// A frame is two hops long. Its first taper is silent, so that the backward filters can ring out into it; the second
// rises, the last falls, and consecutive frames add up to the signal.
//
// All buffers hold time backwards, the newest sample first: so the backward filters run from front to back.

// The backward pass; one serves all channels.
class YBackwardFilter {
public:
    static constexpr int32_t kTaper = 8192;
    static constexpr int32_t kHop = 2 * kTaper;
    static constexpr int32_t kFrame = 2 * kHop;

    void Prepare();
    // `signal` is the frame without its silent taper. A null set leaves the windowed signal.
    void Process(const float* signal, float* frame, const YSectionSet* set);

private:
    YSignalWindow window_;
    YSectionRunner runner_;
};

// One channel's frames. Its output lags by a whole frame, whatever the blocks.
class YZeroPhaseChannel {
public:
    static constexpr int32_t kLatency = YBackwardFilter::kFrame;

    // `phase` (0 to 1) is where in a hop the stream starts: channels that start apart don't all do their frame's work
    // in the same block.
    void Prepare(double phase);
    void Reset();
    void Process(const float* source, float* destination, int32_t count, YBackwardFilter& filter,
                 const YSectionSet* set);

private:
    void ProcessFrame(YBackwardFilter& filter, const YSectionSet* set);

    int32_t start_ = 0, position_ = 0;
    std::vector<float> input_;   // the hop being filled, and behind it the newer taper of the last one
    std::vector<float> frame_;   // the last frame's result, whose newer hop the next frame adds to
    std::vector<float> output_;  // the hop being played
};
