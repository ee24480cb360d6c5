#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "audio/plugin/host_setup.h"
#include "audio/plugin/parameters/parameter_interpolation.h"
#include "audio/plugin/plugin_description.h"
#include "audio/plugin/processing/gain_compensator.h"
#include "audio/plugin/processing/output_limiter.h"
#include "audio/plugin/processing/oversampler.h"
#include "audio/plugin/processing/processed_effect.h"
#include "audio/plugin/processing/processing_settings.h"
#include "base/dsp/delay.h"
#include "base/dsp/midi_processor.h"
#include "base/dsp/share_fade.h"

// What happens to a block of audio around the effect. The host's buffers are copied first and written last, so that the
// effect may do what it likes with its buffers, whatever the host hands over: one buffer for input and output, missing
// channels, outputs to add to.
//
// Prepare allocates, under the plug-in's three locks. The rest runs under the processing lock; Process allocates only
// when a block is longer than any before.
class YAudioPluginProcessing {
public:
    YAudioPluginProcessing(YProcessedEffect& effect, YMIDIState& transport, const YPluginDescription& description,
                           const YHostSetup& host, const YProcessingSettings& settings)
        : effect_(effect), transport_(transport), description_(description), host_(host), settings_(settings) {}

    void Prepare();  // the effect too
    // After a change of settings: whether Prepare must be called, or else FollowSettings
    bool NeedsPrepare() const { return channels_.empty() || prepared_.NeedsRestartFor(settings_); }
    void FollowSettings();
    void FadeToNewEffect();  // whose settings may all have been replaced
    void BindParameters(const YAutomationTable& table) { interpolation_.Bind(table); }  // and after it has changed
    void Process(float** inputs, float** outputs, int32_t count, bool replacing, bool bypass);
    // For a value that the plug-in itself gives a parameter, also in the middle of a block. Whether it was gliding.
    bool EndGlide(int32_t index, double value) { return interpolation_.EndGlide(index, value); }
    void JumpToParameters() { interpolation_.Restart(); }

    YGainCompensator* Compensator() {  // null: it is off
        return gain_compensator_ && Compensates() ? &*gain_compensator_ : nullptr;
    }
    int32_t TotalLatency();  // of effect and oversampler, in samples of the host
    int32_t TailLength();    // likewise; -1: without end or unknown

private:
    struct Channel {
        explicit Channel(double sample_rate) : limiter(sample_rate) {}

        std::vector<float> input, output;
        std::vector<float> delayed;  // the input, as late as the output
        YAudioFilters::Delay latency;
        YAudioFilters::Delay pass;                 // for what passes the effect by, at the processing rate
        YAudioFilters::Delay unprocessed_latency;  // likewise, for the difference output
        std::vector<float> unprocessed;
        YOversampler::Channel fast;
        YOutputLimiter limiter;
    };
    using Table = std::array<float*, kYMaxChannels>;

    // Calls work(slot) for each channel that is processed, or for these channels of each group.
    template <typename Work>
    void ForEachChannel(Work&& work) {
        ForEachChannel(0, processed_, work);
    }
    template <typename Work>
    void ForEachChannel(int32_t first, int32_t end, Work&& work);

    int32_t GetChannelCount() const;              // of each group
    int32_t GetCoreOutputChannelCount() const;    // of these, the first ones, which are processed; the others pass
    int32_t GetEffectOutputChannelCount() const;  // of those, the ones that the effect gets
    bool Compensates() const { return settings_.gain_compensation || settings_.gain_listening; }
    bool IsCompensating() const {
        return compensation_fade_.Share() > 0 || compensation_fade_.IsFading() || gain_compensator_->IsFading();
    }
    int32_t SamplesIn(double seconds) const { return static_cast<int32_t>(seconds * host_.sample_rate); }
    void EndCompensationFade();
    void SetBufferSize(int32_t samples);
    void ReadInputs(float** inputs, int32_t count);
    const Table& FadeBypass(bool bypass, int32_t count);
    void WriteOutputs(const Table& results, float** outputs, int32_t count, bool replacing);
    void ProcessChannelMode(Table& inputs, Table& outputs, int32_t count);
    void ProcessSurround(Table inputs, Table outputs, int32_t count);
    void ProcessPairs(Table inputs, Table outputs, int32_t count);
    void RunEffect(Table& inputs, Table& outputs, int32_t count);

    YProcessedEffect& effect_;
    YMIDIState& transport_;
    const YPluginDescription& description_;
    const YHostSetup& host_;
    const YProcessingSettings& settings_;

    YParameterInterpolation interpolation_;
    YOversampler oversampler_;

    // The configuration that was prepared
    int32_t input_groups_ = 0, output_groups_ = 0;
    int32_t width_ = 0;      // channels of each group, input or output
    int32_t processed_ = 0;  // the first ones of these; the others pass
    YProcessingSettings prepared_;

    std::vector<std::unique_ptr<Channel>> channels_;  // by slot; none until all is prepared
    int32_t buffer_size_ = 0;
    Table input_table_ = {}, output_table_ = {}, delayed_table_ = {};
    std::optional<YGainCompensator> gain_compensator_;
    YShareFade compensation_fade_, limiter_fade_;  // how much of them is heard
    YShareFade downsampling_fade_;                 // of the filter that some effects don't need
    YShareFade bypass_fade_;                       // the share of the delayed input
};
