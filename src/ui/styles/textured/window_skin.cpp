/*
 * Draws the background of windows and similar controls, with an optional caption strip and a grip
 * for resizing. A YWindowSkin holds one background and three caption skins; FindCaption picks the
 * one for the control's caption type, and Paint arranges strip and background accordingly. The
 * caption's text is not drawn here. Rectangles include their right and bottom edges, which
 * explains the many subtractions of 1.
 */
#include "ui/styles/textured/window_skin.h"

#include "ui/gui/control/control.h"

namespace {

constexpr int kHighCaptionBottom = 256;  // the strip is the top of an element that is drawn this high

}  // namespace

YCaptionSkin::YCaptionSkin(const YSkinReader& reader, const YXMLItem& element)
    : strip(reader.LoadElementSet(element)),
      font(kYStdFontNames.ParseIdentifier(element.GetAttribute("captionfont"))),
      height(reader.zoom.Y(YReadRequiredPixels(element, "captionheight"))),
      image_height(reader.zoom.Y(YReadPixels(element, "captionimageheight", YReadPixels(element, "captionheight")))),
      top_border(YReadPixels(element, "topborder")),
      content_left(YReadPixels(element, "contentleftborder")),
      content_top(YReadPixels(element, "contenttopborder")),
      content_right(YReadPixels(element, "contentrightborder")),
      content_bottom(YReadPixels(element, "contentbottomborder")),
      text_offset(YReadPixels(element, "captiontextoffset")),
      black_or_white_text(YReadByte(element, "captiontextcolorbw", 1)),
      center_text(YReadByte(element, "centertext", 1)),
      background_under_caption(YReadByte(element, "backgroundundercaption")),
      paint_high_caption(YReadByte(element, "painthighcaption", 1)) {}

YRect YCaptionSkin::ContentRect(int width) const {
    // Based on the image's height, which may differ from the caption's. For a width of 200 and
    // side borders of 4, the content runs from column 4 to 195.
    return {content_left, content_top, width - 1 - content_right, image_height - 1 - content_bottom};
}

YWindowSkin::YWindowSkin(const YSkinReader& reader, const YXMLItem& section)
    : image(reader.LoadChild(section, "image")),
      small_caption(reader, YChildOrEmpty(section, "smallcaption")),
      normal_caption(reader, YChildOrEmpty(section, "normalcaption")),
      large_caption(reader, YChildOrEmpty(section, "largecaption")) {}

// Returns a pointer into this skin, which must outlive its use, or null for a type without a
// caption.
const YCaptionSkin* YWindowSkin::FindCaption(YCaptionType type) const {
    switch (type) {
        case YCaptionType::Small: return &small_caption;
        case YCaptionType::Normal: return &normal_caption;
        case YCaptionType::Large: return &large_caption;
        default: return nullptr;
    }
}

void YWindowSkin::Paint(const YControl& control, YDrawer& drawer) const {
    const YDrawState state = control.GetDrawState();
    const YRect whole = YRect::Of(control.GetShownSize());
    const YCaptionSkin* caption = FindCaption(control.GetCaptionType());
    if (!caption) return image.Draw(drawer, whole, state);

    const YRect strip{0, 0, whole.right, caption->image_height - 1};
    // Here the background begins below the strip: with an image height of 30 the strip fills rows
    // 0 to 29 and the background starts at row 30. Otherwise the background fills the whole
    // control and the strip is laid over its top.
    if (caption->background_under_caption) {
        caption->strip.Draw(drawer, strip, state);
        image.Draw(drawer, {0, caption->image_height, whole.right, whole.bottom}, state);
    } else {
        image.Draw(drawer, whole, state);
        // A high caption is drawn down to kHighCaptionBottom, and the clip cuts off all but the
        // strip's rows. The element is thus not squeezed into the strip's height.
        if (const YClipScope clip{drawer, strip}) {
            caption->strip.Draw(
                drawer, caption->paint_high_caption ? YRect{0, 0, whole.right, kHighCaptionBottom} : strip, state);
        }
    }
}

void YWindowSkin::PaintSizeGrip(const YControl& window, YDrawer& drawer) const {
    // Moves the grip inside the frame's line, by at least 2.
    const int inset = std::max(image.Normal().line_width + 1, 2);
    // At least 4 more than the inset, so the triangle cannot vanish with thin borders. For a line
    // width of 1 and borders of 3 and 5, the inset is 2 and the size 6.
    const int usual = std::max(std::min(image.border.width, image.border.height), inset + 4);
    const int size = std::max(usual, drawer.ScaleX(usual));  // as the corner that can be grabbed
    const YPoint corner = YRect::Of(window.GetShownSize()).BottomRight();
    drawer.FillTriangle(corner - YPoint{size, inset}, corner - YPoint{inset, inset}, corner - YPoint{inset, size},
                        drawer.GetColor(YStdColor::Shape).Faded(80), YColorOp::Alphablend);
}
