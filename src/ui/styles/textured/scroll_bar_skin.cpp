#include "ui/styles/textured/scroll_bar_skin.h"

#include "ui/controls/scrolling/scroll_bar.h"

YScrollBarSkin::YScrollBarSkin(const YSkinReader& reader, const YXMLItem& section)
    : image(reader.LoadChild(section, "image")),
      locator(reader.LoadChild(section, "locator")),
      arrow_size(YReadRequiredPixels(section, "arrowsize")) {
    if (section.FindSubItem("imagedark")) image_dark = reader.LoadChild(section, "imagedark");
    if (section.FindSubItem("locatordark")) locator_dark = reader.LoadChild(section, "locatordark");
}

void YScrollBarSkin::Paint(YControl& control, YDrawer& drawer) const {
    const bool dark = control.Parent() && control.Parent()->GetStyleColor(YStdColor::Shape).Brightness() < 128;
    const YDrawState state = control.GetDrawState();
    const YRect whole = YRect::Of(control.GetShownSize());
    const YElementSet& track_image = dark && image_dark ? *image_dark : image;
    track_image.Draw(drawer, whole, state);

    auto* bar = dynamic_cast<YScrollBar*>(&control);
    if (!bar) return;
    const auto [start, end] = bar->ComputeThumb(arrow_size, locator.ImageSize().height);
    const YRect thumb = bar->IsVertical() ? YRect{0, start, whole.right, end} : YRect{start, 0, end, whole.bottom};
    const YElementSet& thumb_image = dark && locator_dark ? *locator_dark : locator;
    thumb_image.Draw(drawer, thumb, state);
}
