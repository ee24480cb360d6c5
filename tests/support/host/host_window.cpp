/*
 * Shows a plug-in's editor in an X window and plays the host's part in negotiating its size. The
 * constructor makes the window, opens the editor in it and then installs the handler for size
 * requests; from then on the owner calls Serve repeatedly. A granted wish is noted in granted_ and
 * comes back as a configure event, by which Serve tells it from a resize that the editor has to be
 * told about. seen_ is the last size that the server reported, or the initial one.
 */
#include "support/host/host_window.h"

#include <poll.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

HostWindow::HostWindow(Host& plugin, const std::string& title, Mapped mapped)
    : plugin_(plugin), awaits_arrival_(mapped == Mapped::OnceItsArrivalIsHandled) {
    if (!x_.IsUsable()) throw std::runtime_error("There is no X display to show a window on. Is DISPLAY set?");
    const std::optional<Host::Size> size = plugin_.EditorSize();  // some editors know it only when they are open
    seen_ = size.value_or(Host::Size{100, 100});
    id_ = xcb_generate_id(x_);
    // XCB expects the values in the order of the mask's bits, so the pixel comes before the
    // events. The substructure events report the editor's window, among them its arrival.
    const uint32_t values[] = {x_.screen->black_pixel, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                                                           XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY};
    xcb_create_window(x_, XCB_COPY_FROM_PARENT, id_, x_.root, 0, 0, static_cast<uint16_t>(seen_.first),
                      static_cast<uint16_t>(seen_.second), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                      XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
    x_.SetBytes(id_, XCB_ATOM_WM_NAME, x_.atoms.utf8_string, title);
    x_.SetNumbers(id_, x_.atoms.wm_protocols, XCB_ATOM_ATOM, {x_.atoms.wm_delete_window});
    x_.SetNumbers(id_, x_.atoms.dnd_aware, XCB_ATOM_ATOM, {5});  // as most toolkits do, which then ignore files
    if (!awaits_arrival_) xcb_map_window(x_, id_);
    // The plug-in gets nothing but the id, so the server must know the window before the editor
    // opens.
    x_.Sync();
    if (!plugin_.OpenEditor(id_)) throw std::runtime_error("The plug-in's editor doesn't open.");
    x_.Sync();  // reads all events until now
    if (!size) Resize(seen_ = plugin_.EditorSize().value_or(seen_));
    // Installed only now, so requests made while the editor opens aren't listed; a size unknown
    // before was fetched above instead.
    plugin_.on_size_request = [this](Host::Size wanted) {
        size_requests.push_back(wanted);
        // A refusal wins over grants_late: the first returns false, the second true without
        // resizing.
        if (refuses_sizes || grants_late) return !refuses_sizes;
        // Takes the larger of each dimension: 300 x 500 wished at 400 x 300 becomes 400 x 500.
        if (never_shrinks) wanted = {std::max(wanted.first, seen_.first), std::max(wanted.second, seen_.second)};
        // The current size isn't noted, because without a change no event would come to strike it
        // from granted_.
        if (wanted != seen_) Resize(granted_.emplace_back(wanted));
        return true;
    };
}

HostWindow::~HostWindow() { xcb_destroy_window(x_, id_); }

void HostWindow::Resize(Host::Size size) {
    const uint32_t values[] = {static_cast<uint32_t>(size.first), static_cast<uint32_t>(size.second)};
    xcb_configure_window(x_, id_, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
    xcb_flush(x_);
}

bool HostWindow::IsAsleep() const {
    // Looks at the socket only, without waiting. Events that XCB has already read into its queue
    // don't count, so an arrival in there stays unnoticed until something new is sent.
    pollfd input{xcb_get_file_descriptor(x_), POLLIN, 0};
    return awaits_arrival_ && poll(&input, 1, 0) == 0;
}

void HostWindow::Serve() {
    if (IsAsleep()) return plugin_.Idle();
    while (const X11::Reply<xcb_generic_event_t> event{xcb_poll_for_event(x_)}) {
        // Without the flag, events sent by another client, such as a window manager, reach the
        // same cases as the server's own.
        switch (event->response_type & ~X11::kSentFlag) {
            case XCB_KEY_PRESS: keys.push_back(reinterpret_cast<xcb_key_press_event_t&>(*event).detail); break;
            case XCB_CLIENT_MESSAGE:
                // Stays true until the test resets it. The type is enough, as closing is the only
                // protocol announced.
                close_requested |= reinterpret_cast<xcb_client_message_event_t&>(*event).type == x_.atoms.wm_protocols;
                break;
            case XCB_REPARENT_NOTIFY:
                if (std::exchange(awaits_arrival_, false)) xcb_map_window(x_, id_);
                break;
            case XCB_CONFIGURE_NOTIFY: {
                const auto& configured = reinterpret_cast<xcb_configure_notify_event_t&>(*event);
                // The editor's own window reports its changes here too, and they must not pass for
                // the host's size.
                if (configured.window != id_) break;
                const Host::Size size{configured.width, configured.height};
                // An answer to one of the editor's own wishes is no news to it.
                const bool wished = std::erase(granted_, size) > 0;
                if (!wished && size != seen_) plugin_.ResizeEditor(size);
                seen_ = size;
            }
        }
    }
    // Sends a map request made above, which would otherwise stay in the buffer.
    xcb_flush(x_);
    if (never_shrinks) PutEditorBack();
    plugin_.Idle();
}

// Takes the first child for the editor and does nothing if there is none. Asking the server every
// time catches an editor that has resized its window itself.
void HostWindow::PutEditorBack() {
    const auto tree = X11::Await(x_, xcb_query_tree_reply, xcb_query_tree(x_, id_));
    if (!tree || xcb_query_tree_children_length(tree.get()) == 0) return;
    const xcb_window_t editor = xcb_query_tree_children(tree.get())[0];
    const auto geometry = X11::Await(x_, xcb_get_geometry_reply, xcb_get_geometry(x_, editor));
    if (!geometry || Host::Size(geometry->width, geometry->height) == seen_) return;
    const uint32_t size[] = {static_cast<uint32_t>(seen_.first), static_cast<uint32_t>(seen_.second)};
    xcb_configure_window(x_, editor, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, size);
    xcb_flush(x_);
}
