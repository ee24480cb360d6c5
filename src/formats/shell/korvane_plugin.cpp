#include "formats/shell/korvane_plugin.h"

#include <algorithm>

#include "streams/xml/store_values.h"

YKorvaneAudioEffectPlugin::YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition)
    : YAudioEffectPluginToAudioPluginAdapter(effect, edition, "Korvane Veltrim") {
    version_number_ = 0x80600;
    LoadDefaultSettings();
    current_slot_ = 0;  // whatever the default settings say
}

void YKorvaneAudioEffectPlugin::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (!context.store) high_quality_upsampling_ = true;
    YStoreAlways(context, "upsampling", upsampling_);
    YStoreAlways(context, "hqupsampling", high_quality_upsampling_);
    YStoreAlways(context, "AGC", gain_compensation_);
    YStoreAlways(context, "Limiter", limiter_);
    YStoreAlways(context, "PresetIndex", current_slot_);
    upsampling_ = std::clamp(upsampling_, 1, 4);
    current_slot_ = std::clamp(current_slot_, 0, kSlots - 1);
    for (int32_t i = 0; i < kSlots; ++i) {
        if (i == current_slot_) continue;
        const YString name = "Preset" + YString::FromInt(i);
        if (context.store) {
            item.GetOrAddSubItem(name)->MergeAttributes(slots_[i]);
        } else {
            slots_[i].Clear();
            if (const YXMLItem* slot = item.FindSubItem(name)) slots_[i].MergeAttributes(*slot);
        }
    }
    YAudioEffectPluginToAudioPluginAdapter::Store(context);
}
