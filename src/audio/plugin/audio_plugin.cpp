#include "audio/plugin/audio_plugin.h"

#include "audio/plugin/processing/audio_plugin_processing.h"
#include "base/core/boundary.h"
#include "base/core/threads/gui_thread.h"
#include "base/presets/preset_library.h"
#include "base/streams/built_in_resources.h"

YAudioPlugin::YAudioPlugin()
    : processing_(new YAudioPluginProcessing(*this, Transport(), description_, host_setup_, settings_)) {
    reinit_requested_.AddHandler<&YAudioPlugin::InitProcessing>(*this);
}

YAudioPlugin::~YAudioPlugin() { Retire(); }

void YAudioPlugin::Retire() {
    editor_host_.reset();
    StopEvents();
}

// --- configuration ---

void YAudioPlugin::InitProcessing() {
    YGuardBoundary([this] {
        const ConfigurationGuard guard(*this);
        PrepareProcessing();
    });
    UpdateLatency();
}

void YAudioPlugin::Reconfigure(const std::function<void()>& change, Scope scope) {
    WhileNobodySaves([&] { ChangeSound(change, scope); });
}

void YAudioPlugin::WhileNobodySaves(const std::function<void()>& work) {
    {
        const YLockGuard guard(editor_lock_);
        work();
    }
    UpdateLatency();
}

void YAudioPlugin::ChangeSound(const std::function<void()>& change, Scope scope) {
    const ConfigurationGuard guard(*this);
    change();
    if (processing_->NeedsPrepare()) {  // other upsampling, channels or difference output
        PrepareProcessing();
    } else {
        processing_->FollowSettings();
        if (scope == Scope::All) processing_->FadeToNewEffect();
    }
}

void YAudioPlugin::PrepareProcessing() {
    sample_rate = host_setup_.sample_rate * settings_.upsampling;
    processing_->Prepare();
    processing_->BindParameters(automation_);
    Reset();
}

void YAudioPlugin::UpdateLatency() {
    const int32_t latency = [this] {
        const YLockGuard guard(processing_lock_);
        return processing_->TotalLatency();
    }();
    if (reported_latency_.exchange(latency) != latency && host_adapter_) host_adapter_->ReportLatency();
}

int32_t YAudioPlugin::GetTailLength() {
    const YLockGuard guard(processing_lock_);
    return processing_->TailLength();
}

void YAudioPlugin::SetUpsampling(int32_t factor) {
    if (factor == ProcessingSettings().upsampling) return;  // the sound goes on
    ChangeProcessing([factor](YProcessingSettings& settings) { settings.upsampling = factor; });
}

YProcessingSettings YAudioPlugin::ProcessingSettings() {
    const YLockGuard guard(editor_lock_);
    return settings_;
}

void YAudioPlugin::ChangeProcessing(const std::function<void(YProcessingSettings&)>& change) {
    YGuardBoundary([&] { Reconfigure([&] { change(settings_); }, Scope::Processing); });
    ReportValuesChanged();  // these are no parameters, but a host that hears of nothing takes the project for saved
}

void YAudioPlugin::ListenForGain(bool on) {
    YGuardBoundary([&] { Reconfigure([&] { settings_.gain_listening = on; }, Scope::Processing); });
}

void YAudioPlugin::SetGlidingBlockSize(int32_t samples) {
    if (samples == ProcessingSettings().gliding_block_size) return;
    {
        const YLockGuard no_saving(editor_lock_), no_block(processing_lock_);
        settings_.gliding_block_size = samples;
    }
    ReportValuesChanged();
}

double YAudioPlugin::CompensationGain() {
    const YLockGuard guard(processing_lock_);
    const YGainCompensator* compensator = processing_->Compensator();
    return compensator ? compensator->NeededGain() : 0;
}

void YAudioPlugin::ListenAnew() {
    const YLockGuard guard(processing_lock_);
    if (YGainCompensator* compensator = processing_->Compensator()) compensator->ListenAnew(settings_.GainWindow());
}

void YAudioPlugin::DestroyTemporaryAutomationAdapters() {
    const ConfigurationGuard guard(*this);
    automation_.DestroyTemporary();
    ForgetParameterIDs();
    processing_->BindParameters(automation_);
}

void YAudioPlugin::RebuildAutomationTable() {
    const ConfigurationGuard guard(*this);
    processing_->BindParameters(automation_);
}

void YAudioPlugin::LoadPresetsDocument(const YString& presets_name) {
    preset_library_ = std::make_unique<YPresetLibrary>(presets_name);
}

std::shared_ptr<const YXMLItem> YAudioPlugin::PresetsDocument() {
    const auto contents = preset_library_ ? preset_library_->Read() : nullptr;
    if (contents && !contents->root.IsEmpty()) return {contents, &contents->root};
    const auto compiled_in = std::make_shared<YXMLItem>();
    YMemoryStream resource = YBuiltInFiles().GetResource("ypresets").OpenStream();
    compiled_in->LoadFromStream(resource);
    return compiled_in;
}

bool YAudioPlugin::ChangeEditorSize(YEditorSize size) {
    return host_adapter_ && host_adapter_->ChangeEditorSize(size.width, size.height);
}

void YAudioPlugin::UpdateEditor() {
    const YLockGuard guard(editor_lock_);  // no adapter goes away meanwhile
    automation_.UpdateEditor();
}

// --- the audio thread ---

void YAudioPlugin::ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept {
    const bool processed = YGuardBoundary(false, [&] {
        const AudioGuard guard(*this);
        if (!YGuiThread::IsCurrent()) {  // else it is a measurement, and says nothing of the host's pace
            render_lead_.CountBlock(1000 * count / host_setup_.sample_rate);
        }
        if (!guard) return false;
        processing_->Process(inputs, outputs, count, replacing, bypass_);
        return true;
    });
    if (processed || !replacing) return;
    for (int32_t slot = 0; slot < description_.GetOutputGroupCount() * kYGroupSize; ++slot) {
        if (outputs[slot]) std::fill_n(outputs[slot], count, 0.0f);
    }
}

bool YAudioPlugin::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
    return YGuardBoundary(false, [&] {
        const AudioGuard guard(*this);
        return guard && YMIDIProcessor::ProcessMIDIEvent(offset, message);
    });
}

void YAudioPlugin::DriveParameter(int32_t index, double value) {
    const YLockGuard guard(processing_lock_);
    if (index < 0 || index >= automation_.TotalCount()) return;
    value = value > 0 ? std::min(value, 1.0) : 0;
    YAutomationAdapter& adapter = automation_.Find(index);
    const bool was_gliding = processing_->EndGlide(index, value);
    adapter.SetParameter(index - adapter.FirstIndex(), value, false);
    NoteDriven(index);
    adapter.NeedUpdateEditor();
    if (was_gliding) OnParameterUpdate();
}

void YAudioPlugin::JumpToParameters() {
    const YLockGuard guard(processing_lock_);
    processing_->JumpToParameters();
}

void YAudioPlugin::ProcessPanic() {
    YMIDIProcessor::ProcessPanic();
    reinit_requested_.PostOnce({});
}

void YAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
    if (host_adapter_) host_adapter_->GenerateMIDIEvent(offset, message);
}
