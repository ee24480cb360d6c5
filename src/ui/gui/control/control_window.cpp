// A window's life: showing, hiding, dialogs, closing.

#include "base/core/boundary.h"
#include "ui/gui/renderer.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr YSize kSmallestWindow{16, 16};

}  // namespace

// --- the system's window ---

void YControl::InitializeWindow(YControl* owner, const YString& caption, bool application_window, YPoint place,
                                YSize size) {
    if (owner) WindowData().style_ = owner->WindowData().style_;
    BecomeWindow();
    position = place;
    size_ = YSize{GetStyle().ScaleX(size.width), GetStyle().ScaleY(size.height)}.Max({1, 1});
    caption_text_ = caption;
    CreateSystemWindow(application_window, false);
    SetOwnerWindow(owner);
}

void YControl::CreateWindow() {
    if (HasOSWindow()) return;
    BecomeWindow();
    size_ = size_.Max(kSmallestWindow);
    CreateSystemWindow(false, true);
}

void YControl::BecomeWindow() {
    flags.tab_stop = false;
    if (control_type_ != YControlType::Empty && control_type_ != YControlType::Menu) {
        control_type_ = YControlType::Window;
    }
    if (caption_type_ == YCaptionType::None) caption_type_ = YCaptionType::Large;
}

void YControl::CreateSystemWindow(bool application_window, bool place_later) {
    YWindowData& window = WindowData();
    YWindows& windows = YWindows::Get();
    window.system_window = windows.WindowSystem().CreateWindow(window, caption_text_, application_window, position,
                                                               size_.Max(kSmallestWindow), place_later);
    if (!window.renderer) window.renderer = std::make_unique<YRenderer_YBitmap>();
    windows.windows_.push_back(this);
}

void YControl::DestroyOSWindow() {
    if (!HasOSWindow()) return;
    YWindowData& window = WindowData();
    std::erase(YWindows::Get().windows_, window_);
    window.DropDrag();
    window.has_focus = window.captured_ = false;
    window.invalid_ = {};
    window.size_from_host_ = {};
    window.system_window.reset();
}

bool YControl::HasOSWindow() const { return WindowData().system_window != nullptr; }

bool YControl::IsOSWindowVisible() const { return HasOSWindow() && WindowData().system_window->IsVisible(); }

YControl* YControl::GetOwnerWindow() const { return WindowData().owner_; }

void YControl::SetOwnerWindow(YControl* owner) {
    if (owner) owner = owner->window_;
    for (const YControl* above = owner; above; above = above->GetOwnerWindow()) {
        if (above == window_) return;  // nobody owns an owner of their own
    }
    const YControl* former = std::exchange(WindowData().owner_, owner);
    if (owner && owner != former) SetStyleFrom(*owner);
}

// --- showing and hiding ---

void YControl::Show() {
    if (!HasOSWindow()) return;
    const YWeak alive(this);
    WindowData().shown_ = visible_ = true;
    ReadWindowPosition();
    ActualiseWindow();
    if (alive && !GetFocusedControl() && !flags.focus_by_user_only) SetInitialFocus();
    if (!alive || !HasOSWindow()) return;
    const auto owned_windows = WindowData().OwnedWindows();
    WindowData().system_window->Show();
    for (YControl* owned : owned_windows) {
        if (owned && owned->WindowData().shown_ && !owned->IsOSWindowVisible()) owned->Show();
    }
}

void YControl::Hide() {
    if (!HasOSWindow()) return;
    const YWeak alive(this);
    YWindowData& window = WindowData();
    window.dialog_ = false;
    // A modal run ends when its window is hidden, since nobody could end it afterwards.
    if (window.in_modal_loop_ && window.modal_value_ == YModalValue::None) window.modal_value_ = YModalValue::Cancel;
    const bool cancelled = flags.skip_state_on_cancel && window.modal_value_ > YModalValue::Ok;
    if (flags.auto_save_state && IsOSWindowVisible() && !cancelled) SaveStateFile();

    for (YControl* owned : window.OwnedWindows()) {
        if (owned && owned->IsDialog()) owned->Close();  // a question doesn't wait for its owner's return
        if (owned) owned->Hide();
    }
    if (alive) GiveUpMouse();
    if (alive && HasOSWindow()) window.system_window->Hide();
    if (!alive || !visible_) return;
    visible_ = false;
    NotifyWithdrawn(YSystemEvent::Hidden);
}

// --- dialogs ---

bool YControl::IsDialog() const { return WindowData().dialog_; }

YModalValue YControl::GetModalValue() const { return WindowData().modal_value_; }

void YControl::BeginDialog(YControl* owner) {
    const YWeak alive(this);
    SetOwnerWindow(owner);
    WindowData().dialog_ = true;
    WindowData().modal_value_ = YModalValue::None;
    const bool close_on_deactivate = std::exchange(flags.close_on_deactivate, false);
    const YWeak<YControl> below = GetOwnerWindow();
    if (below) below->GiveUpMouse();  // the button that opened this is released over the dialog
    if (alive) Show();
    if (alive) ActivateWindow();
    if (alive) flags.close_on_deactivate = close_on_deactivate;
}

YModalValue YControl::ShowModal(YControl* owner) {
    YWindowData& window = WindowData();
    if (!HasOSWindow() || window.in_modal_loop_ || !YWindows::Get().WindowSystem().CanRunModal()) {
        return YModalValue::Cancel;
    }
    const YWeak alive(this);
    window.in_modal_loop_ = true;
    YGuardBoundary([&] {
        BeginDialog(owner);
        if (!alive || !HasOSWindow()) return;
        window.system_window->RunModalLoop([&] { return window.modal_value_ != YModalValue::None; });
    });
    if (!alive) return YModalValue::Cancel;

    if (window.modal_value_ == YModalValue::None) window.modal_value_ = YModalValue::Cancel;
    const YModalValue answer = window.modal_value_;
    window.in_modal_loop_ = window.shown_ = window.dialog_ = false;
    HideAndActivateOwner();
    return answer;
}

void YControl::ShowModeless(YControl* owner) {
    if (HasOSWindow()) BeginDialog(owner);
}

void YControl::EndModal(YModalValue value) {
    YWindowData& window = WindowData();
    if (!HasOSWindow()) return;
    if (window.in_modal_loop_) {
        if (window.modal_value_ == YModalValue::None) window.modal_value_ = value;
        return;
    }
    if (window.dialog_) window.modal_value_ = value;
    window_->CloseNow();
}

// --- closing ---

void YControl::RequestClose() {
    const YWeak window(window_);
    if (window->OnCloseRequest() && window) window->Close();
}

void YControl::Close() {
    const YWeak window(window_);
    for (YControl* owned : WindowData().OwnedWindows()) {
        if (owned) owned->Close();
    }
    if (!window) return;
    if (window->IsDialog()) {
        window->EndModal(YModalValue::Cancel);
    } else {
        window->CloseNow();
    }
}

void YControl::CloseNow() {
    const YWeak window(window_);
    for (YControl* owned : WindowData().OwnedWindows()) {
        if (owned) owned->CloseNow();
    }
    if (!window) return;
    const bool was_shown = std::exchange(window->WindowData().shown_, false);
    if (!was_shown) return;
    window->HideAndActivateOwner();
    if (window) window->OnClosed();
}

void YControl::OnClosed() { OnCloseNotify.Post({.sender = this}); }

// A window that has lost the focus to another one doesn't take it from there for its owner.
void YControl::HideAndActivateOwner() {
    const YControl* active = YWindows::Get().WindowSystem().GetActiveControl();
    const YWeak owner(active == this ? GetOwnerWindow() : nullptr);
    Hide();
    if (owner && owner->IsOSWindowVisible()) owner->ActivateWindow();
}

// From the destructor. What the derived class had is gone, so the children are told nothing and asked for no value.
void YControl::CloseForGood() {
    YWindowData& window = WindowData();
    window.dying_ = true;
    flags.save_values = false;
    for (YControl* owned : window.OwnedWindows()) {
        if (!owned) continue;
        owned->WindowData().owner_ = nullptr;
        owned->Close();
    }
    if (IsOSWindowVisible()) {
        visible_ = window.captured_ = false;
        YGuardBoundary([&] { HideAndActivateOwner(); });
    }
    DestroyOSWindow();
}

// --- who gets the input ---

YControl* YControl::FindModalOwned() const {
    if (!YWindows::Instance()) return nullptr;
    for (YControl* owned : YWindows::Get().Windows()) {
        if (owned->GetOwnerWindow() != window_) continue;
        if (YControl* inner = owned->FindModalOwned()) return inner;
        if (owned->IsDialog() && owned->IsVisible()) return owned;
    }
    return nullptr;
}

YControl* YControl::FindBlockingWindow() const {
    if (YControl* flushed = YWindows::Get().flushed_window_) {
        YControl* dialog = flushed->FindModalOwned();
        YControl* only = dialog ? dialog : flushed;
        return only == window_ ? nullptr : only;
    }
    const YControl* top = window_;
    while (!top->IsDialog() && top->GetOwnerWindow()) top = top->GetOwnerWindow();
    return top->FindModalOwned();
}

void YControl::ActivateWindow() {
    if (!HasOSWindow()) return;
    const YControl* blocking = FindBlockingWindow();
    const YControl& activated = blocking ? *blocking : *this;
    if (activated.HasOSWindow()) activated.WindowData().system_window->Activate();
}

void YControl::ProcessWindowMessages() { YWindows::Get().WindowSystem().ProcessPendingMessages(); }

void YControl::FlushMessagesOfThisWindow() {
    const YWeak<YControl> former = std::exchange(YWindows::Get().flushed_window_, window_);
    YGuardBoundary([&] { ProcessWindowMessages(); });
    YWindows::Get().flushed_window_ = former;
}
