/*
 * A gain effect with one parameter and the plug-in around it, for tests that watch how a host's
 * blocks reach an effect. An update copies the parameter's effective value to the applied gain; a
 * block then multiplies its delayed input by it and logs that gain and the transport position. The
 * static latency and input group count must be set before a plug-in is built, because construction
 * and preparation read them.
 */
#pragma once

#include <cmath>
#include <functional>

#include "audio/adapter/effect_adapter.h"

// The smallest effect that uses the whole protocol: one gliding gain, and a latency or a side-chain if asked for.
class GainEffect : public YAudioEffectPlugin {
public:
    GainEffect() {
        gain_.SetFloat("Gain", "gain", "", 0, 1, 1);
        gain_.flags |= kYParameterInterpolated;
        info_.descriptions = &gain_;
        info_.description_count = 1;
        info_.input_group_count = input_groups;
        info_.needs_transport = true;
    }

    static inline int32_t latency = 0;
    static inline int32_t input_groups = 1;

    static int64_t Interface(void* object, int64_t operation, YArgumentSet* arguments) {
        return YCallEffect<GainEffect>(object, operation, arguments);
    }

    int32_t Prepare(int32_t channels, double) override {
        channels_ = channels;
        delays_.resize(static_cast<size_t>(channels));
        // Zeros, so that the first samples out are silent for as long as the latency lasts.
        for (auto& delay : delays_) delay.assign(static_cast<size_t>(latency), 0);
        return 0;
    }
    void FullUpdate() override {
        applied_ = static_cast<float>(gain_.GetEffectiveValue());
        // The gain has been read by now, so a parameter set in this hook needs another update to
        // be heard.
        if (in_update) in_update();
    }
    int32_t GetLatency() override { return latency; }
    int32_t GetTailLength() override { return tail; }
    void StoreSettings(const YStoreContext& context) override {
        if (context.item->HasAttribute("damaged")) throw YException("Damaged.");
    }

    void ProcessBlock(const YTimingRecord* timing, float** inputs, float** outputs, int32_t count) override {
        seen.push_back(applied_);
        positions.push_back(timing->position);
        if (input_groups > 1) side_chain = {inputs[kYGroupSize][0], inputs[kYGroupSize + 1][0]};
        for (int32_t c = 0; c < channels_; ++c) {
            for (int32_t i = 0; i < count; ++i) {
                float value = inputs[c][i];
                // The delay line is a ring: the swap stores the new sample and takes out the one
                // from latency samples ago. With latency 100, sample 250 goes to slot 50, where
                // sample 150 was. The place moves on after the channel loop, so that the channels
                // use the same slots.
                if (latency > 0) std::swap(value, delays_[c][static_cast<size_t>(place_ + i) % delays_[c].size()]);
                outputs[c][i] = value * applied_;
                inputs[c][i] = NAN;  // an effect may do what it likes with its input
            }
        }
        place_ += count;
        // Comes last, so a hook that throws does so with the outputs already written.
        if (in_block) in_block();
    }

    int32_t tail = -1;
    bool NeedsDownsamplingFilter() override { return needs_downsampling_filter; }

    bool needs_downsampling_filter = true;
    std::function<void()> in_block, in_update;  // what happens meanwhile

    // Of each block, or piece of one
    std::vector<float> seen;  // gains
    std::vector<double> positions;
    std::array<float, 2> side_chain = {};

private:
    YParameterInfo gain_;
    int32_t channels_ = 0, place_ = 0;
    float applied_ = 0;
    std::vector<std::vector<float>> delays_;
};

// The effect in a plug-in, as a format adapter sets it up.
class GainPlugin : public YAudioEffectPluginToAudioPluginAdapter {
public:
    explicit GainPlugin(double rate = 48000)
        : YAudioEffectPluginToAudioPluginAdapter(GainEffect::Interface, "GainTest", "Gain") {
        LoadDefaultSettings();
        HostSetup().inputs = 2;
        HostSetup().sample_rate = rate;
        InitProcessing();
        // Room for the log, so that recording a block does not disturb the tests that count
        // allocations.
        Gain().seen.reserve(100000);
        Gain().positions.reserve(100000);
    }
    GainEffect& Gain() { return static_cast<GainEffect&>(Effect()); }

    // Stereo through the plug-in in blocks, in place if asked.
    std::vector<float> Play(const std::vector<float>& samples, int32_t block, bool replacing = true) {
        // When adding, the 0.25 that the output holds beforehand must remain under the result.
        // Right is input and output at once, and only left is returned.
        std::vector<float> left(samples.size(), 0.25f), right = samples;
        if (replacing) left = samples;
        for (size_t i = 0; i < samples.size(); i += static_cast<size_t>(block)) {
            float* inputs[kYMaxChannels] = {const_cast<float*>(samples.data()) + i, right.data() + i};
            float* outputs[kYMaxChannels] = {left.data() + i, right.data() + i};
            if (replacing) inputs[0] = outputs[0];
            ProcessBlock(inputs, outputs,
                         static_cast<int32_t>(std::min(samples.size() - i, static_cast<size_t>(block))), replacing);
        }
        return left;
    }

    using YAudioPlugin::settings_;
};
