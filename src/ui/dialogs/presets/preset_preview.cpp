/*
 * Makes what a list or menu row shows for a preset. With a paint function the preset is
 * decompressed and drawn into a bitmap at the style's scale; without one, its name is set as a
 * line of text. Both get a border of their own.
 */
#include "ui/dialogs/presets/preset_preview.h"

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "base/presets/preset_tree.h"
#include "ui/controls/rows/row_item.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/gui/control/control.h"
#include "ui/gui/drawer_using_style.h"

namespace {

constexpr YSize kPictureBorder{1, 1}, kNameBorder{3, 3};

YContent WithBorder(YContent content, YSize border) {
    YContentData& data = content.Edit();
    data.border = border;
    data.own_border_x = data.own_border_y = true;
    return content;
}

YContent MakePicture(const YXMLItem& preset, const YPresetPreview& preview, YControl& control) {
    YStyle& style = control.GetStyle();
    const YSize size{style.ScaleX(preview.size.width), style.ScaleY(preview.size.height)};
    const auto picture = std::make_shared<YBitmap>(size, kYTransparent);
    // The transparent bitmap exists before anything in here can fail, so the row keeps its size
    // even then.
    YGuardBoundary([&] {
        YXMLItem settings;
        YDecompressPreset(preset, settings);
        YDrawerUsingStyle<YDrawerToYBitmap> drawer(YStyleBinding(control), *picture);
        preview.paint(settings, drawer, YRect::Of(size));
    });

    // The content is built on a raw pointer; the attachment shares ownership, so the bitmap lives
    // as long as the content.
    YContent content(picture.get());
    content.Edit().attachment = picture;
    return content;
}

}  // namespace

YContent YMakePresetEntry(const YXMLItem& preset, const YPresetPreview& preview, YControl& control) {
    if (preview.paint) return WithBorder(MakePicture(preset, preview, control), kPictureBorder);
    const YString name = YGetPresetName(preset);
    return WithBorder(YLineOfText(name.IsEmpty() ? YTranslate("Unnamed preset") : name), kNameBorder);
}
