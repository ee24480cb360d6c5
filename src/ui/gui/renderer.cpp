#include "ui/gui/renderer.h"

#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/gui/control/control.h"
#include "ui/gui/drawer_using_style.h"

namespace {

bool IsPainted(const YControl& control) { return control.GetControlType() != YControlType::Empty; }

void PaintControl(YControl& control, YDrawer& drawer) {
    if (control.PaintBackground(drawer) && !control.IsShownCollapsed()) control.Paint(drawer);
}

// The nearest ancestor that is painted, whose picture lies behind a control.
struct Ground {
    YControl* control = nullptr;
    YPoint place;  // of the control in it
};

Ground FindGround(const YControl& control) {
    Ground ground{control.Parent(), control.GetRect().TopLeft()};
    while (ground.control && !IsPainted(*ground.control)) {
        ground.place += ground.control->GetRect().TopLeft();
        ground.control = ground.control->Parent();
    }
    return ground;
}

// What a control showed when it was last painted, without its children.
struct Buffer : YObject {
    YBitmap bitmap;
};

YBitmap* FindBuffer(const YControl* control) {
    return control && control->render_data ? &static_cast<Buffer&>(*control->render_data).bitmap : nullptr;
}

YBitmap& EnsureBuffer(YControl& control) {
    const bool is_new = !control.render_data;
    if (is_new) control.render_data = std::make_unique<Buffer>();
    YBitmap& buffer = *FindBuffer(&control);
    buffer.SetSizeWithSystemBitmap(control.GetShownSize());
    if (is_new) buffer.Fill(kYBlack);
    return buffer;
}

// A window paints over what it showed before.
void CopyGround(const YControl& control, const YRect& clip, YBitmap& buffer) {
    const Ground ground = FindGround(control);
    if (const YBitmap* behind = FindBuffer(ground.control)) {
        buffer.CopyRect(clip, *behind, clip.TopLeft() + ground.place);
    } else if (control.Parent() || control.GetControlType() != YControlType::Window) {
        buffer.FillRect(clip, kYBlack);
    }
}

}  // namespace

bool YRenderer_YBitmap::Invalidate(YControl& control, const YRect& rect) {
    if (!control.MergeDirtyRectangle(rect)) return false;
    if (IsPainted(control)) return true;
    const Ground ground = FindGround(control);
    if (ground.control) {
        ground.control->MergeDirtyRectangle(rect.Moved(ground.place).Intersected(ground.control->GetVisibleRect()));
    }
    return true;
}

void YRenderer_YBitmap::Paint(YControl& control, const YRect& clip, YDrawer& window_drawer) {
    if (!IsPainted(control)) return;
    YBitmap& buffer = EnsureBuffer(control);
    YDrawerUsingStyle<YDrawerToYBitmap> drawer(YStyleBinding(control), buffer);
    drawer.SetClipRectangle(clip);
    CopyGround(control, clip, buffer);
    PaintControl(control, drawer);
    drawer.SetClipRectangle(drawer.Bounds());
    window_drawer.BitBlt(clip.Moved(control.GetWindowOrigin()), buffer, clip.TopLeft(), 255, YColorOp::Copy);
}

void YRenderer_YBitmap::ReleaseControl(YControl& control) { control.render_data.reset(); }

bool YRenderer_ToWindow::Invalidate(YControl& control, const YRect& rect) {
    if (!control.MergeDirtyRectangle(rect)) return false;
    YControl& window = control.Window();
    window.MergeDirtyRectangle(rect.Moved(control.GetWindowOrigin()).Intersected(window.GetVisibleRect()));
    return true;
}

void YRenderer_ToWindow::Paint(YControl& control, const YRect& clip, YDrawer& window_drawer) {
    if (!IsPainted(control)) return;
    YDrawerUsingStyle<YDrawer> drawer(YStyleBinding(control), window_drawer, control.GetWindowOrigin(),
                                      control.GetShownSize());
    drawer.SetClipRectangle(clip);
    PaintControl(control, drawer);
}
