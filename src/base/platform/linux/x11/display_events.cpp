/*
 * Turns the raw events of the X server into YDisplayEvents for the caller of NextEvent. Take
 * fetches a raw event, and does postponed work when none is waiting; Translate shows it to the
 * keyboard and the monitors and passes it to the handler of its type. An empty Plain from a
 * handler means that there is nothing to report, and NextEvent goes on with the next event. The
 * handlers share state: last_warp_ and last_focus_request_ mark events older than our own
 * requests, and awaits_focus_ and menu_has_keyboard_ decide what a change of focus means.
 */
#include <utility>

#include "base/platform/linux/x11/display.h"
#include "base/platform/linux/x11/window.h"

namespace X11 {

namespace {

using Kind = YDisplayEvent::Kind;

// Bits of the server's state that aren't in this table, such as Caps Lock's, are dropped: Shift,
// Caps Lock and button 1 together give Shift | LeftButton.
constexpr std::pair<uint32_t, YKeyFlags> kStateFlags[] = {
    {XCB_KEY_BUT_MASK_BUTTON_1, YKeyFlag::LeftButton},
    {XCB_KEY_BUT_MASK_BUTTON_2, YKeyFlag::MiddleButton},
    {XCB_KEY_BUT_MASK_BUTTON_3, YKeyFlag::RightButton},
    {XCB_KEY_BUT_MASK_CONTROL, YKeyFlag::Ctrl},
    {XCB_KEY_BUT_MASK_MOD_1, YKeyFlag::Alt},
    {XCB_KEY_BUT_MASK_SHIFT, YKeyFlag::Shift},
};

template <typename Specific>
const Specific& As(const xcb_generic_event_t& event) {
    // Valid only after response_type has told the type. A press and its release have the same
    // layout in XCB, so one Specific serves both.
    return reinterpret_cast<const Specific&>(event);
}

// The server tells the state before the event.
void ApplyOwnFlag(YDisplayEvent& event, YKeyFlags own, bool down) {
    // The press of the left button arrives without LeftButton in its state, and the release with
    // it.
    event.key_flags = static_cast<YKeyFlags>(down ? event.key_flags | own : event.key_flags & ~own);
}

}  // namespace

YKeyFlags Display::KeyFlagsOf(uint32_t state) {
    YKeyFlags flags = 0;
    for (const auto& [mask, flag] : kStateFlags) flags |= state & mask ? flag : 0;
    return flags;
}

Display::Plain Display::Simple(Kind kind, xcb_window_t id) const {
    // Empty for a window that isn't ours, such as the host's, whose events come in too. FromInput
    // and its callers count on that.
    Window* window = Find(id);
    return window ? Plain({.kind = kind, .window = window}) : Plain();
}

template <typename Input>
Display::Plain Display::FromInput(Kind kind, const Input& input) const {
    Plain plain = Simple(kind, input.event);
    if (!plain) return {};
    plain->position = {input.event_x, input.event_y};
    plain->on_screen = {input.root_x, input.root_y};
    plain->key_flags = KeyFlagsOf(input.state);
    plain->time = input.time;
    return plain;
}

Display::Event Display::Take() {
    // OnMotion has read this one ahead, so it is the oldest. Moving it out leaves peeked_ empty.
    if (peeked_) return std::move(peeked_);
    if (Event event{xcb_poll_for_event(connection)}) return event;
    // Reached with no event waiting, so that the grab and the release come after the handling of
    // what has arrived so far. The flush must follow them, or their requests could stay in XCB's
    // buffer while the caller waits.
    if (awaits_grab_) Grab(*menu_);
    if (awaits_release_) ReleasePointer();
    for (Window* window : windows_) window->WakeHost();
    xcb_flush(connection);
    presenter.NoticeArrival();
    return Event(xcb_poll_for_queued_event(connection));  // both read too, and the descriptor wouldn't tell
}

std::optional<YDisplayEvent> Display::NextEvent() {
    for (Window* window : windows_) window->ForgetPlace();
    while (const Event event = Take()) {
        // Goes on past events without a result, so an empty return means that Take has run out,
        // not that an event was ignored.
        if (Plain plain = Translate(*event)) return plain;
    }
    return {};
}

Display::Plain Display::Translate(const xcb_generic_event_t& event) {
    // Both look before the switch, since it has no case for a new layout or a changed property of
    // the root.
    keyboard_.Notice(event);
    monitors_.Notice(event);
    // Events sent by another client carry this bit as well. Without the mask a key that the host
    // forwards would match no case.
    const int type = event.response_type & ~kSentFlag;
    switch (type) {
        case XCB_BUTTON_PRESS:
        case XCB_BUTTON_RELEASE:
            // The sequence is passed separately, as the specific structs hold just its lower 16
            // bits, which wrap after 65,536 requests.
            return OnButton(As<xcb_button_press_event_t>(event), type == XCB_BUTTON_PRESS, event.full_sequence);
        case XCB_MOTION_NOTIFY: return OnMotion(As<xcb_motion_notify_event_t>(event), event.full_sequence);
        case XCB_LEAVE_NOTIFY: {  // the window manager's grab makes one of another mode before every click
            const auto& leave = As<xcb_leave_notify_event_t>(event);
            return leave.mode == XCB_NOTIFY_MODE_NORMAL ? FromInput(Kind::PointerLeft, leave) : Plain();
        }
        case XCB_KEY_PRESS:
        case XCB_KEY_RELEASE: return OnKey(As<xcb_key_press_event_t>(event), type == XCB_KEY_PRESS);
        case XCB_FOCUS_IN:
        case XCB_FOCUS_OUT: return OnFocus(As<xcb_focus_in_event_t>(event), type == XCB_FOCUS_IN, event.full_sequence);
        case XCB_EXPOSE: return OnExposed(As<xcb_expose_event_t>(event));
        case XCB_MAP_NOTIFY: return OnMapped(As<xcb_map_notify_event_t>(event).window, true);
        case XCB_UNMAP_NOTIFY: return OnMapped(As<xcb_unmap_notify_event_t>(event).window, false);
        case XCB_CONFIGURE_NOTIFY: return OnConfigured(As<xcb_configure_notify_event_t>(event), event.full_sequence);
        case XCB_DESTROY_NOTIFY: return Simple(Kind::Destroyed, As<xcb_destroy_notify_event_t>(event).window);
        case XCB_CLIENT_MESSAGE: return OnMessage(As<xcb_client_message_event_t>(event));
        case XCB_SELECTION_NOTIFY: return OnDropData(As<xcb_selection_notify_event_t>(event));
        default: return {};
    }
}

// --- pointer and keys ---

void Display::LocatePointer(YDisplayEvent& event, xcb_window_t window) const {
    const auto pointer = Await(connection, xcb_query_pointer_reply, xcb_query_pointer(connection, window));
    // Without a reply the event keeps its own coordinates.
    if (!pointer) return;
    event.position = {pointer->win_x, pointer->win_y};
    event.on_screen = {pointer->root_x, pointer->root_y};
}

Display::Plain Display::OnButton(const xcb_button_press_event_t& event, bool down, uint32_t sequence) {
    constexpr YKeyFlags kButtons[] = {YKeyFlag::LeftButton, YKeyFlag::MiddleButton, YKeyFlag::RightButton};
    constexpr int kWheelUp = 4, kWheelDown = 5, kNotch = 120;
    Plain plain = FromInput(down ? Kind::ButtonDown : Kind::ButtonUp, event);
    // Also keeps the index into kButtons in range: 1 to 3 give 0 to 2, while 4 and 5 return before
    // it. Further buttons aren't reported.
    if (!plain || event.detail < 1 || event.detail > kWheelDown) return {};
    if (IsBefore(sequence, last_warp_)) LocatePointer(*plain, event.event);  // it is elsewhere since
    if (event.detail >= kWheelUp) {
        plain->kind = Kind::Wheel;
        plain->wheel_delta = event.detail == kWheelUp ? kNotch : -kNotch;
        // A notch comes as a press and a release. Counting both would scroll twice, so button 5
        // gives -120 once.
        return down ? plain : Plain();
    }
    if (down) pressed_ = event.event;
    plain->button = kButtons[event.detail - 1];
    ApplyOwnFlag(*plain, plain->button, down);
    if (!down) cursors.HidePointer(false);
    return plain;
}

// A control that moves the pointer during a drag counts exactly only with both rules: of a run of motions the last holds
// them all, and the way of one from before the pointer was moved is in the next one after it.
Display::Plain Display::OnMotion(const xcb_motion_notify_event_t& event, uint32_t sequence) {
    if (IsBefore(sequence, last_warp_)) return {};
    // Take has emptied peeked_ by now, so nothing is lost here, and it will return this event
    // next. Of three motions in a row in one window the first two give nothing and the third is
    // reported; a click or another window's motion between them ends the run.
    peeked_.reset(xcb_poll_for_event(connection));
    const bool superseded = peeked_ && peeked_->response_type == XCB_MOTION_NOTIFY &&
                            As<xcb_motion_notify_event_t>(*peeked_).event == event.event;
    return superseded ? Plain() : FromInput(Kind::Motion, event);
}

Display::Plain Display::OnKey(const xcb_key_press_event_t& event, bool down) {
    Plain plain = FromInput(down ? Kind::KeyDown : Kind::KeyUp, event);
    if (!plain) return {};
    // Translate reads both, so they come before it; the flags below need the key_code that it
    // finds.
    plain->scan_code = event.detail;
    plain->scan_state = event.state;
    plain->forwarded = event.response_type & kSentFlag;
    if (plain->forwarded) LocatePointer(*plain, event.event);  // hosts leave out where it is
    keyboard_.Translate(*plain);
    if (plain->key_code == YKey::Shift) ApplyOwnFlag(*plain, YKeyFlag::Shift, down);
    if (plain->key_code == YKey::Control) ApplyOwnFlag(*plain, YKeyFlag::Ctrl, down);
    if (plain->key_code == YKey::Alt) ApplyOwnFlag(*plain, YKeyFlag::Alt, down);
    return plain;
}

Display::Plain Display::OnFocus(const xcb_focus_in_event_t& event, bool gained, uint32_t sequence) {
    // A grab of the keyboard, such as the one made below, and its end send focus events of these
    // modes, though the focus itself stays where it was.
    if (event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB) return {};
    // With POINTER the window merely lies under the pointer, and with INFERIOR the focus moves
    // between it and a window inside it.
    if (event.detail == XCB_NOTIFY_DETAIL_POINTER || event.detail == XCB_NOTIFY_DETAIL_INFERIOR) return {};
    if (IsBefore(sequence, last_focus_request_) || awaits_focus_) return {};
    // Some desktops (sway) give the focus back to the host's window whenever the editor takes it. While a menu is open,
    // that isn't the user leaving: the menu takes the keyboard, and ends when the host's window loses the focus, too. The
    // press that takes it from there may be among the next events, and is still the menu's.
    const Window* window = Find(event.event);
    // The host's window has lost the focus during a menu. Passing true for gone skips the question
    // whether it has moved.
    if (!window) return !gained && menu_has_keyboard_ ? OnHostChanged(event.event, true, Kind::FocusOut) : Plain();
    const bool is_embedded = window->Parent() != XCB_NONE;
    if (!gained && menu_ && is_embedded && event.detail == XCB_NOTIFY_DETAIL_ANCESTOR) {
        menu_has_keyboard_ = true;
        // The grab brings the keys to the menu without moving the focus back, which such a desktop
        // would undo again. Nobody waits for the reply, so it is discarded.
        const auto request =
            xcb_grab_keyboard(connection, 1, menu_->Id(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        xcb_discard_reply(connection, request.sequence);
        return {};
    }
    if (!gained) cursors.HidePointer(false);
    return Simple(gained ? Kind::FocusIn : Kind::FocusOut, event.event);
}

// --- windows ---

Display::Plain Display::OnExposed(const xcb_expose_event_t& event) {
    Window* window = Find(event.window);
    if (!window) return {};
    window->OnHostShown(true);
    // count is the number of exposures still to follow, so this runs once, at the last of them.
    if (event.count == 0) {  // the only sign that the host has shown its window
        window->FindHostTopLevel();
        for (Window* other : windows_) other->StayAbove(*window);
    }
    return YDisplayEvent{
        .kind = Kind::Exposed, .window = window, .rect = {event.x, event.y, event.width, event.height}};
}

Display::Plain Display::OnMapped(xcb_window_t id, bool mapped) {
    Window* window = Find(id);
    if (!window) {
        for (Window* editor : windows_) {
            // Several of our windows may belong to the same host window, so the search goes on
            // after a match.
            if (editor->HostTopLevel() != id) continue;
            editor->OnHostShown(mapped);
            if (mapped) continue;
            for (Window* other : windows_) other->HideWith(*editor);
        }
        return OnHostChanged(id, !mapped);
    }
    window->OnMapped(mapped);
    // The server refuses the focus to a window that isn't shown yet, so the request has waited for
    // this event.
    if (mapped && awaits_focus_ == window) GiveFocus(*window);
    return {};
}

Display::Plain Display::OnConfigured(const xcb_configure_notify_event_t& event, uint32_t sequence) {
    Window* window = Find(event.window);
    if (window) return window->OnConfigured(event, sequence) ? Simple(Kind::Configured, event.window) : Plain();
    for (Window* child : windows_) {
        if (child->Parent() != event.window) continue;
        // The first child that wants another size ends the search. If none does, the same window
        // may still be the host's top level, whose move matters as well.
        if (const std::optional<YPixelRect> wanted = child->OnParentConfigured(event)) {
            return YDisplayEvent{.kind = Kind::HostResized, .window = child, .rect = *wanted};
        }
    }
    return OnHostChanged(event.window, false);
}

Display::Plain Display::OnHostChanged(xcb_window_t top_level, bool gone, Kind kind) {
    for (Window* window : windows_) {
        if (window->HostTopLevel() != top_level) continue;
        // One event stands for the whole change, and goes to the first window concerned.
        if (gone || window->HasHostMoved()) return Simple(kind, window->Id());
    }
    return {};
}

Display::Plain Display::OnMessage(const xcb_client_message_event_t& message) {
    if (message.type == connection.atoms.wm_protocols) {
        const bool close = message.data.data32[0] == connection.atoms.wm_delete_window;
        return close ? Simple(Kind::CloseRequest, message.window) : Plain();
    }
    for (Window* window : windows_) {
        // A source that was led to us by the proxy property still names the host's window in its
        // messages.
        if (window->Id() != message.window && !window->Drops().StandsInFor(message.window)) continue;
        window->Drops().OnMessage(message, window->Rect());
    }
    return {};
}

Display::Plain Display::OnDropData(const xcb_selection_notify_event_t& event) {
    Window* window = Find(event.requestor);
    if (!window) return {};
    DropTarget::Drop drop = window->Drops().OnData(event);
    // Covers data that wasn't accepted as well as a list without local files.
    if (drop.files.empty()) return {};
    const YPixelRect rect = window->Rect();
    // A drop at 500, 300 on the screen, in a window at 400, 250, gets the position 100, 50.
    return YDisplayEvent{.kind = Kind::FilesDropped,
                         .window = window,
                         .position = {drop.on_screen.x - rect.x, drop.on_screen.y - rect.y},
                         .on_screen = drop.on_screen,
                         .files = std::move(drop.files)};
}

}  // namespace X11
