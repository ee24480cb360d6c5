#include "ui/windowing/system_window.h"

#include <cassert>
#include <utility>

#include "base/core/boundary.h"
#include "base/core/message_box.h"
#include "ui/graphics/cursor.h"
#include "ui/graphics/drawer.h"
#include "ui/windowing/pixel_geometry.h"
#include "ui/windowing/window_surface.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr YSize kSmallest{1, 1}, kLargest{16384, 16384};

YRect WithPossibleSize(const YRect& rect) {
    return YRect::At(rect.TopLeft(), rect.Size().Max(kSmallest).Min(kLargest));
}

// By this the display knows that it has made the cursor before.
struct CursorIdentity : YObject {
    static inline uint64_t last = 0;
    const uint64_t id = ++last;
};

}  // namespace

YSystemWindow::YSystemWindow(YWindowSystem& system, YWindowClient& client, const YString& title, bool application,
                             YRect rect, bool place_later)
    : system_(system),
      client_(client),
      self_(this, [](YSystemWindow*) {}),
      title_(title),
      rect_(WithPossibleSize(rect)),
      application_(application),
      place_later_(place_later) {
    assert(YGuiThread::IsCurrent());
    system_.windows_.push_back(this);
}

YSystemWindow::~YSystemWindow() {
    std::erase(system_.windows_, this);
    if (system_.active_ == this) system_.active_ = nullptr;
    if (system_.capture_ == this) system_.capture_ = nullptr;
    if (system_.event_pointer_ && system_.event_pointer_->window == this) system_.event_pointer_->window = nullptr;
    system_.UpdateGrab();
    surface_.reset();
}

YNativeWindow* YSystemWindow::Native() {
    if (native_ || refused_) return native_.get();
    if (system_.HasDisplay()) native_ = system_.display_->CreateWindow(YToPixels(rect_));
    if (!native_) {
        refused_ = true;
        YShowExceptionMessageBox("Sorry, your system is out of resources.\n\nInformation: Could not create a window.");
        return nullptr;
    }
    surface_.reset();  // that of a screenshot: now the graphics card may draw
    native_->SetTitle(title_.UTF8());
    if (shape_) native_->SetShape(*shape_);
    return native_.get();
}

// The system has taken it away; the next Show makes another.
void YSystemWindow::LoseNative() {
    const Weak self = self_;
    Hide();
    if (self.expired()) return;
    surface_.reset();
    native_.reset();
    host_window_ = 0;
    if (const auto gone = gone_) YGuardBoundary(gone);
}

// --- in a host ---

bool YSystemWindow::EmbedInHostWindow(uintptr_t host_window) {
    if (host_window == host_window_) return !refused_;
    if (!Native()) return false;
    native_->Embed(host_window);
    host_window_ = host_window;
    return true;
}

void YSystemWindow::SetEditor(const void* editor, std::function<void()> gone) {
    editor_ = editor;
    gone_ = std::move(gone);
}

const void* YSystemWindow::Editor() const {
    const YSystemWindow* owner = editor_ ? nullptr : Owner();
    return owner ? owner->Editor() : editor_;
}

// --- on the screen ---

void YSystemWindow::SetTitle(const YString& title) {
    if (title == title_) return;
    title_ = title;
    if (native_) native_->SetTitle(title.UTF8());
}

YRect YSystemWindow::GetRect() const { return native_ ? YFromPixels(native_->Rect()) : rect_; }

void YSystemWindow::SetPosition(YPoint position) {
    rect_ = GetRect().MovedTo(position);
    if (native_) native_->SetRect(YToPixels(rect_));
}

void YSystemWindow::SetRect(const YRect& rect) {
    rect_ = WithPossibleSize(place_later_ ? rect.MovedTo(GetRect().TopLeft()) : rect);
    if (!follows_parent) size_from_host_.reset();  // it answered an older wish; a parent's size still holds
    if (!native_) return;
    if (visible_) UpdateRole();  // the desktop holds a window to the limits that it knows
    native_->SetRect(YToPixels(rect_));
}

void YSystemWindow::SetRegion(std::span<const YRect> parts) {
    shape_.emplace();
    for (const YRect& part : parts) shape_->push_back(YToPixels(part));
    if (native_) native_->SetShape(*shape_);
}

void YSystemWindow::UpdateRole() {
    const YWindowTraits traits = client_.WindowTraits();
    if (!visible_) menu_ = traits.menu;
    const auto limit = [](int32_t wanted, int32_t present) {
        return wanted > 0 ? std::max(wanted, present) : kLargest.width;
    };
    const YSize smallest = traits.min_size.Min(rect_.Size()).Max(kSmallest);
    const YSystemWindow* owner = traits.owner ? &traits.owner->FocusHolder() : nullptr;
    native_->SetRole({.menu = menu_,
                      .application = application_,
                      .owner = owner ? owner->native_.get() : nullptr,
                      .min_width = smallest.width,
                      .min_height = smallest.height,
                      .max_width = limit(traits.max_size.width, rect_.Width()),
                      .max_height = limit(traits.max_size.height, rect_.Height())});
}

void YSystemWindow::Show() {
    if (!Native()) return;
    UpdateRole();
    native_->Show();
    if (visible_) return;
    visible_ = true;
    Invalidate();
    system_.OnShown(*this);
}

void YSystemWindow::Hide() {
    if (!visible_) return;
    visible_ = false;
    const Weak self = self_;
    system_.OnHidden(*this);  // first, so that the focus is passed on while it is still ours
    if (!self.expired() && !visible_ && native_) native_->Hide();
}

void YSystemWindow::Place(const YRect& rect) {
    rect_ = WithPossibleSize(rect);
    if (native_) native_->SetRect(YToPixels(rect_));
    client_.HandlePlaced(GetRect());
}

void YSystemWindow::Maximize() {
    if (IsMaximized()) return;
    restored_rect_ = GetRect();
    Place(system_.GetWorkArea(restored_rect_->Center()));
}

void YSystemWindow::Minimize() {
    if (native_) native_->Minimize();
}

bool YSystemWindow::IsMinimized() const { return native_ && native_->IsMinimized(); }

bool YSystemWindow::IsClosedByHost() const { return native_ && native_->IsClosedByHost(); }

void YSystemWindow::Restore() {
    const std::optional<YRect> restored = std::exchange(restored_rect_, std::nullopt);
    if (IsMinimized()) {
        native_->Show();
    } else if (restored) {
        Place(*restored);
    }
}

// --- input ---

// A menu leaves the system's focus with its owner, so that the desktop shows no change.
YSystemWindow& YSystemWindow::FocusHolder() {
    YSystemWindow* owner = menu_ ? Owner() : nullptr;
    return owner && owner->visible_ ? owner->FocusHolder() : *this;
}

void YSystemWindow::Activate() { system_.Activate(*this); }

void YSystemWindow::SetCapture(bool on) {
    if (!on && system_.capture_ == this) system_.capture_ = nullptr;
    if (!on || system_.capture_ == this) return;
    const Weak self = self_;
    system_.LoseCapture();
    if (!self.expired() && visible_) system_.capture_ = this;
}

void YSystemWindow::SetCursor(const YCursor& cursor) {
    if (!native_) return;
    if (!cursor.native) cursor.native = std::make_unique<CursorIdentity>();
    native_->SetCursor({.id = static_cast<const CursorIdentity&>(*cursor.native).id,
                        .picture = YToPixels(cursor.bitmap),
                        .standard = cursor.index,
                        .hot_spot = YToPixels(cursor.hot_spot),
                        .threshold = cursor.minimal_alpha});
}

YPoint YSystemWindow::GetCursorPosInWindow() const {
    const auto& pointer = system_.event_pointer_;
    if (pointer && pointer->window == this) return pointer->in_window;  // spares asking where the window is
    return system_.GetCursorPos() - GetRect().TopLeft();
}

void YSystemWindow::SetCursorPosInWindow(YPoint position) {
    if (!native_) return;
    const YPoint way = position - GetCursorPosInWindow();
    const YPoint gone = YFromPixels(native_->MovePointer(YToPixels(way)));
    if (auto& pointer = system_.event_pointer_) {  // what the pointer has gone since that event is still to be reported
        pointer->on_screen += gone;
        pointer->in_window += gone;
    }
}

bool YSystemWindow::RunModalLoop(const std::function<bool()>& ended) { return system_.RunModalLoop(*this, ended); }

// --- painting ---

void YSystemWindow::InvalidateRect(const YRect& rect) { dirty_ = dirty_.United(rect); }

void YSystemWindow::Invalidate() { InvalidateRect(YRect::Of(kLargest)); }

void YSystemWindow::UpdateWindow() {
    if (visible_ && !dirty_.IsEmpty()) Paint();
}

YDrawer& YSystemWindow::GetDrawer() {
    const bool is_new = !surface_;
    if (is_new) surface_ = system_.MakeSurface(*this);
    if ((is_new || !painting_) && surface_->Resize(client_.WindowTraits().shown_size.Max(kSmallest).Min(kLargest))) {
        needs_everything_ = true;
        Invalidate();
    }
    YDrawer& drawer = surface_->Drawer();
    drawer.SetClipRectangle(drawer.Bounds());
    return drawer;
}

bool YSystemWindow::IsAccelerated() const { return surface_ && surface_->IsAccelerated(); }

void YSystemWindow::Paint(YBitmap* copy) {
    if (painting_) return;
    YRect part = std::exchange(dirty_, {});  // already here, so that what can't be painted isn't tried again for ever
    GetDrawer();
    part = part.United(std::exchange(dirty_, {}));

    const Weak self = self_;
    const auto surface = surface_;
    if (!surface->BeginFrame()) {  // the graphics card gave up: the next paint tries it again, then the processor
        surface_.reset();
        return Invalidate();
    }
    const bool everything = needs_everything_ || !surface->KeepsPicture();
    needs_everything_ = false;
    painting_ = true;
    YGuardBoundary([&] {
        client_.HandlePaint(everything);
        if (copy) surface->CopyTo(*copy);
    });
    if (!self.expired()) {
        painting_ = false;
        // Some OpenGL drivers take a window's new size only after a swap, so they get one while it is hidden too.
        if (visible_ || (native_ && surface->IsAccelerated())) surface->Present(*native_, part);
    }
    surface->EndFrame();
}

void YSystemWindow::Expose(const YRect& rect) {
    const bool has_picture = surface_ && surface_->KeepsPicture() && !needs_everything_ && !painting_ &&
                             dirty_.IsEmpty() &&
                             surface_->Drawer().Bounds().Size() == client_.WindowTraits().shown_size;
    if (!has_picture) return InvalidateRect(rect);
    if (!surface_->BeginFrame()) return InvalidateRect(rect);
    surface_->Present(*native_, rect);
    surface_->EndFrame();
}

void YSystemWindow::TakeScreenShot(YBitmap& picture) {
    needs_everything_ = true;
    Invalidate();
    Paint(&picture);
}
