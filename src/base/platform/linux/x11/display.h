#pragma once

#include "base/platform/linux/x11/cursors.h"
#include "base/platform/linux/x11/keyboard.h"
#include "base/platform/linux/x11/monitors.h"
#include "base/platform/linux/x11/presenter.h"

namespace X11 {

class Window;

// The display on an X server. display_events.cpp turns the server's events into plain ones.
class Display final : public YDisplay {
public:
    explicit Display(std::unique_ptr<Connection> usable);

    std::unique_ptr<YNativeWindow> CreateWindow(YPixelRect rect) override;
    std::optional<YDisplayEvent> NextEvent() override;
    int Descriptor() const override { return xcb_get_file_descriptor(connection); }
    bool IsBroken() const override { return connection.IsBroken(); }
    bool IsSendingPicture() const override { return presenter.IsSending(); }
    YPixelRect WorkArea(std::optional<YPixelPoint> near) override { return monitors_.WorkArea(near); }
    Pointer QueryPointer() override;
    void ReleasePointer() override;
    std::string TitleUnderPointer() override;
    void InvertFrame(YPixelRect rect) override;

    // --- for its windows ---
    void Add(Window& window) { windows_.push_back(&window); }
    void Remove(Window& window);
    void Forget(Window& window);  // it is hidden
    Window* Find(xcb_window_t id) const;
    void GiveFocus(Window& window);
    void Grab(Window& window);
    YPixelPoint MovePointer(Window& window, YPixelPoint way);

private:
    const std::unique_ptr<Connection> owned_connection_;

public:
    const Connection& connection = *owned_connection_;
    Presenter presenter{connection};
    Cursors cursors{connection};

private:
    using Event = Reply<xcb_generic_event_t>;
    using Plain = std::optional<YDisplayEvent>;

    bool MisplacesPointer() const;
    static YKeyFlags KeyFlagsOf(uint32_t state);
    template <typename Input>
    Plain FromInput(YDisplayEvent::Kind kind, const Input& input) const;
    Plain Simple(YDisplayEvent::Kind kind, xcb_window_t id) const;

    Event Take();
    Plain Translate(const xcb_generic_event_t& event);
    void LocatePointer(YDisplayEvent& event, xcb_window_t window) const;  // where it is now
    Plain OnButton(const xcb_button_press_event_t& event, bool down, uint32_t sequence);
    Plain OnMotion(const xcb_motion_notify_event_t& event, uint32_t sequence);
    Plain OnKey(const xcb_key_press_event_t& event, bool down);
    Plain OnFocus(const xcb_focus_in_event_t& event, bool gained, uint32_t sequence);
    Plain OnExposed(const xcb_expose_event_t& event);
    Plain OnMapped(xcb_window_t id, bool mapped);
    Plain OnConfigured(const xcb_configure_notify_event_t& event, uint32_t sequence);
    Plain OnHostChanged(xcb_window_t top_level, bool gone, YDisplayEvent::Kind kind = YDisplayEvent::Kind::HostChanged);
    Plain OnMessage(const xcb_client_message_event_t& message);
    Plain OnDropData(const xcb_selection_notify_event_t& event);

    Keyboard keyboard_{connection};
    Monitors monitors_{connection};
    std::vector<Window*> windows_;
    Event peeked_;
    xcb_window_t pressed_ = XCB_NONE;  // where the last press went
    Window* awaits_focus_ = nullptr;   // until it is mapped
    Window* menu_ = nullptr;           // has the grab, or waits for it
    bool awaits_grab_ = false;         // another program has the pointer
    bool awaits_release_ = false;      // of a button: the pointer stays with us until then
    bool menu_has_keyboard_ = false;   // in place of the editor
    uint32_t last_focus_request_ = 0, last_warp_ = 0;
};

}  // namespace X11
