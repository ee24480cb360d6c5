#include "ui/styles/textured/knob_skin.h"

#include <numbers>

#include "ui/controls/values/control_value.h"

using std::numbers::pi;

namespace {

YRect CenteredOn(YPoint center, YSize size) {
    return YRect::At(center - YPoint{size.width / 2, size.height / 2}, size);
}

// Halves what is left over: the center of an even height lies above its middle.
int CenteredTop(const YRect& room, int height) { return room.top + (room.Height() - height) / 2; }

YSize FitInto(YSize image, YSize room) {
    if (image.IsEmpty() || room.IsEmpty()) return image;
    // In whole numbers, so that a square image fills a square room to the last pixel.
    const int64_t height_at_full_width = int64_t{image.height} * room.width / image.width;
    if (height_at_full_width <= room.height) return {room.width, static_cast<int>(height_at_full_width)};
    return {static_cast<int>(int64_t{image.width} * room.height / image.height), room.height};
}

}  // namespace

YKnobSkin::YKnobSkin(const YSkinReader& reader, const YXMLItem& section)
    : zoom_(reader.zoom),
      image_(reader.LoadChild(section, "image")),
      value_button_(reader.LoadValueButton(section)),
      film_strip_(YReadByte(section, "enablemultiimage")),
      base_angle_(YReadReal(section, "baseangle", pi / 4)),
      pointer_ratio_(std::clamp(YReadReal(section, "selectorratio", 0.5), -100.0, 100.0)),
      value_button_offset_{YReadPixels(section, "valuebuttonoffsetx"), YReadPixels(section, "valuebuttonoffsety")} {
    if (YReadByte(section, "enablepointer")) pointer_ = reader.LoadChild(section, "selector");
}

YSize YKnobSkin::FrameSize() const {
    const YSize size = image_.ImageSize();
    return film_strip_ ? YSize{size.width, size.width} : size;
}

YRect YKnobSkin::DialSquare(YSize control) const {
    const int side = zoom_.Y(FrameSize().height);
    return YRect::At({value_button_ ? 0 : (control.width - side) / 2, (control.height - side) / 2}, {side, side});
}

YRect YKnobSkin::GetContentRect(YSize control) const {
    const YRect dial = DialSquare(control);
    const YSize margin = zoom_.Of(image_.border);
    return YRect{value_button_ ? dial.right : 0, dial.top, control.width - 1, dial.bottom}.Deflated(margin.width,
                                                                                                    margin.height);
}

YSize YKnobSkin::GetOuterSize(YSize inner) const {
    const YSize dial = DialSquare({}).Size(), margin = zoom_.Of(image_.border);
    const YSize text = inner + margin + margin;
    return value_button_ ? YSize{dial.width + text.width, std::max(dial.height, text.height)} : text.Max(dial);
}

void YKnobSkin::Paint(const YControl& control, YDrawer& drawer) const {
    const auto* knob = dynamic_cast<const YControlValue*>(&control);
    const double value = knob && knob->GetValue() ? knob->GetValue()->GetNormalized() : 0;
    const YDrawState state = control.GetDrawState();
    const YRect square = DialSquare(control.GetShownSize());
    const YPoint center = square.Center();

    if (value_button_) {
        const int height = zoom_.Y(ValueButtonSize().height);
        const int top = CenteredTop(square, height) + value_button_offset_.y;
        const int left = square.right + value_button_offset_.x;
        value_button_->Draw(drawer, {left, top, control.GetShownSize().width - 1, top + height - 1}, state);
    }

    const YSize dial = FitInto(FrameSize(), square.Size());
    const YRect rect = YRect::At({square.left, CenteredTop(square, dial.height)}, {square.Width(), dial.height});
    image_.Draw(drawer, rect, state, film_strip_ ? std::optional(value) : std::nullopt);
    if (pointer_) PaintPointer(drawer, state, center, dial, value);
}

void YKnobSkin::PaintPointer(YDrawer& drawer, YDrawState state, YPoint center, YSize dial, double value) const {
    const double angle = (2 * pi - 2 * base_angle_) * value + base_angle_ - pi / 2;
    if (!std::isfinite(angle)) return;
    const YPoint on_rim = YPointF{dial.width / 2 * -std::cos(angle), dial.height / 2 * -std::sin(angle)}.Truncated();
    const YPoint place = center + (YPointF::From(on_rim) * pointer_ratio_).Truncated();
    pointer_->Draw(drawer, CenteredOn(place, pointer_->ImageSize()), state);
}
