#include "ui/styles/textured/check_box_skin.h"

#include "ui/controls/basic/check_box.h"

YCheckBoxSkin::YCheckBoxSkin(const YSkinReader& reader, const YXMLItem& section)
    : image(reader.LoadChild(section, "image")),
      on(reader.LoadChild(section, "on")),
      off(reader.LoadChild(section, "off")),
      grayed(reader.LoadChild(section, "grayed")),
      content_space(YReadPixels(section, "contentspace")) {
    // With images for several sizes, the marks can grow with the zoom.
    const int unzoomed = YReadPixels(section, "marksize"), side = std::max(unzoomed, reader.zoom.Y(unzoomed));
    if (side <= 0) return;
    for (YElementSet* mark : {&on, &off, &grayed}) mark->elements[YElementSet::kNormal]->size = {side, side};
}

void YCheckBoxSkin::Paint(const YControl& control, YDrawer& drawer, int box_width) const {
    const YDrawState state = control.GetDrawState();
    const YSize size = control.GetShownSize();
    image.Draw(drawer, YRect::Of(size), state);

    const auto* box = dynamic_cast<const YCheckBox*>(&control);
    const YCheckBoxState checked = box ? box->GetState() : YCheckBoxState::Off;
    const int left = image.border.width;
    if (const YContent* own = box ? box->GetStateImage(checked) : nullptr) {
        return own->Paint(drawer,
                          {left, 0, left + std::max(box_width, own->ComputeSize(drawer).width), size.height - 1});
    }

    const YElementSet* mark = &on;
    if (checked == YCheckBoxState::Off) mark = &off;
    if (checked == YCheckBoxState::Grayed) mark = &grayed;
    const YSize mark_size = mark->Size();
    const YPoint place{(2 * left + box_width + 1 - mark_size.width) / 2, (size.height - mark_size.height) / 2};
    mark->GetElement(state).DrawCentered(drawer, YRect::At(place, mark_size), mark->GetAlpha(state));
}
