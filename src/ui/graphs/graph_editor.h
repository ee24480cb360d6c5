#pragma once

#include "ui/controls/control_doc.h"
#include "ui/graphs/axis/graph_axis.h"
#include "ui/graphs/graph.h"

class YZoomer;

// Shows graphs over one pair of axes, with a grid, labels and two zoomers, and hands them its input. Wheel, arrow keys
// and dragging with Alt zoom and move the view.
//
//     YGraphEditor& editor = panel.Add<YGraphEditor>("Graph");
//     editor.AddGraph(curve);  // the first graph sets the axes' ranges, so yours come afterwards
//     editor.x_axis.range = kYAudibleLogRange;
//     editor.x_axis.renderer = &frequency_marks;
//     editor.x_axis.SetFormatter(YFormatFrequencyLog);
class YGraphEditor : public YControlWithForwardGenerateDocCallback<YControl> {
public:
    explicit YGraphEditor(YControl* parent, const YString& id = {});
    ~YGraphEditor() override;

    YGraphAxis x_axis{YGraphAxis::Side::Bottom};
    YGraphAxis y_axis{YGraphAxis::Side::Left};
    YGraphAxis right_axis{YGraphAxis::Side::Right};  // a second scale for the same view

    // Invalidate after changing these. Dragging with Alt needs both zoomers.
    bool show_zoomer_x = true, show_zoomer_y = true;
    bool show_axis_lines = true;
    bool show_value_readout = false;                  // a box with the values under the pointer
    std::function<YString(YPointF)> point_formatter;  // for that; none: the texts of x and y on two lines

    YEvent<YOnNotifyParams> OnPaint;  // raised before each paint

    // The first graph is asked first for input and painted last, on top. None is owned.
    void AddGraph(YGraph& graph) { InsertGraph(graph, graphs_.size()); }
    void AddGraphFirst(YGraph& graph) { InsertGraph(graph, 0); }
    void RemoveGraph(YGraph& graph);
    std::span<YGraph* const> Graphs() const { return graphs_; }

    const YRect& Plot() const { return plot_; }        // within the labels' margins
    YRect Frame() const { return plot_.Inflated(2); }  // for curves that run along its edge
    YRect OverlayRect() const;                         // for handles that reach over it

    const YGraphRanges& View() const { return view_; }  // the visible part, as fractions of the ranges
    YZoomer& ZoomerX() const { return zoomer_x_; }
    YZoomer& ZoomerY() const { return zoomer_y_; }  // counts from the top
    void OnZoomChanged();                           // call it after setting these
    void ZoomInAt(YPoint point) { ZoomAt(point, true); }
    void ZoomOutAt(YPoint point) { ZoomAt(point, false); }

    YString GetXValueText(double value) const { return x_axis.GetValueText(value); }
    YString GetYValueText(double value) const { return y_axis.GetValueText(value); }
    YString GetRightValueText(double value) const { return right_axis.GetValueText(value); }
    YString GetValueText(YPointF values) const;
    double SnapX(double fraction) const { return x_axis.Snap(fraction); }
    double SnapY(double fraction) const { return y_axis.Snap(fraction); }

    // For graphs while they paint: a text that this paint shows in place of the readout, with its top left corner at
    // `place` or else beside the pointer. A colour without alpha is left to the editor.
    void SetHint(YString text, YColor color = kYTransparent, std::optional<YPoint> place = {});
    void DrawValueReadout(YDrawer& drawer, const YString& text, YColor color, std::optional<YPoint> place = {});
    static void DrawLabelBox(YDrawer& drawer, const YString& text, YColor text_color, YColor box_color, YFont& font,
                             const YRect& box);

    void RequestPaint() { YControl::Invalidate(); }  // cheap: for new data, forty times a second
    void Invalidate() override;                      // lays out as well

    YSize GetMinimalSize() override;
    YSize GetPreferredSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void PrepareLayout() override;
    void RecalculateLayout() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;
    void PrepareForDocumentation() override;
    void GenerateDocCallback(YDocumentationContext& context) override;

private:
    class OverlayPainter;
    enum class Gesture { None, ZoomRectangle, Pan };
    struct Hint {
        YString text;
        YColor color;
        std::optional<YPoint> place;
    };

    void InsertGraph(YGraph& graph, size_t place);
    void UpdateView();
    bool UpdateMapping(YGraph& graph) const;
    bool VisitGraphs(const std::function<bool(YGraph&)>& visit);
    bool AskGraphs(const std::function<bool(YGraph&)>& ask);
    YRect PlotWithin(const YRect& client) const;

    void ZoomAt(YPoint point, bool in);
    YPointF ToFractions(YPoint point) const { return fractions_.ToValue(point); }
    void EndGestures();
    bool HandleGesture(const YSystemEvent& event);
    void ApplyZoomRectangle();
    void PanTo(YPoint point);
    bool HandleWheel(YSystemEvent event);
    bool HandleViewInput(const YSystemEvent& event);

    void PaintAxes(YDrawer& drawer);
    void PaintGraph(YGraph& graph, YDrawer& drawer);
    void PaintReadout(YDrawer& drawer);

    YZoomer& zoomer_x_;
    YZoomer& zoomer_y_;
    std::vector<YGraph*> graphs_;

    YRect plot_;
    YGraphRanges view_;
    YGraphMapping fractions_;  // between pixels and fractions of the ranges

    Gesture gesture_ = Gesture::None;
    YPointF drag_start_, drag_end_;      // as fractions
    std::optional<YPoint> wheel_place_;  // where a graph has taken the wheel; none: it zooms
    Hint hint_;
};

// The translucent rectangle that a drag spans between two corners.
void YDrawSelectionRectangle(YDrawer& drawer, YPoint a, YPoint b, YStdColor style_color);
