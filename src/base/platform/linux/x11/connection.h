#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/platform/display.h"
#include "base/platform/fork.h"
#include "base/platform/linux/x11/reply.h"

namespace X11 {

struct Atoms {
    xcb_atom_t utf8_string, uri_list;
    xcb_atom_t wm_protocols, wm_delete_window, wm_state, wm_change_state, motif_wm_hints, xembed_info;
    xcb_atom_t net_wm_name, net_workarea, net_current_desktop, net_supporting_wm_check;
    xcb_atom_t window_type, type_normal, type_dialog, type_popup_menu;
    xcb_atom_t dnd_aware, dnd_proxy, dnd_enter, dnd_position, dnd_status, dnd_drop, dnd_finished;
    xcb_atom_t dnd_selection, dnd_type_list, dnd_action_copy;
};

// XCB's part of a connection. In a forked child it leads nowhere, and every request fails at once: the server would
// take it for one of the parent's.
class Link {
public:
    explicit Link(int* screen_number) : x_(xcb_connect(nullptr, screen_number)) {}
    ~Link();
    Link(const Link&) = delete;
    Link& operator=(const Link&) = delete;

    operator xcb_connection_t*() const { return home_.IsHere() ? x_ : Nowhere(); }

private:
    static xcb_connection_t* Nowhere();

    xcb_connection_t* const x_;
    const YProcessMark home_;
};

// A connection of our own to the X server, and the questions that all its users ask. XCB, since Xlib ends the process
// on an error. Errors are expected, for the host destroys its windows when it likes, and are ignored.
class Connection {
public:
    Connection();
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    operator xcb_connection_t*() const { return x_; }
    bool IsBroken() const { return xcb_connection_has_error(x_) != 0; }
    bool IsUsable() const { return !IsBroken() && visual != XCB_NONE; }
    bool Has(xcb_extension_t& extension) const;
    void Sync() const;  // until the server has done all that was asked

    int screen_number = 0;
    const xcb_screen_t* screen = nullptr;
    xcb_window_t root = XCB_NONE;
    xcb_visualid_t visual = XCB_NONE;  // 8 bits each of red, green and blue
    uint8_t depth = 0;                 // 24, or 32 with alpha where the screen has other colours
    xcb_colormap_t colormap = XCB_NONE;
    Atoms atoms{};

    // Empty when there is no such property, or it is longer.
    std::string Bytes(xcb_window_t window, xcb_atom_t property, uint32_t longest = 1 << 16) const;
    std::vector<uint32_t> Numbers(xcb_window_t window, xcb_atom_t property) const;
    void SetBytes(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, std::string_view bytes) const;
    void SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                    std::initializer_list<uint32_t> numbers) const;

    // A client message about `subject`.
    void Send(xcb_window_t to, xcb_window_t subject, xcb_atom_t type, std::initializer_list<uint32_t> data,
              uint32_t event_mask = 0) const;

    std::optional<YPixelPoint> OriginOf(xcb_window_t window) const;  // on the screen
    // The window by which the window manager makes itself known; it bears the manager's name.
    xcb_window_t WindowManager() const;
    // The ancestor that the window manager manages; without a manager, the one below the root.
    xcb_window_t TopLevelOf(xcb_window_t window) const;

private:
    bool FindVisual(uint8_t of_depth);
    void InternAtoms();

    const Link x_{&screen_number};
};

}  // namespace X11
