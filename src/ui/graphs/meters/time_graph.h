#pragma once

#include "base/dsp/meters/meter_history.h"
#include "base/dsp/meters/meter_settings.h"
#include "ui/graphs/function_graph.h"

namespace YMeters {

// A source's history as a curve, or of an interval as a band: one column for each of its points.
class YTimeGraph : public YArrayGraph {
public:
    YTimeGraph(const YSource& source, bool interval);

    YString name;
    YString groups;       // separated by commas
    YString section;      // of the settings window, which begins with this graph
    int sort_key = 0;     // the smallest is in front
    bool offered = true;  // else it is neither shown nor listed
    bool live = false;    // its source is being fed for it
    YTimeGraphSettings settings;
    YHistory history;

    bool IsShown() const { return offered && settings.visible; }
    void ApplySettings();
    void ShowHistory(bool static_mode);

    YColor GetColor(YDrawer& drawer) const override;

private:
    const YSource& source_;
    const bool interval_;
};

// A soft band that ends at the column which static time graphs write next.
class YPositionMarker : public YGraph {
public:
    YPositionMarker() { enabled = false; }

    int position = 0;  // from the plot's left edge

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
};

}  // namespace YMeters
