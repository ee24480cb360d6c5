#pragma once

#include <deque>
#include <utility>

#include "base/platform/linux/x11/drop_target.h"

namespace X11 {

class Display;

// An X window in one of three forms: embedded in the host's, managed but without a frame, or a menu.
class Window final : public YNativeWindow {
public:
    Window(Display& display, xcb_window_t id, YPixelRect rect);  // takes over a window that exists
    ~Window() override;

    uintptr_t Handle() const override { return id_; }
    YNativeSurface Surface() const override;
    void Embed(uintptr_t parent) override;
    void SetTitle(const std::string& utf8) override;
    void SetRole(const YWindowRole& role) override;
    void SetShape(std::span<const YPixelRect> parts) override;
    void SetCursor(const YCursorImage& image) override;
    YPixelRect Rect() const override;
    void SetRect(YPixelRect rect) override;
    void Show() override;
    void Hide() override;
    void Minimize() override;
    bool IsMinimized() const override;
    bool IsClosedByHost() const override;
    void TakeFocus() override;
    void GrabPointer() override;
    YPixelPoint MovePointer(YPixelPoint way) override;
    void Present(YPixelView picture, YPixelRect part) override;
    void PassKeyToHost(const YDisplayEvent& key) override;

    // --- for the display ---
    xcb_window_t Id() const { return id_; }
    xcb_window_t HostTopLevel() const { return host_top_level_; }
    DropTarget& Drops() { return drops_; }
    void ForgetPlace() { origin_.reset(); }
    bool IsViewable() const { return shown_ && (mapped_ || !IsManaged()); }
    bool HasBlankCursor() const { return blank_cursor_; }
    void OnMapped(bool mapped) { mapped_ = mapped; }
    void OnHostShown(bool shown) { hidden_by_host_ = !shown; }
    bool OnConfigured(const xcb_configure_notify_event_t& event, uint32_t sequence);  // false: nothing new
    xcb_window_t Parent() const { return parent_; }
    // What this window should now measure; nothing: the host's window means nothing yet.
    std::optional<YPixelRect> OnParentConfigured(const xcb_configure_notify_event_t& event);
    void NoteHostOrigin() { host_origin_ = HostOrigin(); }
    bool HasHostMoved() const { return HostOrigin() != host_origin_; }  // since that note
    void FindHostTopLevel();
    void WakeHost();                       // until it has mapped the parent
    void StayAbove(const Window& editor);  // if this is a dialog of that editor, whose host has only now shown it
    void HideWith(const Window& editor);   // likewise, until StayAbove: some hosts close an editor by hiding it

private:
    bool IsManaged() const { return parent_ == XCB_NONE && !role_.menu; }
    bool AdoptHostsSize(int32_t width, int32_t height);
    std::optional<YPixelPoint> HostOrigin() const;
    xcb_window_t HostsKeyWindow() const;
    void Watch(xcb_window_t of_host) const;
    bool ParentFitsAround(const YPixelRect& rect) const;
    const Window* OwningEditor() const;  // also through other dialogs
    bool MustAwaitOwner() const;
    void Raise();
    void Withdraw();
    void SetSizeHints();
    void SetDesktopHints();

    Display& display_;
    const Connection& x_;
    const xcb_window_t id_;
    DropTarget drops_;
    xcb_window_t parent_ = XCB_NONE;  // the host's
    std::pair<int32_t, int32_t> parent_size_;
    bool parent_has_fitted_ = false;
    int64_t wakes_host_until_ = 0;  // in milliseconds
    xcb_window_t host_top_level_ = XCB_NONE;
    std::optional<YPixelPoint> host_origin_;
    YWindowRole role_;
    xcb_window_t owner_id_ = XCB_NONE;
    xcb_window_t transient_for_ = XCB_NONE;
    bool awaits_owner_ = false;  // shown, but mapped only when the host shows the editor
    YPixelRect rect_;
    uint32_t last_placing_ = 0;  // the number of the request for it
    // Where an embedded window is. Asked once for each event, for over a slow line that takes its time.
    mutable std::optional<YPixelPoint> origin_;
    static constexpr size_t kMaxUnanswered = 64;
    std::deque<YPixelRect> unanswered_;  // asked of the window manager or the host
    uint64_t cursor_ = 0;
    bool blank_cursor_ = false;
    bool shown_ = false;
    bool mapped_ = false;  // the window manager has done it
    bool hidden_by_host_ = false;
};

}  // namespace X11
