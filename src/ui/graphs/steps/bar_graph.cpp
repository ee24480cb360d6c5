#include "ui/graphs/steps/bar_graph.h"

#include <bit>
#include <cmath>

#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr uint8_t kBarAlphas[2][2] = {{100, 80}, {180, 150}};  // plain or an octave; even or odd
constexpr uint8_t kOctaveBandAlpha = 50;
constexpr int kMinOutlinedWidth = 3;

// Bars share out the pixels of the plot, so unlike a curve's values theirs run from edge to edge of those.
class BarGeometry {
public:
    BarGeometry(const YGraphEditor& editor, int count, YGraphRange range)
        : plot_(editor.Plot()),
          bars_(YGraphRange{0, 1.0 * count}.Part(editor.View().x)),
          values_(range.Part(editor.View().y)) {}

    bool IsUsable() const { return bars_.Span() > 0 && bars_.Span() <= plot_.Width(); }  // a pixel for each bar

    int LeftOf(int bar) const {
        return plot_.left + Pixels((bar - bars_.min) * plot_.Width() / bars_.Span(), plot_.Width());
    }
    int RowOf(double value) const {
        return std::clamp(plot_.bottom - Pixels(values_.FractionOf(value) * plot_.Height(), plot_.Height()), plot_.top,
                          plot_.bottom);
    }
    int BarAt(int x) const { return YPointF::Truncate(bars_.min + (x - plot_.left) * bars_.Span() / plot_.Width()); }
    double ValueAt(double y) const { return values_.At(1 - (y - plot_.top) / plot_.Height()); }

private:
    static int Pixels(double distance, int size) {
        return static_cast<int>(YGraphRange{-2, size + 2.0}.Clamp(distance));
    }

    YRect plot_;
    YGraphRange bars_, values_;  // the visible ones
};

}  // namespace

int YBarGraph::Count() const { return count ? std::clamp(*count, 0, static_cast<int>(values.size())) : 0; }

void YBarGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    const BarGeometry geometry(editor, Count(), range);
    const YRect& plot = editor.Plot();
    const YClipScope clip(drawer, plot);
    if (!clip || !geometry.IsUsable()) return;

    const YColor own = GetColor(drawer), band = drawer.GetColor(YStdColor::Blue).Faded(kOctaveBandAlpha);
    for (int i = 0; i < Count(); ++i) {
        const auto [top, bottom] = std::minmax({geometry.RowOf(values[i]), geometry.RowOf(base)});
        const YRect bar = {geometry.LeftOf(i), top, geometry.LeftOf(i + 1) - 1, bottom};
        if (bar.IsEmpty()) continue;
        const bool octave = mark_octaves && std::has_single_bit(i + 1u), wide = bar.Width() >= kMinOutlinedWidth;
        drawer.FillRectangle(bar, enabled && !wide ? own : own.Faded(kBarAlphas[octave][i % 2]), YColorOp::Alphablend);
        if (enabled && wide) drawer.Rectangle(bar, own, YColorOp::Alphablend);
        if (octave) drawer.FillRectangle({bar.left, plot.top, bar.right, plot.bottom}, band, YColorOp::Alphablend);
    }
}

bool YBarGraph::OnMessage(YGraphEditor& editor, const YSystemEvent& event) {
    const bool moved = event.kind == YSystemEvent::MouseMove;
    const bool sets = event.kind == YSystemEvent::LeftButtonDown || (moved && editor.mouse.left_pressed);
    const bool resets = event.kind == YSystemEvent::RightButtonDown || (moved && editor.mouse.right_pressed);
    const BarGeometry geometry(editor, Count(), range);
    if (!(sets || resets) || !geometry.IsUsable()) return false;

    // The pointer of a quick stroke is reported only every few bars. Those between lie on its way.
    const YPoint to = event.position;
    const YPoint from = moved ? stroke_ : to;
    stroke_ = to;
    const int start = geometry.BarAt(from.x), end = geometry.BarAt(to.x);
    const auto [first, last] = std::minmax(start, end);
    for (int i = std::max(first, 0); i <= std::min(last, Count() - 1); ++i) {
        const double way = i == end ? 1 : 1.0 * (i - start) / (end - start);
        if (on_touch) on_touch(i);
        values[i] = static_cast<float>(sets ? Snapped(geometry.ValueAt(std::lerp(from.y, to.y, way))) : base);
        OnItemChanged.Post({.sender = this, .item = i});
    }
    RequestPaint();
    return true;
}

double YBarGraph::Snapped(double value) const {
    value = range.Clamp(value);
    if (levels <= 1) return value;
    return range.At(std::floor(range.FractionOf(value) * (levels - 1) + 0.5) / (levels - 1));
}
