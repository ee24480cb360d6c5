#include <algorithm>
#include <utility>

#include "base/core/boundary.h"
#include "base/core/text/utf8.h"
#include "ui/windowing/pixel_geometry.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr int64_t kSwallowTime = 100;  // ms

// Kinds of events come in threes: for the left, the right and the middle button.
YSystemEvent::Kind ForButton(YSystemEvent::Kind left, YKeyFlags button) {
    if (button == YKeyFlag::RightButton) return static_cast<YSystemEvent::Kind>(left + 1);
    if (button == YKeyFlag::MiddleButton) return static_cast<YSystemEvent::Kind>(left + 2);
    return left;
}

std::u16string ToUTF16(const std::u32string& text) {
    std::u16string units;
    for (const char32_t code : text) {
        char16_t pair[2];
        units.append(pair, YPutUTF16(code, pair));
    }
    return units;
}

}  // namespace

YPoint YWindowSystem::GetCursorPos() {
    if (event_pointer_) return event_pointer_->on_screen;
    return display_ ? YFromPixels(display_->QueryPointer().on_screen) : YPoint{};
}

YKeyFlags YWindowSystem::GetKeyState() {
    if (event_pointer_) return event_pointer_->key_flags;
    return display_ ? display_->QueryPointer().key_flags : 0;
}

void YWindowSystem::SetInputEnabled(bool mouse, bool keyboard) {
    mouse_enabled_ = mouse;
    keyboard_enabled_ = keyboard;
}

bool YWindowSystem::IsSwallowingClicks() const { return hidden_at_ && YGuiThread::Now() - *hidden_at_ < kSwallowTime; }

// Stores where the pointer was at the event, and answers that place in `window`, which need not be the one that the
// event came to. If it is, the event tells the place itself; that is right even where a desktop has put the window
// elsewhere than it was told.
YPoint YWindowSystem::LocateEvent(const YSystemWindow& window, const YDisplayEvent& event) {
    const YPoint on_screen = YFromPixels(event.on_screen);
    const bool as_reported = window.native_.get() == event.window;
    const YPoint in_window = as_reported ? YFromPixels(event.position) : on_screen - window.GetRect().TopLeft();
    event_pointer_ = {on_screen, in_window, &window, event.key_flags};
    return in_window;
}

// --- the mouse ---

int32_t YWindowSystem::DeliverMouse(YSystemWindow& window, YSystemEvent::Kind kind, const YDisplayEvent& event) {
    YSystemWindow& target = capture_ ? *capture_ : window;
    const YSystemEvent mouse{.kind = kind,
                             .position = LocateEvent(target, event),
                             .key_flags = event.key_flags,
                             .time = event.time,
                             .wheel_delta = event.wheel_delta};
    return YGuardBoundary(0, [&] { return target.client_.HandleEvent(mouse); });
}

void YWindowSystem::OnButtonDown(YSystemWindow& window, const YDisplayEvent& event) {
    forwarded_key_ = 0;  // some hosts keep its release
    second_enter_.OnButtonPress();
    if (capture_) return DeliverPress(window, event);
    if (&window == grab_ && !window.GetRect().Contains(YFromPixels(event.on_screen))) return LoseFocusToOtherProgram();

    RegainFocus();
    pressed_at_ = YGuiThread::Now();
    // If the first press of a double click has opened a dialog or menu, the second must not close it. If it has closed
    // one, the second isn't meant for what that had covered.
    YSystemWindow& front = active_ ? *active_ : window;
    if (clicks_.IsLeftOver(event, front)) return front.FocusHolder().native_->TakeFocus();
    window.FocusHolder().native_->TakeFocus();  // even when active: desktops give it to the host's window at each click
    if (&window == active_) return DeliverPress(window, event);
    // A menu or dialog that the change ends has returned before the press is delivered.
    waiting_press_ = {window.self_, event};
    LocateEvent(window, event);
    SetActive(&window);
}

void YWindowSystem::DeliverPress(YSystemWindow& window, const YDisplayEvent& event) {
    const Weak alive = window.self_;
    if (!window.visible_) return;
    if (clicks_.IsDoubleClick(event, window.self_, window.client_.WindowTraits().double_click_reach)) {
        if (DeliverMouse(window, ForButton(YSystemEvent::LeftDoubleClick, event.button), event) != 0) return;
        if (alive.expired()) return;
    }
    DeliverMouse(window, ForButton(YSystemEvent::LeftButtonDown, event.button), event);
}

void YWindowSystem::OnButtonUp(YSystemWindow& window, const YDisplayEvent& event) {
    DeliverMouse(window, ForButton(YSystemEvent::LeftButtonUp, event.button), event);
    if (capture_) return;
    YSystemWindow* left = std::exchange(left_while_captured_, {}).lock().get();
    if (left && !left->GetRect().Contains(GetCursorPos())) ReportLeave(*left);
}

void YWindowSystem::OnMotion(YSystemWindow& window, const YDisplayEvent& event) {
    const Weak alive = window.self_;
    if (event.key_flags & YKeyFlag::Buttons) {
        clicks_.OnDrag(event);
    } else {
        LoseCapture();  // the release went elsewhere
    }
    if (!alive.expired()) DeliverMouse(window, YSystemEvent::MouseMove, event);
}

void YWindowSystem::ReportLeave(YSystemWindow& window) {
    if (capture_ == &window) {
        left_while_captured_ = window.self_;
        return;
    }
    const bool tracked = std::exchange(window.tracks_leave_, false);
    if (tracked && mouse_enabled_) window.client_.HandleMouseLeft();
}

void YWindowSystem::LoseCapture() {
    if (YSystemWindow* window = std::exchange(capture_, nullptr)) {
        YGuardBoundary([window] { window->client_.HandleCaptureLost(); });
    }
}

// --- the keyboard ---

void YWindowSystem::OnKey(YSystemWindow& window, const YDisplayEvent& event) {
    if (!keyboard_enabled_) return;
    const bool down = event.kind == YDisplayEvent::Kind::KeyDown;
    const Weak receiver = window.self_, target = active_ ? active_->self_ : window.self_;
    bool taken = capture_ && event.key_code == YKey::Escape;  // it is meant for the drag, even if nothing heeds it
    const auto send = [&](YSystemEvent key) {
        YSystemWindow* to = target.lock().get();
        if (!to || !to->visible_) return;
        key.position = LocateEvent(*to, event);
        key.key_flags = event.key_flags;
        taken |= YGuardBoundary(1, [&] { return to->client_.HandleEvent(key); }) != 0;
    };
    const bool repeated = down && event.scan_code == held_key_;
    if (down && !event.forwarded) held_key_ = event.scan_code;
    if (!down && event.scan_code == held_key_) held_key_ = 0;
    // Once a key from the host has opened a window with the focus, its repeats come straight to that.
    const bool held_since_forwarded = down && !event.forwarded && event.scan_code == forwarded_key_;
    forwarded_key_ = down && event.forwarded ? event.scan_code : 0;
    // Some hosts keep a release, so that the next press looks repeated.
    if (down && (!repeated || event.forwarded)) second_enter_.OnKeyPress(event);
    if (down && event.key_code == YKey::Return && second_enter_.IsIgnored()) return;
    if (event.key_code) {
        send({.kind = down ? YSystemEvent::KeyDown : YSystemEvent::KeyUp,
              .key_code = event.key_code,
              .repeated = repeated || held_since_forwarded});
    }
    for (const char16_t unit : ToUTF16(event.text)) send({.kind = YSystemEvent::Character, .character = unit});
    if (!receiver.expired()) OfferToHost(window, event, taken, repeated);
}

// The host gets what no control has taken. A held key stays with whom its first press went to: the Escape that has closed
// a menu must not close the host's window, too.
void YWindowSystem::OfferToHost(YSystemWindow& window, const YDisplayEvent& key, bool taken, bool repeated) {
    if (!window.IsEmbedded() || key.forwarded) return;
    const bool down = key.kind == YDisplayEvent::Kind::KeyDown;
    const bool went_down_there = std::erase(keys_of_host_, key.scan_code) > 0;
    if (repeated && !went_down_there) return;
    if (down && (!taken || went_down_there)) keys_of_host_.push_back(key.scan_code);
    const bool for_host = down ? !taken : went_down_there;
    if (for_host) window.native_->PassKeyToHost(key);
}
