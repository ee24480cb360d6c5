#pragma once

#include <cstdint>
#include <vector>

#include "base/core/object.h"
#include "base/core/text/string.h"
#include "ui/graphs/graph_mapping.h"
#include "ui/gui/layout/stack_layouts.h"

class YDrawer;
class YFont;

struct YAxisOptions {
    int gap = 10;  // the least free pixels between two labels
    bool draw_ticks = true;
    bool opposite_side = false;  // ticks at the top or left, not at the bottom or right
    int tick_length = 2;
};

// A place on an axis: as a pixel, and as a fraction of the whole axis.
struct YAxisTick {
    double position = 0, value = 0;
};

struct YAxisMark : YAxisTick {
    YString label;
    YRect label_rect;
};

// The labels that fit an axis, from its start to its end, and the places that deserve a bare tick.
struct YAxisLayout {
    std::vector<YAxisMark> marks;
    std::vector<YAxisTick> unlabelled_ticks;
    bool shows_unlabelled_ticks = false;  // else its user subdivides as it likes
};

// Knows the labels of a scale, whose values grow to the right or upwards. See axis_renderers.h for the scales. GUI thread.
class YAxisRenderer : public YObject {
public:
    // `view` is the part of the axis that the rectangle shows; marks outside of it are placed too.
    virtual YAxisLayout ComputeMarks(YFont& font, const YRect& rect, YDirection direction,
                                     const YAxisOptions& options = {}, YGraphRange view = {}) const = 0;
    // Two different lists of marks never have the same: a layout can be kept while it stays.
    virtual uint64_t Revision() const = 0;

    // The whole axis, with its labels in the font of the drawer's control.
    void PaintAxis(YDrawer& drawer, const YRect& rect, YDirection direction, const YAxisOptions& options) const;
};

// Labels at the very ends of the axis stay, flush with them; of the others, those that don't crowd a higher one.
class YAxisRendererList : public YAxisRenderer {
public:
    struct Entry {
        YString label;
        double value = 0;                    // 0 at the start of the axis, 1 at its end
        std::vector<double> minor_values{};  // up to the next entry; shown unless a label had to be dropped
    };

    YAxisLayout ComputeMarks(YFont& font, const YRect& rect, YDirection direction, const YAxisOptions& options = {},
                             YGraphRange view = {}) const override;
    uint64_t Revision() const override { return revision_; }

    const std::vector<Entry>& Entries() const { return entries_; }
    void SetEntries(std::vector<Entry> entries, bool show_unlabelled_ticks = false);  // by increasing value
    // Whole numbers with the unit, in steps that pass through 0.
    void SetIntegerRange(double minimum, double maximum, int step, const YString& unit);

protected:
    // The numbers from `first` to `last` at their places in the range: at most 1000, and in steps of at least 1.
    static std::vector<Entry> NumberEntries(int first, int last, int step, YGraphRange range, const YString& suffix);

private:
    std::vector<Entry> entries_;
    bool show_unlabelled_ticks_ = false;
    uint64_t revision_ = 0;
};
