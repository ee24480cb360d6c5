/*
 * Implements a display whose windows, pointer and event queue are plain data in a Desktop, so that
 * tests can read and set them. Connect hands out a MemoryDisplay that refers to the Desktop, and
 * the windows it creates enter themselves in the desktop's list and leave it when destroyed. The
 * program takes events from the front of the queue, and what it presents is copied into the
 * window's picture. The Desktop holds bare pointers to windows and must outlive both them and the
 * display.
 */
#include "support/screen/memory_display.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/core/threads/gui_thread.h"

namespace {

class MemoryDisplay final : public YDisplay {
public:
    explicit MemoryDisplay(Desktop& desktop) : desktop_(desktop) {}

    std::unique_ptr<YNativeWindow> CreateWindow(YPixelRect rect) override {
        return desktop_.refuses_windows ? nullptr : std::make_unique<MemoryWindow>(desktop_, rect);
    }
    std::optional<YDisplayEvent> NextEvent() override {
        if (desktop_.events.empty()) return {};
        const YDisplayEvent event = desktop_.events.front();
        desktop_.events.pop_front();
        return event;
    }
    int Descriptor() const override { return -1; }
    bool IsBroken() const override { return desktop_.broken; }
    bool IsSendingPicture() const override { return desktop_.sending; }

    YPixelRect WorkArea(std::optional<YPixelPoint> near) override {
        // Picks the monitor nearest to the point, the earlier one if two are equally near. The
        // list must not be empty, as the result is dereferenced.
        return near ? *std::ranges::min_element(desktop_.monitors, {},
                                                [&](const YPixelRect& area) { return area.DistanceTo(*near); })
                    : desktop_.monitors[0];
    }
    Pointer QueryPointer() override { return desktop_.pointer; }
    void ReleasePointer() override { desktop_.grab = nullptr; }
    std::string TitleUnderPointer() override {
        const MemoryWindow* window = desktop_.WindowAt(desktop_.pointer.on_screen);
        return window ? window->title : desktop_.foreign_title;
    }
    void InvertFrame(YPixelRect rect) override {
        // Inverting the same frame twice restores the screen, so the second call removes the
        // entry. What stays listed has been inverted an odd number of times.
        if (std::erase(desktop_.inverted_frames, rect) == 0) desktop_.inverted_frames.push_back(rect);
    }

private:
    Desktop& desktop_;
};

}  // namespace

MemoryWindow* Desktop::WindowAt(YPixelPoint point) const {
    // The list has the top window last, so the search runs backwards.
    const auto top = std::find_if(windows.rbegin(), windows.rend(), [point](const MemoryWindow* window) {
        return window->shown && !window->minimized && window->rect.Contains(point);
    });
    return top == windows.rend() ? nullptr : *top;
}

std::unique_ptr<YDisplay> Desktop::Connect() {
    broken = false;
    return std::make_unique<MemoryDisplay>(*this);
}

MemoryWindow::MemoryWindow(Desktop& desktop, YPixelRect rect) : rect(rect), desktop_(desktop) {
    desktop_.windows.push_back(this);
}

MemoryWindow::~MemoryWindow() {
    // Hide clears the focus, grab, pressed and hovered pointers to this window. Its queued events
    // go too, or NextEvent would hand out a dangling pointer.
    Hide();
    std::erase(desktop_.windows, this);
    std::erase_if(desktop_.events, [this](const YDisplayEvent& event) { return event.window == this; });
}

void MemoryWindow::SetCursor(const YCursorImage& image) {
    cursor = image;
    // The copy must not keep a pointer to pixels that belong to the caller.
    cursor.picture.pixels = nullptr;
}

void MemoryWindow::SetRect(YPixelRect wanted) {
    // An embedded window takes the new size but keeps its place: at 10, 20, a wish for 0, 0, 300,
    // 200 gives 10, 20, 300, 200.
    rect = parent ? YPixelRect{rect.x, rect.y, wanted.width, wanted.height} : wanted;
}

void MemoryWindow::Show() {
    minimized = false;
    // A window already shown keeps its place in the stacking order; one that was hidden comes up
    // on top.
    if (std::exchange(shown, true)) return;
    std::erase(desktop_.windows, this);
    desktop_.windows.push_back(this);
}

void MemoryWindow::Hide() {
    // The time is noted only if the window was really shown. Screen::BeginGesture counts its pause
    // from it.
    if (std::exchange(shown, false)) desktop_.hidden_at = YGuiThread::Now();
    for (MemoryWindow** role : {&desktop_.focus, &desktop_.grab, &desktop_.pressed, &desktop_.hovered}) {
        if (*role == this) *role = nullptr;
    }
}

void MemoryWindow::TakeFocus() { desktop_.focus = this; }

void MemoryWindow::GrabPointer() {
    desktop_.grab = this;
    // Screen::PointerTarget prefers the pressed window, so an old press would otherwise outrank
    // the grab.
    desktop_.pressed = nullptr;
}

YPixelPoint MemoryWindow::MovePointer(YPixelPoint way) {
    desktop_.pointer.on_screen.x += way.x;
    desktop_.pointer.on_screen.y += way.y;
    // Motions still queued carry positions from before the jump, so they are dropped, whichever
    // window they were for.
    std::erase_if(desktop_.events,
                  [](const YDisplayEvent& event) { return event.kind == YDisplayEvent::Kind::Motion; });
    return way;
}

void MemoryWindow::Present(YPixelView source, YPixelRect part) {
    presented.push_back(part);
    picture.SetSize({source.width, source.height});
    // The part has the same coordinates in source and picture, and the stride counts pixels, not
    // bytes. The width test keeps a negative width from becoming a huge size in memcpy.
    for (int32_t y = part.y; y < part.y + part.height && part.width > 0; ++y) {
        std::memcpy(static_cast<void*>(picture.EditRow(y) + part.x), source.pixels + y * source.stride + part.x,
                    part.width * sizeof(uint32_t));
    }
}

void MemoryWindow::PassKeyToHost(const YDisplayEvent& key) { desktop_.keys_for_host.push_back(key); }
