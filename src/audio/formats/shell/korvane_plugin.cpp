#include "audio/formats/shell/korvane_plugin.h"

#include <algorithm>

#include "audio/formats/shell/maker.h"
#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/streams/clipboard.h"
#include "base/streams/xml/store_values.h"

constexpr YProductIdentity kProduct{"Korvane Veltrim", "DocEffects"};

// Hosts know the parameters by their index in the list: this never changes.
constexpr YPluginFeatures kFeatures{.multi_parameters = 4, .controllers = 32, .note_controllers = 32, .presets = true};

constexpr YString kClipboardName = "YAudioPluginSettings";

// The base class creates the effect, and the effect looks for its help texts by the product: so that is set before.
static YEffectInterface UnderProductIdentity(YEffectInterface effect) {
    YSetProductIdentity(kProduct);
    return effect;
}

YKorvaneAudioEffectPlugin::YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition)
    : YAudioEffectPluginToAudioPluginAdapter(UnderProductIdentity(effect), edition, kProduct.name, kFeatures),
      effect_interface_(effect) {
    description_.version_number = kYVersionNumber;
    if (!LoadDefaultSettings() && ActivePresets().OpensFirst()) YGuardBoundary([this] { ApplyActivePreset(0); });
    current_slot_ = 0;  // whatever the default settings say
    for (YXMLItem& slot : slots_) Effect().ForgetSong(slot);
    StorePreset(initial_settings_);
    program_changed_.AddHandler(*this, [this] { DoExpectedLoad([this] { SelectSlot(program_ % kSlots); }); });
}

std::unique_ptr<YKorvaneAudioEffectPlugin> YKorvaneAudioEffectPlugin::MakeTwin() {
    auto twin = std::make_unique<YKorvaneAudioEffectPlugin>(effect_interface_, description_.product_name);
    twin->description_ = description_;
    twin->HostSetup().sample_rate = HostSetup().sample_rate;
    twin->HostSetup().forced_channels = HostSetup().forced_channels;
    twin->initial_settings_.Assign(initial_settings_);  // the user's default settings may be others by now
    std::vector<uint8_t> state;
    if (!StoreToChunk(state) || !twin->LoadFromChunk(state.data(), state.size())) {
        throw YException(YTranslate("The settings could not be copied."));
    }
    return twin;
}

// --- the slots ---

bool YKorvaneAudioEffectPlugin::SelectSlot(int32_t slot) {
    if (slot == current_slot_) return true;
    return YGuardBoundary(false, [&] {
        WhileNobodySaves([&] {
            KeepLiveSettings();
            LoadSlot(slot);
            previous_slot_ = current_slot_.Get();
            current_slot_ = slot;
        });
        SendAllValues();
        return true;
    });
}

// A project or a blend may have come back to that very slot. Then A is compared with B, and any other with A.
bool YKorvaneAudioEffectPlugin::SelectPreviousSlot() {
    if (previous_slot_ != current_slot_) return SelectSlot(previous_slot_);
    return SelectSlot(current_slot_ == 0 ? 1 : 0);
}

std::optional<int32_t> YKorvaneAudioEffectPlugin::FindUnusedSlot(int32_t first) {
    const YLockGuard no_loading(editor_lock_);
    for (int32_t slot = first; slot < kSlots; ++slot) {
        if (slot != current_slot_ && slots_[slot].IsEmpty()) return slot;
    }
    return std::nullopt;
}

void YKorvaneAudioEffectPlugin::BeginTrial() {
    const YLockGuard no_loading(editor_lock_);
    KeepLiveSettings();
    trial_ = LoadCount();
}

void YKorvaneAudioEffectPlugin::CancelTrial() {
    if (!IsTrial()) return;
    YGuardBoundary([this] {
        WhileNobodySaves([this] { LoadSlot(current_slot_); });
        SendAllValues();
    });
}

void YKorvaneAudioEffectPlugin::KeepTrial() { KeepTrialIn(current_slot_); }

void YKorvaneAudioEffectPlugin::KeepTrialIn(int32_t slot) {
    {
        const YLockGuard no_loading(editor_lock_);
        if (!IsTrial()) return;
        if (slot != current_slot_) previous_slot_ = current_slot_.Get();
        current_slot_ = slot;
        trial_.reset();
    }
    ReportValuesChanged();
}

void YKorvaneAudioEffectPlugin::KeepLiveSettings() {
    YXMLItem live;
    StorePreset(live);
    slots_[current_slot_].Take(live);
}

void YKorvaneAudioEffectPlugin::LoadSlot(int32_t slot) {
    LoadSettings(slots_[slot].IsEmpty() ? initial_settings_ : slots_[slot], kYLargestSettings);
}

// Messages that come while settings load in real time are dropped, but the last program change counts.
bool YKorvaneAudioEffectPlugin::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
    constexpr uint8_t kProgramChange = 0xC0;
    const bool used = YAudioEffectPluginToAudioPluginAdapter::ProcessMIDIEvent(offset, message);
    if ((message[0] & 0xF0) == kProgramChange) {
        program_ = message[1];
        ExpectLoad();
        program_changed_.PostOnce({});
    }
    return used;
}

// --- the clipboard ---

void YKorvaneAudioEffectPlugin::CopySettingsToClipboard() {
    YGuardBoundary([this] {
        YXMLItem settings(kClipboardName);
        StorePreset(settings);
        YClipboard::PutXML(YClipboard::RegisterFormat(kClipboardName), settings);
    });
}

void YKorvaneAudioEffectPlugin::PasteSettingsFromClipboard() {
    YXMLItem settings;
    YClipboard::GetSettings(YClipboard::RegisterFormat(kClipboardName), settings);
    LoadPreset(settings, kYLargestSettings);
}

// --- state ---

void YKorvaneAudioEffectPlugin::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (!context.store) settings_.high_quality_upsampling = true;
    YStoreAlways(context, "upsampling", settings_.upsampling);
    YStoreAlways(context, "hqupsampling", settings_.high_quality_upsampling);
    YStoreAlways(context, "AGC", settings_.gain_compensation);
    YStoreAlways(context, "Limiter", settings_.limiter);
    int32_t slot_index = current_slot_;
    YStoreAlways(context, "PresetIndex", slot_index);
    if (!context.store) {
        settings_.upsampling = std::clamp(settings_.upsampling, 1, kMaxUpsampling);
        current_slot_ = std::clamp(slot_index, 0, kSlots - 1);
    }
    for (int32_t i = 0; i < kSlots; ++i) {
        if (i == current_slot_) continue;
        const YString name = "Preset" + YString::FromInt(i);
        if (context.store) {
            item.GetOrAddSubItem(name)->MergeAttributes(slots_[i]);
        } else {
            slots_[i].Clear();
            const YXMLItem* slot = item.FindSubItem(name);
            if (slot && slot->Measure().FitsInto(kYLargestSettings)) slots_[i].MergeAttributes(*slot);
        }
    }
    YAudioEffectPluginToAudioPluginAdapter::Store(context);
}

void YKorvaneAudioEffectPlugin::StoreSettings(const YStoreContext& context) {
    if (context.store && IsTrial()) return context.item->MergeAttributes(slots_[current_slot_]);
    YAudioEffectPluginToAudioPluginAdapter::StoreSettings(context);
}
