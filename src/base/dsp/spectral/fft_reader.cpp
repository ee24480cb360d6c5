/*
 * Fills a frame, calls the three hooks in turn on the samples, the windowed samples and the
 * spectrum, then moves the overlap to the front as the start of the next frame.
 */
#include "base/dsp/spectral/fft_reader.h"

#include <algorithm>

#include "base/primitives/vector/vector.h"

YAudioFFTReader::YAudioFFTReader() { SetFrame(4096, 0); }

void YAudioFFTReader::SetFrame(int32_t size, double overlap_fraction) {
    frame_.resize(static_cast<size_t>(size));
    work_.resize(static_cast<size_t>(size));
    window_.Generate(size, YSignalWindowShape::Hann);
    fft_.SetSize(size);
    SetOverlap(overlap_fraction);
    // A smaller frame may find more samples waiting than it holds. At least one place has to stay
    // free, as here and in SetOverlap, or Write would never consume input.
    fill_ = std::min(fill_, size - 1);
}

void YAudioFFTReader::SetOverlap(double fraction) {
    overlap_ = std::clamp(static_cast<int32_t>(FrameSize() * fraction), 0, FrameSize() - 1);
}

void YAudioFFTReader::Write(const float* samples, int32_t count) {
    const int32_t size = FrameSize();
    while (count > 0) {
        const int32_t run = std::min(count, size - fill_);
        std::copy_n(samples, run, frame_.data() + fill_);
        samples += run;
        count -= run;
        fill_ += run;
        if (fill_ < size) return;

        OnFrame(size, frame_.data());
        YSignal_Multiply_F32(frame_.data(), window_.Values(), work_.data(), size);
        OnWindowedFrame(size, work_.data());
        fft_.Forward(work_.data());
        OnSpectrum(size, work_.data());
        std::copy(frame_.end() - overlap_, frame_.end(), frame_.begin());
        fill_ = overlap_;
    }
}
