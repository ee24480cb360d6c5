// From the back: fill, curve, rods and points, curvature handles, the rubber band.

#include "base/core/text/format.h"
#include "base/core/text/unit_texts.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr uint8_t kLineAlpha = 200, kFillAlpha = 48;
constexpr int kPointRadius = 2, kHandleRadius = 3;
constexpr YColor kSelectedColor = YColor::FromRGB(0, 255, 0), kLockedColor = YColor::FromRGB(255, 0, 0);
constexpr YColorOp kBlend = YColorOp::Alphablend;

}  // namespace

void YEnvelopeGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (Points().empty()) return;
    computer_.Build(*envelope_);
    const YColor color = GetColor(drawer);
    if (const YClipScope clip{drawer, editor.Frame()}) PaintCurve(editor, drawer, color);
    if (!enabled || envelope_->DrawingMode) return;

    if (const YClipScope clip{drawer, editor.OverlayRect()}) PaintPoints(drawer, color.Faded(kLineAlpha));
    if (const YClipScope clip{drawer, editor.Frame()}) {
        PaintCurvatureHandles(drawer, color.Faded(kLineAlpha));
        if (drag_ && drag_->part == Part::Nothing) {
            YDrawSelectionRectangle(drawer, Mapping().ToPixelTruncated(band_start_),
                                    Mapping().ToPixelTruncated(band_end_), YStdColor::Green);
        }
    }
    if (IsDragValid()) editor.SetHint(GetDragText(editor));
}

void YEnvelopeGraph::PaintCurve(const YGraphEditor& editor, YDrawer& drawer, YColor color) {
    const YRect& plot = editor.Plot();
    samples_.clear();
    line_.clear();
    for (int x = plot.left; x <= plot.right; ++x) {
        const double value = computer_.GetValue(Mapping().X().ToValue(x));
        samples_.push_back({static_cast<double>(x), Mapping().Y().ToPixelF(value)});
        line_.push_back({static_cast<double>(x), Mapping().Y().ToPixelF(ranges.y.Clamp(value))});
    }
    if (const YClipScope clip{drawer, plot}; clip && filled) {
        drawer.PaintHorizontalGraph(line_, Mapping().Y().ToPixel(fill_base), color.Faded(kFillAlpha), kBlend, {});
    }

    // Segment by segment, so that the line of an editable curve runs exactly through its points.
    const YLineStyle pen = {color.Faded(kLineAlpha), kBlend, enabled ? 2 : 3};  // 1 has gaps on a graphics card
    for (int i = 0; i + 1 < Count(); ++i) {
        const Point &from = Points()[i], &to = Points()[i + 1];
        const int first = Mapping().X().ToPixel(from.x), last = Mapping().X().ToPixel(to.x);
        if (last < first || last < plot.left || first > plot.right) continue;
        line_.assign(samples_.begin() + (std::max(first, plot.left) - plot.left),
                     samples_.begin() + (std::min(last, plot.right) - plot.left + 1));
        if (enabled && first >= plot.left) line_.front().y = Mapping().Y().ToPixelF(from.y);
        if (enabled) line_.push_back(Mapping().ToPixelF({to.x, to.y}));
        // An upright segment has only two points, and OpenGL draws no list that short.
        if (line_.size() == 2) {
            drawer.LineF(line_[0], line_[1], pen);
        } else {
            drawer.PolyLineF(line_, pen, {});
        }
    }
    // Before the first point and behind the last, as where steps were drawn, it is level.
    const auto at = [this](const Point& point) { return Mapping().ToPixelF({point.x, point.y}); };
    const YPointF first = at(Points().front()), last = at(Points().back());
    if (first.x > plot.left + 1) drawer.LineF({1.0 * plot.left, first.y}, first, pen);
    if (last.x < plot.right - 1) drawer.LineF(last, {1.0 * plot.right, last.y}, pen);
}

void YEnvelopeGraph::PaintPoints(YDrawer& drawer, YColor color) const {
    for (int i = 0; i < Count(); ++i) {
        const Point& point = Points()[i];
        if (!IsInPlot({point.x, point.y})) continue;
        const YPoint center = Mapping().ToPixel({point.x, point.y});
        if (Count() > 1) {
            double left, right;
            envelope_->GetSmoothingHandles(i, left, right);
            const YRect rod = RodRect(center, Mapping().X().ToPixel(left), Mapping().X().ToPixel(right));
            drawer.FillRectangle({rod.left, center.y - 1, rod.right, center.y + 1}, color, kBlend);
            for (const int end : {rod.left, rod.right}) {
                drawer.FillRectangle({end - 1, rod.top, end + 1, rod.bottom}, color, kBlend);
            }
        }
        YColor disc = color;
        if (point.Has(Point::kLocked)) disc = kLockedColor;
        if (point.Has(Point::kSelected) || IsInRubberBand(point)) disc = kSelectedColor;
        drawer.FillCircle(center, drawer.ScaleX(kPointRadius), disc, kBlend);
    }
}

void YEnvelopeGraph::PaintCurvatureHandles(YDrawer& drawer, YColor color) {
    YColor inside = color;
    inside.ToContrastColor();
    for (int i = 0; i + 1 < Count(); ++i) {
        if (!HasCurvatureHandle(Points()[i])) continue;
        const YPoint center = Mapping().ToPixelTruncated(GetCurvatureHandlePosition(i));
        drawer.FillCircle(center, drawer.ScaleX(kHandleRadius), inside, kBlend);
        drawer.Circle(center, drawer.ScaleX(kHandleRadius), color, kBlend);
    }
}

YString YEnvelopeGraph::GetDragText(const YGraphEditor& editor) const {
    const auto text_of = [&](int index) {
        const Point& point = Points()[index];
        return readout ? readout(point) : editor.GetValueText({point.x, point.y});
    };
    const int index = drag_->index;
    switch (drag_->part) {
        case Part::Point:
        case Part::Selection: return text_of(index);
        case Part::Curvature: return Points()[index].GetCurvatureText();
        case Part::Segment: return YFormat("A = {0}\nB = {1}", text_of(index), text_of(index + 1));
        case Part::LeftSmoothing: return YFormatPercent(Points()[index].SmoothX1);
        case Part::RightSmoothing: return YFormatPercent(Points()[index].SmoothX2);
        case Part::Pen:
        case Part::Eraser: return {};
        default:
            return YFormat("{0}, {1}\n{2}, {3}", editor.GetXValueText(band_start_.x),
                           editor.GetYValueText(band_start_.y), editor.GetXValueText(band_end_.x),
                           editor.GetYValueText(band_end_.y));
    }
}

void YEnvelopeGraph::PaintCurveInto(const YEnvelope& envelope, YDrawer& drawer, const YRect& rect) {
    const YRect plot = rect.Deflated(1);
    YGraphMapping mapping;
    mapping.Update({{envelope.MinX, envelope.MaxX}, {envelope.MinY, envelope.MaxY}}, {}, plot);
    if (!mapping.IsValid()) return;
    YEnvelopeComputer computer;
    computer.Build(envelope);
    std::vector<YPointF> line;
    for (int x = plot.left; x <= plot.right; ++x) {
        line.push_back({static_cast<double>(x), mapping.Y().ToPixelF(computer.GetValue(mapping.X().ToValue(x)))});
    }
    drawer.PolyLineF(line, {drawer.GetColor(YStdColor::Shape), YColorOp::Overlay}, {});
}
