#pragma once

#include "ui/styles/textured/skin_reader.h"

// A slider or progress bar: a track of which the part between two positions is selected, a pointer at each position,
// and at the right end a value button for the control's text. Without that the text lies over the track.
class YTrackerSkin {
public:
    YTrackerSkin() = default;
    YTrackerSkin(const YSkinReader& reader, const YXMLItem& section);

    const YElementSet& Image() const { return track_; }
    const YElementSet& BehindText() const { return value_button_ ? *value_button_ : track_; }
    YSize MinimalSize() const;

    YRect GetValueButtonRect(const YControl& control) const;  // empty when the control has none, or no room for it
    double GetValueAt(const YControl& control, int x) const;

    // Positions run from 0 to 1; without one the selection reaches to that end of the track. False when the control's
    // content has been painted too, below the pointers.
    bool Paint(YControl& control, YDrawer& drawer, std::optional<double> from, std::optional<double> to) const;

private:
    struct Geometry {
        YRect track;
        YSize pointer;
        int start, end;  // between which the middle of a pointer travels
    };
    Geometry Measure(const YControl& control) const;
    void PaintTrack(YDrawer& drawer, YDrawState state, YRect track, int from, int to) const;

    YElementSet track_, selection_;
    std::optional<YElementSet> value_button_, pointer_;
    bool selection_over_track_ = false;  // else in its place
    int border_ = 0;
    int value_border_ = 0;
    bool resize_pointer_x_ = false, resize_pointer_y_ = false;
};
