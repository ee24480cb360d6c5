#pragma once

#include <vector>

#include "base/core/object.h"
#include "base/dsp/spectral/real_fft.h"
#include "base/dsp/spectral/signal_window.h"

// Filters one channel in the frequency domain: overlapping windowed frames go through the spectrum hook of the derived
// class and add up to the output, which lags by one frame. A spectrum left alone comes out unchanged from the
// first sample on.
class YAudioFFTProcessor : public YObject {
public:
    YAudioFFTProcessor() { SetFrame(1024); }

    // A power of two; starts a new stream when it changes. Allocates. A second window after the inverse transform
    // fades out the steps that a changed spectrum leaves at a frame's ends; it wants an overlap factor of 4 or more.
    void SetFrame(int32_t size, int32_t overlap_factor = 8, bool window_twice = false);
    void Reset();
    void Process(const float* source, float* destination, int32_t count);  // not the same block

protected:
    virtual void OnFrame(int32_t /*size*/, float* /*frame*/) {}
    virtual void OnWindowedFrame(int32_t /*size*/, float* /*frame*/) {}
    virtual void OnSpectrum(int32_t size, float* spectrum) = 0;

    int32_t FrameSize() const { return static_cast<int32_t>(frame_.size()); }

private:
    void TransformFrame();

    int32_t hop_ = 0;
    int32_t fill_ = 0;
    bool window_twice_ = false;
    std::vector<float> frame_, work_;
    std::vector<float> output_;  // sums of the frames that overlap; the first hop of it is complete
    YSignalWindow window_;
    YRealFFT fft_{false};
};
