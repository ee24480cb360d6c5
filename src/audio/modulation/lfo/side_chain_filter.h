#pragma once

#include <vector>

#include "audio/equalizer/side_chain_equalizer.h"
#include "base/dsp/filters/filter_cascade.h"

struct YSideChainSettings {
    void Store(const YStoreContext& context);  // both ways
    bool operator==(const YSideChainSettings&) const = default;

    // The band that is listened to, in Hz; at an end of the spectrum a filter is off.
    bool EnabledSideChain = false;
    double SideChainMinF = 20, SideChainMaxF = 20000;
    double SideChainResonance = 0.707;  // Q of the low-pass
    double SideChainMaxQ = 0.5;         // of the high-pass

    bool DynamicsPsychoAcousticPrefiltering = false;  // weighs the signal as the ear does
    bool ThreePhaseFiltering = false;                 // its envelope instead of its waves
    bool SideChainEqEnabled = false;
};

// Shapes what a follower listens to. Its equalizer's design lock guards it; only Prepare allocates.
class YSideChainFilter {
public:
    static constexpr int32_t kLongestBlock = 256;

    void Prepare(double sample_rate, int32_t channels);  // from silence
    const YSideChainSettings& Settings() const { return settings_; }
    void SetSettings(const YSideChainSettings& settings);
    void SetBand(double low, double high, double q);  // and switches it on

    // The filtered channels, until the next call; `inputs` itself when nothing is to be done to them.
    const float* const* FilterSideChain(const float* const* inputs, int32_t count);

    YSideChainEqualizer equalizer;

private:
    using Four = YAudioFilters::FilterCascade<4>;
    using Block = std::array<float, kLongestBlock>;

    struct Channel {
        Four::States weighting, chain_a, chain_b;
        YAudioFilters::FilterState low_pass, high_pass;
        Block output;
    };

    void DesignWeighting();
    void DesignBand();
    void TakeEnvelope(Channel& channel, int32_t count) const;

    YSideChainSettings settings_;
    double sample_rate_ = 44100;
    Four weighting_, chain_a_, chain_b_;  // the chains are all-passes a quarter wave apart
    YAudioFilters::Filter<double> low_pass_, high_pass_;
    bool has_low_pass_ = false, has_high_pass_ = false;
    std::vector<Channel> channels_;
    std::vector<float*> outputs_;
};
