#include "formats/shell/korvane_plugin.h"

#include <algorithm>

YKorvaneAudioEffectPlugin::YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition) {
    version_text_ = "8.06";
    version_number_ = 0x80600;
    product_page_ = "/plugins/product.php?id=Veltrim";  // on the maker's server, which is a setting
    Initialize(effect, {edition, "Veltrim", edition});
    StoreSettings({true, &slots_[0]});
}

void YKorvaneAudioEffectPlugin::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    const auto store = [&](const YString& name, int32_t value, int32_t missing) {
        if (context.store) item.SetAttributeInt(name, value);
        return item.HasAttribute(name) ? static_cast<int32_t>(item.GetCachedAttribute().ToInteger()) : missing;
    };
    upsampling_ = std::clamp(store("upsampling", upsampling_, upsampling_), 1, 4);
    high_quality_upsampling_ = store("hqupsampling", high_quality_upsampling_, 1) != 0;
    gain_compensation_ = store("AGC", gain_compensation_, gain_compensation_) != 0;
    limiter_ = store("Limiter", limiter_, limiter_) != 0;
    current_slot_ = std::clamp(store("PresetIndex", current_slot_, current_slot_), 0, kSlots - 1);
    for (int32_t i = 0; i < kSlots; ++i) {
        if (i == current_slot_) continue;
        const YString name = "Preset" + YString::FromInt(i);
        if (context.store) {
            YXMLItem* slot = item.GetOrAddSubItem(name);
            slot->Clear();
            slot->MergeAttributes(slots_[i]);
        } else {
            slots_[i].Clear();
            if (const YXMLItem* slot = item.FindSubItem(name)) slots_[i].MergeAttributes(*slot);
        }
    }
    YAudioEffectPluginToAudioPluginAdapter::Store(context);
}
