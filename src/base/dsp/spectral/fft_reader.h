#pragma once

#include <vector>

#include "base/core/object.h"
#include "base/dsp/spectral/real_fft.h"
#include "base/dsp/spectral/signal_window.h"

// Cuts one channel into overlapping windowed frames and hands each with its spectrum to the derived class.
class YAudioFFTReader : public YObject {
public:
    YAudioFFTReader();

    void SetFrame(int32_t size, double overlap_fraction);  // a power of two; allocates
    void SetOverlap(double fraction);                      // at any time between two blocks
    void Write(const float* samples, int32_t count);

protected:
    virtual void OnFrame(int32_t /*size*/, float* /*frame*/) {}
    virtual void OnWindowedFrame(int32_t /*size*/, float* /*frame*/) {}
    virtual void OnSpectrum(int32_t /*size*/, float* /*spectrum*/) {}

    int32_t FrameSize() const { return static_cast<int32_t>(frame_.size()); }
    int32_t OverlapSamples() const { return overlap_; }
    YRealFFT& FFT() { return fft_; }

private:
    std::vector<float> frame_, work_;
    int32_t fill_ = 0;
    int32_t overlap_ = 0;
    YSignalWindow window_;
    YRealFFT fft_;
};
