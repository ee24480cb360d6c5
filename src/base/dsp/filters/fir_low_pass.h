#pragma once

#include <vector>

#include "base/dsp/array_queue.h"
#include "base/dsp/spectral/real_fft.h"

namespace YAudioFilters {

// A linear-phase low-pass of N + 1 taps (a sinc under a Kaiser window), run in blocks of N samples by Fourier
// transforms. One design serves all channels. Delays by N samples and by half its length.
template <int N>
class FIRLowPass {
public:
    struct ChannelState {
        ChannelState() { Reset(); }
        void Reset() {
            input.Clear();
            output.Clear();
            output.PushValue(0, N);
            tail.assign(N, 0);
        }
        // So that blocks of this length allocate nothing.
        void Reserve(int32_t samples) {
            input.Reserve(samples + N);
            output.Reserve(samples + 2 * N);
        }

        YArrayQueue<float> input, output;
        std::vector<float> tail;
    };

    // In Hz. With a transition width it has only as many taps as that takes; the others are 0, so the delay stays.
    void Design(double cutoff, double sample_rate, double transition_width = 0);
    // `destination` may be `source`.
    void Process(ChannelState& state, const float* source, float* destination, int32_t count);

    const std::vector<float>& ImpulseResponse() const { return impulse_; }

private:
    std::vector<float> impulse_, spectrum_, work_;
    YRealFFT fft_;
};

extern template class FIRLowPass<512>;
extern template class FIRLowPass<2048>;

}  // namespace YAudioFilters
