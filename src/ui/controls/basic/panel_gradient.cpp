#include "ui/controls/basic/panel_gradient.h"

#include "ui/gui/style.h"

namespace {

YColor ColorOf(YDrawer& drawer, YPanelGradient::Shade shade) {
    const auto scaled = [&](uint8_t channel) {
        return static_cast<uint8_t>(std::clamp(channel * shade.brightness, 0.f, 255.f));
    };
    const YColor color = drawer.GetColor(shade.color);
    return YColor::FromRGB(scaled(color.r), scaled(color.g), scaled(color.b), color.a);
}

}  // namespace

YPanelGradient::YPanelGradient(YControl* parent, const YString& id, YContent content)
    : YStatic(parent, id, std::move(content)) {
    layout_ratio = {100, 100};
    SetControlType(YControlType::NoBackground);
}

void YPanelGradient::Paint(YDrawer& drawer) {
    YRect rect = GetStyle().ComputeClientRects(*this).client;
    const auto draw_line = [&](const std::optional<Shade>& line, YPoint from, YPoint to) {
        if (line) drawer.Line(from, to, {ColorOf(drawer, *line)});
        return line.has_value();
    };
    if (draw_line(left_line, rect.TopLeft(), rect.BottomLeft())) ++rect.left;
    if (draw_line(top_line, rect.TopLeft(), rect.TopRight())) ++rect.top;
    if (draw_line(right_line, rect.TopRight(), rect.BottomRight())) --rect.right;
    if (draw_line(bottom_line, rect.BottomLeft(), rect.BottomRight())) --rect.bottom;

    const auto opaque = [&](YColor own, Shade shade) { return (own.a ? own : ColorOf(drawer, shade)).WithAlpha(255); };
    drawer.FillRectangleGradient(rect, opaque(own_top, top), opaque(own_bottom, bottom), YGradientDirection::Vertical,
                                 YColorOp::Alphablend);
    YStatic::Paint(drawer);
}

bool YPanelGradient::OnMessage(const YSystemEvent& event) {
    if (event.kind != YSystemEvent::LeftButtonDown) return YStatic::OnMessage(event);
    OnClicked();
    return false;
}

YStdCursor YPanelGradient::GetCursorAt(YPoint point, YCursor*& own) {
    return flags.passive ? YStatic::GetCursorAt(point, own) : YStdCursor::Link;
}

YPanelGradientBlack::YPanelGradientBlack(YControl* parent, const YString& id, YContent content)
    : YPanelGradient(parent, id, std::move(content)) {
    own_top = YColor::Grey(0x40);
    own_bottom = kYBlack;
}

YPanelGradientRed::YPanelGradientRed(YControl* parent, const YString& id, YContent content)
    : YPanelGradientBlack(parent, id, std::move(content)) {
    own_top = YColor::FromRGB(0x80, 0, 0);
}
