/*
 * Creates windows on one X connection and tracks which of them waits for focus, holds the menu's
 * grab or took the last press. Grab gives the pointer to a menu; ReleasePointer ends that, but
 * holds on to the pointer through the root window while a button is down. A window that is hidden
 * or removed must pass through Forget, or the plain pointers kept here would outlive it. Calls
 * that need an answer wait for the server, while others only queue their requests.
 */
#include "base/platform/linux/x11/display.h"

#include <xcb/xcbext.h>

#include <algorithm>
#include <charconv>

#include "base/platform/linux/x11/window.h"

std::unique_ptr<YDisplay> YDisplay::Connect() {
    auto connection = std::make_unique<X11::Connection>();
    // A connection without a fitting visual is treated like one that didn't open: it is closed
    // again, and the caller gets null.
    return connection->IsUsable() ? std::make_unique<X11::Display>(std::move(connection)) : nullptr;
}

namespace X11 {

namespace {

// The grabs use this mask too, so a grabbed pointer reports the same kinds of pointer events that
// a window asks for. A grab takes only 16 bits.
constexpr uint16_t kPointerEvents = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                    XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_LEAVE_WINDOW;
constexpr uint32_t kWindowEvents = kPointerEvents | XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE |
                                   XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_EXPOSURE |
                                   XCB_EVENT_MASK_STRUCTURE_NOTIFY;

}  // namespace

// The members `connection`, `presenter`, `cursors` and the rest are initialised from this pointer,
// so it must not be null and must stay declared before them.
Display::Display(std::unique_ptr<Connection> usable) : owned_connection_(std::move(usable)) {}

// --- windows ---

// Without a background, and keeping its pixels when it grows, so that nothing flashes before it is painted.
std::unique_ptr<YNativeWindow> Display::CreateWindow(YPixelRect rect) {
    const xcb_window_t id = xcb_generate_id(connection);
    // The values must follow the order of the mask's bits, lowest first. The border pixel is
    // needed even without a border: a window whose depth differs from its parent's can't inherit
    // one.
    const uint32_t values[] = {0, XCB_GRAVITY_NORTH_WEST, kWindowEvents, connection.colormap};
    const xcb_void_cookie_t request = xcb_create_window_checked(
        connection, connection.depth, id, connection.root, static_cast<int16_t>(rect.x), static_cast<int16_t>(rect.y),
        static_cast<uint16_t>(rect.width), static_cast<uint16_t>(rect.height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
        connection.visual, XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
    // This waits for the server, so a refused size, such as a width of 0, is known before a Window
    // exists. No error also comes back when the connection is lost, hence the second test.
    const Reply<xcb_generic_error_t> refusal(xcb_request_check(connection, request));
    return refusal || IsBroken() ? nullptr : std::make_unique<Window>(*this, id, rect);
}

void Display::Remove(Window& window) {
    Forget(window);
    std::erase(windows_, &window);
    if (windows_.empty()) presenter.Unshare();
}

void Display::Forget(Window& window) {
    if (awaits_focus_ == &window) awaits_focus_ = nullptr;
    // While a menu is open, only its own hiding frees the pointer. Without a menu, it is the
    // window that took the last press.
    if (menu_ == &window || (!menu_ && pressed_ == window.Id())) ReleasePointer();
    cursors.HidePointer(false);
}

Window* Display::Find(xcb_window_t id) const {
    const auto found = std::ranges::find(windows_, id, &Window::Id);
    return found != windows_.end() ? *found : nullptr;
}

void Display::GiveFocus(Window& window) {
    // The server refuses focus to a window that isn't viewable, so the request is put off. Only
    // one window can wait: a later call replaces it, or clears it if its window is viewable.
    awaits_focus_ = window.IsViewable() ? nullptr : &window;
    if (awaits_focus_) return;
    last_focus_request_ =
        xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, window.Id(), XCB_CURRENT_TIME).sequence;
}

void Display::InvertFrame(YPixelRect rect) {
    const xcb_gcontext_t context = xcb_generate_id(connection);
    // Inverting the same frame twice restores the pixels, so one call draws it and the next
    // removes it. Without INCLUDE_INFERIORS, the windows on the root would cover the lines.
    const uint32_t values[] = {XCB_GX_INVERT, XCB_SUBWINDOW_MODE_INCLUDE_INFERIORS};
    xcb_create_gc(connection, context, connection.root, XCB_GC_FUNCTION | XCB_GC_SUBWINDOW_MODE, values);
    // The server draws an outline one pixel wider than the width it is given: 100 pixels are sent
    // as 99.
    const xcb_rectangle_t outline{static_cast<int16_t>(rect.x), static_cast<int16_t>(rect.y),
                                  static_cast<uint16_t>(rect.width - 1), static_cast<uint16_t>(rect.height - 1)};
    xcb_poly_rectangle(connection, connection.root, context, 1, &outline);
    xcb_free_gc(connection, context);
}

// --- the pointer ---

YDisplay::Pointer Display::QueryPointer() {
    const auto reply = Await(connection, xcb_query_pointer_reply, xcb_query_pointer(connection, connection.root));
    return reply ? Pointer{{reply->root_x, reply->root_y}, KeyFlagsOf(reply->mask)} : Pointer{};
}

std::string Display::TitleUnderPointer() {
    // Goes down from the root, each time to the child under the pointer, until a window bears
    // WM_STATE. Frames on the way have none and are passed over; with no child left, the title is
    // empty.
    for (xcb_window_t window = connection.root; window != XCB_NONE;) {
        if (!connection.Bytes(window, connection.atoms.wm_state).empty()) {
            const std::string title = connection.Bytes(window, connection.atoms.net_wm_name);
            return title.empty() ? connection.Bytes(window, XCB_ATOM_WM_NAME) : title;
        }
        const auto reply = Await(connection, xcb_query_pointer_reply, xcb_query_pointer(connection, window));
        window = reply ? reply->child : XCB_NONE;
    }
    return {};
}

void Display::Grab(Window& window) {
    for (Window* editor : windows_) editor->NoteHostOrigin();  // a menu ends when the host moves
    const auto reply = Await(connection, xcb_grab_pointer_reply,
                             xcb_grab_pointer(connection, 1, window.Id(), kPointerEvents, XCB_GRAB_MODE_ASYNC,
                                              XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME));
    menu_ = &window;
    // Set only when the server answers with a refusal, for instance because another program has a
    // grab.
    awaits_grab_ = reply && reply->status != XCB_GRAB_STATUS_SUCCESS;
    // A new grab replaces the one that ReleasePointer may have left on the root.
    awaits_release_ = false;
}

// Not while a button is held: of a click that has closed a window, the release would reach the program below it.
void Display::ReleasePointer() {
    menu_ = nullptr;
    awaits_grab_ = false;
    if (std::exchange(menu_has_keyboard_, false)) xcb_ungrab_keyboard(connection, XCB_CURRENT_TIME);
    awaits_release_ = QueryPointer().key_flags & YKeyFlag::Buttons;
    if (awaits_release_) {
        const auto request = xcb_grab_pointer(connection, 1, connection.root, kPointerEvents, XCB_GRAB_MODE_ASYNC,
                                              XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        // Nobody reads this reply, and XCB would otherwise keep it.
        xcb_discard_reply(connection, request.sequence);
    } else {
        xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    }
    // Nothing after this waits for an answer, so an ungrab could stay in the buffer while the
    // pointer remains held.
    xcb_flush(connection);
}

// GNOME does, by hundreds of pixels, when a program has moved it through XWayland on a scaled screen.
bool Display::MisplacesPointer() const {
    // Static, since XCB stores its number for the extension in here and finds its cached answer by
    // it.
    static xcb_extension_t xwayland{"XWAYLAND", 0};  // older ones lack it, and this fault
    if (!connection.Has(xwayland)) return false;
    constexpr std::string_view kResolution = "Xft.dpi:\t";
    constexpr int kScaled = 192;
    const std::string settings = connection.Bytes(connection.root, XCB_ATOM_RESOURCE_MANAGER);
    const size_t found = settings.find(kResolution);
    int dpi = 0;
    if (found != settings.npos) {
        std::from_chars(settings.data() + found + kResolution.size(), settings.data() + settings.size(), dpi);
    }
    // A setting of 192 passes and 96 doesn't. A missing or unreadable one leaves 0, and the
    // manager's name isn't asked for then.
    return dpi >= kScaled &&
           connection.Bytes(connection.WindowManager(), connection.atoms.net_wm_name) == "GNOME Shell";
}

// The three requests go out together, so that the user's hand moves nothing between them.
YPixelPoint Display::MovePointer(Window& window, YPixelPoint way) {
    if (MisplacesPointer()) return {};
    // This must come before the warp, which XWayland ignores while the pointer shows.
    cursors.HidePointer(window.HasBlankCursor());
    const auto ask_before = xcb_query_pointer(connection, connection.root);
    // Without a destination window, the way counts from where the pointer is.
    last_warp_ = xcb_warp_pointer(connection, XCB_NONE, XCB_NONE, 0, 0, 0, 0, static_cast<int16_t>(way.x),
                                  static_cast<int16_t>(way.y))
                     .sequence;
    const auto ask_after = xcb_query_pointer(connection, connection.root);
    const auto before = Await(connection, xcb_query_pointer_reply, ask_before);
    const auto after = Await(connection, xcb_query_pointer_reply, ask_after);
    if (!before || !after) return {};
    // The way really gone, which the screen's edge may cut short: 50 to the right from x 1909 on a
    // screen 1920 wide ends at 1919 and gives 10.
    return {after->root_x - before->root_x, after->root_y - before->root_y};
}

}  // namespace X11
