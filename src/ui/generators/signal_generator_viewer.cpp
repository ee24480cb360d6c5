/*
 * Plots one period of a generator as a filled curve and lets the mouse shift a phase that the
 * viewer does not own but reaches through a pointer. OnMessage turns drags, wheel turns and double
 * clicks into a new phase, and SetPhase stores it and tells the listeners. drag_ has a value just
 * while a drag lasts, and it also decides the cursor.
 */
#include "ui/generators/signal_generator_viewer.h"

#include "base/dsp/generator/signal_generator.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/style.h"

namespace {

constexpr int kHeight = 92, kMargin = 5;
constexpr double kPhasePerNotch = 0.01;

}  // namespace

YSignalGeneratorViewer::YSignalGeneratorViewer(YControl* parent, const YString& id, const YSignalGenerator* generator)
    : YControl(parent, id), generator_(generator) {
    flags.tab_stop = false;
    SetControlType(YControlType::NoBackground);
}

YSize YSignalGeneratorViewer::GetMinimalSize() { return {1, GetStyle().ScaleY(kHeight)}; }

void YSignalGeneratorViewer::Paint(YDrawer& drawer) {
    const YRect& area = GetRectangle();
    if (!generator_ || area.IsEmpty()) return;
    const YColor color = drawer.GetColor(YStdColor::Shape);
    const int middle = (area.top + area.bottom) / 2;
    drawer.Line({area.left + kMargin, middle}, {area.right - kMargin, middle}, {color.Faded(80)});

    const int count = area.Width() - 2 * kMargin, amplitude = (area.Height() - 2 * kMargin) / 2;
    if (count <= 0 || amplitude <= 0) return;
    points_.clear();
    for (int k = 0; k < count; ++k) {
        const double value = generator_->Read(1.0 * k / count);
        // A value of -1 lands on the lower margin and 1 lies twice the amplitude above it. With a
        // height of 92 the amplitude is 41, so 0 is drawn 46 above the bottom.
        points_.push_back({1.0 * area.left + kMargin + k, area.bottom - kMargin - (value + 1) * amplitude});
    }
    drawer.PaintHorizontalGraph(points_, middle, color.Faded(100), YColorOp::Alphablend, {});
    drawer.PaintHorizontalPolyLine(points_, {color.Faded(200), YColorOp::Alphablend, 3}, {});
}

bool YSignalGeneratorViewer::OnMessage(const YSystemEvent& event) {
    // Comes before the null test, so that a drag ends even if Phase was taken away meanwhile.
    if (event.EndsGestures()) drag_.reset();
    if (!generator_ || !Phase) return YControl::OnMessage(event);
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown: drag_.emplace(*this); return true;
        case YSystemEvent::LeftButtonUp: drag_.reset(); return true;
        case YSystemEvent::LeftDoubleClick: SetPhase(0); return true;
        case YSystemEvent::MouseWheel: SetPhase(*Phase + event.GetWheelSteps() * kPhasePerNotch); return true;
        case YSystemEvent::MouseMove:
            if (!drag_) break;
            // Moving by the control's width changes the phase by 1: 50 pixels at a width of 200
            // add 0.25.
            SetPhase(*Phase + 1.0 * drag_->Follow().x / std::max(GetRectangle().Width(), 1));
            return true;
        default: break;
    }
    return YControl::OnMessage(event);
}

// Writes through Phase untested, so callers must have ruled out null, as OnMessage does.
void YSignalGeneratorViewer::SetPhase(double phase) {
    *Phase = std::clamp(phase, -1.0, 1.0);
    PostNotify();
    Changed.Post({.sender = this});
}

YStdCursor YSignalGeneratorViewer::GetCursorAt(YPoint point, YCursor*& own) {
    if (drag_) return YStdCursor::Hollow;
    return Phase ? YStdCursor::ArrowLR : YControl::GetCursorAt(point, own);
}
