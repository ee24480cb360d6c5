/*
 * Designs a windowed-sinc low-pass of N + 1 taps and runs it by overlap-add in the frequency
 * domain. Design has to come before Process, which needs its spectrum, transform size and work
 * buffer. What a channel carries from call to call is in its ChannelState, but the work buffer is
 * common to all channels.
 */
#include "dsp/filters/fir_low_pass.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/spectral/signal_window.h"
#include "primitives/vector/vector.h"

namespace YAudioFilters {

template <int N>
void FIRLowPass<N>::Design(double cutoff, double sample_rate) {
    const double width = 2 * cutoff / sample_rate;
    impulse_.resize(N + 1);
    impulse_[N / 2] = static_cast<float>(width);
    for (int32_t k = 1; k <= N / 2; ++k) {
        const double place = k * std::numbers::pi;
        impulse_[N / 2 - k] = impulse_[N / 2 + k] = static_cast<float>(std::sin(width * place) / place);
    }
    YSignalWindow window;
    window.Generate(N + 1, YSignalWindowShape::Kaiser);
    YSignal_Multiply_F32(impulse_.data(), window.Values(), impulse_.data(), N + 1);

    // A block of N values convolved with N + 1 taps gives 2 N values, which just fit, so nothing
    // wraps around.
    fft_.SetSize(2 * N);
    work_.resize(2 * N);
    spectrum_ = impulse_;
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
