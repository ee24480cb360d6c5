#include "audio/adapter/effect_adapter.h"

#include <algorithm>
#include <cmath>

#include "audio/modulation/modulation.h"
#include "audio/plugin/parameters/parameter.h"
#include "audio/plugin/special/special_parameter.h"
#include "base/core/boundary.h"
#include "base/core/decibels.h"
#include "base/core/text/case_folding.h"
#include "base/streams/memory_stream.h"
#include "base/streams/xml/store_values.h"

namespace {

// Only the editor understands the settings of meters, so they are kept as they come. Real ones have a few hundred
// characters.
constexpr YXMLSize kLargestMeterSettings{.levels = 20, .elements = 2'000, .attributes = 10'000, .characters = 50'000};

void RequireSize(const YXMLItem& settings, const YXMLSize& limit) {
    if (!settings.Measure().FitsInto(limit)) throw YException(YTranslate("The settings are too large."));
}

}  // namespace

YAudioEffectPluginToAudioPluginAdapter::YAudioEffectPluginToAudioPluginAdapter(YEffectInterface effect,
                                                                               const YString& edition,
                                                                               const YString& product,
                                                                               const YPluginFeatures& features)
    : host_(effect), presets_(edition, MakePresetOwner()), configuration_(product) {
    description_.product_name = edition;
    YPluginInfo& info = Effect().Info();
    description_.wants_transport = info.needs_transport || features.modulators > 0 || features.arpeggiator;
    description_.accepts_midi = features.controllers > 0 || features.note_controllers > 0 || features.arpeggiator;
    description_.sends_midi = features.arpeggiator;
    info.gain_report = [this](int32_t channel, std::span<const float> gains) { ReportGain(channel, gains); };
    info.level_report = [this](int32_t channel, std::span<const float> levels) { ReportLevel(channel, levels); };
    Effect().SetLock(processing_lock_);
    CreateChannelNames(std::max(info.input_group_count, features.modulators > 0 ? 2 : 1));  // these follow a side-chain
    CreateEffectParameters(0, info.description_count);
    for (YAutomationAdapter* adapter : info.adapters) automation_.AddForeign(*adapter);
    CreateSpecialParameters(info.special_items, false);
    modulation_ = std::make_unique<YModulation>(*this, features);
    if (features.multi_parameters > 0) active_presets_.Load(edition);
    RecreateDynamicParameters();
    ReadLongestBlock();
    host_.OnRequest.AddHandler<&YAudioEffectPluginToAudioPluginAdapter::AnswerRequest>(*this);
    LoadPresetsDocument(edition);
    presets_.OnCurrentPresetEdited.AddHandler(*this, [this] { ReportValuesChanged(); });  // its name is in the project
    if (YPresetSteps* steps = modulation_->PresetSteps()) {
        steps->OnPresetTrigger.AddHandler(
            *this, [this](const YOnItemParams<int32_t>& trigger) { presets_.LoadNextPreset(trigger.item); });
    }
}

YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter() { Retire(); }

void YAudioEffectPluginToAudioPluginAdapter::CreateChannelNames(int32_t input_groups) {
    const bool surround = YPluginConfiguration().GetSurround();
    description_.channels_per_group = surround ? kYGroupSize : 2;
    const auto name = [&](int32_t channel) {
        if (surround) return YString::FromInt(channel);
        return channel == 0 ? YString("L") : YString("R");
    };
    for (int32_t channel = 0; channel < description_.channels_per_group; ++channel) {
        description_.input_names.Append("In " + name(channel));
        description_.output_names.Append("Out " + name(channel));
    }
    for (int32_t group = 1; group < input_groups; ++group) {
        const bool numbered = input_groups > 2;
        const YString front = numbered && surround ? YString::FromInt(group) + " " : YString();
        const YString back = numbered && !surround ? " " + YString::FromInt(group) : YString();
        for (int32_t channel = 0; channel < description_.channels_per_group; ++channel) {
            description_.input_names.Append("Sidechain " + front + name(channel) + back);
        }
    }
}

void YAudioEffectPluginToAudioPluginAdapter::CreateEffectParameters(int32_t first_index, int32_t end_index) {
    const YPluginInfo& info = Effect().Info();
    YString group, outer_group;
    for (int32_t i = first_index; i < end_index; ++i) {
        const YParameterInfo& description = info.Description(i);
        if (description.Has(kYParameterEndsGroup)) group = outer_group = {};
        if (!description.Has(kYParameterHost)) continue;
        switch (description.type) {
            case YParameterType::Group:
                if (description.Has(kYParameterTopGroup)) outer_group = {};
                group = YJoinWithDash(outer_group, description.name);
                if (description.Has(kYParameterTopGroup)) outer_group = group;
                if (!description.group_switch) continue;
                break;
            case YParameterType::Float:
            case YParameterType::Int:
            case YParameterType::Enum:
            case YParameterType::Bool: break;
            case YParameterType::None:
            case YParameterType::Text:
            case YParameterType::Tab: continue;
            default: throw YException("Invalid plugin parameter type.");
        }
        const bool temporary = i >= info.description_count;
        automation_.Add(std::make_unique<ParameterBase>(Effect(), i, group), temporary);
    }
}

void YAudioEffectPluginToAudioPluginAdapter::CreateSpecialParameters(std::span<YSpecialItem> items, bool temporary) {
    for (YSpecialItem& item : items) {
        for (auto& run : item.CreateParameters(processing_lock_, [this] { Effect().OnSpecialItemChanged(); })) {
            automation_.Add(std::move(run), temporary);
        }
    }
}

void YAudioEffectPluginToAudioPluginAdapter::RecreateDynamicParameters() {
    YPluginInfo& info = Effect().Info();
    const auto count = static_cast<int32_t>(info.dynamic_descriptions.size());
    CreateEffectParameters(info.description_count, info.description_count + count);
    CreateSpecialParameters(info.dynamic_special_items, true);
}

// --- the effect's requests ---

void YAudioEffectPluginToAudioPluginAdapter::AnswerRequest(const YOnRequestParams& request) {
    switch (request.request) {
        case YRequest::ReleaseDynamicParameters: DestroyTemporaryAutomationAdapters(); break;
        case YRequest::CreateDynamicParameters: RebuildEffectParameters(); break;
        case YRequest::LongestBlock: ReadLongestBlock(); break;
        case YRequest::RefreshParameters:
            automation_.ForEach([](YAutomationAdapter& adapter) { adapter.NeedUpdateEditor(); });
            break;
        default:  // the panel that shows the parameters listens to these
            break;
    }
}

void YAudioEffectPluginToAudioPluginAdapter::RebuildEffectParameters() {
    const ConfigurationGuard guard(*this);
    DestroyTemporaryAutomationAdapters();
    RecreateDynamicParameters();
    RebuildAutomationTable();
    modulation_->ResolveTargets();
}

void YAudioEffectPluginToAudioPluginAdapter::ReadLongestBlock() {
    const YLockGuard no_copying(editor_lock_), no_block(processing_lock_);
    settings_.longest_effect_block = std::max(Effect().Info().longest_block, 1);
}

// --- processing ---

void YAudioEffectPluginToAudioPluginAdapter::PrepareEffect(int32_t channels, double sample_rate) {
    Effect().SetUpsamplingFactor(settings_.high_quality_upsampling ? 1 : settings_.upsampling);
    const bool is_mono = HostSetup().forced_channels == 1;  // the modes do nothing to such a track
    Effect().Info().channel_mode = is_mono ? YChannelMode::LeftRight : settings_.channel_mode;
    host_.Send(YOperation::Prepare, channels, &sample_rate);
    meter_feed_.Prepare({channels, sample_rate, HostSetup().longest_block * settings_.upsampling}, GetEffectLatency(),
                        description_.GetInputGroupCount() > 1);
    modulation_->Prepare(sample_rate, channels);
}

void YAudioEffectPluginToAudioPluginAdapter::FadeToNewSettings() {
    OnParameterUpdate();  // not every change asks for it
    Effect().ApplyPendingUpdate();
    Effect().FadeToNewSettings();
}

void YAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce(int32_t count) {
    modulation_->PrepareForProcessingOnce(count);
}

bool YAudioEffectPluginToAudioPluginAdapter::MovesParameters() { return modulation_->IsMoving(); }

bool YAudioEffectPluginToAudioPluginAdapter::IsGliding() {
    const YLockGuard guard(ProcessingLock());
    return modulation_->IsGliding();
}

void YAudioEffectPluginToAudioPluginAdapter::Process(float** inputs, float** outputs, int32_t count) {
    const auto timing =
        reported ? YTimingRecord{tempo, position, bar_start, numerator, denominator} : YTimingRecord{tempo};
    meter_feed_.FeedInput(inputs, count, IsBypassed());
    modulation_->Process(timing, inputs, count);
    Effect().ApplyPendingUpdate();
    Effect().ProcessBlock(&timing, inputs, outputs, count);
    meter_feed_.FeedOutput(outputs, count);
}

void YAudioEffectPluginToAudioPluginAdapter::FeedFinalOutputMeters(const float* const* outputs, int32_t channels,
                                                                   int32_t count) {
    meter_feed_.FeedFinalOutput(outputs, channels, count);
}

// --- the user's commands ---

void YAudioEffectPluginToAudioPluginAdapter::StorePreset(YXMLItem& preset) {
    const YLockGuard no_loading(editor_lock_);
    StoreSettings(YStoreContext::Saving(preset));
}

bool YAudioEffectPluginToAudioPluginAdapter::LoadPreset(YXMLItem& preset, const YXMLSize& limit) {
    return YGuardBoundary(false, [&] {
        WhileNobodySaves([&] {
            LoadSettings(preset, limit);
            modulation_->MIDI().PlayWhatPresetBrings();
        });
        SendAllValues();
        return true;
    });
}

void YAudioEffectPluginToAudioPluginAdapter::ApplyActivePreset(int32_t index) {
    YXMLItem settings;
    active_presets_.Decode(index, settings);
    WhileNobodySaves([&] {
        LoadSettings(settings, kYLargestPreset);
        ChangeSound([this] { YAssignControllersToMultiParameters(*modulation_); });
        active_presets_.Select(index);
    });
    SendAllValues();
}

void YAudioEffectPluginToAudioPluginAdapter::LoadSettings(YXMLItem& settings, const YXMLSize& limit) {
    RequireSize(settings, limit);
    modulation_->MIDI().RememberUnwanted();
    Load(settings, &YAudioEffectPluginToAudioPluginAdapter::StoreSettings, limit);
}

void YAudioEffectPluginToAudioPluginAdapter::SendAllValues() {
    if (host_adapter_) host_adapter_->SendAllAutomation();
}

YPresetOwner YAudioEffectPluginToAudioPluginAdapter::MakePresetOwner() {
    const auto store = [this](YXMLItem& preset) {
        StorePreset(preset);
        return true;
    };
    return {.store = store,
            .load = [this](YXMLItem& preset) { return LoadPreset(preset); },
            .current = &current_preset_,
            .current_lock = &editor_lock_};
}

void YAudioEffectPluginToAudioPluginAdapter::SwitchBypass(bool on) {
    SetBypass(on);
    if (host_adapter_) host_adapter_->SendBypassAutomation(on);
}

void YAudioEffectPluginToAudioPluginAdapter::SendAutomationToHost(int32_t index, double value) {
    YAudioPlugin::SendAutomationToHost(index, value);
    modulation_->OnUserChange(index, value);
}

int32_t YAudioEffectPluginToAudioPluginAdapter::FindOutputGain() {
    const YPluginInfo& info = Effect().Info();
    for (int32_t i = 0; i < info.description_count; ++i) {
        if (info.descriptions[i].Has(kYParameterOutputGain)) return i;
    }
    return -1;
}

double YAudioEffectPluginToAudioPluginAdapter::GetOutputGain() {
    const int32_t index = FindOutputGain();
    return index < 0 ? 1 : YDecibelsToGain(Effect().Info().descriptions[index].GetEffectiveValue());
}

bool YAudioEffectPluginToAudioPluginAdapter::SetOutputGain(double wanted) {
    const int32_t index = FindOutputGain();
    if (index < 0) return false;
    YParameterInfo& gain = Effect().Info().descriptions[index];
    Reconfigure([&] { gain.value = gain.ClampValue(YGainToDecibels(wanted)); });
    host_.Send(YOperation::ParameterChanged, index);
    if (gain.parameter) gain.parameter->NeedUpdateEditor();
    ReportValuesChanged();
    return true;
}

// --- state ---

void YAudioEffectPluginToAudioPluginAdapter::Save(YXMLItem& settings) {
    const YLockGuard no_loading(editor_lock_);  // the state lock would silence the sound
    Store(YStoreContext::Saving(settings));
    RequireLiveSize(kYLargestSettings);  // the host must hear of what nobody could load again
}

void YAudioEffectPluginToAudioPluginAdapter::RequireLiveSize(const YXMLSize& limit) {
    YXMLItem live;
    YAudioEffectPluginToAudioPluginAdapter::StoreSettings(YStoreContext::Saving(live));  // even if only tried out
    RequireSize(live, limit);
}

// All of it or nothing. What `settings` leaves out stays as it was, so that the result may exceed the limit all the same.
void YAudioEffectPluginToAudioPluginAdapter::Load(YXMLItem& settings, Storing store, const YXMLSize& limit) {
    YXMLItem before("settings");
    (this->*store)(YStoreContext::Saving(before));
    const auto restore_modulation = modulation_->Remember();
    try {
        ChangeSound([&] { (this->*store)(YStoreContext::Loading(settings)); });
        RequireLiveSize(limit);
    } catch (...) {
        ChangeSound([&] {
            (this->*store)(YStoreContext::Loading(before));
            restore_modulation();
        });
        throw;
    }
    ++load_count_;
}

bool YAudioEffectPluginToAudioPluginAdapter::StoreToChunk(std::vector<uint8_t>& chunk) {
    return YGuardBoundary(false, [&] {
        YXMLItem settings("settings");
        Save(settings);
        YMemoryStream stream;
        settings.SaveToStreamCompressed(stream);
        chunk.assign(stream.Bytes().begin(), stream.Bytes().end());
        return true;
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::LoadFromChunk(const uint8_t* data, size_t size) {
    return YGuardBoundary(false, [&] {
        // All of it is read before anything is locked or changes.
        if (!data || size == 0 || size > INT32_MAX) return false;
        YMemoryStream stream;
        stream.Attach(data, static_cast<int32_t>(size));
        YXMLItem settings;
        if (!settings.LoadFromStreamCompressed(stream) || YCompareNoCase(settings.GetName(), "settings") != 0) {
            return false;
        }
        WhileNobodySaves([&] {
            const YEditorLayout layout = editor_layout_;
            const bool edit_screen = active_presets_.edit_screen;
            Load(settings, &YAudioEffectPluginToAudioPluginAdapter::Store, kYLargestSettings);
            if (!meter_feed_.open) return;
            // An open editor stays as the user has arranged it. Hosts don't hear of that, and some load the state that
            // they stored last whenever they play.
            editor_layout_ = layout;
            active_presets_.edit_screen = edit_screen;
        });
        return true;
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::LoadDefaultSettings() {
    return YGuardBoundary(false, [&] {
        YXMLItem settings;
        if (!configuration_.LoadDefaultSettings(settings)) return false;
        Effect().ForgetSong(settings);
        Load(settings, &YAudioEffectPluginToAudioPluginAdapter::Store, kYLargestSettings);
        // These settings hold the size that the editor happened to have. One that the user has chosen counts for more.
        if (configuration_.GetDefaultSize(description_.GetConfigurationName()).size.width > 0) editor_layout_.size = {};
        return true;
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::SetDefaultSettingsToCurrent() {
    return YGuardBoundary(false, [&] {
        YXMLItem settings("Settings");
        Save(settings);
        configuration_.SaveDefaultSettings(settings);
        return true;
    });
}

void YAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    YStoreName(context, "ChannelMode", settings_.channel_mode, kYChannelModeNames);
    const YString switches = "SurroundChannelsEnable";
    if (context.store) {
        if (settings_.channel_mode != YChannelMode::Surround) return;
        YString enabled;
        for (const bool on : settings_.surround_enabled) enabled += on ? YString("1") : YString("0");
        item.SetAttribute(switches, enabled);
        return;
    }
    if (item.HasAttribute(switches)) {
        const YString enabled = item.GetCachedAttribute();
        for (int32_t i = 0; i < std::min(enabled.Length(), kYGroupSize); ++i) {
            settings_.surround_enabled[i] = enabled[i] != u'0';
        }
    }
    if (item.HasAttribute("EnableSurroundProcessing")) {  // of older versions
        settings_.channel_mode =
            item.GetCachedAttribute().ToInteger() ? YChannelMode::Surround : YChannelMode::LeftRight;
    }
    if (settings_.channel_mode == YChannelMode::Surround && description_.channels_per_group < 3) {
        settings_.channel_mode = YChannelMode::LeftRight;
    }
}

void YAudioEffectPluginToAudioPluginAdapter::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (context.store) item.SetAttributeInt("Version", description_.version_number);
    StoreChannelMode(context);
    modulation_->MIDI().StoreSwitches(context);
    bool bypass = IsBypassed();
    YStoreFlag(context, "Bypass", bypass, false);
    constexpr int32_t kOldBlockSize = 256;  // of projects from before there was a choice
    YStoreInteger(context, "MaxLFOBlockSize", settings_.gliding_block_size, kOldBlockSize);
    if (!context.store) {
        SetBypass(bypass);
        settings_.gliding_block_size = std::clamp(settings_.gliding_block_size, 1, 65536);
    }
    const auto store_size = [&](const YString& name, YKeptEditorSize& size) {
        if (context.store) {
            item.SetAttribute(name, YFormatSize(size));
        } else if (item.HasAttribute(name)) {
            size = YParseSize(item.GetCachedAttribute());
        }
    };
    store_size("EditorSizeEasy", editor_layout_.easy_size);
    store_size("EditorSize", editor_layout_.size);
    StoreSettings(context);
}

void YAudioEffectPluginToAudioPluginAdapter::StoreSettings(const YStoreContext& context) {
    // Modulation is saved before the effect: a glide that ends between the two is then repeated after loading, and not
    // left halfway.
    if (context.store) modulation_->StoreSettings(context);
    host_.Send(context.store ? YOperation::StoreState : YOperation::LoadState, context.item);
    if (!context.store) modulation_->StoreSettings(context);
    active_presets_.Store(context);
    current_preset_.Store(context);
    YXMLItem& meters = *context.item->GetOrAddSubItem("Meters");
    if (context.store) {
        meters.Assign(meter_settings_);
    } else if (meters.Measure().FitsInto(kLargestMeterSettings)) {
        meter_settings_.Assign(meters);
    } else {
        meter_settings_.Clear();
    }
    YStoreFlag(context, "CollapsedRightPanel", editor_layout_.right_panel_collapsed, true);
    YStoreFlag(context, "CollapsedMultiParamLFOPanel", editor_layout_.modulation_panel_collapsed, false);
}
