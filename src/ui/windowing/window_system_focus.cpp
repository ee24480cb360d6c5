#include <algorithm>
#include <utility>

#include "base/core/boundary.h"
#include "ui/windowing/pixel_geometry.h"
#include "ui/windowing/window_system.h"

// The active window is ours to decide, at once; the display follows, and only reports what others do.

namespace {

// ms. At each click the desktop first gives the focus to the host's window; the press that follows takes it back.
constexpr int32_t kFocusOutDelay = 50;
constexpr int64_t kAnswerToPress = 100;  // by then a host has taken the focus for its own window, if it does so
constexpr int64_t kEagerHand = 500;      // by then the second press of a double click has shown its effect

bool NamesAMixer(const std::string& title) { return YString::FromUTF8(title).FindNoCase("mixer") >= 0; }

}  // namespace

void YWindowSystem::Activate(YSystemWindow& window) {
    if (&window == active_ || !window.visible_ || (focus_is_elsewhere_ && !window.may_take_focus_)) return;
    const Weak alive = window.self_;
    LoseCapture();
    if (alive.expired() || !window.visible_) return;
    RegainFocus();
    window.FocusHolder().native_->TakeFocus();
    SetActive(&window);
}

// Either handler may activate yet another window.
void YWindowSystem::SetActive(YSystemWindow* window) {
    if (window == active_) return;
    const auto tell = [](YSystemWindow& whom, const YSystemEvent& event) {
        YGuardBoundary([&] { whom.client_.HandleEvent(event); });
    };
    YSystemWindow* former = std::exchange(active_, window);
    const bool former_knows = std::exchange(active_knows_, false);
    if (former && former_knows) tell(*former, {.kind = YSystemEvent::Focus, .control = GetActiveControl()});
    if (active_ && !active_knows_) {
        active_knows_ = true;
        tell(*active_, {.kind = YSystemEvent::Focus, .focus_gained = true});
    }
}

void YWindowSystem::OnFocusIn(YSystemWindow& window) {
    RegainFocus();
    if (active_ && (&active_->FocusHolder() == &window || IsFocusOnlyFollowingThePointer())) return;
    SetActive(&window);
}

void YWindowSystem::OnFocusOut() {
    if (!active_) return;
    if (pressed_at_ && YGuiThread::Now() - *pressed_at_ >= kAnswerToPress) pressed_at_.reset();
    focus_left_at_ = YGuiThread::Now();
    focus_left_by_itself_ = IsFocusOnlyFollowingThePointer();
    focus_out_delay_.Start(kFocusOutDelay);
}

// On a busy machine the press may still be held by the desktop, or wait among our events.
void YWindowSystem::OnFocusOutDelayOver() {
    if (!display_) return focus_out_delay_.Stop();
    const YDisplay::Pointer pointer = display_->QueryPointer();
    const bool over_us = std::ranges::any_of(windows_, [&](const YSystemWindow* window) {
        return window->visible_ && window->GetRect().Contains(YFromPixels(pointer.on_screen));
    });
    focus_stayed_away_ = !(pointer.key_flags & YKeyFlag::Buttons) || !over_us;
    // REAPER answers a press by taking the focus for its own window. It is taken back once: sway would never give in.
    if (std::exchange(pressed_at_, std::nullopt) && over_us && active_) {
        RegainFocus();
        active_->FocusHolder().native_->TakeFocus();
    }
}

void YWindowSystem::OnFocusStayedAway() {
    focus_out_delay_.Stop();
    if (!active_) return;
    const bool dialog = !active_->menu_ && active_->client_.WindowTraits().closes_on_deactivate;
    // A menu's row has opened it, and the second press of a double click there has landed beside the editor.
    const bool eager = hidden_at_ && focus_left_at_ - *hidden_at_ < kEagerHand;
    if (dialog && eager) return active_->native_->TakeFocus();
    if (focus_left_by_itself_) return;
    if (dialog && NamesAMixer(display_->TitleUnderPointer())) return active_->native_->TakeFocus();
    LoseFocusToOtherProgram();
}

// On some desktops it does, and merely leaving a dialog must not cancel it.
bool YWindowSystem::IsFocusOnlyFollowingThePointer() {
    if (active_->menu_ || !active_->client_.WindowTraits().closes_on_deactivate) return false;
    const YDisplay::Pointer pointer = display_->QueryPointer();
    return !(pointer.key_flags & YKeyFlag::Buttons) && !active_->GetRect().Contains(YFromPixels(pointer.on_screen));
}

void YWindowSystem::RegainFocus() {
    focus_is_elsewhere_ = focus_left_by_itself_ = focus_stayed_away_ = false;
    focus_out_delay_.Stop();
}

void YWindowSystem::LoseFocusToOtherProgram() {
    focus_out_delay_.Stop();
    focus_is_elsewhere_ = true;
    held_key_ = forwarded_key_ = 0;  // it goes up there
    for (YSystemWindow* window : windows_) window->may_take_focus_ = false;
    UpdateGrab();
    SetActive(nullptr);
}

void YWindowSystem::OnShown(YSystemWindow& window) {
    window.may_take_focus_ = !window.IsEmbedded();
    second_enter_.OnWindowShown();
    std::erase(windows_, &window);
    windows_.push_back(&window);
    UpdateGrab();
}

void YWindowSystem::OnHidden(YSystemWindow& window) {
    const Weak alive = window.self_;
    hidden_at_ = YGuiThread::Now();
    UpdateGrab();
    if (capture_ == &window) LoseCapture();
    if (alive.expired() || active_ != &window) return;

    YSystemWindow* heir = window.Owner();
    while (heir && !heir->visible_) heir = heir->Owner();
    if (focus_out_delay_.IsRunning() || focus_left_by_itself_) return LoseFocusToOtherProgram();
    if (heir) heir->FocusHolder().native_->TakeFocus();
    second_enter_.OnDialogEnded();
    SetActive(heir);
}

// A menu on top has the pointer, so that it hears of presses elsewhere; never once the user has turned away from it.
void YWindowSystem::UpdateGrab() {
    const auto top = std::find_if(windows_.rbegin(), windows_.rend(), [](const YSystemWindow* window) {
        return window->visible_ && !window->IsEmbedded();
    });
    const bool wanted = top != windows_.rend() && (*top)->menu_ && (*top)->may_take_focus_;
    YSystemWindow* menu = wanted ? *top : nullptr;
    if (menu == grab_) return;
    grab_ = menu;
    if (menu) {
        menu->native_->GrabPointer();
    } else {
        display_->ReleasePointer();
    }
}
