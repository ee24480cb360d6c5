/*
 * Raises a channel to a multiple of the host's rate by spacing its samples with near-zeros and
 * low-pass filtering them, then brings the effect's output back by keeping one sample in every
 * factor_. Configure comes first, then Prepare for each channel, then for each block Upsample, the
 * effect and Downsample with the same count. The two block methods expect a factor above 1, since
 * otherwise Configure designs no filter and Prepare reserves nothing.
 */
#include "plugin/oversampler.h"

#include <algorithm>

#include "dsp/vector_block.h"

using YAudioFilters::FilterType;

bool YOversampler::Configure(double sample_rate, int32_t factor, bool high_quality) {
    if (sample_rate == sample_rate_ && factor == factor_ && high_quality == high_quality_) return false;
    // The members are set before the design because IsLong() reads them: 4 * 48000 = 192000 takes
    // the short filter, 8 * 44100 = 352800 the long one.
    sample_rate_ = sample_rate;
    factor_ = factor;
    high_quality_ = high_quality;
    if (factor <= 1) return true;
    const double rate = factor * sample_rate;
    if (!high_quality)
        recursive_.DesignButterworth(FilterType::LowPass, sample_rate * 20000 / 44100, rate, 10);
    else if (IsLong())
        long_.Design(0.49 * sample_rate, rate);
    else
        short_.Design(0.49 * sample_rate, rate);
    return true;
}

void YOversampler::Prepare(ChannelState& state, int32_t longest_block) {
    state = ChannelState();
    if (factor_ <= 1) return;
    const int32_t samples = longest_block * factor_;
    // Room for the longest block is taken here, so that the assign calls in Upsample allocate
    // nothing while count stays within longest_block.
    state.input_.reserve(static_cast<size_t>(samples));
    state.output_.reserve(static_cast<size_t>(samples));
    if (!high_quality_) {
        for (auto* states : {&state.recursive_up_, &state.recursive_down_}) {
            for (size_t i = 0; i < states->size(); ++i) (*states)[i].Update(recursive_.sections[i]);
        }
    } else if (IsLong()) {
        state.long_up_.Reserve(samples);
        state.long_down_.Reserve(samples);
    } else {
        state.short_up_.Reserve(samples);
        state.short_down_.Reserve(samples);
    }
}

void YOversampler::Upsample(ChannelState& state, const float* source, int32_t count) {
    const int32_t samples = count * factor_;
    state.output_.assign(static_cast<size_t>(samples), 0);
    state.input_.assign(static_cast<size_t>(samples), 1e-15f);
    if (!source) return;
    float* input = state.input_.data();
    // The gain makes up for the gaps: at factor 4 a constant 0.5 becomes 2 and three near-zeros,
    // whose mean is 0.5 again.
    for (int32_t i = 0; i < count; ++i) input[i * factor_] = static_cast<float>(factor_) * source[i];
    if (!high_quality_)
        recursive_.Process(state.recursive_up_, input, input, samples);
    else if (IsLong())
        long_.Process(state.long_up_, input, input, samples);
    else
        short_.Process(state.short_up_, input, input, samples);
}

void YOversampler::Downsample(ChannelState& state, float* destination, int32_t count, bool add) {
    const int32_t samples = count * factor_;
    float* output = state.output_.data();
    if (!high_quality_) {
        if (filter_downsampling_) recursive_.Process(state.recursive_down_, output, output, samples);
    } else if (IsLong()) {
        long_.Process(state.long_down_, output, output, samples);
    } else {
        short_.Process(state.short_down_, output, output, samples);
    }
    (add ? YAccumulateStrided : YGatherStrided)(destination, output, count, factor_);
}

int32_t YOversampler::Latency() const {
    if (factor_ <= 1 || !high_quality_) return 0;
    // The short filters at factor 4 give 1536 / 4 = 384.
    return (IsLong() ? 6144 : 1536) / factor_;
}

int32_t YOversampler::TailLength() const {
    if (factor_ <= 1) return 0;
    if (!high_quality_) return 1024;
    return (IsLong() ? 2048 : 512) / factor_;
}
