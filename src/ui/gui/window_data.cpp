#include "ui/gui/window_data.h"

#include "ui/gui/renderer.h"
#include "ui/gui/style.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr int kShake = 3;             // pixels that a hand moves the mouse by while it turns the wheel
constexpr int kDoubleClickReach = 4;  // pixels between its two presses; more where they are so small that one zooms

YGpuUse GpuUse() {
    if (!YWindows::GPUEnabled) return YGpuUse::Never;
    return YWindows::GPUEnabledExpressly ? YGpuUse::EvenEmulated : YGpuUse::IfReal;
}

// How long a side may get on the screen; 0: as long as the user likes.
int32_t MaxLength(bool resizable, int32_t limit, int32_t present) {
    if (!resizable) return present;
    return limit == std::numeric_limits<int32_t>::max() ? 0 : limit;
}

void ReleasePictures(YRenderer& renderer, YControl& control) {
    renderer.ReleaseControl(control);
    for (YControl* child : control.Children()) ReleasePictures(renderer, *child);
}

}  // namespace

YWindowData::YWindowData(YControl& window) : window_(window) {}

YWindowData::~YWindowData() = default;

std::vector<YWeak<YControl>> YWindowData::OwnedWindows() const {
    std::vector<YWeak<YControl>> owned;
    if (!YWindows::Instance()) return owned;
    for (YControl* window : YWindows::Get().Windows()) {
        if (window->GetOwnerWindow() == &window_) owned.emplace_back(window);
    }
    return owned;
}

void YWindowData::FlushInvalidation() {
    if (!invalid_.IsEmpty()) system_window->InvalidateRect(std::exchange(invalid_, {}));
}

void YWindowData::SetCapture(bool on) {
    captured_ = on && system_window;
    if (system_window) system_window->SetCapture(on);
}

void YWindowData::DropDrag() {
    if (drag_ && !drag_->frame.IsEmpty()) {
        YWindows::Get().WindowSystem().DrawDragFrame(drag_->frame.TopLeft(), drag_->frame.Size());
    }
    drag_.reset();
}

YWindowTraits YWindowData::WindowTraits() {
    const YControlFlags& flags = window_.flags;
    const YSize shown = window_.GetShownSize();
    return {.shown_size = shown,
            .min_size = window_.minimal_size.Min(shown),
            .max_size = {MaxLength(flags.resizable_horizontally, window_.maximal_size.width, shown.width),
                         MaxLength(flags.resizable_vertically, window_.maximal_size.height, shown.height)},
            .owner = owner_ ? owner_->WindowData().system_window.get() : nullptr,
            .menu = window_.GetControlType() == YControlType::Menu,
            .closes_on_deactivate = dialog_ && flags.close_on_deactivate,
            .double_click_reach = std::max(kDoubleClickReach, window_.GetStyle().ScaleX(kDoubleClickReach)),
            .gpu = GpuUse()};
}

int32_t YWindowData::HandleEvent(const YSystemEvent& event) {
    if (dying_) return false;
    if (event.IsMouse()) return HandleMouse(event);
    if (event.kind == YSystemEvent::Focus && event.focus_gained && !window_.IsInputAllowed()) {
        window_.ActivateWindow();  // passes it on to the dialog
        return false;
    }
    if (event.IsKeyboard()) {
        if (!window_.IsInputAllowed()) return false;
        // Without the focus, a key only came here because the pointer is over the window, and is meant for the host.
        if (!has_focus) return window_.AnswerHelpKey(event);
    }
    return window_.ProcessMessage(event);
}

bool YWindowData::HandleMouse(const YSystemEvent& event) {
    const bool moved = wheel_turn_ && !YRect::Around(wheel_turn_->place, kShake).Contains(event.position);
    if (moved || event.IsButtonDown()) wheel_turn_.reset();

    const YWindowSystem& system = YWindows::Get().WindowSystem();
    const YWeak window(&window_);
    // A drag sees its moves and its release whatever else happens, or it would never end.
    const bool of_a_drag = captured_ && (event.kind == YSystemEvent::MouseMove || event.IsButtonUp());
    if (!of_a_drag) {
        const bool attended = has_focus || window_.GetDeepestChildAt(event.position).flags.has_open_menu;
        const bool activates = event.IsButtonDown() || event.IsDoubleClick() || window_.flags.takes_mouse_without_focus;
        if (!system.IsMouseEnabled() || !window_.IsInputAllowed() || !(attended || activates)) {
            window_.UpdateMouseCursor();
            return false;
        }
        if (!attended) window_.ActivateWindow();
        if (!window) return true;
        if (event.kind != YSystemEvent::MouseMove && system.IsSwallowingClicks()) return true;
    }
    const bool handled = window_.ProcessMessage(event);
    if (window && event.IsButtonUp() && !window_.ContainsPoint(event.position)) HandleMouseLeft();
    return handled;
}

bool YWindowData::DeliverWheel(YControl& under_pointer, YSystemEvent notch) {
    if (wheel_turn_) {
        wheel_turn_->place = notch.position;
        notch.repeated = true;
        YControl* control = wheel_turn_->control;  // if it has gone meanwhile, no other takes its place
        if (control && control->IsVisible() && control->IsEnabled()) control->OnMessage(notch);
        return true;
    }
    const YWeak alive(&under_pointer);
    const bool taken = under_pointer.OnMessage(notch);
    if (taken && alive) wheel_turn_ = {alive, notch.position};
    return taken;
}

void YWindowData::HandleMouseLeft() {
    if (dying_ || !YWindows::Get().WindowSystem().IsMouseEnabled()) return;
    if (captured_) return system_window->TrackMouseLeave();
    if (window_.mouse.inside) window_.OnMouseLeave();
}

void YWindowData::HandleCaptureLost() {
    if (dying_) return;
    captured_ = false;
    DropDrag();
    window_.OnCaptureLost();
}

void YWindowData::HandleDroppedFiles(const YStringList& paths, YPoint position) {
    if (!window_.IsInputAllowed()) return;
    YControl* target = &window_.GetDeepestChildAt(position);
    while (!target->flags.accepts_dropped_files && target->Parent()) target = target->Parent();
    target->OnFilesDropped(paths);
}

void YWindowData::HandlePaint(bool everything) {
    if (dying_) return;
    ChooseRenderer();
    if (everything) window_.MergeDirtyRectangle(YRect::Of(window_.GetShownSize()));
    window_.PerformPaintDispatch();
}

void YWindowData::ChooseRenderer() {
    if (accelerated_ == system_window->IsAccelerated()) return;
    accelerated_ = !accelerated_;
    ReleasePictures(*renderer, window_);
    if (accelerated_) {
        renderer = std::make_unique<YRenderer_ToWindow>();
    } else {
        renderer = std::make_unique<YRenderer_YBitmap>();
    }
}

void YWindowData::HandleNoGpu() { YWindows::GPUEnabled = false; }

void YWindowData::HandlePlaced(const YRect& on_screen) {
    window_.position = on_screen.TopLeft();
    if (!dying_ && on_screen.Size() != window_.GetShownSize()) window_.SetWindowSize(on_screen.Size());
}
