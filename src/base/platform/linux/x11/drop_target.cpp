#include "base/platform/linux/x11/drop_target.h"

#include <algorithm>
#include <utility>

#include "base/platform/linux/x11/uri_list.h"

namespace X11 {

namespace {

constexpr uint32_t kVersion = 5;
constexpr uint32_t kLongestList = 1 << 20;  // bytes

}  // namespace

DropTarget::DropTarget(const Connection& x, xcb_window_t window) : x_(x), window_(window) {
    x_.SetNumbers(window_, x_.atoms.dnd_aware, XCB_ATOM_ATOM, {kVersion});
}

void DropTarget::StandInFor(xcb_window_t top_level) {
    const Atoms& atoms = x_.atoms;
    if (top_level == top_level_) return;
    if (const xcb_window_t former = std::exchange(top_level_, XCB_NONE)) {
        xcb_delete_property(x_, former, atoms.dnd_proxy);
        xcb_delete_property(x_, window_, atoms.dnd_proxy);
    }
    if (top_level == XCB_NONE) return;
    if (TakesDrops(top_level) || !x_.Bytes(top_level, atoms.dnd_proxy).empty()) return;
    top_level_ = top_level;
    for (const xcb_window_t window : {window_, top_level}) {
        x_.SetNumbers(window, atoms.dnd_proxy, XCB_ATOM_WINDOW, {window_});
    }
}

// Some toolkits say so of every window. One as wide as ours holds only the editor, and does nothing with them.
bool DropTarget::TakesDrops(xcb_window_t top_level) const {
    const auto width_of = [this](xcb_window_t window) {
        const auto size = Await(x_, xcb_get_geometry_reply, xcb_get_geometry(x_, window));
        return size ? size->width : 0;
    };
    return !x_.Bytes(top_level, x_.atoms.dnd_aware).empty() && width_of(top_level) != width_of(window_);
}

void DropTarget::OnMessage(const xcb_client_message_event_t& message, YPixelRect window_rect) {
    const Atoms& atoms = x_.atoms;
    const uint32_t* data = message.data.data32;
    if (message.type == atoms.dnd_enter) {
        source_ = data[0];
        const bool has_more_types = data[1] & 1;
        const auto types = has_more_types ? x_.Numbers(source_, atoms.dnd_type_list) : std::vector(data + 2, data + 5);
        offers_files_ = std::ranges::count(types, atoms.uri_list) > 0 && !IsFragile(source_);
        accepted_ = false;
    }
    if (data[0] != source_) return;
    addressed_ = message.window;
    if (message.type == atoms.dnd_position) {
        constexpr uint32_t kKeepTelling = 2;
        on_screen_ = {static_cast<int16_t>(data[2] >> 16), static_cast<int16_t>(data[2])};
        accepted_ = offers_files_ && window_rect.Contains(on_screen_);
        x_.Send(source_, source_, atoms.dnd_status,
                {addressed_, kKeepTelling | accepted_, 0, 0, accepted_ ? atoms.dnd_action_copy : 0});
    } else if (message.type == atoms.dnd_drop) {
        if (!accepted_) return Finish(false);
        xcb_convert_selection(x_, window_, atoms.dnd_selection, atoms.uri_list, atoms.dnd_selection, data[2]);
    }
}

// Such a drag must be refused at once. It comes from a Wayland program, so that its files belong to the window manager,
// and a host on GTK 2 forwards it to us as its own. Most desktops leave right after the drop, GTK then forgets the drag,
// and our answer to it would end the host.
bool DropTarget::IsFragile(xcb_window_t source) const {
    const auto owner = Await(x_, xcb_get_selection_owner_reply, xcb_get_selection_owner(x_, x_.atoms.dnd_selection));
    if (!owner) return false;
    const auto client_of = [this](xcb_window_t window) { return window & ~xcb_get_setup(x_)->resource_id_mask; };
    const xcb_window_t manager = x_.WindowManager();
    const bool is_forwarded = client_of(source) != client_of(owner->owner);
    return is_forwarded && client_of(owner->owner) == client_of(manager) &&
           x_.Bytes(manager, x_.atoms.net_wm_name) != "KWin";
}

DropTarget::Drop DropTarget::OnData(const xcb_selection_notify_event_t& event) {
    if (!accepted_ || event.selection != x_.atoms.dnd_selection) return {};
    const Drop drop{on_screen_, LocalFilesOf(x_.Bytes(window_, x_.atoms.dnd_selection, kLongestList))};
    xcb_delete_property(x_, window_, x_.atoms.dnd_selection);
    Finish(!drop.files.empty());
    return drop;
}

void DropTarget::Finish(bool taken) {
    x_.Send(source_, source_, x_.atoms.dnd_finished, {addressed_, taken, taken ? x_.atoms.dnd_action_copy : 0});
    xcb_flush(x_);
    source_ = XCB_NONE;
    accepted_ = false;
}

}  // namespace X11
