#include "base/presets/preset_info.h"

void YPresetInfo::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (context.store) {
        if (id.IsEmpty())
            item.RemoveAttribute("CurrentPresetID");
        else
            item.SetAttribute("CurrentPresetID", id);
        return;
    }
    id = item.GetAttribute("CurrentPresetID");
    if (item.HasAttribute("CurrentPresetName")) {  // of older versions
        name = item.GetCachedAttribute();
    } else {
        const std::u16string path = id.UTF16();
        name = YString(std::u16string_view(path).substr(path.rfind(u'~') + 1));
    }
}
