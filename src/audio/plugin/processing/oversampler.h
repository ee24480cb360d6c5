#pragma once

#include <variant>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/fir_low_pass.h"
#include "base/dsp/share_fade.h"

// Runs the effect at a multiple of the host's sample rate. High quality means linear-phase filters, which add latency;
// otherwise steep recursive ones. One design serves all channels.
class YOversampler {
    struct Recursive : YAudioFilters::FilterCascade<10> {
        using ChannelState = States;
    };
    using Short = YAudioFilters::FIRLowPass<512>;
    using Long = YAudioFilters::FIRLowPass<2048>;
    using FilterState = std::variant<Recursive::ChannelState, Short::ChannelState, Long::ChannelState>;

public:
    class Channel {
    public:
        float* Input() { return input_.data(); }    // what the effect reads
        float* Output() { return output_.data(); }  // what it writes: zeros until then

    private:
        friend class YOversampler;

        std::vector<float> input_, output_;
        FilterState up_, down_;
    };

    YOversampler() = default;  // leaves the rate as it is
    YOversampler(double sample_rate, int32_t factor, bool high_quality);

    void Prepare(Channel& channel, int32_t longest_block);  // allocates; silence
    void Upsample(Channel& channel, const float* source, int32_t count);
    // Normal quality may leave the filter behind the effect to the effect. `filtered`: the share of what went through it
    void Downsample(Channel& channel, float* destination, int32_t count, const YShareFade& filtered);

    int32_t Factor() const { return factor_; }
    int32_t Latency() const;     // in samples of the host
    int32_t TailLength() const;  // what the filters add to the effect's

private:
    void Filter(FilterState& state, float* samples, int32_t count);

    int32_t factor_ = 1;
    int32_t taps_ = 0;  // of the linear-phase filters
    std::variant<Recursive, Short, Long> filter_;
};
