/*
 * Designs a windowed sinc and applies it by overlap-add. Process collects input until N samples
 * are there, filters them through the spectrum made by Design, and keeps the second half of each
 * result for the next block. The N zeros that Reset puts into the output queue ensure that it can
 * hand back as many samples as came in. Channels share the scratch buffer, so one object cannot
 * process two of them at once.
 */
#include "base/dsp/filters/fir_low_pass.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/dsp/spectral/signal_window.h"
#include "base/primitives/vector/vector.h"

namespace YAudioFilters {

template <int N>
void FIRLowPass<N>::Design(double cutoff, double sample_rate, double transition_width) {
    int32_t taps = N + 1;
    if (transition_width > 0) {  // Kaiser's estimate for 188 dB
        const double needed = (188 - 8) / (2.285 * 2 * std::numbers::pi * transition_width / sample_rate);
        // The odd count gives the filter a middle tap. For N = 2048, 1000 Hz at 44100 Hz needs
        // 552.9, which becomes 553; the upper limit N becomes N + 1.
        taps = static_cast<int32_t>(std::clamp<double>(needed, 2, N)) | 1;
    }
    const double width = 2 * cutoff / sample_rate;
    impulse_.assign(N + 1, 0);
    // The limit of sin(width * angle) / angle for k = 0, where the formula below would divide by
    // zero.
    impulse_[N / 2] = static_cast<float>(width);
    for (int32_t k = 1; k <= taps / 2; ++k) {
        const double angle = k * std::numbers::pi;
        impulse_[N / 2 - k] = impulse_[N / 2 + k] = static_cast<float>(std::sin(width * angle) / angle);
    }
    YSignalWindow window;
    window.Generate(taps, YSignalWindowShape::Kaiser);
    float* first_tap = &impulse_[N / 2 - taps / 2];
    YSignal_Multiply_F32(first_tap, window.Values(), first_tap, taps);

    fft_.SetSize(2 * N);
    work_.resize(2 * N);
    spectrum_ = impulse_;
    // N samples through N + 1 taps give exactly 2 * N samples, so the circular product does not
    // wrap round.
    spectrum_.resize(2 * N);
    fft_.Forward(spectrum_.data());
}

template <int N>
void FIRLowPass<N>::Process(ChannelState& state, const float* source, float* destination, int32_t count) {
    state.input.Push(source, count);
    while (state.input.Count() >= N) {
        state.input.Pop(work_.data(), N);
        std::fill(work_.begin() + N, work_.end(), 0.0f);
        fft_.Forward(work_.data());
        fft_.Multiply(work_.data(), spectrum_.data());
        fft_.InverseScaled(work_.data());
        YSignal_AddInPlace_F32(state.tail.data(), work_.data(), N);
        state.output.Push(work_.data(), N);
        std::copy_n(work_.begin() + N, N, state.tail.begin());
    }
    state.output.Pop(destination, count);
}

template class FIRLowPass<512>;
template class FIRLowPass<2048>;

}  // namespace YAudioFilters
