#pragma once

#include <vector>

#include "dsp/filter_cascade.h"
#include "dsp/fir_low_pass.h"

// Runs the effect at a multiple of the host's sample rate. High quality means linear-phase filters, which add latency;
// otherwise steep recursive ones. One design serves all channels; each channel has a state.
class YOversampler {
public:
    class ChannelState {
    public:
        float* Input() { return input_.data(); }    // what the effect reads
        float* Output() { return output_.data(); }  // what it writes: zeros until then

    private:
        friend class YOversampler;

        std::vector<float> input_, output_;
        YAudioFilters::FIRLowPass<512>::ChannelState short_up_, short_down_;
        YAudioFilters::FIRLowPass<2048>::ChannelState long_up_, long_down_;
        YAudioFilters::FilterCascade<10>::States recursive_up_, recursive_down_;
    };

    // Whether anything changed; the channels' states must then be prepared.
    bool Configure(double sample_rate, int32_t factor, bool high_quality);
    void Prepare(ChannelState& state, int32_t longest_block);  // silence

    void Upsample(ChannelState& state, const float* source, int32_t count);  // null: silence
    void Downsample(ChannelState& state, float* destination, int32_t count, bool add);

    int32_t Factor() const { return factor_; }
    int32_t Latency() const;     // in samples of the host
    int32_t TailLength() const;  // what the filters add to the effect's

    // The recursive filter may be left out on the way down when the effect removes what lies above the host's range.
    void SetFilterDownsampling(bool on) { filter_downsampling_ = on; }

private:
    bool IsLong() const { return factor_ * sample_rate_ > 200000; }

    double sample_rate_ = 0;
    int32_t factor_ = 1;
    bool high_quality_ = true;
    bool filter_downsampling_ = true;
    YAudioFilters::FIRLowPass<512> short_;
    YAudioFilters::FIRLowPass<2048> long_;
    YAudioFilters::FilterCascade<10> recursive_;
};
