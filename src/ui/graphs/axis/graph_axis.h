#pragma once

#include <optional>

#include "ui/graphics/text/text_flags.h"
#include "ui/graphs/axis/axis_renderer.h"
#include "ui/graphs/graph_formats.h"

struct YColor;

// One of a graph editor's three axes: its values, its labels and its half of the grid. With a renderer these stand at
// round values. Without one, and from tenfold zoom on, the plot is divided evenly and the formatter writes the labels.
class YGraphAxis {
public:
    enum class Side { Bottom, Left, Right };  // the right one has no grid

    explicit YGraphAxis(Side side);

    YGraphRange range;
    const YAxisRenderer* renderer = nullptr;           // the editor's owner's; not owned
    const YAxisRenderer* override_renderer = nullptr;  // a graph's, in its place
    bool show_labels;                                  // keeps a margin for them; after a change, Invalidate the editor
    int label_spacing;                                 // pixels before the zoom, of the even division
    int subdivisions = 4;

    void SetFormatter(YGraphValueFormatter formatter);  // none: percents
    YString GetValueText(double value) const { return formatter_(value); }

    // The nearest grid line of the last paint or end of the axis, both as fractions of the range. The even division
    // doesn't snap.
    double Snap(double fraction) const;
    bool CanSnap() const { return !snap_values_.empty(); }

    // What the editor tells its axis for a paint.
    struct Setting {
        YRect client, plot;
        YGraphRange view;
        int crossing_label_spacing;  // the grid's cells are kept near to squares

        bool operator==(const Setting&) const = default;
    };
    // Lays itself out only when something has changed. `color` is the style's for shapes.
    void Paint(YDrawer& drawer, const Setting& setting, YColor color);

private:
    struct Label {
        YString text;
        YRect rect;
        YTextFlags flags;
    };
    struct GridLine {
        int pixel;
        bool major;
    };
    // All that a layout depends on.
    struct Basis {
        Setting setting;
        YGraphRange range;
        std::optional<uint64_t> marks;  // the renderer's revision
        YSize font_sample;
        bool show_labels;
        int label_spacing, subdivisions;

        bool operator==(const Basis&) const = default;
    };

    YRect LabelArea(const Setting& setting) const;
    YTextFlags Alignment() const;
    void DivideEvenly(const Setting& setting, YFont& font, int spacing);
    void FollowMarks(const YAxisLayout& layout);

    Side side_;
    YGraphValueFormatter formatter_;

    std::optional<Basis> basis_;
    std::vector<Label> labels_;
    std::vector<GridLine> grid_;
    std::vector<double> snap_values_;  // sorted
};
