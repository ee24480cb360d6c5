#pragma once

#include <deque>

#include "base/platform/display.h"
#include "ui/graphics/bitmap.h"

struct Desktop;

// A window as a bitmap.
class MemoryWindow final : public YNativeWindow {
public:
    MemoryWindow(Desktop& desktop, YPixelRect rect);
    ~MemoryWindow() override;

    YPixelRect rect;
    YBitmap picture;  // as it was presented
    std::string title;
    YWindowRole role;
    std::vector<YPixelRect> shape;
    YCursorImage cursor;  // without its pixels
    uintptr_t parent = 0;
    bool shown = false, minimized = false;
    std::vector<YPixelRect> presented;

    uintptr_t Handle() const override { return reinterpret_cast<uintptr_t>(this); }
    void Embed(uintptr_t host) override { parent = host; }
    void SetTitle(const std::string& utf8) override { title = utf8; }
    void SetRole(const YWindowRole& new_role) override { role = new_role; }
    void SetShape(std::span<const YPixelRect> parts) override { shape.assign(parts.begin(), parts.end()); }
    void SetCursor(const YCursorImage& image) override;
    YPixelRect Rect() const override { return rect; }
    void SetRect(YPixelRect wanted) override;
    void Show() override;
    void Hide() override;
    void Minimize() override { minimized = true; }
    bool IsMinimized() const override { return minimized; }
    bool IsClosedByHost() const override { return parent != 0 && minimized; }
    void TakeFocus() override;
    void GrabPointer() override;
    YPixelPoint MovePointer(YPixelPoint way) override;
    void Present(YPixelView source, YPixelRect part) override;
    void PassKeyToHost(const YDisplayEvent& key) override;

private:
    Desktop& desktop_;
};

// All that a display in memory shows and knows. Tests may read and set it.
struct Desktop {
    std::vector<YPixelRect> monitors = {{0, 0, 1920, 1080}};  // their work areas, the primary one first
    std::vector<MemoryWindow*> windows;                       // the top one last
    YDisplay::Pointer pointer{{-1, -1}};
    MemoryWindow* focus = nullptr;
    MemoryWindow* grab = nullptr;     // asked for
    MemoryWindow* pressed = nullptr;  // gets all while a button is down
    MemoryWindow* hovered = nullptr;
    std::string foreign_title;  // of whatever lies below our windows
    std::vector<YPixelRect> inverted_frames;
    std::vector<YDisplayEvent> keys_for_host;
    std::deque<YDisplayEvent> events;
    int64_t hidden_at = 0;  // when a window last went
    bool refuses_windows = false;
    bool broken = false;
    bool sending = false;  // a picture, over a slow line

    MemoryWindow* WindowAt(YPixelPoint point) const;
    std::unique_ptr<YDisplay> Connect();
};
