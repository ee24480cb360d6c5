// From the back: axes and grid, the graphs, the readout, the zoom rectangle.

#include "ui/graphics/contrast.h"
#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr uint8_t kAxisLineAlpha = 48, kBoxFillAlpha = 200, kSelectionFillAlpha = 50;
constexpr int kBoxPadding = 2, kPointerDistance = 20;

YColor TextColorOr(YColor color, YDrawer& drawer) {
    if (color.a != 0) return color;
    color = drawer.GetColor(YStdColor::Shape);
    color.ToContrastColor();
    return color;
}

YColor GreyAgainst(YColor color) {
    color.ToContrastColor();
    return YColor::Grey(YLuminance(color), color.a);
}

// At a distance right of the anchor, or left of it where the plot ends; within the plot's top and bottom.
YRect PlaceBox(YSize size, YPoint anchor, int distance, const YRect& plot) {
    const int top = std::max(std::min(anchor.y, plot.bottom - size.height), plot.top + 1);
    const YRect box = YRect::At({std::max(anchor.x, plot.left) + distance, top}, size);
    return box.right < plot.right ? box
                                  : box.MovedTo({std::min(anchor.x, plot.right) - distance - size.width + 1, top});
}

}  // namespace

void YGraphEditor::Paint(YDrawer& drawer) {
    if (plot_.IsEmpty()) return;
    const YWeak alive(this);
    OnPaint.Raise({.sender = this});
    if (!alive) return;
    PaintAxes(drawer);

    hint_ = {};
    for (const bool top_layer : {false, true}) {
        for (size_t i = graphs_.size(); i-- > 0;) {
            if (graphs_[i]->top_layer == top_layer && !graphs_[i]->overlay_) PaintGraph(*graphs_[i], drawer);
        }
    }
    PaintReadout(drawer);
    if (gesture_ == Gesture::ZoomRectangle) {
        YDrawSelectionRectangle(drawer, fractions_.ToPixel(drag_start_), fractions_.ToPixel(drag_end_),
                                YStdColor::Blue);
    }
}

void YGraphEditor::PaintAxes(YDrawer& drawer) {
    const YColor color = GetStyleColor(YStdColor::Shape);
    if (show_axis_lines) {
        const YLineStyle line = {color.Faded(kAxisLineAlpha)};
        drawer.Line(plot_.BottomLeft(), plot_.BottomRight(), line);
        drawer.Line(plot_.TopLeft(), plot_.BottomLeft(), line);
    }
    x_axis.Paint(drawer, {GetRectangle(), plot_, view_.x, y_axis.label_spacing}, color);
    y_axis.Paint(drawer, {GetRectangle(), plot_, view_.y, x_axis.label_spacing}, color);
    right_axis.label_spacing = y_axis.label_spacing;
    right_axis.Paint(drawer, {GetRectangle(), plot_, view_.y, x_axis.label_spacing}, color);
}

void YGraphEditor::PaintGraph(YGraph& graph, YDrawer& drawer) {
    if (graph.visible && UpdateMapping(graph)) graph.Paint(*this, drawer);
}

void YGraphEditor::SetHint(YString text, YColor color, std::optional<YPoint> place) {
    hint_ = {std::move(text), color, place};
}

void YGraphEditor::PaintReadout(YDrawer& drawer) {
    if (!hint_.text.IsEmpty()) return DrawValueReadout(drawer, hint_.text, hint_.color, hint_.place);
    if (!show_value_readout || !fractions_.IsValid()) return;
    const YPoint pointer = GetMousePositionInControl();
    if (!plot_.Contains(pointer)) return;
    const YPointF at = ToFractions(pointer);
    DrawValueReadout(drawer, GetValueText({x_axis.range.At(at.x), y_axis.range.At(at.y)}),
                     drawer.GetColor(YStdColor::Shape));
}

void YGraphEditor::DrawValueReadout(YDrawer& drawer, const YString& text, YColor color, std::optional<YPoint> place) {
    YFont& own_font = GetFont();
    const YSize size = own_font.MeasureText(text) + YSize{2 * kBoxPadding, 2 * kBoxPadding};
    const YPoint beside_pointer = GetMousePositionInControl() - YPoint{0, size.height / 2};
    const int distance = std::max(drawer.ScaleX(kPointerDistance), kPointerDistance);  // the pointer doesn't shrink
    const YRect box = place ? PlaceBox(size, *place, 0, plot_) : PlaceBox(size, beside_pointer, distance, plot_);
    color = TextColorOr(color, drawer);
    DrawLabelBox(drawer, text, color, GreyAgainst(color), own_font, box);
}

void YGraphEditor::DrawLabelBox(YDrawer& drawer, const YString& text, YColor text_color, YColor box_color, YFont& font,
                                const YRect& box) {
    drawer.Rectangle(box, box_color, YColorOp::Alphablend);
    drawer.FillRectangle(box.Deflated(1), box_color.Faded(kBoxFillAlpha), YColorOp::Alphablend);
    drawer.AlignedTextOut(font, box.Deflated(kBoxPadding), text, TextLeft | TextTop, TextColorOr(text_color, drawer));
}

void YDrawSelectionRectangle(YDrawer& drawer, YPoint a, YPoint b, YStdColor style_color) {
    const YColor color = drawer.GetColor(style_color);
    drawer.FillRectangle(YRect::Between(a, b), color.Faded(kSelectionFillAlpha), YColorOp::Alphablend);
    drawer.Rectangle(YRect::Between(a, b), color.WithAlpha(255), YColorOp::Alphablend);
}
