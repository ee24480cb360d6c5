/*
 * Finds the free area of the monitor nearest to a point. WorkArea asks the server when monitors_
 * is empty, cuts each monitor to the desktop's area and keeps the result until Notice clears it.
 * Notice depends on the events that the constructor selects on the root, and must be shown them
 * for the list to stay current.
 */
#include "base/platform/linux/x11/monitors.h"

#include <xcb/randr.h>

#include <algorithm>

namespace X11 {

namespace {

// All of `whole` when they have nothing in common.
YPixelRect Cut(const YPixelRect& whole, const YPixelRect& to) {
    // A monitor {1920, 0, 1920, 1080} cut to {0, 30, 3840, 1050} gives {1920, 30, 1920, 1050}.
    const int32_t left = std::max(whole.x, to.x), right = std::min(whole.x + whole.width, to.x + to.width);
    const int32_t top = std::max(whole.y, to.y), bottom = std::min(whole.y + whole.height, to.y + to.height);
    return left < right && top < bottom ? YPixelRect{left, top, right - left, bottom - top} : whole;
}

}  // namespace

// The root hears of every change of the monitors as of one of its own size.
Monitors::Monitors(const Connection& x) : x_(x) {
    // A client has one event mask per window, so selecting others on the root elsewhere would
    // replace these.
    const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(x_, x_.root, XCB_CW_EVENT_MASK, &events);
}

void Monitors::Notice(const xcb_generic_event_t& event) {
    if (event.response_type == XCB_CONFIGURE_NOTIFY) {
        if (reinterpret_cast<const xcb_configure_notify_event_t&>(event).window == x_.root) monitors_.clear();
    } else if (event.response_type == XCB_PROPERTY_NOTIFY) {
        const xcb_atom_t changed = reinterpret_cast<const xcb_property_notify_event_t&>(event).atom;
        if (changed == x_.atoms.net_workarea || changed == x_.atoms.net_current_desktop) monitors_.clear();
    }
}

YPixelRect Monitors::WorkArea(std::optional<YPixelPoint> near) {
    if (monitors_.empty()) {
        const std::optional<YPixelRect> desktop = AskDesktopArea();
        for (const YPixelRect& whole : AskMonitors()) monitors_.push_back({whole, Cut(whole, desktop.value_or(whole))});
    }
    // There is a first one, since AskMonitors falls back on the whole screen.
    if (!near) return monitors_.front().free;
    // Measured to the whole monitor, so that a point on a panel counts as inside. In a tie the
    // earlier one wins.
    return std::ranges::min(monitors_, {}, [&](const Monitor& monitor) { return monitor.whole.DistanceTo(*near); })
        .free;
}

std::vector<YPixelRect> Monitors::AskMonitors() const {
    std::vector<YPixelRect> found;
    // Monitors came with RandR 1.5; an older server leaves the list empty.
    if (x_.Has(xcb_randr_id) && Await(x_, xcb_randr_query_version_reply, xcb_randr_query_version(x_, 1, 5))) {
        if (const auto reply = Await(x_, xcb_randr_get_monitors_reply, xcb_randr_get_monitors(x_, x_.root, 1))) {
            for (auto all = xcb_randr_get_monitors_monitors_iterator(reply.get()); all.rem > 0;
                 xcb_randr_monitor_info_next(&all)) {
                const xcb_randr_monitor_info_t& monitor = *all.data;
                found.insert(monitor.primary ? found.begin() : found.end(),
                             {monitor.x, monitor.y, monitor.width, monitor.height});
            }
        }
    }
    if (found.empty()) found.push_back({0, 0, x_.screen->width_in_pixels, x_.screen->height_in_pixels});
    return found;
}

std::optional<YPixelRect> Monitors::AskDesktopArea() const {
    const std::vector<uint32_t> areas = x_.Numbers(x_.root, x_.atoms.net_workarea);
    const std::vector<uint32_t> current = x_.Numbers(x_.root, x_.atoms.net_current_desktop);
    if (areas.size() < 4) return {};
    // Four numbers for each desktop: with eight of them, desktop 1 starts at index 4. A desktop
    // beyond the list takes the first four.
    const size_t first = !current.empty() && current[0] < areas.size() / 4 ? size_t{current[0]} * 4 : 0;
    // The limit keeps the sums in Cut from overflowing.
    const auto number = [&](size_t i) { return static_cast<int32_t>(std::min<uint32_t>(areas[first + i], INT16_MAX)); };
    return YPixelRect{number(0), number(1), number(2), number(3)};
}

}  // namespace X11
