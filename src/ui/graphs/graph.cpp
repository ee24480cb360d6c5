#include "ui/graphs/graph.h"

#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

YGraph::~YGraph() {
    if (editor_) editor_->RemoveGraph(*this);
}

void YGraph::RequestPaint() const {
    if (!editor_) return;
    if (overlay_) {
        overlay_->Invalidate();
    } else {
        editor_->RequestPaint();
    }
}

bool YGraph::IsInPlot(YPointF value) const { return !editor_ || editor_->Plot().Contains(mapping_.ToPixel(value)); }

double YGraph::SnapPixelX(double x) const {
    if (!editor_) return x;
    const double fraction = ranges.x.FractionOf(mapping_.X().ToValue(x));
    return mapping_.X().ToPixelF(ranges.x.At(editor_->SnapX(fraction)));
}

YPointF YGraph::DragWay(YPoint from, YPoint to, double fine_step) const {
    if (fine_step == 0) return mapping_.ToValue(to) - mapping_.ToValue(from);
    const YPoint way = to - from;
    return {way.x * fine_step * ranges.x.Span(), -way.y * fine_step * ranges.y.Span()};
}

YColor YGraph::GetColor(YDrawer& drawer) const {
    const YColor base = color.a != 0 ? color : drawer.GetColor(style_color);
    return base.WithAlpha(static_cast<uint8_t>(YGraphRange{1, 255}.Clamp(base.a * opacity)));
}
