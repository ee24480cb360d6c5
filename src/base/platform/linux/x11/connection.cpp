/*
 * Opens a connection to the X server, chooses a screen and a visual, and wraps the requests for
 * properties, messages and the window tree. The constructor's order matters: the visual is sought
 * on the chosen screen, and the colormap is made for that visual. Requests go through Link, which
 * puts a dead connection in place of the real one in a forked child. Reads wait for their reply,
 * and a failed one gives an empty result, since a window may vanish at any time.
 */
#include "base/platform/linux/x11/connection.h"

#include <unistd.h>

#include <algorithm>

namespace X11 {

namespace {

// A field of Atoms without a row here would stay XCB_ATOM_NONE.
constexpr std::pair<xcb_atom_t Atoms::*, std::string_view> kAtomNames[] = {
    {&Atoms::utf8_string, "UTF8_STRING"},
    {&Atoms::uri_list, "text/uri-list"},
    {&Atoms::wm_protocols, "WM_PROTOCOLS"},
    {&Atoms::wm_delete_window, "WM_DELETE_WINDOW"},
    {&Atoms::wm_state, "WM_STATE"},
    {&Atoms::wm_change_state, "WM_CHANGE_STATE"},
    {&Atoms::motif_wm_hints, "_MOTIF_WM_HINTS"},
    {&Atoms::xembed_info, "_XEMBED_INFO"},
    {&Atoms::net_wm_name, "_NET_WM_NAME"},
    {&Atoms::net_workarea, "_NET_WORKAREA"},
    {&Atoms::net_current_desktop, "_NET_CURRENT_DESKTOP"},
    {&Atoms::net_supporting_wm_check, "_NET_SUPPORTING_WM_CHECK"},
    {&Atoms::window_type, "_NET_WM_WINDOW_TYPE"},
    {&Atoms::type_normal, "_NET_WM_WINDOW_TYPE_NORMAL"},
    {&Atoms::type_dialog, "_NET_WM_WINDOW_TYPE_DIALOG"},
    {&Atoms::type_popup_menu, "_NET_WM_WINDOW_TYPE_POPUP_MENU"},
    {&Atoms::dnd_aware, "XdndAware"},
    {&Atoms::dnd_proxy, "XdndProxy"},
    {&Atoms::dnd_enter, "XdndEnter"},
    {&Atoms::dnd_position, "XdndPosition"},
    {&Atoms::dnd_status, "XdndStatus"},
    {&Atoms::dnd_drop, "XdndDrop"},
    {&Atoms::dnd_finished, "XdndFinished"},
    {&Atoms::dnd_selection, "XdndSelection"},
    {&Atoms::dnd_type_list, "XdndTypeList"},
    {&Atoms::dnd_action_copy, "XdndActionCopy"},
};

}  // namespace

Link::~Link() {
    if (home_.IsHere()) {
        xcb_disconnect(x_);
    } else {  // more would end the parent's connection, or wait for a thread that is only there
        close(xcb_get_file_descriptor(x_));
    }
}

// What XCB answers when a name means no server.
xcb_connection_t* Link::Nowhere() {
    // A failed xcb_connect still returns an object, in an error state, so callers need no null
    // check. It is made on first use and shared from then on.
    static xcb_connection_t* const nowhere = xcb_connect("nowhere", nullptr);
    return nowhere;
}

Connection::Connection() {
    // A broken connection has no setup to read. The members keep their initial values, and
    // IsUsable is false.
    if (IsBroken()) return;
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(x_));
    for (int i = 0; i < screen_number; ++i) xcb_screen_next(&screens);
    screen = screens.data;
    root = screen->root;
    // Depth 32 is tried only when 24 has no fitting visual. If both fail, visual stays XCB_NONE
    // and IsUsable is false.
    if (!FindVisual(24)) FindVisual(32);
    colormap = xcb_generate_id(x_);
    xcb_create_colormap(x_, XCB_COLORMAP_ALLOC_NONE, colormap, root, visual);
    InternAtoms();
}

Connection::~Connection() {
    // The members are destroyed after this body, so the link is still open here.
    Sync();  // the server forgets what it hasn't read yet
}

bool Connection::FindVisual(uint8_t of_depth) {
    for (auto depths = xcb_screen_allowed_depths_iterator(screen); depths.rem > 0; xcb_depth_next(&depths)) {
        if (depths.data->depth != of_depth) continue;
        for (auto visuals = xcb_depth_visuals_iterator(depths.data); visuals.rem > 0; xcb_visualtype_next(&visuals)) {
            const xcb_visualtype_t& type = *visuals.data;
            const bool fits = type._class == XCB_VISUAL_CLASS_TRUE_COLOR && type.red_mask == 0xFF0000;
            // The first fit is kept unless the root window's own visual comes later and replaces
            // it. Once that one is chosen, nothing replaces it.
            if (fits && (visual == XCB_NONE || type.visual_id == screen->root_visual)) visual = type.visual_id;
        }
    }
    depth = of_depth;
    return visual != XCB_NONE;
}

void Connection::InternAtoms() {
    std::vector<xcb_intern_atom_cookie_t> requests;
    // The requests all go out before the first reply is awaited, so the table costs about one
    // round trip instead of one per name. Replies are matched by index, so both loops must keep
    // the table's order.
    for (const auto& [atom, name] : kAtomNames) requests.push_back(AskAtom(x_, name));
    for (size_t i = 0; i < requests.size(); ++i) atoms.*kAtomNames[i].first = AwaitAtom(x_, requests[i]);
}

bool Connection::Has(xcb_extension_t& extension) const {
    // The reply belongs to XCB's own cache and must not be freed.
    const xcb_query_extension_reply_t* data = xcb_get_extension_data(x_, &extension);
    return data && data->present;
}

// The server handles a client's requests in order, so an answer to this cheap one proves that the
// earlier ones are done.
void Connection::Sync() const { Await(x_, xcb_get_input_focus_reply, xcb_get_input_focus(x_)); }

std::string Connection::Bytes(xcb_window_t window, xcb_atom_t property, uint32_t longest) const {
    // The request counts in units of 4 bytes: the default of 65536 bytes is sent as 16384.
    const auto reply = Await(x_, xcb_get_property_reply,
                             xcb_get_property(x_, 0, window, property, XCB_GET_PROPERTY_TYPE_ANY, 0, longest / 4));
    if (!reply || reply->bytes_after > 0) return {};
    return {static_cast<const char*>(xcb_get_property_value(reply.get())),
            static_cast<size_t>(xcb_get_property_value_length(reply.get()))};
}

std::vector<uint32_t> Connection::Numbers(xcb_window_t window, xcb_atom_t property) const {
    const std::string bytes = Bytes(window, property);
    // Only whole numbers count: 10 bytes give 2, and the last 2 bytes are dropped. They are copied
    // as bytes, since the string's storage need not be aligned for uint32_t.
    std::vector<uint32_t> numbers(bytes.size() / 4);
    std::copy_n(bytes.data(), numbers.size() * 4, reinterpret_cast<char*>(numbers.data()));
    return numbers;
}

void Connection::SetBytes(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, std::string_view bytes) const {
    xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, property, type, 8, static_cast<uint32_t>(bytes.size()),
                        bytes.data());
}

void Connection::SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                            std::initializer_list<uint32_t> numbers) const {
    // With format 32 the length counts numbers, not bytes: three of them are passed as 3.
    xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, property, type, 32, static_cast<uint32_t>(numbers.size()),
                        numbers.begin());
}

void Connection::Send(xcb_window_t to, xcb_window_t subject, xcb_atom_t type, std::initializer_list<uint32_t> data,
                      uint32_t event_mask) const {
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = subject;
    message.type = type;
    // A message holds at most 5 numbers, so a longer list must not be passed. Those not given stay
    // 0.
    std::ranges::copy(data, message.data.data32);
    xcb_send_event(x_, 0, to, event_mask, reinterpret_cast<const char*>(&message));
}

std::optional<YPixelPoint> Connection::OriginOf(xcb_window_t window) const {
    const auto reply = Await(x_, xcb_translate_coordinates_reply, xcb_translate_coordinates(x_, window, root, 0, 0));
    return reply ? std::optional(YPixelPoint{reply->dst_x, reply->dst_y}) : std::nullopt;
}

xcb_window_t Connection::WindowManager() const {
    const std::vector<uint32_t> window = Numbers(root, atoms.net_supporting_wm_check);
    // Without a manager the property is missing, and the answer is XCB_NONE.
    return window.empty() ? xcb_window_t{XCB_NONE} : window[0];
}

// A manager may show its frame before it marks the window inside. That is then the outermost one with protocols.
xcb_window_t Connection::TopLevelOf(xcb_window_t window) const {
    xcb_window_t with_protocols = XCB_NONE;
    while (Bytes(window, atoms.wm_state).empty()) {
        // Each find overwrites the one before, so the outermost is left at the end.
        if (!Bytes(window, atoms.wm_protocols).empty()) with_protocols = window;
        const auto tree = Await(x_, xcb_query_tree_reply, xcb_query_tree(x_, window));
        if (!tree) return XCB_NONE;
        // With A inside B inside C below the root, and protocols on B alone, the climb ends at C
        // and returns B. With no protocols on the way it returns C.
        if (tree->parent == root || tree->parent == XCB_NONE) return with_protocols ? with_protocols : window;
        window = tree->parent;
    }
    return window;
}

}  // namespace X11
