/*
 * Collects input in a frame whose older part stays from hop to hop, and transforms it whenever a
 * new hop has filled it. The same `fill_` tells where input goes in and which finished output goes
 * out. A change of format ends in Reset, which needs the new sizes.
 */
#include "base/dsp/spectral/fft_processor.h"

#include <algorithm>

#include "base/primitives/vector/vector.h"

void YAudioFFTProcessor::SetFrame(int32_t size, int32_t overlap_factor, bool window_twice) {
    if (size == FrameSize() && hop_ == size / overlap_factor && window_twice == window_twice_) return;
    hop_ = size / overlap_factor;
    window_twice_ = window_twice;
    for (auto* block : {&frame_, &work_, &output_}) block->resize(static_cast<size_t>(size));
    window_.Generate(size, YSignalWindowShape::Hann, true);
    fft_.SetSize(size);
    // Neither transform divides, so this undoes the FFT's factor and the sum of the windows at
    // once. With size 1024 and factor 8, four windows' worth times 1024 is 4096, the same as 8 *
    // 512.
    fft_.gain = 1 / (static_cast<float>(overlap_factor) * (window_twice ? window_.SumOfSquares() : window_.Sum()));
    Reset();
}

void YAudioFFTProcessor::Reset() {
    std::fill(frame_.begin(), frame_.end(), 0.0f);
    std::fill(output_.begin(), output_.end(), 0.0f);
    fill_ = FrameSize() - hop_;
}

void YAudioFFTProcessor::Process(const float* source, float* destination, int32_t count) {
    const int32_t size = FrameSize();
    while (count > 0) {
        // While a hop of input comes in, the last finished hop of output goes out.
        const int32_t run = std::min(count, size - fill_);
        std::copy_n(source, run, frame_.data() + fill_);
        std::copy_n(output_.data() + fill_ - (size - hop_), run, destination);
        source += run;
        destination += run;
        count -= run;
        fill_ += run;
        if (fill_ == size) TransformFrame();
    }
}

void YAudioFFTProcessor::TransformFrame() {
    const int32_t size = FrameSize();
    std::copy(output_.begin() + hop_, output_.end(), output_.begin());
    std::fill(output_.end() - hop_, output_.end(), 0.0f);
    OnFrame(size, frame_.data());
    // `frame_` itself stays without a window, since the following frames use its samples again.
    YSignal_Multiply_F32(frame_.data(), window_.Values(), work_.data(), size);
    OnWindowedFrame(size, work_.data());
    fft_.Forward(work_.data());
    OnSpectrum(size, work_.data());
    fft_.InverseScaled(work_.data());
    if (window_twice_) YSignal_Multiply_F32(work_.data(), window_.Values(), work_.data(), size);
    YSignal_AddInPlace_F32(work_.data(), output_.data(), size);
    std::copy(frame_.begin() + hop_, frame_.end(), frame_.begin());
    fill_ = size - hop_;
}
