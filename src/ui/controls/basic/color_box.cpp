#include "ui/controls/basic/color_box.h"

#include "ui/graphics/contrast.h"

YColorBox::YColorBox(YControl* parent, const YString& id, YContent content)
    : YControlContent(parent, id, std::move(content)) {
    flags.tab_stop = false;
    flags.passive = true;
    SetControlType(YControlType::NoBackground);
    ApplyStyleDefaultSizes();
}

YSize YColorBox::GetMinimalSize() { return GetContent().IsEmpty() ? YSize{1, 1} : YControlContent::GetMinimalSize(); }

void YColorBox::Paint(YDrawer& drawer) {
    const YColor ground = YBlackOrWhiteAgainst(drawer.GetColor(YStdColor::Text));
    flags.inverted = false;  // a swatch shows its colour whatever it lies on
    const YRect rect = GetRectangle().Deflated(inset);
    const uint8_t style_opacity = drawer.GetColor(YStdColor::Shape).a;
    const YColor fill = (own_color.a ? own_color : drawer.GetColor(color)).Faded(opacity).Faded(style_opacity);
    if (corner_radius != 0) {
        drawer.FillRoundRectangle(rect, corner_radius, fill, YColorOp::Alphablend);
    } else {
        drawer.FillRectangle(rect, fill, YColorOp::Alphablend);
    }
    if (GetContent().IsEmpty()) return;
    constexpr uint8_t kLightestUnderLightText = 100;
    flags.inverted = YLuminance(YMixColors(ground, fill, fill.a)) > kLightestUnderLightText;
    YControlContent::Paint(drawer);
}
