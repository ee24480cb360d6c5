#pragma once

#include <functional>
#include <span>

#include "base/core/events/event.h"
#include "ui/graphs/graph.h"

// Bars side by side, from a base line to their values. The left button paints values, the right one resets bars to the
// base. It edits its owner's numbers in place.
class YBarGraph : public YGraph {
public:
    std::span<float> values;
    const int32_t* count = nullptr;  // of the values that are shown
    YGraphRange range;               // the values at the bottom and at the top
    double base = 0;
    int levels = 1;             // above 1: painted values snap to so many
    bool mark_octaves = false;  // bars 1, 2, 4, 8 and so on stand out

    std::function<void(int index)> on_touch;   // called before a bar is set
    YEvent<YOnItemParams<int>> OnItemChanged;  // posted

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override;

private:
    int Count() const;
    double Snapped(double value) const;

    YPoint stroke_;  // where the last one was reported
};
