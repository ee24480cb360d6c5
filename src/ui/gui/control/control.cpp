// The tree, and what a control is in it.

#include "ui/gui/control/control.h"

#include <algorithm>
#include <cassert>

#include "ui/graphics/drawer.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layout.h"
#include "ui/gui/renderer.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr int32_t kLongestIDInPath = 56;

YString NextAutomaticID() {
    static int64_t count = 0;
    return YString::FromInt(count++);
}

}  // namespace

YControl::YControl(YControl* parent, const YString& id)
    : id_(id.IsEmpty() ? NextAutomaticID() : id), parent_(parent), window_(parent ? parent->window_ : this) {
    assert(YGuiThread::IsCurrent());
    flags.close_on_deactivate = YWindows::CloseOnDeactivate;
    if (parent) {
        parent->children_.push_back(this);
    } else {
        window_data_ = std::make_unique<YWindowData>(*this);
    }
}

YControl::~YControl() {
    StopEvents();
    if (IsWindow()) {
        CloseForGood();
    } else {
        if (parent_->capture_child_ == this) ReleaseMouse();
        if (visible_) parent_->InvalidateRect(GetRect());
    }
    ExpireWeakPointers();
    visible_ = false;  // so that the children invalidate nothing
    if (placing_layout_) placing_layout_->Remove(*this);
    DeleteLayouts();
    ReleaseFromStyle();
    caption_buttons_.clear();
    while (!children_.empty()) delete children_.back();
    if (parent_) std::erase(parent_->children_, this);
}

void YControl::PostNotify() { OnNotify.Post({.sender = this}); }

void YControl::RaiseNotify() { OnNotify.Raise({.sender = this}); }

// --- the tree ---

bool YControl::DeleteAllChildren() {
    const bool had_focus = ContainsFocus() && !HasFocus();
    SetClientControl(nullptr);
    DeleteLayouts();
    ReleaseFromStyle();
    while (!children_.empty()) delete children_.back();
    offset = {};
    return had_focus;
}

void YControl::TransferChildrenTo(YControl& target) {
    target.DeleteAllChildren();
    ReleaseRenderData();  // with it goes the caption strip, which is a child too
    if (capture_child_) ClearCaptureChain();
    if (ContainsFocus()) WindowData().focused_ = nullptr;
    hover_child_ = nullptr;
    offset = {};

    target.children_ = std::exchange(children_, {});
    target.layouts_ = std::exchange(layouts_, {});
    target.client_control_ = std::exchange(client_control_, nullptr);
    for (YControl* child : target.children_) {
        child->parent_ = &target;
        child->JoinWindow(target.Window());
    }
    for (YControl* window : {window_, target.window_}) {
        std::erase_if(window->WindowData().message_hooks_,
                      [&](const YControl* hook) { return !hook || hook->window_ != window; });
        window->MarkMinimalSizesComputed(false);
        window->Actualise();
        window->PropagateStateModified();
    }
}

void YControl::JoinWindow(YControl& window) {
    window_ = &window;
    for (YControl* child : children_) child->JoinWindow(window);
}

YString YControl::GetIDPath() const {
    const YString own = id_.Mid(0, kLongestIDInPath);
    return parent_ ? parent_->GetIDPath() + "_" + own : own;
}

// --- visible and enabled ---

bool YControl::IsVisible() const {
    for (const YControl* control = this; control; control = control->parent_) {
        if (!control->visible_) return false;
    }
    return !GetShownSize().IsEmpty();
}

void YControl::SetVisible(bool visible) {
    if (visible_ == visible) return;
    const YWeak alive(this);
    const bool was_shown = IsVisible();
    visible_ = visible;
    if (linked_control) linked_control->SetVisible(visible);
    if (alive && was_shown) GiveUpMouse();
    if (alive && was_shown) NotifyWithdrawn(YSystemEvent::Hidden);
    if (alive && IsActualised() && !visible) GiveUpFocus();
    if (!alive || !IsActualised()) return;

    if (!parent_) return InvalidateRect(visible_rect_);
    if (!parent_->IsVisible()) return;
    if (layout_placed_) return parent_->Actualise();
    if (visible) RecalculateLayoutRecursive();
    parent_->InvalidateRect(GetRect());
}

void YControl::NotifyWithdrawn(YSystemEvent::Kind how) {
    const std::vector<YWeak<YControl>> children(children_.begin(), children_.end());
    if (how == YSystemEvent::Hidden && GetRenderer()) GetRenderer()->ControlHidden(*this);
    ProcessMessage({.kind = how});
    for (YControl* child : children) {
        if (child && child->visible_) child->NotifyWithdrawn(how);
    }
}

bool YControl::IsEnabled() const {
    if (!enabled_) return false;
    return !parent_ || ((parent_->flags.switched_on || flags.independent_of_switch) && parent_->IsEnabled());
}

void YControl::SetEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    const YWeak alive(this);
    enabled_ = enabled;
    InvalidateRect(visible_rect_);
    if (linked_control) linked_control->SetEnabled(enabled);
    if (alive && !enabled) GiveUpMouse();
    if (alive && !enabled && IsVisible()) NotifyWithdrawn(YSystemEvent::Disabled);
    if (alive && !enabled) GiveUpFocus();
}

void YSetControlsEnabled(std::initializer_list<YControl*> controls, bool enabled) {
    for (YControl* control : controls) {
        if (control) control->SetEnabled(enabled);
    }
}

// --- style ---

YStyle& YControl::GetStyle() const {
    YStyle* own = WindowData().style_;
    return own ? *own : YWindows::Get().GetStyle();
}

void YControl::SetStyle(YStyle* style) {
    const bool changes = (style ? style : &YWindows::Get().GetStyle()) != &GetStyle();
    if (changes) window_->ReleaseRenderData();
    WindowData().style_ = style;
    if (changes) window_->RecomputeMinimalSize();
}

void YControl::SetStyleFrom(const YControl& other) { SetStyle(other.WindowData().style_); }

void YControl::ReleaseRenderData() {
    ReleaseFromStyle();
    for (YControl* child : children_) child->ReleaseRenderData();
}

void YControl::ReleaseFromStyle() {
    if (render_data && GetRenderer()) GetRenderer()->ReleaseControl(*this);
    if (style_data) GetStyle().ReleaseControl(*this);
}

void YControl::SetControlType(YControlType type) {
    control_type_ = type;
    InvalidateRect(visible_rect_);
}

YFont& YControl::GetFont() { return GetStyle().GetFont(font, this, GetDrawState()); }

YColor YControl::GetStyleColor(YStdColor color) { return GetStyle().GetColor(color, this, GetDrawState()); }

YColor YControl::GetOwnColor(YStdColor) const { return YColor::FromARGB(0); }

YDrawState YControl::GetDrawState() const {
    return {.enabled = IsEnabled(),
            .focused = HasFocus(),
            .hot = mouse.inside && flags.mouse_feedback,
            .pressed = mouse.left_pressed && flags.draws_pressed};
}

// --- caption ---

void YControl::SetCaption(const YString& text, YCaptionType type) {
    if (!caption_content_ && caption_type_ == type && caption_text_ == text) return;
    caption_content_ = nullptr;
    caption_text_ = text;
    caption_type_ = type;
    if (IsWindow() && HasOSWindow()) WindowData().system_window->SetTitle(text);
    Actualise();
}

void YControl::SetCaptionContent(const YContent& content) {
    caption_content_ = std::make_unique<YContent>(content);
    caption_content_->Edit().text_flags |= TextSingleLine;
    InvalidateRect(visible_rect_);
}

YContent YControl::GetCaption() const { return caption_content_ ? *caption_content_ : YLineOfText(caption_text_); }

void YControl::SetCaptionType(YCaptionType type) {
    caption_type_ = type;
    Actualise();
}

void YControl::SetCaptionButtonFlags(uint8_t buttons) {
    if (buttons == caption_button_flags_) return;
    caption_button_flags_ = buttons;
    Actualise();
}

YCaptionButton& YControl::AddCaptionButton(std::unique_ptr<YCaptionButton> button) {
    button->owner_ = this;
    return *caption_buttons_.emplace_back(std::move(button));
}

YCaptionButton& YControl::InsertCaptionButtonFirst(std::unique_ptr<YCaptionButton> button) {
    button->owner_ = this;
    return **caption_buttons_.insert(caption_buttons_.begin(), std::move(button));
}

void YControl::ClearCaptionButtons() { caption_buttons_.clear(); }

YActualiseGuard::YActualiseGuard(const YControl& control)
    : window_(&control.Window()), was_actualised_(std::exchange(control.WindowData().actualised_, false)) {}

YActualiseGuard::~YActualiseGuard() {
    if (window_) window_->WindowData().actualised_ = was_actualised_;
}
