/*
 * Stands between the host's threads and the effect: it holds the locks, the configuration and the
 * table of parameters, and hands blocks of sound to YAudioPluginProcessing. InitProcessing takes
 * the three locks, prepares the effect and then the processing, and tells the host of a new
 * latency after releasing them. Blocks and MIDI events pass through AudioGuard, so they don't meet
 * a configuration that is half changed. Operations on single parameters go through WithAdapter,
 * which turns an index of the host's into one of an adapter's.
 */
#include "plugin/audio_plugin.h"

#include <cmath>

#include "core/boundary.h"
#include "core/random.h"
#include "core/text/case_folding.h"
#include "plugin/audio_plugin_processing.h"
#include "plugin/automation_names.h"
#include "plugin/parameter_info.h"

YAudioPlugin::YAudioPlugin() : processing_(std::make_unique<YAudioPluginProcessing>(*this)) {
    // Answers the request that ProcessPanic posts.
    reinit_requested_.AddHandler<&YAudioPlugin::InitProcessing>(*this);
}

// The handler uses processing_ and the locks, so events must end while these still exist.
YAudioPlugin::~YAudioPlugin() { StopEvents(); }

YString YAudioPlugin::GetConfigurationName() const {
    YString name = product_name_;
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

void YAudioPlugin::LimitToPairs() {
    if (channels_per_group_ > 2) {
        for (YStringList* names : {&input_names_, &output_names_}) {
            YStringList pairs;
            // Keeps the first two of each group: with 6 to a group and 12 names these are 0, 1, 6
            // and 7. The old group size is needed until both lists are done.
            for (int32_t i = 0; i < names->Count(); ++i) {
                if (i % channels_per_group_ < 2) pairs.Append((*names)[i]);
            }
            *names = std::move(pairs);
        }
        channels_per_group_ = 2;
    }
    // The outputs shrink to one group, while a side-chain pair among the inputs stays.
    output_names_.SetCount(2);
}

int32_t YAudioPlugin::GetCoreOutputChannelCount() const {
    const int32_t channels = forced_channels_ >= 0 ? forced_channels_ : channels_per_group_;
    // Six channels stay six in surround mode; in the other modes two are processed and the rest is
    // silent.
    return std::min(channels, channel_mode_ == YChannelMode::Surround ? kYGroupSize : 2);
}

int32_t YAudioPlugin::GetEffectOutputChannelCount() const {
    const int32_t channels = GetCoreOutputChannelCount();
    if (channel_mode_ == YChannelMode::Surround) {
        // Must agree with ProcessSurround, which packs the enabled channels: of 6 with two
        // switched off, the effect gets 4.
        return static_cast<int32_t>(std::count(surround_enabled_.begin(), surround_enabled_.begin() + channels, true));
    }
    const bool pair = channels == 2 && !input_names_.IsEmpty();  // the modes do nothing to other layouts
    // With first_only the effect is prepared for one channel, and ProcessPairs passes the second
    // one on by itself.
    return pair && YGetChannelModeSteps(channel_mode_).first_only ? 1 : channels;
}

void YAudioPlugin::InitProcessing() {
    YGuardBoundary([this] {
        const ConfigurationGuard guard(*this);
        PrepareProcessing();
    });
    // Comes after the guard has ended, because it takes the processing lock itself and may call
    // the host.
    UpdateLatency();
}

void YAudioPlugin::PrepareProcessing() {
    // The order counts: PrepareEffect needs the new rate and may change the effect's latency, and
    // Prepare then sizes the delay lines by that latency.
    sample_rate = host_sample_rate_ * upsampling_;
    PrepareEffect(GetEffectOutputChannelCount(), sample_rate);
    processing_->Prepare();
    Reset();
}

void YAudioPlugin::UpdateLatency() {
    const int32_t latency = [this] {
        const YLockGuard guard(processing_lock_);
        return processing_->TotalLatency();
    }();
    // The lock is released by now, so the host may ask back, for instance for the tail length. The
    // exchange keeps a latency that is already reported from being reported again.
    if (reported_latency_.exchange(latency) != latency && host_adapter_) host_adapter_->ReportLatency();
}

int32_t YAudioPlugin::GetTailLength() {
    const YLockGuard guard(processing_lock_);
    return processing_->TailLength();
}

void YAudioPlugin::SetUpsampling(int32_t factor) {
    if (factor == upsampling_) return;  // the sound goes on
    {
        // The inner scope releases the locks before InitProcessing takes them again. A block of
        // sound in between still runs at the old factor, since processing_ has an oversampler of
        // its own.
        const ConfigurationGuard guard(*this);
        upsampling_ = factor;
    }
    InitProcessing();
}

void YAudioPlugin::DestroyTemporaryAutomationAdapters() {
    const ConfigurationGuard guard(*this);
    // One guard surrounds both steps, so no block is processed between the end of the adapters and
    // the new binding.
    automation_.DestroyTemporary();
    processing_->BindParameters();
}

void YAudioPlugin::RebuildAutomationTable() {
    const ConfigurationGuard guard(*this);
    processing_->BindParameters();
}

void YAudioPlugin::LoadPresetsDocument(const YString& path) {
    YGuardBoundary([&] { presets_.LoadFromFile(path); });
}

// --- the audio thread ---

YAudioPlugin::AudioGuard::AudioGuard(YAudioPlugin& plugin)
    : plugin_(plugin), held_(plugin.state_lock_.Lock(plugin.offline_ ? -1 : 0) == 0) {
    // Waits even in real time. With the state lock held, no ConfigurationGuard can be in the way,
    // so this is for brief holders of the processing lock alone, such as GetTailLength.
    if (held_) plugin_.processing_lock_.Lock(-1);
}

YAudioPlugin::AudioGuard::~AudioGuard() {
    if (!held_) return;
    plugin_.processing_lock_.Unlock();
    plugin_.state_lock_.Unlock();
}

void YAudioPlugin::ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept {
    const bool processed = YGuardBoundary(false, [&] {
        const AudioGuard guard(*this);
        if (!guard) return false;
        processing_->Process(inputs, outputs, count, replacing);
        return true;
    });
    // A lock that wasn't free and an exception both end in `false`. When replacing, silence then
    // covers whatever the buffers hold; when adding, leaving them alone is already silence.
    if (processed || !replacing) return;
    for (int32_t slot = 0; slot < GetOutputGroupCount() * kYGroupSize; ++slot) {
        if (outputs[slot]) std::fill_n(outputs[slot], count, 0.0f);
    }
}

bool YAudioPlugin::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
    return YGuardBoundary(false, [&] {
        const AudioGuard guard(*this);
        // An event that arrives in real time while the configuration changes is dropped, and the
        // result is `false`.
        return guard && YMIDIProcessor::ProcessMIDIEvent(offset, message);
    });
}

void YAudioPlugin::ProcessPanic() {
    YMIDIProcessor::ProcessPanic();
    // InitProcessing waits for all three locks and allocates, which the audio thread mustn't do,
    // so it is only requested here.
    reinit_requested_.PostOnce({});
}

void YAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
    if (host_adapter_) host_adapter_->GenerateMIDIEvent(offset, message);
}

// --- the host's parameters ---

namespace {

// Calls an operation of the adapter that serves an index of the host's.
template <typename Result, typename Work>
Result WithAdapter(const YAutomationTable& table, int32_t index, Result failure, Work&& work) {
    return YGuardBoundary(std::move(failure), [&]() -> Result {
        // An adapter whose first index is 10 gets the host's 12 as its own 2. An exception from
        // the lookup or the work gives the caller `failure`.
        YAutomationAdapter& adapter = table.Find(index);
        return work(adapter, index - adapter.FirstIndex());
    });
}

}  // namespace

void YAudioPlugin::SetParameter(int32_t index, double value, bool quiet) {
    WithAdapter(automation_, index, 0, [&](auto& adapter, int32_t local) {
        adapter.SetParameter(local, value, quiet);
        return 0;
    });
}

void YAudioPlugin::SetParameterIfChanged(int32_t index, double value, bool quiet) {
    constexpr double least_change = 1e-7;
    // A step from 0.5 to 0.50000005 is ignored. A value that is not a number fails the comparison
    // as well and isn't set.
    if (std::fabs(value - GetParameter(index)) > least_change) SetParameter(index, value, quiet);
}

double YAudioPlugin::GetParameter(int32_t index) {
    return WithAdapter(automation_, index, 0.0, [](auto& adapter, int32_t local) { return adapter.GetParameter(local); });
}

YString YAudioPlugin::GetParameterName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterName(local); });
}

YString YAudioPlugin::GetParameterID(int32_t index) {
    return WithAdapter(automation_, index, YString(), [](auto& adapter, int32_t local) {
        return YJoinWithDash(adapter.GetName(local), adapter.GetParameterName(local));
    });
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

int32_t YAudioPlugin::FindParameterByName(const YString& name, YString* id) {
    YStringList ids;
    // The place in this list is the parameter's index, so an id that couldn't be read still has to
    // take its place as an empty text.
    for (int32_t i = 0; i < automation_.TotalCount(); ++i) ids.Append(GetParameterID(i));
    return YFindParameterId(ids, name, id);
}

int32_t YAudioPlugin::PickRandomParameter(const std::vector<YString>& excluded) {
    std::vector<int32_t> candidates;
    automation_.ForEach([&](YAutomationAdapter& adapter) {
        if (!adapter.IsRandomizable()) return;
        for (int32_t i = adapter.FirstIndex(); i < adapter.FirstIndex() + adapter.Count(); ++i) {
            const YString id = GetParameterID(i);
            // An empty text excludes nothing; any other rules out each id that contains it, so
            // "Gain" also excludes "Input-Gain".
            const auto is_in_id = [&](const YString& text) { return !text.IsEmpty() && id.Find(text) >= 0; };
            if (std::ranges::none_of(excluded, is_in_id)) candidates.push_back(i);
        }
    });
    // The draw is among parameters, not adapters, so an adapter with many is hit more often.
    // Without candidates the modulo would divide by zero.
    return candidates.empty() ? -1 : candidates[YRandomGenerator::Next() % candidates.size()];
}

void YAudioPlugin::UpdateEditor() {
    const YLockGuard guard(editor_lock_);  // no adapter goes away meanwhile
    automation_.UpdateEditor();
}

void YAudioPlugin::SendAutomationToHost(int32_t index, double value) {
    if (!IsAutomationSuppressed() && host_adapter_) host_adapter_->SendAutomation(index, value);
}
