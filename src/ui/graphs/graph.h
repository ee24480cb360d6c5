#pragma once

#include <optional>

#include "base/core/color.h"
#include "base/core/events/event_target.h"
#include "base/core/weak.h"
#include "ui/graphs/graph_mapping.h"
#include "ui/gui/names.h"

class YControl;
class YDocumentationContext;
class YDrawer;
class YGraphEditor;
class YXMLItem;
struct YSystemEvent;

// One layer of a graph editor: a curve, a set of handles, a marker. Neither owns the other, and either may be destroyed
// first. All pixels, also the positions of messages, are in the editor's coordinates. GUI thread.
//
// The editor keeps the graph's mapping up to date. While that is not valid, the graph is neither painted nor asked for
// input or a cursor.
class YGraph : public YEventTarget {
public:
    YGraph() = default;
    explicit YGraph(const YGraphRanges& ranges) : ranges(ranges) {}
    ~YGraph() override;

    // The graph's own values across the whole, unzoomed plot. The first graph of an editor gives them to its axes.
    YGraphRanges ranges;

    // After changing these, ask for a paint.
    bool enabled = true;  // takes input
    bool visible = true;
    bool top_layer = false;    // painted over all that are not
    bool use_overlay = false;  // painted by a control of its own, unless the GPU draws; set it before attaching
    YStdColor style_color = YStdColor::Shape;
    YColor color = kYWhite.WithAlpha(0);  // in place of the style's, unless its alpha is 0
    float opacity = 1;

    YGraphEditor* Editor() const { return editor_; }
    const YGraphMapping& Mapping() const { return mapping_; }
    void RequestPaint() const;  // of its editor, if it has one

    // Zooming moves handles out of the plot. Those that it has moved there are neither shown nor touched.
    bool IsInPlot(YPointF value) const;

    // The column of the grid line that is nearest to the given one; the same when the editor has no such lines.
    double SnapPixelX(double x) const;

    // How far a value goes that the pointer drags between two pixels: as far as the pointer. With a fine step, each
    // pixel is that part of the range, whatever the zoom.
    YPointF DragWay(YPoint from, YPoint to, double fine_step = 0) const;

    virtual YColor GetColor(YDrawer& drawer) const;  // with the opacity; its alpha is never 0
    virtual void Paint(YGraphEditor&, YDrawer&) {}

    virtual bool OnMessage(YGraphEditor&, const YSystemEvent&) { return false; }  // true keeps it from later graphs
    virtual void EndGestures(YGraphEditor&) {}  // the release of a drag will never come
    virtual std::optional<YStdCursor> GetCursorAt(YGraphEditor&, YPoint) { return std::nullopt; }
    virtual void OnViewChanged(YGraphEditor&) {}  // after attaching, a layout, zooming and scrolling

    // A graph that stores what it edits asks Editor()->SavesValues() first.
    virtual bool SaveState(YXMLItem&) { return false; }
    virtual void LoadState(YXMLItem&) {}

    // A graph that sets "controlname" gets a section in the editor's help, of its "control" and "controlitem"s.
    virtual void GenerateDoc(YXMLItem&) {}
    virtual void PrepareForDocumentation(YGraphEditor&) {}
    virtual void GenerateDocCallback(YGraphEditor&, YDocumentationContext&) {}

private:
    friend class YGraphEditor;

    YGraphEditor* editor_ = nullptr;
    YGraphMapping mapping_;
    YWeak<YControl> overlay_;
};
