#pragma once

#include <functional>

#include "support/screen/controls_test.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/function_graph.h"
#include "ui/graphs/graph_editor.h"

class Formula : public YFunctionGraph {
public:
    explicit Formula(std::function<double(double)> formula, const YGraphRanges& ranges = {})
        : YFunctionGraph(ranges), formula(std::move(formula)) {}

    double Evaluate(double x) override { return formula(x); }

    std::function<double(double)> formula;
};

// A window with an editor, whose plot is 401 by 201 pixels: 400 and 200 from end to end.
class GraphTest : public ControlsTest {
public:
    GraphTest() {
        window.SetClientControl(&editor);
        Open(window);
        window.SetWindowSize(window.GetSize() + YSize{401, 201} - editor.Plot().Size());
        Tick();
    }

    // On the screen, for pixels from the plot's bottom left.
    YPoint InPlot(int right, int up) const { return At(editor, editor.Plot().BottomLeft() + YPoint{right, -up}); }

    YWindow window{nullptr, "Window", "Graphs"};
    YGraphEditor& editor = window.Add<YGraphEditor>("Graph");
};
