/*
 * Adds the shared processing settings and the preset slots to what the adapter saves in a project.
 * One Store serves both directions, so the order of its steps has to suit reading as well as
 * writing.
 */
#include "formats/shell/korvane_plugin.h"

#include <algorithm>

#include "core/module_identity.h"
#include "streams/xml/store_values.h"

constexpr YProductIdentity kProduct{"Korvane Veltrim", "DocEffects"};

// Hosts know the parameters by their place in the list: this never changes.
constexpr YPluginFeatures kFeatures{.multi_parameters = 4, .controllers = 32, .note_controllers = 32, .presets = true};

YKorvaneAudioEffectPlugin::YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition)
    : YAudioEffectPluginToAudioPluginAdapter(effect, edition, kProduct.name, kFeatures) {
    YSetProductIdentity(kProduct);
    description_.version_number = 0x80600;
    LoadDefaultSettings();
    current_slot_ = 0;  // whatever the default settings say
}

void YKorvaneAudioEffectPlugin::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    // Set before the attribute is read, so that a value from an earlier project does not linger
    // where it is missing.
    if (!context.store) settings_.high_quality_upsampling = true;
    YStoreAlways(context, "upsampling", settings_.upsampling);
    YStoreAlways(context, "hqupsampling", settings_.high_quality_upsampling);
    YStoreAlways(context, "AGC", settings_.gain_compensation);
    YStoreAlways(context, "Limiter", settings_.limiter);
    YStoreAlways(context, "PresetIndex", current_slot_);
    settings_.upsampling = std::clamp(settings_.upsampling, 1, 4);
    // A project may hold any number: 9 becomes slot 7. This has to come before the loop, which
    // compares with the slot.
    current_slot_ = std::clamp(current_slot_, 0, kSlots - 1);
    for (int32_t i = 0; i < kSlots; ++i) {
        // The current slot's settings are the live ones, so they get no "Preset" item.
        if (i == current_slot_) continue;
        const YString name = "Preset" + YString::FromInt(i);
        if (context.store) {
            item.GetOrAddSubItem(name)->MergeAttributes(slots_[i]);
        } else {
            // Without this, a slot that the project lacks would keep its former settings.
            slots_[i].Clear();
            if (const YXMLItem* slot = item.FindSubItem(name)) slots_[i].MergeAttributes(*slot);
        }
    }
    YAudioEffectPluginToAudioPluginAdapter::Store(context);
}
