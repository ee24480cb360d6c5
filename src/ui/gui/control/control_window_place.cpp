// A window's place on the screen, and the user's moving and sizing of it.

#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

YWindowSystem& WindowSystem() { return YWindows::Get().WindowSystem(); }

constexpr int64_t kHostAnswerTime = 1000;  // ms within which a host answers a wish
constexpr int32_t kHostBars = 60;          // pixels that the host's title and tool bar take above an editor

bool ResizesLive() { return YWindowSystem::GetCapabilities() & YWindowSystem::kResizesLive; }

struct Stretch {
    int32_t start, length;
};

// One direction of a window whose near or far edge is dragged to `point`, which counts from the window's start.
Stretch DragEdge(Stretch window, bool near, bool far, int32_t point, int32_t min_length, int32_t max_length) {
    int32_t length = window.length;
    if (far) length = point;
    if (near) length = window.length - point;
    length = std::max(std::min(length, max_length), min_length);
    if (near) window.start += window.length - length;
    return {window.start, length};
}

}  // namespace

YRect YControl::GetWorkArea() const {
    if (!HasOSWindow()) return WindowSystem().GetWorkArea();
    return WindowSystem().GetWorkArea(YRect::At(window_->GetScreenOrigin(), window_->GetShownSize()).Center());
}

void YControl::ReadWindowPosition() {
    if (HasOSWindow()) window_->position = window_->GetScreenOrigin();
}

void YControl::SetWindowPosition(YPoint place) {
    position = place;
    if (HasOSWindow()) WindowData().system_window->SetPosition(place);
}

void YControl::MoveWindow(YPoint place) {
    SetWindowPosition(YRect::At(place, GetShownSize()).MovedInto(WindowSystem().GetWorkArea(place)).TopLeft());
}

void YControl::KeepOnMonitor(YSize former_size) {
    const YRect area = WindowSystem().GetWorkArea(YRect::At(position, former_size).Center());
    SetWindowPosition(YRect::At(position, GetShownSize()).MovedInto(area).TopLeft());
}

void YControl::CenterOnScreen() {
    const YRect area = GetOwnerWindow() ? GetOwnerWindow()->GetWorkArea() : WindowSystem().GetWorkArea();
    const YSize size = GetShownSize();
    const YPoint corner = area.Center() - YPoint{size.width / 2, size.height / 2};
    SetWindowPosition({std::max(corner.x, 0), std::max(corner.y, 0)});
}

void YControl::SetWindowRect(const YRect& rect) {
    position = rect.TopLeft();
    SetWindowSize(rect.Size());
    KeepWindowInsideScreen();
}

void YControl::SetWindowSize(YSize size) {
    if (size.IsEmpty()) size = minimal_size;
    if (size == size_) return;
    if (!IsShownCollapsed()) size_ = size.Max(minimal_size);
    Actualise();
}

// Only a window that is too large is moved: one that hangs over an edge is where the user has put it.
void YControl::KeepWindowInsideScreen() {
    if (!HasOSWindow()) return;
    const YRect wanted = YRect::At(position, GetShownSize());
    const YRect area = flags.size_only_resizing ? GetWorkArea() : WindowSystem().GetWorkArea(wanted.Center());
    const YSize largest = LargestWindowSize(area.Size());
    if (wanted.Size().Min(largest) != wanted.Size()) {
        position = wanted.MovedInto(area).TopLeft();
        size_ = size_.Min(largest);
        RecalculateLayoutRecursive();
    }
    WindowData().system_window->SetRect(YRect::At(position, GetShownSize()));
    ForwardToPlugin(size_);
}

YSize YControl::GetZoomedThousand() const { return {GetStyle().ScaleX(1000), GetStyle().ScaleY(1000)}; }

YSize YControl::LargestWindowSize(YSize screen) const {
    if (flags.size_only_resizing) screen.height -= kHostBars;
    return screen.Max(WindowData().size_from_host_);
}

// --- sizes that the user hasn't chosen ---

void YControl::SetSizeFromHost(YSize size) {
    auto& restyling = WindowData().restyling_;
    const bool answers_restyling = restyling && YGuiThread::Now() - restyling->time < kHostAnswerTime;
    WindowData().size_from_host_ = size;
    SetSize(size.Max(minimal_size));
    if (answers_restyling) restyling->size_after = size_;
}

void YControl::AdaptToStyle() {
    if (!IsActualised()) {
        ApplyStyleDefaultSizesRecursive();  // or those of a larger zoom would seem to be needed
        return RecomputeMinimalSize();
    }
    YWindowData& window = WindowData();
    auto& restyling = window.restyling_;
    if (!restyling || restyling->size_after != size_) {
        restyling = {.before = {size_, window.zoom_}};
    }
    const YSize former = size_;
    if (!IsMaximized()) StoreSize(restyling->before.In(GetZoomedThousand()));
    MarkMinimalSizesComputed(false);
    Actualise();
    restyling->size_after = size_;
    restyling->time = YGuiThread::Now();
    if (size_ != former && !flags.size_only_resizing) KeepOnMonitor(former);  // its buttons stay within reach
}

// --- maximizing and minimizing ---

bool YControl::IsMaximized() const { return HasOSWindow() && WindowData().system_window->IsMaximized(); }

void YControl::Maximize() {
    if (!HasOSWindow() || !IsResizable()) return;
    WindowData().DropDrag();
    ClearCaptureChain();
    WindowData().system_window->Maximize();
}

void YControl::Restore() {
    if (!HasOSWindow() || !IsResizable()) return;
    WindowData().DropDrag();
    ClearCaptureChain();
    WindowData().system_window->Restore();
}

void YControl::ToggleMaximized() {
    if (IsMaximized()) {
        Restore();
    } else {
        Maximize();
    }
}

// A dialog goes with its owners, and a host's window is not ours to minimize.
bool YControl::CanMinimize() const {
    if (window_->flags.size_only_resizing) return false;
    return !IsDialog() || !GetOwnerWindow() || GetOwnerWindow()->CanMinimize();
}

void YControl::Minimize() {
    if (!HasOSWindow() || !CanMinimize()) return;
    const YWeak owner(IsDialog() ? GetOwnerWindow() : nullptr);
    WindowData().DropDrag();
    ClearCaptureChain();
    WindowData().system_window->Minimize();
    if (owner) owner->Minimize();
}

// --- dragging ---

bool YControl::CanBeSized() const {
    return IsResizable() && !IsShownCollapsed() && !WindowData().background_bitmap && !IsMaximized();
}

YEdges YControl::GetResizeEdges(YPoint point) {
    if (!CanBeSized() || GetChildAt(point)) return kYNoEdge;
    const YSize size = GetShownSize();
    const int32_t corner = 4 * WindowData().resize_border_width;
    const bool near_corner =
        std::min(point.x, size.width - point.x) <= corner && std::min(point.y, size.height - point.y) <= corner;
    const int32_t zone = near_corner ? corner : WindowData().resize_border_width;
    const auto edge = [&](bool resizable, int32_t at, int32_t length, YEdges near, YEdges far) {
        if (resizable && at > length - zone) return far;
        return resizable && at < zone && !flags.size_only_resizing ? near : kYNoEdge;
    };
    return YEdges(edge(flags.resizable_horizontally, point.x, size.width, kYLeftEdge, kYRightEdge) |
                  edge(flags.resizable_vertically, point.y, size.height, kYTopEdge, kYBottomEdge));
}

void YControl::BeginMove(YPoint point) {
    if (IsMaximized()) return;
    ReadWindowPosition();
    WindowData().drag_ = {.grip = point};
    CaptureMouse();
}

void YControl::BeginResize(YPoint point, YEdges edges) {
    if (IsMaximized()) return;
    ReadWindowPosition();
    const YPoint edge{edges & kYRightEdge ? size_.width : 0, edges & kYBottomEdge ? size_.height : 0};
    WindowData().drag_ = {.edges = edges, .grip = point - edge};
    if (!ResizesLive()) ResizeTo(point, false);
    CaptureMouse();
}

YRect YControl::ComputeResizeRect(YPoint point) const {
    const YEdges edges = WindowData().drag_->edges;
    const Stretch x = DragEdge({position.x, size_.width}, edges & kYLeftEdge, edges & kYRightEdge, point.x,
                               minimal_size.width, flags.resizable_horizontally ? maximal_size.width : 0);
    const Stretch y = DragEdge({position.y, size_.height}, edges & kYTopEdge, edges & kYBottomEdge, point.y,
                               minimal_size.height, flags.resizable_vertically ? maximal_size.height : 0);
    return YRect::At({x.start, y.start}, {x.length, y.length});
}

void YControl::ResizeTo(YPoint point, bool live) {
    // The window moves under the pointer, so where it is in the window is told by where it is on the screen.
    const YPoint pointer = flags.size_only_resizing ? point : WindowSystem().GetCursorPos() - position;
    const auto [edges, grip, frame] = *WindowData().drag_;
    const YRect rect = ComputeResizeRect(pointer - grip);
    WindowData().DropDrag();
    WindowData().drag_ = {.edges = edges, .grip = grip, .frame = live ? YRect{} : rect};
    if (!live) return WindowSystem().DrawDragFrame(rect.TopLeft(), rect.Size());
    if (flags.size_only_resizing) {
        SetSize(rect.Size());
    } else {
        SetWindowRect(rect);
    }
}

bool YControl::DragTo(YPoint point) {
    const auto& drag = WindowData().drag_;
    if (!drag) return false;
    if (drag->edges) {
        ResizeTo(point, ResizesLive());
    } else {
        SetWindowPosition(WindowSystem().GetCursorPos() - drag->grip);
    }
    return true;
}

bool YControl::EndDrag(YPoint point) {
    YWindowData& window = WindowData();
    if (!window.drag_) return false;
    ForgetPresses();
    if (window.drag_->edges) {
        ResizeTo(point, true);
        Repaint();
    }
    window.DropDrag();
    ReleaseMouse();
    return true;
}
