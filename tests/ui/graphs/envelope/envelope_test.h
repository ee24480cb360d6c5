#pragma once

#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_test.h"

// An envelope from (0, 0) over (0.5, 0.5) to (1, 0), whose ends can only go up and down.
class EnvelopeTest : public GraphTest {
public:
    using Point = YEnvelope::Point;

    EnvelopeTest() {
        envelope.AddBoundaryPoints(0, 0);
        points.insert(points.begin() + 1, {.x = 0.5, .y = 0.5});
        editor.AddGraph(graph);
        editor.x_axis.renderer = editor.y_axis.renderer = &quarters;
        graph.OnChange.AddHandler(window, [this] { ++changes; });
        Tick();
    }

    YPoint On(double x, double y) const { return At(editor, graph.Mapping().ToPixel({x, y})); }

    YEnvelope envelope;
    std::vector<Point>& points = envelope.points;
    YEnvelopeGraph graph{&envelope};
    YAxisRendererPercents quarters{0, 100, 25};
    int changes = 0;
};
