#include "plugin/audio_plugin.h"

#include <algorithm>

#include "core/boundary.h"
#include "core/case_folding.h"
#include "plugin/audio_plugin_processing.h"

YAudioPlugin::YAudioPlugin() : processing_(std::make_unique<YAudioPluginProcessing>(*this)) {
    reinit_requested_.AddHandler<&YAudioPlugin::ReinitProcessing>(*this);
}

YAudioPlugin::~YAudioPlugin() { StopEvents(); }

YString YAudioPlugin::GetConfigurationName() const {
    YString name = identifier_name_;
    name.RemoveWhiteSpace();
    return name;
}

int32_t YAudioPlugin::GetFormatIndex() const {
    const YString names[] = {"VST", "VST3", "AU"};
    const auto found = std::find_if(std::begin(names), std::end(names),
                                    [&](const YString& name) { return YCompareNoCase(name, format_name_) == 0; });
    return found == std::end(names) ? -1 : static_cast<int32_t>(found - std::begin(names));
}

// --- configuration ---

int32_t YAudioPlugin::ChannelLimit(int32_t mode_limit) const {
    return std::min(forced_channels_ >= 0 ? forced_channels_ : channels_per_group_, mode_limit);
}

int32_t YAudioPlugin::GetCoreInputChannelCount() {
    return input_names_.IsEmpty() ? 0 : ChannelLimit(YGetChannelModeInfo(channel_mode_).outputs);
}

int32_t YAudioPlugin::GetCoreOutputChannelCount() { return ChannelLimit(YGetChannelModeInfo(channel_mode_).outputs); }

int32_t YAudioPlugin::GetEffectInputChannelCount() {
    return input_names_.IsEmpty() ? 0 : GetEffectOutputChannelCount();
}

int32_t YAudioPlugin::GetEffectOutputChannelCount() {
    const YChannelModeInfo& mode = YGetChannelModeInfo(channel_mode_);
    if (channel_mode_ == YChannelMode::Surround) {
        const auto enabled = static_cast<int32_t>(std::count(surround_enabled_.begin(), surround_enabled_.end(), true));
        return ChannelLimit(std::min(mode.inputs, enabled));
    }
    // Modes of a stereo pair do nothing to other layouts.
    return mode.pair && GetCoreInputChannelCount() != 2 ? ChannelLimit(kYGroupSize) : ChannelLimit(mode.inputs);
}

void YAudioPlugin::LimitToPairs() {
    if (channels_per_group_ > 2) {
        for (YStringList* names : {&input_names_, &output_names_}) {
            YStringList pairs;
            for (int32_t i = 0; i < names->Count(); ++i) {
                if (i % channels_per_group_ < 2) pairs.Append((*names)[i]);
            }
            *names = std::move(pairs);
        }
        channels_per_group_ = 2;
    }
    output_names_.SetCount(2);
}

int32_t YAudioPlugin::GetInputGroupCount() { return input_names_.Count() / channels_per_group_; }
int32_t YAudioPlugin::GetOutputGroupCount() { return output_names_.Count() / channels_per_group_; }

void YAudioPlugin::SetMaxBlockSize(int32_t samples) { processing_->SetMaxBlockSize(std::max(samples, 1)); }

void YAudioPlugin::InitProcessing() {
    YGuardBoundary([this] {
        const ConfigurationGuard guard(*this);
        sample_rate = host_sample_rate_ * std::max(upsampling_, 1);
        PrepareEffect(std::max(GetEffectInputChannelCount(), GetEffectOutputChannelCount()), sample_rate);
        processing_->Prepare();
        Reset();
    });
}

void YAudioPlugin::ReinitProcessing() { InitProcessing(); }

void YAudioPlugin::SetUpsampling(int32_t factor) {
    if (factor == upsampling_) return;
    {
        const ConfigurationGuard guard(*this);
        upsampling_ = factor;
        InitProcessing();
    }
    UpdateLatency();
}

void YAudioPlugin::UpdateLatency() {
    const int32_t latency = processing_->TotalLatency();
    if (reported_latency_.exchange(latency) != latency && host_adapter_) host_adapter_->ReportLatency();
}

int32_t YAudioPlugin::GetTailLength() { return processing_->TailLength(); }

void YAudioPlugin::AutomationTableChanged() { processing_->interpolation.Bind(automation_); }

// --- the audio thread ---

void YAudioPlugin::ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept {
    const bool processed = YGuardBoundary(false, [&] {
        // Whoever changes the settings holds the state lock: a block in real time is silent rather than late.
        const YLockGuard state(state_lock_, offline_ ? -1 : 0);
        const YLockGuard processing(processing_lock_);
        processing_->Process(inputs, outputs, count, replacing);
        return true;
    });
    if (processed || !replacing) return;
    for (int32_t slot = 0; slot < output_names_.Count() / channels_per_group_ * kYGroupSize; ++slot) {
        if (outputs[slot]) std::fill_n(outputs[slot], count, 0.0f);
    }
}

bool YAudioPlugin::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
    return YGuardBoundary(false, [&] {
        const YLockGuard state(state_lock_, offline_ ? -1 : 0);
        const YLockGuard processing(processing_lock_);
        return YMIDIProcessor::ProcessMIDIEvent(offset, message);
    });
}

void YAudioPlugin::ProcessPanic() {
    YMIDIProcessor::ProcessPanic();
    reinit_requested_.Post({});
}

void YAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
    if (host_adapter_) host_adapter_->GenerateMIDIEvent(offset, message);
}

// --- the host's parameters ---

namespace {

// Calls an operation of the adapter that serves a global index.
template <typename Result, typename Work>
Result WithAdapter(const YAutomationTable& table, int32_t index, Result failure, Work&& work) {
    return YGuardBoundary(std::move(failure), [&]() -> Result {
        YAutomationAdapter& adapter = table.Find(index);
        return work(adapter, index - adapter.FirstIndex());
    });
}

}  // namespace

int32_t YAudioPlugin::GetParameterCount() { return automation_.HostCount(); }

void YAudioPlugin::SetParameter(int32_t index, double value, bool quiet) {
    WithAdapter(automation_, index, 0, [&](YAutomationAdapter& adapter, int32_t local) {
        adapter.SetParameter(local, value, quiet);
        return 0;
    });
}

void YAudioPlugin::SetParameterIfChanged(int32_t index, double value, bool quiet) {
    const double difference = value - GetParameter(index);
    if (difference > 1e-7 || difference < -1e-7) SetParameter(index, value, quiet);
}

double YAudioPlugin::GetParameter(int32_t index) {
    return WithAdapter(automation_, index, 0.0, [](auto& adapter, int32_t local) { return adapter.GetParameter(local); });
}

YString YAudioPlugin::GetParameterName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterName(local); });
}

YString YAudioPlugin::GetParameterID(int32_t index) {
    return YGuardBoundary(YString(), [&] { return automation_.GetId(index); });
}

YString YAudioPlugin::GetParameterValueName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterValueName(local); });
}

YString YAudioPlugin::GetParameterValueNameFrom01(int32_t index, double value) {
    return WithAdapter(automation_, index, YString(), [&](auto& adapter, int32_t local) {
        return adapter.GetParameterValueNameFrom01(local, value);
    });
}

double YAudioPlugin::ParseParameterValueName(int32_t index, const YString& text) {
    return WithAdapter(automation_, index, 0.0,
                       [&](auto& adapter, int32_t local) { return adapter.ParseParameterValueName(local, text); });
}

YString YAudioPlugin::GetParameterUnitsName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterUnitsName(local); });
}

YParameterKind YAudioPlugin::GetParameterType(int32_t index) {
    return WithAdapter(automation_, index, YParameterKind::Continuous,
                       [](auto& adapter, int32_t local) { return adapter.GetParameterType(local); });
}

double YAudioPlugin::GetParameterDefaultValue(int32_t index) {
    return WithAdapter(automation_, index, 0.5,
                       [](auto& adapter, int32_t local) { return adapter.GetParameterDefaultValue(local); });
}

void YAudioPlugin::SendAutomationToHost(int32_t index, double value) {
    if (!IsAutomationSuppressed() && host_adapter_) host_adapter_->SendAutomation(index, value);
}
