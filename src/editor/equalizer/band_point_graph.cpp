#include "editor/equalizer/band_point_graph.h"

#include <cmath>

#include "audio/equalizer/value_q.h"
#include "editor/equalizer/equalizer_view.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/style.h"

namespace {

// What a pixel or a notch of the wheel is worth, as a part of the range
constexpr double kFineStep = 0.0005, kWidthStep = 0.005, kWheelStep = 0.025;

constexpr int kBesideBar = 3;  // pixels from which a width bar is still grabbed

bool HasWidthHandles(const BandPoint& band) { return band.Enabled && YHasQ(band.type); }

// How many pixels the width bar reaches beyond the handle, before zooming.
int BarLength(const BandPoint& band) { return static_cast<int>(std::lround(std::lerp(10, 50, band.q))); }

}  // namespace

YBandPointGraph::YBandPointGraph(YEqualizerView& view) : YGraph(kYEqualizerRanges), view_(view) {
    view.OnReloaded.AddHandler(*this, [this] { EndDrag(); });
}

// --- what the mouse is on ---

int YBandPointGraph::RadiusOf(int32_t band) const {
    const YSize size = view_.Images().Handle(band).Size();
    return size.IsEmpty() ? 5 : size.width / 2;
}

// A band that was zoomed out of the plot is nowhere.
bool YBandPointGraph::IsAt(YPoint point, int32_t band, int beside_handle) const {
    const YPointF place{view_.Bands()[band].X, view_.Bands()[band].Y};
    const YRect handle = YRect::Around(Mapping().ToPixelTruncated(place), RadiusOf(band));
    return IsInPlot(place) && handle.Inflated(beside_handle, 0).Contains(point);
}

std::optional<YBandPointGraph::Grip> YBandPointGraph::HitTest(YPoint point) const {
    const std::optional<Grip> grip = HitTestPoint(point);
    return grip ? grip : HitTestWidthHandle(point);
}

// The first band that is enabled, else the last.
std::optional<YBandPointGraph::Grip> YBandPointGraph::HitTestPoint(YPoint point) const {
    std::optional<Grip> grip;
    for (int32_t i = 0; i < view_.Kind().band_count; ++i) {
        if (!IsAt(point, i)) continue;
        grip = {i, Grip::Point};
        if (view_.Bands()[i].Enabled) break;
    }
    return grip;
}

std::optional<YBandPointGraph::Grip> YBandPointGraph::HitTestWidthHandle(YPoint point) const {
    const YStyle& style = Editor()->GetStyle();
    for (int32_t i = 0; i < view_.Kind().band_count; ++i) {
        const BandPoint& band = view_.Bands()[i];
        if (HasWidthHandles(band) && IsAt(point, i, style.ScaleX(BarLength(band) + kBesideBar))) {
            return Grip{i, point.x < Mapping().X().ToPixelTruncated(band.X) ? Grip::LeftWidth : Grip::RightWidth};
        }
    }
    return std::nullopt;
}

std::optional<YStdCursor> YBandPointGraph::GetCursorAt(YGraphEditor&, YPoint point) {
    const std::optional<Grip> grip = drag_ ? drag_ : HitTest(point);
    if (!grip) return std::nullopt;
    if (grip->part == Grip::Point) return YStdCursor::Move;
    return drag_ ? YStdCursor::Hollow : YStdCursor::ArrowLR;
}

// --- gestures ---

bool YBandPointGraph::OnMessage(YGraphEditor& editor, const YSystemEvent& event) {
    const YPoint point = event.position;
    const bool inside = editor.GetRectangle().Contains(point);
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown: return inside && BeginDrag(HitTest(point), point);
        case YSystemEvent::MouseMove:
            if (!drag_) return false;
            if (!moved_) moved_ = {drag_->band, view_.Bands()[drag_->band]};
            if (drag_->part == Grip::Point) {
                DragPoint(event);
            } else {
                DragWidth(event);
            }
            view_.Sync();
            return true;
        case YSystemEvent::LeftButtonUp: return EndDrag();
        case YSystemEvent::LeftDoubleClick:
            TakeBack();  // its first press may have moved the band
            EndDrag();
            return inside && OnDoubleClick(event);
        case YSystemEvent::RightButtonDown:
            right_target_ = inside ? HitTest(point) : std::nullopt;
            return right_target_.has_value();
        case YSystemEvent::RightButtonUp: return inside && OnRightRelease(point);
        case YSystemEvent::MouseWheel: return inside && OnWheel(event);
        case YSystemEvent::KeyDown:
            if (event.key_code != YKey::Escape || !drag_) return false;
            TakeBack();
            return EndDrag();
        default: return false;
    }
}

bool YBandPointGraph::BeginDrag(std::optional<Grip> grip, YPoint point) {
    moved_.reset();
    if (!grip) return false;
    drag_ = grip;
    dragged_to_ = {view_.Bands()[grip->band].X, view_.Bands()[grip->band].Y};
    last_mouse_ = point;
    if (grip->part != Grip::Point) width_drag_.emplace(*Editor());
    view_.Listening().ListenBand = grip->band;
    view_.Sync();
    return true;
}

bool YBandPointGraph::EndDrag() {
    if (!std::exchange(drag_, std::nullopt)) return false;
    width_drag_.reset();
    view_.Listening().ListenBand = -1;
    view_.Sync();
    return true;
}

void YBandPointGraph::EndGestures(YGraphEditor&) {
    EndDrag();
    moved_.reset();
}

// What the last press has dragged goes back.
void YBandPointGraph::TakeBack() {
    if (moved_) view_.Bands()[moved_->band] = moved_->before;
}

// The band goes as far as the pointer, wherever it was grabbed. Beyond the edge it waits until the pointer is back.
void YBandPointGraph::DragPoint(const YSystemEvent& event) {
    BandPoint& band = view_.Bands()[drag_->band];
    const YPoint from = std::exchange(last_mouse_, event.position);
    dragged_to_ = dragged_to_ + DragWay(from, event.position, event.Ctrl() ? kFineStep : 0);
    if (!event.Shift()) band.X = ranges.x.Clamp(dragged_to_.x);
    if (!event.Alt()) band.Y = ranges.y.Clamp(dragged_to_.y);
    // What the keys have held back isn't made up for when they are let go.
    if (event.Ctrl() || event.Shift()) dragged_to_.x = band.X;
    if (event.Ctrl() || event.Alt()) dragged_to_.y = band.Y;
}

void YBandPointGraph::DragWidth(const YSystemEvent& event) {
    double& q = view_.Bands()[drag_->band].q;
    const int outwards = width_drag_->Follow().x * (drag_->part == Grip::LeftWidth ? -1 : 1);
    q = std::clamp(q + outwards * (event.Ctrl() ? kFineStep : kWidthStep), 0.0, 1.0);
}

bool YBandPointGraph::OnRightRelease(YPoint point) {
    const std::optional<Grip> target = std::exchange(right_target_, std::nullopt);
    if (!target) return false;
    const auto is_target = [&](const std::optional<Grip>& grip) { return grip && grip->band == target->band; };
    if (is_target(HitTestPoint(point))) {
        view_.OpenBandWindow(target->band);
    } else if (is_target(HitTestWidthHandle(point))) {
        ResetWidth(target->band);
    }
    return true;
}

bool YBandPointGraph::OnDoubleClick(const YSystemEvent& event) {
    const std::optional<Grip> grip = HitTest(event.position);
    if (!grip) return !event.Shift() && CreateBand(event.position);  // with Shift, each press listens there
    if (grip->part == Grip::Point) {
        view_.Bands()[grip->band].Enabled ^= true;
        view_.Sync();
    } else {
        ResetWidth(grip->band);
    }
    return true;
}

// Moves the nearest band that is switched off to the point and switches it on. The user can go on dragging it.
bool YBandPointGraph::CreateBand(YPoint point) {
    const YPointF place = Mapping().ToValue(point);
    const auto distance = [&](const BandPoint& band) {
        return band.Enabled ? INFINITY : std::hypot(band.X - place.x, band.Y - place.y);
    };
    const std::span<BandPoint> bands = view_.Bands();
    const auto nearest = std::ranges::min_element(bands, {}, distance);
    if (nearest->Enabled) return false;
    *nearest = {.X = ranges.x.Clamp(place.x), .Y = ranges.y.Clamp(place.y), .q = view_.Kind().q_scale.Default()};
    return BeginDrag(Grip{static_cast<int32_t>(nearest - bands.begin()), Grip::Point}, point);
}

bool YBandPointGraph::OnWheel(const YSystemEvent& event) {
    const std::optional<Grip> grip = HitTestPoint(event.position);
    if (!grip || !YHasQ(view_.Bands()[grip->band].type)) return false;
    double& q = view_.Bands()[grip->band].q;
    q = std::clamp(q + event.GetWheelSteps() * (event.Ctrl() ? kFineStep : kWheelStep), 0.0, 1.0);
    view_.Sync();
    return true;
}

void YBandPointGraph::ResetWidth(int32_t band) {
    view_.Bands()[band].q = view_.Kind().q_scale.Default();
    view_.Sync();
}

// --- painting ---

void YBandPointGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    for (int32_t i = view_.Kind().band_count - 1; i >= 0; --i) PaintBand(i, editor, drawer);
    if (drag_) ShowHint(editor, drawer.GetColor(YStdColor::Text));
}

// A handle on the plot's edge is whole. Its bar ends there, or it would hide the figures of the axis.
void YBandPointGraph::PaintBand(int32_t index, const YGraphEditor& editor, YDrawer& drawer) const {
    constexpr YColorOp kBlend = YColorOp::Alphablend;
    const BandPoint& band = view_.Bands()[index];
    if (!IsInPlot({band.X, band.Y})) return;
    const YRect& plot = editor.Plot();
    const YPoint center = Mapping().ToPixel({band.X, band.Y});
    const int radius = RadiusOf(index);
    const YColor shape = GetColor(drawer);
    const uint8_t alpha = band.Enabled ? shape.a : shape.Faded(51).a;
    const YColor own = drawer.AdaptColor(YBandImages::ColorOf(index)).WithAlpha(alpha).Faded(221);

    drawer.FillRectangle({plot.left, center.y, center.x, center.y}, shape.WithAlpha(alpha).Faded(30), kBlend);
    drawer.FillRectangle({center.x, center.y, center.x, plot.bottom}, shape.WithAlpha(alpha).Faded(30), kBlend);

    if (const YClipScope clip{drawer, editor.Frame()}; clip && HasWidthHandles(band)) {
        const int length = radius + drawer.ScaleX(BarLength(band));
        const int half = std::max(drawer.ScaleY(1), 1);  // of the bar's thickness
        for (const int side : {-1, 1}) {
            const YPoint end = center + YPoint{side * length, 0};
            drawer.FillRectangle(
                YRect::Between(center + YPoint{side * radius, -half}, end + YPoint{-(half + 1) * side, half}), own,
                kBlend);
            drawer.FillRectangle(YRect::Around(end, half).Inflated(0, 2 * half), own, kBlend);
        }
    }

    const YBitmap& handle = view_.Images().Handle(index);
    if (handle.Size().IsEmpty()) {
        drawer.FillCircle(center, radius, own, kBlend);
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small), YRect::Around(center, 2 * radius),
                              YString::FromInt(index + 1), TextCenter | TextVCenter, kYWhite.WithAlpha(alpha));
    } else {
        drawer.BitBltCentered(center, handle, alpha);
    }
}

void YBandPointGraph::ShowHint(YGraphEditor& editor, YColor color) const {
    const BandPoint& band = view_.Bands()[drag_->band];
    const YString text = drag_->part == Grip::Point ? editor.GetValueText({band.X, band.Y})
                                                    : "Q\n" + YValueQ(band.q, view_.Kind().q_scale).GetValueText();
    editor.SetHint(text, color, Mapping().ToPixel({band.X, band.Y}) + YPoint{20, 20});
}

void YBandPointGraph::GenerateDoc(YXMLItem& doc) {
    YAddDocSentences(doc,
                     {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
                      "Hold <control>Ctrl</control> for more accuracy. Hold <control>Shift</control> to keep X "
                      "coordinate and move just with Y. Hold <control>Alt</control> to keep Y coordinate and move "
                      "just with X.",
                      "<control>Left mouse button double-click</control> enables or disables the point.",
                      "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> "
                      "for more accuracy.",
                      "<control>Right mouse button</control> can be used to change filter type of a band."});
}
