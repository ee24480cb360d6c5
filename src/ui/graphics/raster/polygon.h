#pragma once

#include <vector>

#include "ui/graphics/geometry.h"

class YPaint;

// Fills closed polygons row by row, by the non-zero winding rule and without smoothing. Pixels on the outline belong to
// the shape, and none is painted twice. Keeps its memory from one polygon to the next.
class YPolygonFiller {
public:
    void Begin() { vertices_.clear(); }
    void Add(YPointF vertex);  // truncated to a whole pixel within +-16383
    void Fill(const YPaint& paint);

private:
    struct Edge {
        int x;  // where it crosses the current row, with 16 bits of fraction
        YPoint top, bottom;
        int direction;  // 1 when the outline runs down along it, -1 when up
    };

    void BuildEdges(const YRect& clip);
    void MoveActiveEdgesTo(int y);
    void PaintRow(const YPaint& paint, int y) const;

    std::vector<YPoint> vertices_;
    std::vector<Edge> edges_;   // from the top left
    std::vector<Edge> active_;  // those that cross the current row, from the left
};
