#include "ui/graphs/function_graph.h"

#include <cmath>

#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr uint8_t kFaintAlpha = 32, kBarFootAlpha = 100;
constexpr int kBandThickness = 2;  // pixels, by which the second curve is raised: a band of no width still shows
constexpr int kBarDistance = 2;
constexpr size_t kChord = 2;  // points to either side that give a curve's direction

void Unroll(YArrayGraph::Ring ring, std::vector<float>& points) {
    points.assign(std::max<size_t>(ring.values.size(), 1), 0);
    std::ranges::rotate_copy(ring.values, ring.values.begin() + (ring.start < ring.values.size() ? ring.start : 0),
                             points.begin());
}

// A line made of several that run side by side, a pixel apart: the software drawer has no wide ones.
void PaintStrands(YDrawer& drawer, std::span<const YPointF> curve, YLineStyle style, int count,
                  std::vector<YPointF>& strand) {
    if (count == 1 || curve.size() < 2) return drawer.PaintHorizontalPolyLine(curve, style, {});
    strand.resize(curve.size());
    for (int k = 0; k < count; ++k) {
        const double distance = k - (count - 1) / 2.0;
        for (size_t i = 0; i < curve.size(); ++i) {
            const YPointF &before = curve[i - std::min(i, kChord)],
                          &after = curve[std::min(i + kChord, curve.size() - 1)];
            const double dx = after.x - before.x, dy = after.y - before.y;
            const double scale = distance / std::sqrt(dx * dx + dy * dy);
            strand[i] = {curve[i].x - dy * scale, curve[i].y + dx * scale};
        }
        drawer.PolyLineF(strand, style, {});
    }
}

}  // namespace

void YColumnGraph::PaintColumns(YGraphEditor& editor, YDrawer& drawer, std::span<const float> values,
                                std::span<const float> second_values) {
    const YRect& plot = editor.Plot();
    const YClipScope clip(drawer, plot);
    if (!clip) return;

    const bool band = !second_values.empty();
    const size_t count =
        std::min<size_t>({values.size(), (band ? second_values : values).size(), size_t(plot.Width())});
    const auto trace = [&](std::span<const float> heights, int raised, std::vector<YPointF>& curve) {
        curve.resize(count);
        for (size_t i = 0; i < count; ++i) {
            curve[i] = {static_cast<double>(plot.left + i),
                        Mapping().Y().ToPixelF(ranges.y.Clamp(heights[i])) - raised};
        }
    };
    trace(values, 0, curve_);
    if (band) trace(second_values, kBandThickness, second_curve_);

    using Mode = YDrawingMode;
    const YColor line_color = GetColor(drawer);
    if (drawing_mode & (Mode::FaintFill | Mode::Fill | Mode::OpaqueFill)) {
        uint8_t alpha = 255;
        if (drawing_mode & Mode::Fill) alpha = fill_alpha;
        if (drawing_mode & Mode::FaintFill) alpha = kFaintAlpha;
        const YColor fill = line_color.Faded(alpha);
        if (band) {
            drawer.PaintHorizontalGraph(curve_, second_curve_, fill, YColorOp::Alphablend, {});
        } else {
            drawer.PaintHorizontalGraph(curve_, Mapping().Y().ToPixel(baseline), fill, YColorOp::Alphablend, {});
        }
    }
    if (drawing_mode & Mode::HeavyLine && !band) {
        // A graphics card leaves gaps between the many short pieces of a thin curve.
        const YLineStyle line = {line_color, YColorOp::Alphablend, 2};
        PaintStrands(drawer, curve_, line, std::max(drawer.ScaleY(2), 2), strand_);
    } else if (drawing_mode & (Mode::ThinLine | Mode::ThickLine | Mode::HeavyLine)) {
        int width = 3;
        if (drawing_mode & Mode::ThickLine) width = 2;
        if (drawing_mode & Mode::ThinLine) width = 1;
        const YLineStyle line = {line_color, YColorOp::Alphablend, width};
        const int strands = std::max(drawer.ScaleY(1), 1);
        PaintStrands(drawer, curve_, line, strands, strand_);
        if (band) PaintStrands(drawer, second_curve_, line, strands, strand_);
    }
}

void YFunctionGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (bar_count > 0) return PaintBars(editor, drawer);
    const YRect& plot = editor.Plot();
    if (!plot.Intersects(drawer.GetClipRectangle())) return;
    values_.resize(plot.Width());
    for (int i = 0; i < plot.Width(); ++i) {
        values_[i] = static_cast<float>(ranges.y.Clamp(Evaluate(Mapping().X().ToValue(plot.left + i))));
    }
    PaintColumns(editor, drawer, values_);
}

void YFunctionGraph::PaintBars(YGraphEditor& editor, YDrawer& drawer) {
    const YClipScope clip(drawer, editor.Plot());
    if (!clip) return;
    const YColor head = GetColor(drawer);
    const auto x_at = [&](double bars) { return ranges.x.At(bars / bar_count); };
    const int foot = Mapping().Y().ToPixel(baseline);
    int left = Mapping().X().ToPixel(x_at(0));
    for (int bar = 1; bar <= bar_count; ++bar) {
        const int right = Mapping().X().ToPixel(x_at(bar));
        const int top = Mapping().Y().ToPixel(ranges.y.Clamp(Evaluate(x_at(bar - 0.5))));
        drawer.FillRectangleGradient({left, std::min(top, foot), right, std::max(top, foot)}, head,
                                     head.Faded(kBarFootAlpha), YGradientDirection::Vertical, YColorOp::Alphablend);
        left = right + kBarDistance;
    }
}

void YArrayGraph::UpdatePoints(Ring source) { Unroll(source, points); }

void YArrayGraph::UpdatePoints(Ring source, Ring second_source) {
    Unroll(source, points);
    Unroll(second_source, second_points);
}
