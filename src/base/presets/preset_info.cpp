/*
 * Stores the identifier of a preset with its owner's settings and, on loading, derives the name
 * from it unless a stored name is there.
 */
#include "base/presets/preset_info.h"

#include "base/streams/xml/store_limited.h"

void YPresetInfo::Store(const YStoreContext& context) {
    YStoreText(context, "CurrentPresetID", id);
    if (context.store) return;
    if (context.item->HasAttribute("CurrentPresetName")) {  // of older versions
        name = context.item->GetCachedAttribute();
    } else {
        const std::u16string path = id.UTF16();
        // "Pads~Warm" gives "Warm". Without a "~", npos + 1 wraps to 0 and the whole identifier is
        // the name.
        name = YString(std::u16string_view(path).substr(path.rfind(u'~') + 1));
    }
}
