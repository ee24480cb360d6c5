#include "base/platform/linux/x11/window.h"

#include <xcb/shape.h>

#include <algorithm>
#include <utility>

#include "base/platform/clock.h"
#include "base/platform/linux/x11/display.h"

namespace X11 {

namespace {

using namespace std::string_view_literals;

constexpr uint32_t kToTheManager = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
constexpr uint32_t kWithdrawnState = 0, kNormalState = 1, kIconicState = 3;
constexpr int64_t kPatience = 10'000;  // ms until a host that hasn't shown its window means to hide it

uint32_t Coordinate(int32_t value) { return static_cast<uint32_t>(std::clamp<int32_t>(value, INT16_MIN, INT16_MAX)); }

}  // namespace

Window::Window(Display& display, xcb_window_t id, YPixelRect rect)
    : display_(display), x_(display.connection), id_(id), drops_(x_, id), rect_(rect) {
    display_.Add(*this);
}

Window::~Window() {
    display_.Remove(*this);
    drops_.StandInFor(XCB_NONE);
    xcb_destroy_window(x_, id_);
    if (parent_ != XCB_NONE) x_.Sync();  // the host may now destroy its own, or count its children
}

// OpenGL would draw see-through where the visual has alpha.
YNativeSurface Window::Surface() const {
    return x_.depth == 24 ? YNativeSurface{x_, x_.screen_number, id_, x_.visual} : YNativeSurface{};
}

// --- in a host ---

// By reparenting, because that is the event by which some hosts find an editor.
void Window::Embed(uintptr_t parent) {
    parent_ = static_cast<xcb_window_t>(parent);
    hidden_by_host_ = false;
    x_.SetNumbers(id_, x_.atoms.xembed_info, x_.atoms.xembed_info, {0, 1});
    xcb_reparent_window(x_, id_, parent_ != XCB_NONE ? parent_ : x_.root, 0, 0);
    rect_.x = rect_.y = 0;
    FindHostTopLevel();
    if (parent_ == XCB_NONE) return;
    Watch(parent_);
    const auto geometry = Await(x_, xcb_get_geometry_reply, xcb_get_geometry(x_, parent_));
    if (geometry) parent_size_ = {geometry->width, geometry->height};
    parent_has_fitted_ = ParentFitsAround(rect_);
    unanswered_.clear();
    wakes_host_until_ = YSystemClock::Milliseconds() + kPatience;
}

// JUCE maps the parent when it handles the event of our arrival. It may have read that one along with a reply, and then
// it sleeps until the server sends another. This one means nothing to any toolkit.
void Window::WakeHost() {
    if (YSystemClock::Milliseconds() > wakes_host_until_) return;
    const auto state = Await(x_, xcb_get_window_attributes_reply, xcb_get_window_attributes(x_, parent_));
    if (!state || state->map_state != XCB_MAP_STATE_UNMAPPED) {
        wakes_host_until_ = 0;
        return;
    }
    const xcb_raw_generic_event_t event{XCB_NO_EXPOSURE, 0, 0, {parent_}};
    xcb_send_event(x_, 0, parent_, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&event));
}

void Window::Watch(xcb_window_t of_host) const {
    const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_FOCUS_CHANGE;
    xcb_change_window_attributes(x_, of_host, XCB_CW_EVENT_MASK, &events);
}

// Some hosts answer each of our sizes with a slightly larger parent; following that would never end.
bool Window::ParentFitsAround(const YPixelRect& rect) const {
    constexpr int32_t kWidestMargin = 8;
    const auto fits = [](int32_t outer, int32_t inner) { return outer >= inner && outer - inner <= kWidestMargin; };
    return fits(parent_size_.first, rect.width) && fits(parent_size_.second, rect.height);
}

// Until a parent has fitted, its sizes mean nothing: the host is still building its window, or keeps room around ours.
std::optional<YPixelRect> Window::OnParentConfigured(const xcb_configure_notify_event_t& event) {
    const std::pair<int32_t, int32_t> size{event.width, event.height};
    const bool changed = std::exchange(parent_size_, size) != size;
    const bool fits = ParentFitsAround(rect_);
    parent_has_fitted_ |= fits;
    if (!changed || !parent_has_fitted_) return {};
    // A late answer to one of our sizes is no wish: the answer to the last one follows.
    const auto answered =
        std::ranges::find_if(unanswered_, [this](const YPixelRect& asked) { return ParentFitsAround(asked); });
    const bool is_answer = answered != unanswered_.end();
    unanswered_.erase(unanswered_.begin(), answered + is_answer);  // all of them when the host has decided by itself
    if (fits || is_answer) return YPixelRect{0, 0, rect_.width, rect_.height};
    return YPixelRect{0, 0, event.width, event.height};
}

// Asked anew whenever it matters: hosts show their window, and move ours into another, after they have opened it.
void Window::FindHostTopLevel() {
    const xcb_window_t found = parent_ != XCB_NONE ? x_.TopLevelOf(id_) : XCB_NONE;
    host_top_level_ = found != id_ ? found : XCB_NONE;
    drops_.StandInFor(host_top_level_);
    if (host_top_level_ != XCB_NONE) Watch(host_top_level_);
}

const Window* Window::OwningEditor() const {
    const Window* owner = display_.Find(owner_id_);
    return !owner || owner->parent_ != XCB_NONE ? owner : owner->OwningEditor();
}

// A manager ignores an owner that it doesn't manage yet, and some never make up for that.
bool Window::MustAwaitOwner() const {
    const Window* editor = OwningEditor();
    if (!IsManaged() || !editor) return false;
    const auto state = Await(x_, xcb_get_window_attributes_reply, xcb_get_window_attributes(x_, editor->id_));
    return state && state->map_state != XCB_MAP_STATE_VIEWABLE;
}

void Window::StayAbove(const Window& editor) {
    const xcb_window_t host = editor.host_top_level_;
    if (!shown_ || host == XCB_NONE || OwningEditor() != &editor) return;
    const xcb_window_t below = owner_id_ == editor.id_ ? host : transient_for_;
    if (std::exchange(transient_for_, below) == below && !awaits_owner_) return;
    SetDesktopHints();
    Raise();
    if (std::exchange(awaits_owner_, false)) xcb_map_window(x_, id_);
}

void Window::HideWith(const Window& editor) {
    if (shown_ && IsManaged() && OwningEditor() == &editor && !std::exchange(awaits_owner_, true)) Withdraw();
}

std::optional<YPixelPoint> Window::HostOrigin() const {
    return host_top_level_ != XCB_NONE ? x_.OriginOf(host_top_level_) : std::nullopt;
}

// The nearest window above ours that listens to keys: some hosts put another one around ours. GTK 3 listens without an
// event mask, to its top level. The event has to name the right window, or else the host's toolkit drops it.
xcb_window_t Window::HostsKeyWindow() const {
    const xcb_window_t top_level = x_.TopLevelOf(parent_);
    for (xcb_window_t window = parent_; window != top_level;) {
        const auto attributes = Await(x_, xcb_get_window_attributes_reply, xcb_get_window_attributes(x_, window));
        const auto tree = Await(x_, xcb_query_tree_reply, xcb_query_tree(x_, window));
        if (!attributes || !tree) return parent_;
        if (attributes->all_event_masks & XCB_EVENT_MASK_KEY_PRESS) return window;
        window = tree->parent;
    }
    return top_level;
}

void Window::PassKeyToHost(const YDisplayEvent& key) {
    if (parent_ == XCB_NONE) return;
    const xcb_window_t receiver = HostsKeyWindow();
    xcb_key_press_event_t event{};
    event.response_type = key.kind == YDisplayEvent::Kind::KeyDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE;
    event.detail = static_cast<xcb_keycode_t>(key.scan_code);
    event.time = key.time;
    event.root = x_.root;
    event.event = receiver;
    event.root_x = static_cast<int16_t>(key.on_screen.x);
    event.root_y = static_cast<int16_t>(key.on_screen.y);
    event.event_x = static_cast<int16_t>(key.position.x);
    event.event_y = static_cast<int16_t>(key.position.y);
    event.state = static_cast<uint16_t>(key.scan_state);
    event.same_screen = 1;
    constexpr uint32_t kToItsMaker = XCB_EVENT_MASK_NO_EVENT;  // also if that hasn't asked for such events
    xcb_send_event(x_, 0, receiver, kToItsMaker, reinterpret_cast<const char*>(&event));
}

// --- what the desktop knows ---

void Window::SetTitle(const std::string& utf8) {
    x_.SetBytes(id_, x_.atoms.net_wm_name, x_.atoms.utf8_string, utf8);
    x_.SetBytes(id_, XCB_ATOM_WM_NAME, x_.atoms.utf8_string, utf8);
}

void Window::SetRole(const YWindowRole& role) {
    const bool menu = shown_ ? role_.menu : role.menu;
    role_ = role;
    role_.menu = menu;
    role_.owner = nullptr;  // it may go before this window does
    if (shown_) return SetSizeHints();
    owner_id_ = transient_for_ = XCB_NONE;
    Window* owner = role.owner ? display_.Find(static_cast<xcb_window_t>(role.owner->Handle())) : nullptr;
    if (!owner) return;
    owner->FindHostTopLevel();
    owner_id_ = owner->id_;
    transient_for_ = owner->host_top_level_ != XCB_NONE ? owner->host_top_level_ : owner->id_;
}

void Window::SetSizeHints() {
    if (!IsManaged()) return;
    constexpr uint32_t kUserPosition = 1, kUserSize = 2, kMinSize = 16, kMaxSize = 32, kGravity = 512;
    x_.SetNumbers(
        id_, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS,
        {kUserPosition | kUserSize | kMinSize | kMaxSize | kGravity, Coordinate(rect_.x), Coordinate(rect_.y),
         Coordinate(rect_.width), Coordinate(rect_.height), Coordinate(role_.min_width), Coordinate(role_.min_height),
         Coordinate(role_.max_width), Coordinate(role_.max_height), 0, 0, 0, 0, 0, 0, 0, 0, XCB_GRAVITY_STATIC});
}

void Window::SetDesktopHints() {
    const Atoms& atoms = x_.atoms;
    const uint32_t unmanaged = role_.menu;
    xcb_change_window_attributes(x_, id_, XCB_CW_OVERRIDE_REDIRECT, &unmanaged);
    const bool alone = role_.application && transient_for_ == XCB_NONE;
    xcb_atom_t type = alone ? atoms.type_normal : atoms.type_dialog;
    if (role_.menu) type = atoms.type_popup_menu;
    x_.SetNumbers(id_, atoms.window_type, XCB_ATOM_ATOM, {type});
    x_.SetBytes(id_, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, "ywindow\0YWindow\0"sv);
    x_.SetNumbers(id_, atoms.wm_protocols, XCB_ATOM_ATOM, {atoms.wm_delete_window});
    constexpr uint32_t kInputAndState = 3, kDecorations = 2;
    x_.SetNumbers(id_, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, {kInputAndState, 1, kNormalState, 0, 0, 0, 0, 0, 0});
    x_.SetNumbers(id_, atoms.motif_wm_hints, atoms.motif_wm_hints, {kDecorations, 0, 0, 0, 0});
    if (transient_for_ == XCB_NONE) {
        xcb_delete_property(x_, id_, XCB_ATOM_WM_TRANSIENT_FOR);
    } else {
        x_.SetNumbers(id_, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, {transient_for_});
    }
    SetSizeHints();
}

void Window::SetShape(std::span<const YPixelRect> parts) {
    if (!x_.Has(xcb_shape_id)) return;
    std::vector<xcb_rectangle_t> rectangles;
    for (const YPixelRect& part : parts) {
        rectangles.push_back({static_cast<int16_t>(part.x), static_cast<int16_t>(part.y),
                              static_cast<uint16_t>(part.width), static_cast<uint16_t>(part.height)});
    }
    xcb_shape_rectangles(x_, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, id_, 0, 0,
                         static_cast<uint32_t>(rectangles.size()), rectangles.data());
}

// --- place and size ---

YPixelRect Window::Rect() const {
    if (parent_ == XCB_NONE) return rect_;
    if (!origin_) origin_ = x_.OriginOf(id_).value_or(YPixelPoint{});  // hosts move it unannounced
    return {origin_->x, origin_->y, rect_.width, rect_.height};
}

void Window::SetRect(YPixelRect rect) {
    if (parent_ != XCB_NONE) rect.x = rect.y = 0;
    if (std::exchange(rect_, rect) == rect) return;
    const uint32_t values[] = {Coordinate(rect.x), Coordinate(rect.y), Coordinate(rect.width), Coordinate(rect.height)};
    constexpr uint16_t kPlace = XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y;
    constexpr uint16_t kSize = XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT;
    last_placing_ = parent_ != XCB_NONE ? xcb_configure_window(x_, id_, kSize, values + 2).sequence
                                        : xcb_configure_window(x_, id_, kPlace | kSize, values).sequence;
    if (parent_ != XCB_NONE || (IsManaged() && shown_)) unanswered_.push_back(rect);
    if (unanswered_.size() > kMaxUnanswered) unanswered_.pop_front();
}

// A window manager answers our requests in its own time, so the answer to an old one may come after a new one was
// made. What is neither that nor older than the last request was done from outside.
bool Window::OnConfigured(const xcb_configure_notify_event_t& event, uint32_t sequence) {
    if (IsBefore(sequence, last_placing_)) return false;
    if (parent_ != XCB_NONE) return AdoptHostsSize(event.width, event.height);
    if (!IsManaged()) return false;
    YPixelRect reported{event.x, event.y, event.width, event.height};
    const bool from_manager = event.response_type & kSentFlag;
    if (!from_manager) {  // its place is within the manager's frame
        const auto same_size = [&](const YPixelRect& r) { return r.width == event.width && r.height == event.height; };
        if (std::ranges::any_of(unanswered_, same_size)) return false;
        const YPixelPoint origin = x_.OriginOf(id_).value_or(YPixelPoint{rect_.x, rect_.y});
        reported = {origin.x, origin.y, event.width, event.height};
    }
    if (const auto answered = std::ranges::find(unanswered_, reported); answered != unanswered_.end()) {
        unanswered_.erase(unanswered_.begin(), answered + (reported == rect_));
        return false;
    }
    unanswered_.clear();
    return std::exchange(rect_, reported) != reported;
}

// Some hosts refuse a size without a word, and only put our window back to the one that they want. Below its least size
// the window counts as cropped.
bool Window::AdoptHostsSize(int32_t width, int32_t height) {
    const YPixelRect given{0, 0, std::max(width, role_.min_width), std::max(height, role_.min_height)};
    return std::exchange(rect_, given) != given;
}

// --- showing ---

void Window::Show() {
    if (!std::exchange(shown_, true) && parent_ == XCB_NONE) SetDesktopHints();
    if (role_.menu) Raise();
    awaits_owner_ = MustAwaitOwner();
    if (!awaits_owner_) xcb_map_window(x_, id_);
    if (parent_ != XCB_NONE) x_.Sync();  // the host looks for it as soon as its call returns
}

void Window::Raise() {
    const uint32_t above = XCB_STACK_MODE_ABOVE;
    xcb_configure_window(x_, id_, XCB_CONFIG_WINDOW_STACK_MODE, &above);
}

void Window::Hide() {
    if (std::exchange(shown_, false)) Withdraw();
}

void Window::Withdraw() {
    mapped_ = false;
    display_.Forget(*this);
    xcb_unmap_window(x_, id_);
    if (IsManaged()) {  // a minimized window is unmapped already, so the manager has to be told
        struct {
            xcb_unmap_notify_event_t event;
            char rest[32 - sizeof(xcb_unmap_notify_event_t)];
        } const withdrawal{{XCB_UNMAP_NOTIFY, 0, 0, x_.root, id_, 0, {}}, {}};
        xcb_send_event(x_, 0, x_.root, kToTheManager, reinterpret_cast<const char*>(&withdrawal));
    }
    xcb_flush(x_);
}

void Window::Minimize() { x_.Send(x_.root, id_, x_.atoms.wm_change_state, {kIconicState}, kToTheManager); }

bool Window::IsMinimized() const {
    if (parent_ != XCB_NONE) return hidden_by_host_;
    if (!shown_ || !IsManaged()) return false;
    const std::vector<uint32_t> state = x_.Numbers(id_, x_.atoms.wm_state);
    return !state.empty() && state[0] == kIconicState;
}

// The window manager lets go of a host's window that is closed, but not of one that is minimized or on another desktop.
bool Window::IsClosedByHost() const {
    if (!hidden_by_host_) return false;
    const std::vector<uint32_t> state = x_.Numbers(host_top_level_, x_.atoms.wm_state);
    return state.empty() || state[0] == kWithdrawnState;
}

void Window::Present(YPixelView picture, YPixelRect part) { display_.presenter.Present(id_, picture, part); }

// --- input ---

void Window::TakeFocus() {
    // Not at every click: the window manager raises then by itself, and may lose the next click over our request.
    if (IsManaged() && mapped_ && !Rect().Contains(display_.QueryPointer().on_screen)) Raise();
    display_.GiveFocus(*this);
}

void Window::GrabPointer() { display_.Grab(*this); }

YPixelPoint Window::MovePointer(YPixelPoint way) { return display_.MovePointer(*this, way); }

void Window::SetCursor(const YCursorImage& image) {
    if (std::exchange(cursor_, image.id) == image.id) return;
    const xcb_cursor_t cursor = display_.cursors.Get(image);
    xcb_change_window_attributes(x_, id_, XCB_CW_CURSOR, &cursor);
    blank_cursor_ = Cursors::IsBlank(image);
    if (!blank_cursor_) display_.cursors.HidePointer(false);
    xcb_flush(x_);  // the hourglass is set before long work
}

}  // namespace X11
