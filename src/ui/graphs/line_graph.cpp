/*
 * Draws a vertical line at a value and lets the mouse drag it. The value passes through
 * ToNormalized and the x scale to a pixel; a drag takes the way back, with the result clamped to
 * the x range. Button down, move and up share dragging_, which also decides on the cursor and the
 * hint.
 */
#include "ui/graphs/line_graph.h"

#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr int kReach = 3;  // pixels to either side
constexpr uint8_t kAlpha = 120;

}  // namespace

// Works on the truncated pixel: a line at 100 is hit from 97 to 103.
bool YLineGraphVertical::HitTest(int x) const {
    return value && std::abs(Mapping().X().ToPixelTruncated(ToNormalized(*value)) - x) <= kReach;
}

void YLineGraphVertical::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (!value) return;
    const YRect& plot = editor.Plot();
    const int x = Mapping().X().ToPixel(ToNormalized(*value));
    if (const YClipScope clip{drawer, editor.Frame()}) {
        drawer.Line({x, plot.top}, {x, plot.bottom},
                    {GetColor(drawer).Faded(kAlpha), YColorOp::Alphablend, bold ? 3 : 1});
    }
    if (dragging_) editor.SetHint(editor.GetXValueText(*value));
}

bool YLineGraphVertical::OnMessage(YGraphEditor&, const YSystemEvent& event) {
    if (event.kind == YSystemEvent::LeftButtonDown) {
        dragging_ = HitTest(event.position.x);
        return dragging_;
    }
    if (!dragging_ || !value) return false;
    if (event.kind == YSystemEvent::LeftButtonUp) {
        dragging_ = false;
    } else if (event.kind == YSystemEvent::MouseMove) {
        *value = FromNormalized(ranges.x.Clamp(Mapping().X().ToValue(event.position.x)));
        OnChanged.Post({nullptr, this});
    } else {
        return false;
    }
    RequestPaint();
    return true;
}

void YLineGraphVertical::EndGestures(YGraphEditor&) {
    // Repaints just when a drag was under way, as the hint is set only during one.
    if (std::exchange(dragging_, false)) RequestPaint();
}

std::optional<YStdCursor> YLineGraphVertical::GetCursorAt(YGraphEditor&, YPoint point) {
    if (dragging_ || HitTest(point.x)) return YStdCursor::ArrowLR;
    return std::nullopt;
}
