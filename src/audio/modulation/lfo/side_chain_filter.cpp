#include "audio/modulation/lfo/side_chain_filter.h"

#include "base/streams/xml/store_limited.h"

using YAudioFilters::FilterType;

namespace {

// clang-format off
constexpr struct {
    FilterType type;
    double log_frequency, gain_db, q;
} kWeighting[] = {
    {FilterType::HighPass,  1.973123, 0,          0.273167},
    {FilterType::LowShelf,  1.347759, -17.494531, 0.457839},
    {FilterType::Peak,      3.137128, -3,         2.248291},
    {FilterType::HighShelf, 3.805944, 13.152,     0.41},
};
// clang-format on

}  // namespace

void YSideChainSettings::Store(const YStoreContext& context) {
    YStoreAlways(context, "EnabledSideChain", EnabledSideChain);
    YStoreAlwaysLimited(context, "SideChainMinF", SideChainMinF, 20.0, 20000.0);
    YStoreAlwaysLimited(context, "SideChainMaxF", SideChainMaxF, 20.0, 20000.0);
    YStoreAlwaysLimited(context, "SideChainResonance", SideChainResonance, 0.05, 10.0);
    YStoreAlwaysLimited(context, "SideChainMaxQ", SideChainMaxQ, 0.05, 10.0);
    YStoreAlways(context, "DynamicsPsychoAcousticPrefiltering", DynamicsPsychoAcousticPrefiltering);
    YStoreAlways(context, "ThreePhaseFiltering", ThreePhaseFiltering);
    YStoreAlways(context, "SideChainEqEnabled", SideChainEqEnabled);
}

void YSideChainFilter::Prepare(double sample_rate, int32_t channels) {
    sample_rate_ = sample_rate;
    DesignWeighting();
    DesignBand();
    std::array<YAudioFilters::Filter<double>, 8> splitter;
    DesignPhaseSplitter(splitter);
    for (size_t i = 0; i < 4; ++i) {
        chain_a_.sections[i] = splitter[2 * i];
        chain_b_.sections[i] = splitter[2 * i + 1];
    }
    chain_a_.count = chain_b_.count = 4;
    equalizer.Prepare(sample_rate, channels);

    channels_ = std::vector<Channel>(static_cast<size_t>(channels));
    outputs_.clear();
    for (Channel& channel : channels_) {
        for (Four::States* states : {&channel.weighting, &channel.chain_a, &channel.chain_b}) {
            for (auto& state : *states) state.Update({});
        }
        channel.low_pass.Update({});
        channel.high_pass.Update({});
        outputs_.push_back(channel.output.data());
    }
}

void YSideChainFilter::DesignWeighting() {
    weighting_.count = 0;
    for (const auto& row : kWeighting) {
        const double frequency = std::pow(10, row.log_frequency);
        if (frequency > sample_rate_ / 2) continue;
        Design(weighting_.sections[weighting_.count++], row.type, row.gain_db, frequency, sample_rate_, row.q);
    }
}

void YSideChainFilter::DesignBand() {
    has_low_pass_ = settings_.EnabledSideChain && std::fabs(settings_.SideChainMaxF - 20000) >= 1;
    has_high_pass_ = settings_.EnabledSideChain && std::fabs(settings_.SideChainMinF - 20) >= 1;
    Design(low_pass_, FilterType::LowPass, 0, settings_.SideChainMaxF, sample_rate_, settings_.SideChainResonance);
    Design(high_pass_, FilterType::HighPass, 0, settings_.SideChainMinF, sample_rate_, settings_.SideChainMaxQ);
}

void YSideChainFilter::SetSettings(const YSideChainSettings& settings) {
    settings_ = settings;
    DesignBand();
}

void YSideChainFilter::SetBand(double low, double high, double q) {
    YSideChainSettings settings = settings_;
    settings.EnabledSideChain = true;
    settings.SideChainMinF = low;
    settings.SideChainMaxF = high;
    settings.SideChainResonance = settings.SideChainMaxQ = q;
    if (settings != settings_) SetSettings(settings);
}

const float* const* YSideChainFilter::FilterSideChain(const float* const* inputs, int32_t count) {
    const bool weigh = settings_.DynamicsPsychoAcousticPrefiltering;
    if (!weigh && !has_low_pass_ && !has_high_pass_ && !settings_.SideChainEqEnabled &&
        !settings_.ThreePhaseFiltering) {
        return inputs;
    }
    for (Channel& channel : channels_) {
        float* samples = channel.output.data();
        std::copy_n(*inputs++, count, samples);
        if (weigh) weighting_.Process(channel.weighting, samples, samples, count);
        if (has_low_pass_) YVectorStage(low_pass_, channel.low_pass, samples, samples, count);
        if (has_high_pass_) YVectorStage(high_pass_, channel.high_pass, samples, samples, count);
    }
    if (settings_.SideChainEqEnabled) equalizer.ProcessSideChain(outputs_.data(), outputs_.data(), count);
    if (settings_.ThreePhaseFiltering) {
        for (Channel& channel : channels_) TakeEnvelope(channel, count);
    }
    return outputs_.data();
}

// The rectified signal in four phases, an eighth of a wave apart: their sum hardly ripples.
void YSideChainFilter::TakeEnvelope(Channel& channel, int32_t count) const {
    constexpr float kDiagonal = std::numbers::sqrt2_v<float> / 2;
    Block a, b;
    chain_a_.Process(channel.chain_a, channel.output.data(), a.data(), count);
    chain_b_.Process(channel.chain_b, channel.output.data(), b.data(), count);
    for (int32_t i = 0; i < count; ++i) {
        const float between = kDiagonal * (std::fabs(a[i] + b[i]) + std::fabs(a[i] - b[i]));
        channel.output[i] = (between + std::fabs(a[i]) + std::fabs(b[i])) * kDiagonal / 2;
    }
}
