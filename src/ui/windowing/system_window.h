#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>

#include "base/core/text/string.h"
#include "base/platform/display.h"
#include "ui/windowing/window_client.h"

class YBitmap;
class YDrawer;
class YWindowSurface;
class YWindowSystem;
struct YCursor;

// The system's side of a window control, made by YWindowSystem::CreateWindow. It costs nothing until it is first shown
// or embedded. When the system refuses it, it stays invisible and all else is harmless. GUI thread only.
class YSystemWindow {
public:
    ~YSystemWindow();  // tells its client nothing; a modal loop on it ends
    YSystemWindow(const YSystemWindow&) = delete;
    YSystemWindow& operator=(const YSystemWindow&) = delete;

    // --- in a host ---
    bool EmbedInHostWindow(uintptr_t host_window);  // 0 makes it a top-level window again. False when refused.
    bool IsEmbedded() const { return host_window_ != 0; }
    bool IsClosedByHost() const;  // by hiding it, as some do
    // Makes this an editor's window. `editor` is what YGuiThread::CallUnwound knows it by; `gone` is called when the
    // host has destroyed the window or the display is lost.
    void SetEditor(const void* editor, std::function<void()> gone);
    // Called when the host has given the window another size than it asked for, but not before a drag has ended.
    std::function<void(YSize)> on_host_resized;
    bool follows_parent = false;  // for a host that only resizes its own window around this one
    const void* Editor() const;   // at the top of the chain of owners; null: none

    // --- on the screen ---
    void SetTitle(const YString& title);
    void SetPosition(YPoint position);
    void SetRect(const YRect& rect);  // of a window that is placed later, only the size
    YRect GetRect() const;
    void SetRegion(std::span<const YRect> parts);

    void Show();  // doesn't take the focus
    void Hide();  // the capture and the focus are lost, and clicks are swallowed for a moment
    bool IsVisible() const { return visible_; }

    void Maximize();
    void Minimize();
    void Restore();
    bool IsMaximized() const { return restored_rect_.has_value(); }
    YRect GetRestoredRect() const { return restored_rect_.value_or(GetRect()); }  // to which Restore returns
    bool IsMinimized() const;

    // --- input ---
    void Activate();  // both Focus events are handled before it returns; nothing happens to the active window
    void SetCapture(bool on);
    void TrackMouseLeave() { tracks_leave_ = true; }
    void SetCursor(const YCursor& cursor);
    YPoint GetCursorPosInWindow() const;
    void SetCursorPosInWindow(YPoint position);

    // Serves all windows until `ended`, which is asked only while this window exists. False when the run was cancelled
    // instead: the window was refused or destroyed, its editor is closing, the display is lost.
    bool RunModalLoop(const std::function<bool()>& ended);

    // --- painting ---
    void InvalidateRect(const YRect& rect);  // painted and presented before the GUI thread sleeps
    void Invalidate();
    void UpdateWindow();         // now
    YDrawer& GetDrawer();        // of the shown size, clipped to all of it
    bool IsAccelerated() const;  // that drawer is the graphics card's; changes only with a paint of everything
    void TakeScreenShot(YBitmap& picture);  // paints everything; also of a hidden window

    YNativeWindow* Native();  // made now if need be; null when refused

private:
    friend class YWindowSystem;

    YSystemWindow(YWindowSystem& system, YWindowClient& client, const YString& title, bool application, YRect rect,
                  bool place_later);

    using Weak = std::weak_ptr<YSystemWindow>;

    YSystemWindow* Owner() const { return client_.WindowTraits().owner; }
    YSystemWindow& FocusHolder();
    void UpdateRole();
    void Place(const YRect& rect);
    void Paint(YBitmap* copy = nullptr);
    void Expose(const YRect& rect);
    void LoseNative();

    YWindowSystem& system_;
    YWindowClient& client_;
    const std::shared_ptr<YSystemWindow> self_;  // owns nothing: weak pointers are made from it
    std::unique_ptr<YNativeWindow> native_;
    std::shared_ptr<YWindowSurface> surface_;  // shared with a paint under way

    YString title_;
    YRect rect_;                          // while there is no native window
    std::optional<YRect> restored_rect_;  // while maximized
    std::optional<std::vector<YPixelRect>> shape_;
    YRect dirty_;
    int64_t last_paint_ = 0;  // its number among those of all windows
    uintptr_t host_window_ = 0;
    std::optional<YSize> size_from_host_;  // until `on_host_resized` has been called
    const void* editor_ = nullptr;
    std::function<void()> gone_;
    const bool application_, place_later_;
    bool menu_ = false;  // as it was last shown
    bool visible_ = false;
    bool refused_ = false;
    bool may_take_focus_ = false;  // from other programs: it was shown after the user had turned to them
    bool tracks_leave_ = false;
    bool needs_everything_ = true;  // the surface holds no picture
    bool painting_ = false;
};
