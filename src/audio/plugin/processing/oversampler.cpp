/*
 * Brings a channel to a multiple of the host's rate by setting its samples apart and low-passing
 * them, and back by low-passing and then keeping one sample of each `factor_`. The constructor
 * chooses one of three filter designs, which all channels share, while each channel has its own
 * states for the two directions. Prepare must come first, since it gives these states the type
 * that belongs to the design. For each block, Upsample fills the input and clears the output, the
 * effect runs, and Downsample reads what it wrote.
 */
#include "audio/plugin/processing/oversampler.h"

#include "base/dsp/denormal_guard.h"
#include "base/dsp/vector_block.h"

YOversampler::YOversampler(double sample_rate, int32_t factor, bool high_quality) : factor_(factor) {
    if (factor <= 1) return;
    const double rate = factor * sample_rate;
    if (!high_quality) {
        // At 48000 Hz this puts the cutoff at about 21769 Hz.
        constexpr double kCutoff = 20000.0 / 44100;  // as a part of the host's rate
        filter_.emplace<Recursive>().DesignButterworth(YAudioFilters::FilterType::LowPass, kCutoff * sample_rate, rate,
                                                       10);
    } else if (rate > 200000) {
        // A filter that is as steep in Hz needs more taps at a higher rate. Four times 44100 Hz is
        // 176400 Hz and gets 512, eight times gets 2048.
        taps_ = 2048;
        filter_.emplace<Long>().Design(0.49 * sample_rate, rate);
    } else {
        taps_ = 512;
        filter_.emplace<Short>().Design(0.49 * sample_rate, rate);
    }
}

void YOversampler::Prepare(Channel& channel, int32_t longest_block) {
    if (factor_ <= 1) return;
    const int32_t samples = longest_block * factor_;
    // With this room, `assign` in Upsample doesn't allocate for blocks up to the longest one.
    channel.input_.reserve(static_cast<size_t>(samples));
    channel.output_.reserve(static_cast<size_t>(samples));
    std::visit(
        [&](const auto& filter) {
            using State = typename std::decay_t<decltype(filter)>::ChannelState;
            for (FilterState* half : {&channel.up_, &channel.down_}) {
                State& state = half->emplace<State>();
                if constexpr (requires { state.Reserve(samples); }) {
                    state.Reserve(samples);
                } else {
                    for (size_t i = 0; i < state.size(); ++i) state[i].Update(filter.sections[i]);
                }
            }
        },
        filter_);
}

void YOversampler::Filter(FilterState& state, float* samples, int32_t count) {
    std::visit(
        [&](auto& filter) {
            using State = typename std::decay_t<decltype(filter)>::ChannelState;
            filter.Process(std::get<State>(state), samples, samples, count);
        },
        filter_);
}

void YOversampler::Upsample(Channel& channel, const float* source, int32_t count) {
    const int32_t samples = count * factor_;
    channel.output_.assign(static_cast<size_t>(samples), 0);
    channel.input_.assign(static_cast<size_t>(samples), kYDenormalGuard);
    float* input = channel.Input();
    // Only one sample of each `factor_` carries the signal, which would lower its level by that
    // factor after the filter, so it is made up for here.
    for (int32_t i = 0; i < count; ++i) input[i * factor_] = static_cast<float>(factor_) * source[i];
    Filter(channel.up_, input, samples);
}

void YOversampler::Downsample(Channel& channel, float* destination, int32_t count, const YShareFade& filtered) {
    const bool fades = taps_ == 0 && filtered.IsFading();
    // The filter works in place, so the unfiltered samples must be taken before it runs. The loop
    // below blends from them: at a share of 0.25, three quarters are still unfiltered.
    if (fades) YGatherStrided(destination, channel.Output(), count, factor_);
    if (taps_ > 0 || fades || filtered.Share() > 0) Filter(channel.down_, channel.Output(), count * factor_);
    if (!fades) return YGatherStrided(destination, channel.Output(), count, factor_);
    for (int32_t i = 0; i < count; ++i) {
        destination[i] += filtered.At(i) * (channel.Output()[i * factor_] - destination[i]);
    }
}

// With 512 taps and a factor of 4 that is 384 samples.
int32_t YOversampler::Latency() const { return 3 * taps_ / factor_; }  // each filter: its block and half its length

int32_t YOversampler::TailLength() const {
    if (factor_ <= 1) return 0;
    return taps_ > 0 ? taps_ / factor_ : 1024;
}
