#include "ui/controls/basic/control_content.h"

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/drawer_using_style.h"

namespace {

std::shared_ptr<YAlphaMask> RenderUpwards(YFont& font, const YString& text) {
    const YSize size = font.MeasureText(text).Max({1, 1});
    YBitmap bitmap;
    bitmap.SetSize(size);
    std::ranges::fill(bitmap.EditPixels(), kYTransparent);
    YDrawerToYBitmap(bitmap).AlignedTextOut(font, YRect::Of(size), text, TextCenter | TextVCenter | TextSingleLine,
                                            kYWhite, YColorOp::Alphablend);

    auto mask = std::make_shared<YAlphaMask>(size.Transposed());
    for (int x = 0; x < size.width; ++x) {
        uint8_t* row = mask->EditRow(size.width - 1 - x);
        for (int y = 0; y < size.height; ++y) row[y] = bitmap.Pixel({x, y}).Brightness();
    }
    return mask;
}

}  // namespace

YControlContent::YControlContent(YControl* parent, const YString& id, YContent content)
    : YControl(parent, id), content_(std::move(content)) {}

void YControlContent::SetContent(YContent content) {
    ReplaceContent(std::move(content));
    InvalidateRect(GetVisibleRect());
}

void YControlContent::ReplaceContent(YContent content) {
    content_ = std::move(content);
    OnContentChanged(content_);
}

void YControlContent::SetVerticalText(const YString& text) {
    vertical_text_ = text;
    vertical_text_rendered_ = false;
}

void YControlContent::RenderVerticalText() {
    if (vertical_text_.IsEmpty() || std::exchange(vertical_text_rendered_, true)) return;
    const auto mask = RenderUpwards(GetFont(), vertical_text_);
    content_ = YContent(mask.get());
    content_.Edit().attachment = mask;
}

void YControlContent::SetWhiteWithBorders(int border) {
    YContentData& data = content_.Edit();
    data.color = kYExplicitColor;
    data.explicit_color = kYWhite;
    data.border = {border, border};
    data.own_border_x = data.own_border_y = true;
}

void YControlContent::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    content_.LoadFromXml(element);
}

void YControlContent::ReleaseRenderData() {
    YControl::ReleaseRenderData();
    vertical_text_rendered_ = false;
}

YSize YControlContent::GetMinimalSize() {
    RenderVerticalText();
    YMeasuringDrawer drawer(*this);
    const YContent content = GetContent();
    return flags.plastic ? YSize{content.GetWidth(drawer), content.GetHeight(drawer)} : content.ComputeSize(drawer);
}

int32_t YControlContent::ComputePlasticSize(YPlastic direction, int32_t given) {
    YMeasuringDrawer drawer(*this);
    return direction == YPlastic::WidthForHeight ? GetContent().GetWidthForHeight(drawer, given)
                                                 : GetContent().GetHeightForWidth(drawer, given);
}

bool YControlContent::PaintBackground(YDrawer& drawer) {
    if (GetControlType() != YControlType::Empty && GetControlType() != YControlType::NoBackground) {
        return YControl::PaintBackground(drawer);
    }
    if (flags.highlight) {
        YColor color = drawer.GetColor(YStdColor::Shape);
        color.ToContrastColor();
        drawer.FillRectangle(YRect::Of(GetShownSize()), color, YColorOp::Alphablend);
    }
    return true;
}

YRect YControlContent::GetContentPaintRect() const {
    YRect rect = GetRectangle();
    GetStyle().AdjustContentRect(*this, rect);
    return rect;
}

void YControlContent::Paint(YDrawer& drawer) {
    RenderVerticalText();
    GetContent().Paint(drawer, GetContentPaintRect());
}

void YPrepareValueButtonLayout(YControlContent& control) {
    control.layout_ratio.width = 100;
    control.layout_placement = YAlignment::Center;
    control.GetContentObject().Edit().text_flags = TextCenter | TextVCenter | TextSingleLine;
}
