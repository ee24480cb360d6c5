/*
 * Measures and paints sliders and progress bars, and turns a mouse position into a value. Measure
 * is the common base: it takes the value button and the borders off the control's area and finds
 * the range in which the middle of a pointer travels. GetValueAt and Paint both use it, so clicks
 * and drawing follow the same geometry. Paint draws from the bottom up: value button, track with
 * selection, then, if the skin has pointers, the control's content and the pointers over it.
 */
#include "ui/styles/textured/tracker_skin.h"

#include "ui/controls/values/control_value.h"

YTrackerSkin::YTrackerSkin(const YSkinReader& reader, const YXMLItem& section)
    : track_(reader.LoadChild(section, "image")),
      selection_(reader.LoadChild(section, "selector")),
      value_button_(reader.LoadValueButton(section)),
      selection_over_track_(YReadPixels(section, "selectoroverlay")),
      border_(YReadPixels(section, "bordersize")),
      value_border_(YReadPixels(section, "valuebordersize")),
      resize_pointer_x_(YReadPixels(section, "resizepointerx")),
      resize_pointer_y_(YReadPixels(section, "resizepointery")) {
    if (YReadByte(section, "enablepointer")) pointer_ = reader.LoadChild(section, "pointer");
}

YSize YTrackerSkin::MinimalSize() const {
    const YSize track = track_.Size(), button = value_button_ ? value_button_->Size() : YSize{};
    // The button stands beside the track, so widths add up while the larger height counts.
    return {track.width + button.width, std::max(track.height, button.height)};
}

YRect YTrackerSkin::GetValueButtonRect(const YControl& control) const {
    if (!value_button_ || !dynamic_cast<const YControlValue*>(&control)) return {};
    const YRect whole = YRect::Of(control.GetShownSize());
    const int width = value_button_->Size().width;
    // The button is dropped when the control is narrower than 1.3 times its width: a button 40
    // wide needs a control of at least 52.
    if (whole.Width() * 10 < width * 13) return {};
    return {whole.right - width, 0, whole.right, whole.bottom};
}

YTrackerSkin::Geometry YTrackerSkin::Measure(const YControl& control) const {
    YRect track = YRect::Of(control.GetShownSize());
    if (const YRect button = GetValueButtonRect(control); !button.IsEmpty()) track.right = button.left - 1;
    track = track.Deflated(border_, 0);

    YSize pointer = pointer_ ? pointer_->Size() : YSize{};
    // The pointer is only ever enlarged. The test for a height above 0 also keeps the division
    // below from dividing by zero.
    if (resize_pointer_y_ && pointer.height > 0 && pointer.height < track.Height()) {
        if (resize_pointer_x_) {
            // A pointer of 10 by 20 in a track 40 high gets the width (11 * 40 - 1) / 20,
            // truncated to 21.
            pointer.width = YPointF::Truncate(((pointer.width + 1.0) * track.Height() - 1) / pointer.height);
        }
        pointer.height = track.Height();
    }
    // Keeps the whole pointer inside the track: with a pointer 10 wide and a value border of 2,
    // its middle stays 7 away from either end.
    const int inset = pointer.width / 2 + value_border_;
    return {track, pointer, track.left + inset, track.right - inset};
}

double YTrackerSkin::GetValueAt(const YControl& control, int x) const {
    const Geometry geometry = Measure(control);
    const double travel = geometry.end - geometry.start;
    // Not limited to 0 to 1: an x outside the travel gives a value below 0 or above 1. Without any
    // travel the result is 0.
    return travel == 0 ? 0 : (static_cast<double>(x) - geometry.start) / travel;
}

bool YTrackerSkin::Paint(YControl& control, YDrawer& drawer, std::optional<double> from,
                         std::optional<double> to) const {
    const YDrawState state = control.GetDrawState();
    if (const YRect button = GetValueButtonRect(control); !button.IsEmpty()) value_button_->Draw(drawer, button, state);

    const Geometry geometry = Measure(control);
    const auto x_of = [&](double position) {
        // With start 10 and end 111, position 0.5 gives 10 + 50 = 60 and position 1 gives 110.
        return geometry.start + YPointF::Truncate((geometry.end - geometry.start - 1) * position);
    };
    const auto centered = [](const YRect& rect, int height) { return (rect.top + rect.bottom + 1 - height) / 2; };
    YRect track = geometry.track;
    const int left = from ? x_of(*from) : track.left, right = to ? x_of(*to) : track.right;
    // A pointer that keeps its size may be higher than the track, so the track shrinks to its
    // image's height in the middle: an image 6 high in a control 30 high starts at row 12.
    if (pointer_ && !resize_pointer_y_) {
        const int height = track_.Size().height;
        track = YRect::At({track.left, centered(track, height)}, {track.Width(), height});
    }
    PaintTrack(drawer, state, track, left, right);
    if (!pointer_) return true;

    // The content has to come after the track and before the pointers, hence it is painted here
    // and the result is false.
    control.Paint(drawer);
    const auto paint_pointer = [&](int x) {
        const YSize size = geometry.pointer;
        pointer_->Draw(drawer, YRect::At({x - size.width / 2, centered(track, size.height)}, size), state);
    };
    if (const auto* tracker = dynamic_cast<const YControlValue*>(&control)) {
        // A single value lies at the right end of the selection. With a maximum as well, that one
        // is at the right and the value at the left, drawn last and so on top where they overlap.
        if (tracker->GetValue()) paint_pointer(right);
        if (tracker->GetMaximumValue()) paint_pointer(left);
    }
    return false;
}

void YTrackerSkin::PaintTrack(YDrawer& drawer, YDrawState state, YRect track, int from, int to) const {
    const auto paint_columns = [&](const YElementSet& set, int left, int right) {
        // The set is drawn over the full track and clipped to the columns, so its image keeps its
        // scale and does not shift as the value changes.
        if (const YClipScope clip{drawer, {left, track.top, right, track.bottom}}) set.Draw(drawer, track, state);
    };
    if (selection_over_track_) {
        track_.Draw(drawer, track, state);
    } else {
        paint_columns(track_, track.left, from - 1);
        paint_columns(track_, to + 1, track.right);
    }
    if (from < to || from > track.left) paint_columns(selection_, from, to);  // no sliver at the very minimum
}
