#pragma once

#include <span>
#include <vector>

#include "ui/graphs/graph.h"

// How a curve is drawn: a sum of at most one line and one fill.
struct YDrawingMode {
    static constexpr uint8_t ThinLine = 1, ThickLine = 2, HeavyLine = 4;  // the software drawer has one width
    static constexpr uint8_t FaintFill = 8, Fill = 16, OpaqueFill = 32;   // Fill is at the graph's fill_alpha
};

// A graph of one value for each pixel column of the plot. It allocates only when the plot has grown.
class YColumnGraph : public YGraph {
public:
    using YGraph::YGraph;

    uint8_t drawing_mode = YDrawingMode::ThickLine | YDrawingMode::Fill;
    uint8_t fill_alpha = 100;
    double baseline = 0;  // the value up or down to which a single curve is filled

protected:
    // From the plot's left edge, as far as both the plot and the values go. Each is held to the y range; NaN is its
    // bottom. With second values, the band between the two curves is filled.
    void PaintColumns(YGraphEditor& editor, YDrawer& drawer, std::span<const float> values,
                      std::span<const float> second_values = {});

private:
    std::vector<YPointF> curve_, second_curve_, strand_;  // in pixels
};

// The graph of a function, sampled at each column's own x. To take a snapshot or draw beneath it, override Paint and
// call this one.
class YFunctionGraph : public YColumnGraph {
public:
    using YColumnGraph::YColumnGraph;

    int bar_count = 0;  // above 0: that many bars across the x range, each as high as the function is at its middle

    virtual double Evaluate(double x) = 0;  // both in the graph's own ranges
    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    void PaintBars(YGraphEditor& editor, YDrawer& drawer);

    std::vector<float> values_;
};

// The graph of a history, which has its values ready: the oldest in the leftmost column.
class YArrayGraph : public YColumnGraph {
public:
    using YColumnGraph::YColumnGraph;

    // A ring of values and the index of its oldest.
    struct Ring {
        std::span<const float> values;
        size_t start = 0;
    };

    std::vector<float> points;
    std::vector<float> second_points;  // if there are any, the band between the two is shown

    // Copies them out in order. An empty ring gives a single 0.
    void UpdatePoints(Ring source);
    void UpdatePoints(Ring source, Ring second_source);

    void Paint(YGraphEditor& editor, YDrawer& drawer) override { PaintColumns(editor, drawer, points, second_points); }
};
