// How a message passes through the tree. After every step that runs a handler the control may be gone; the message then
// counts as handled.

#include "base/core/text/format.h"
#include "ui/gui/content.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"

namespace {

struct Button {
    bool YControl::MouseState::*pressed;
    YEvent<YOnClickParams> YControl::*click;
    YEvent<YOnClickParams> YControl::*double_click;
};

// By YSystemEvent::Button.
constexpr Button kButtons[] = {
    {&YControl::MouseState::left_pressed, &YControl::OnClick, &YControl::OnDoubleClick},
    {&YControl::MouseState::right_pressed, &YControl::OnRightClick, &YControl::OnRightDoubleClick},
    {&YControl::MouseState::middle_pressed, &YControl::OnMiddleClick, &YControl::OnMiddleDoubleClick},
};

bool AsksForHelp(const YSystemEvent& event) {
    return event.kind == YSystemEvent::KeyDown &&
           (event.key_code == YKey::F1 || (event.key_code == 'H' && event.Ctrl()));
}

}  // namespace

bool YControl::ProcessMessage(const YSystemEvent& event) {
    const YWeak alive(this);
    YWeak<YControl> target = event.IsKeyboard() ? FocusPathChild() : nullptr;
    if (event.IsMouse()) {
        YControl* child = GetChildAt(event.position);
        if (child && child->flags.takes_input && child->IsEnabled()) target = child;
        if (event.kind <= YSystemEvent::MouseWheel) TrackMouse(event.position);
    }
    if (!alive || GetStyle().PreviewMessage(*this, event) || !alive) return true;

    const bool previewed = !event.IsNotification() && PreviewMessage(target, event);
    if (!alive || (previewed && event.IsKeyboard())) return true;
    if (!previewed) {
        bool handled = false;
        if (event.IsMouse()) {
            handled = RouteMouseMessage(event, target);
        } else if (target) {
            handled = target->ProcessMessage(event);
        } else {
            handled = Deliver(event);
        }
        if (handled || !alive) return true;
    }
    return FinishMessage(event);
}

bool YControl::RouteMouseMessage(const YSystemEvent& event, YControl* target) {
    if (capture_child_) return capture_child_->ProcessMessage(event);

    const YWeak alive(this);
    const bool delegated = target && target->IsVisible() && !HasMouseCapture();
    if (delegated && (target->ProcessMessage(event) || !alive)) return true;
    const bool foreign_release = event.IsButtonUp() && !(mouse.*kButtons[event.Button()].pressed);
    const bool handled = !foreign_release && Deliver(event);
    if (alive && !delegated && event.kind != YSystemEvent::MouseLeave) ChooseCursor(ToControl(event.position));
    return handled;
}

// For what neither the control nor its children have taken.
bool YControl::FinishMessage(const YSystemEvent& event) {
    const YWeak alive(this);
    bool handled = RaiseShortcut(event, YShortcutScope::Unhandled);
    if (IsWindow()) {
        const std::vector<YWeak<YControl>> hooks = WindowData().message_hooks_;
        for (YControl* hook : hooks) {
            if (!handled && hook) handled = hook->OnWindowMessage(event);
        }
        if (alive && !handled) handled = OnWindowMessage(event);
        if (alive && AnswerHelpKey(event)) return true;
    }
    // A press ends here, or it would go on to move the window.
    return handled || !alive ||
           (event.IsButtonDown() && !flags.independent_of_switch && window_->flags.move_by_caption);
}

bool YControl::AnswerHelpKey(const YSystemEvent& event) {
    if (!flags.f1_help || !AsksForHelp(event)) return false;
    YControl& subject = GetDeepestChildAt(event.position);
    if (!event.repeated) subject.ShowHelp(YHelpReason::Key, &subject);
    return true;
}

// The release of a shortcut's key is taken too.
bool YControl::RaiseShortcut(const YSystemEvent& event, YShortcutScope scope) {
    if (event.kind == YSystemEvent::KeyUp) return OnKeyboardShortcut.MatchesKey(event.key_code, event.key_flags);
    if (!event.IsKeyboard()) return false;
    const bool character = event.kind == YSystemEvent::Character;
    return OnKeyboardShortcut.Raise({.sender = this,
                                     .key_code = character ? event.character : event.key_code,
                                     .modifiers = event.key_flags,
                                     .position = event.position,
                                     .scope = scope,
                                     .character = character});
}

bool YControl::ForwardMessage(YControl& to, const YSystemEvent& event) {
    YSystemEvent moved = event;
    moved.position += GetScreenOrigin() - to.GetScreenOrigin();
    return to.ProcessMessage(moved);
}

// --- the control's own turn ---

bool YControl::Deliver(const YSystemEvent& event) {
    const YWeak alive(this);
    UpdateStateFromMessage(event);
    const bool is_wheel = event.kind == YSystemEvent::MouseWheel;
    const bool handled = !alive || (is_wheel ? WindowData().DeliverWheel(*this, event) : OnMessage(event));
    if (alive) RaiseClickEvents(event);
    return handled || !alive;
}

void YControl::UpdateStateFromMessage(const YSystemEvent& event) {
    const YWeak alive(this);
    if (event.IsButtonDown()) SetFocus();
    if (!alive) return;

    if (event.IsButtonDown() || event.IsDoubleClick()) {
        const bool left_press = event.kind == YSystemEvent::LeftButtonDown;
        if (left_press && flags.link_cursor) PostIfInside(OnPress, event.position);
        if (!(left_press && flags.no_capture_on_left_press)) CaptureMouse();
        if (!alive) return;
        mouse.*kButtons[event.Button()].pressed = true;
        InvalidateForMouse();
    } else if (event.kind == YSystemEvent::MouseEnter) {
        InvalidateForMouse();
    } else if (event.kind == YSystemEvent::FocusGained || event.kind == YSystemEvent::FocusLost) {
        if (!flags.passive) InvalidateRect(visible_rect_);
    } else if (event.kind == YSystemEvent::Focus) {
        WindowData().has_focus = event.focus_gained;
        if (event.focus_gained) UpdateMouseCursor();
        if (YControl* focused = GetFocusedControl()) {
            focused->OnMessage({.kind = event.focus_gained ? YSystemEvent::FocusGained : YSystemEvent::FocusLost});
        }
    }
}

void YControl::RaiseClickEvents(const YSystemEvent& event) {
    if (event.IsButtonUp()) {
        mouse.*kButtons[event.Button()].pressed = false;
        if (!mouse.AnyPressed()) ReleaseMouse();  // a drag ends with its own button
        InvalidateForMouse();
        PostIfInside(this->*kButtons[event.Button()].click, event.position);
    } else if (event.IsDoubleClick()) {
        PostIfInside(this->*kButtons[event.Button()].double_click, event.position);
    } else if (event.kind == YSystemEvent::MouseLeave) {
        ForgetPresses();
        InvalidateForMouse();
    }
}

void YControl::ForgetPresses() {
    const bool any_pressed = mouse.AnyPressed();
    mouse = {.inside = mouse.inside};
    if (any_pressed) InvalidateForMouse();
}

void YControl::PostIfInside(YEvent<YOnClickParams>& click, YPoint point) {
    if (client_rect_.Contains(ToControl(point))) click.Post({.sender = this, .x = point.x, .y = point.y});
}

void YControl::InvalidateForMouse() {
    if (flags.mouse_feedback && !flags.passive) InvalidateRect(visible_rect_);
}

// --- what the base class does with them ---

bool YControl::PreviewMessage(YControl*, const YSystemEvent& event) {
    switch (event.kind) {
        case YSystemEvent::LeftButtonUp: return IsWindow() && EndDrag(event.position);
        case YSystemEvent::MouseMove: return IsWindow() && DragTo(event.position);
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp:
            UpdateMouseCursor();  // it may depend on the modifier keys
            return RaiseShortcut(event, YShortcutScope::Preview);
        default: return false;
    }
}

bool YControl::OnMessage(const YSystemEvent& event) {
    if (event.kind == YSystemEvent::Focus && !event.focus_gained) {
        const bool owned_gets_it = FindModalOwned() || (event.control && event.control->GetOwnerWindow() == this);
        if (IsWindow() && IsDialog() && flags.close_on_deactivate && !owned_gets_it) EndModal(YModalValue::Cancel);
        return false;
    }
    const bool down = event.kind == YSystemEvent::KeyDown;
    if (!down && event.kind != YSystemEvent::KeyUp) return false;
    const auto move_focus = [&](bool forward) {
        if (down && forward) FocusNext();
        if (down && !forward) FocusPrevious();
        return true;
    };
    switch (event.key_code) {
        case YKey::Tab: return move_focus(!event.Shift());
        case YKey::Left:
        case YKey::Up: return !window_->flags.focus_by_user_only && move_focus(false);
        case YKey::Right:
        case YKey::Down: return !window_->flags.focus_by_user_only && move_focus(true);
        case YKey::Escape:
            if (!window_->flags.close_on_escape) return false;
            if (down && !WindowHasMouseCapture()) window_->RequestClose();  // else it is meant for a drag
            return true;
        default: return false;
    }
}

bool YControl::OnWindowMessage(const YSystemEvent& event) {
    if (!IsWindow() || event.kind != YSystemEvent::LeftButtonDown) return false;
    const YEdges edges = GetResizeEdges(event.position);
    if (!edges && !(IsMovable() && (!flags.move_by_caption || IsInCaption(event.position)))) return false;
    ClearCaptureChain();
    if (edges) {
        BeginResize(event.position, edges);
    } else {
        BeginMove(event.position);
    }
    return true;
}

void YControl::AddMessageHook() {
    std::erase(WindowData().message_hooks_, nullptr);
    WindowData().message_hooks_.emplace_back(this);
}

bool YControl::OnFilesDropped(const YStringList& paths) { return parent_ && parent_->OnFilesDropped(paths); }

bool YControl::OnCloseRequest() {
    const auto& ask = YWindows::Get().Services().ask_question;
    if (!flags.ask_before_closing || !ask) return true;
    return ask(*this, YLineOfText(YTranslate("Are you sure you want to close the application?")));
}
