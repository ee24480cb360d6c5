#pragma once

#include <vector>

#include "ui/graphs/graph_mapping.h"
#include "ui/gui/control/control.h"

// One level bar, like a row of LEDs: dim all along, and lit over its ranges. It lies when it is wider than high, else
// it grows upwards. It fills what its layouts leave, so a value text can be its child.
class YBarMeter : public YControl {
public:
    // A part of the scale that has one colour. It reaches to where the next begins.
    struct Zone {
        double from;
        YStdColor style_color;
        YColor color = kYTransparent;  // in place of the style's, unless its alpha is 0
    };
    // A lit stretch, in whole cells: with equal ends a single one, and none when it ends at the scale's start.
    struct Range {
        double from = 0, to = 0;
        bool active = true;
    };

    YBarMeter(YControl* parent, const YString& id);

    // Call Update after changing these.
    YGraphRange scale;
    int cell_step = 3;                                  // pixels: a cell and the gap of one behind it; 1 is seamless
    std::vector<Zone> zones = {{0, YStdColor::Shape}};  // ascending; the first has no lower end
    std::vector<Range> ranges;

    void Update();  // repaints only when other cells are lit

    YSize GetMinimalSize() override { return {10, 10}; }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void Paint(YDrawer& drawer) override;

private:
    struct Cells {
        int first, last;
        size_t zone;

        bool operator==(const Cells&) const = default;
    };

    bool IsHorizontal() const { return GetContentRect().Height() < GetContentRect().Width(); }
    int Step() const { return std::max(cell_step, 1); }
    int LastCell() const;
    void FindLitCells(std::vector<Cells>& lit) const;
    void PaintSeamless(YDrawer& drawer, int first, int last, YColor foot, YColor head) const;
    void PaintCells(YDrawer& drawer, int first, int last, YColor color) const;

    std::vector<Cells> painted_, wanted_;
};
