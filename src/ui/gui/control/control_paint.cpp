// From an invalidation to the pixels.

#include "ui/graphics/bitmap.h"
#include "ui/gui/renderer.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/system_window.h"

YRenderer* YControl::GetRenderer() const { return WindowData().renderer.get(); }

void YControl::Invalidate() { InvalidateRect(visible_rect_); }

void YControl::InvalidateRect(const YRect& rect) {
    YWindowData& window = WindowData();
    const YRect seen = rect.Intersected(visible_rect_);
    if (!window.system_window || !window.actualised_ || seen.IsEmpty() || !IsVisible()) return;
    window.renderer->Invalidate(*this, seen);
    window.invalid_ = window.invalid_.United(seen.Moved(window_origin_));
}

bool YControl::MergeDirtyRectangle(const YRect& rect) {
    const YRect merged = dirty_rect_.United(rect);
    if (merged == dirty_rect_) return false;
    dirty_rect_ = merged;
    return true;
}

void YControl::UpdateWindow() {
    if (!IsActualised() || !HasOSWindow()) return;
    WindowData().FlushInvalidation();
    WindowData().system_window->UpdateWindow();
}

void YControl::Repaint() {
    InvalidateRect(visible_rect_);
    UpdateWindow();
}

void YControl::PerformPaintDispatch() {
    PropagateDirtyRectangles({});
    PaintTree();
}

// Answers what the subtree will paint, so that whatever lies over that can be painted again.
YRect YControl::PropagateDirtyRectangles(const YRect& from_parent) {
    paint_rect_ = std::exchange(dirty_rect_, {}).United(from_parent).Intersected(visible_rect_);
    // Children that a layout places never lie over each other.
    YRect painted = paint_rect_, painted_without_layouts = paint_rect_;
    for (YControl* child : children_) {
        if (!child->visible_ || child->GetShownSize().IsEmpty()) {
            child->dirty_rect_ = child->paint_rect_ = {};
            continue;
        }
        const YRect place = child->GetRect();
        const YRect below = child->layout_placed_ ? painted_without_layouts : painted;
        const YRect by_child = child->PropagateDirtyRectangles(below.Intersected(place).Moved(-place.TopLeft()));
        painted = painted.United(by_child.Moved(place.TopLeft()));
        if (!child->layout_placed_) {
            painted_without_layouts = painted_without_layouts.United(by_child.Moved(place.TopLeft()));
        }
    }
    return painted;
}

void YControl::PaintTree() {
    if (!visible_ || GetShownSize().IsEmpty()) return;
    GetStyle().UpdateControlInversion(*this);
    if (!paint_rect_.IsEmpty()) {
        flags.background_inverted = flags.inverted;
        GetRenderer()->Paint(*this, paint_rect_, WindowData().system_window->GetDrawer());
        flags.inverted = flags.background_inverted;
    }
    for (size_t i = 0; i < children_.size(); ++i) children_[i]->PaintTree();
}

bool YControl::PaintBackground(YDrawer& drawer) {
    const YBitmap* bitmap = IsWindow() ? WindowData().background_bitmap : nullptr;
    if (!bitmap) return GetStyle().PaintBackground(*this, drawer);
    drawer.BitBlt(YRect::Of(bitmap->Size()), *bitmap, {}, 255, YColorOp::Copy);
    return true;
}
