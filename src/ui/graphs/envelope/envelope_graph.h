#pragma once

#include <functional>
#include <limits>
#include <vector>

#include "base/core/events/event.h"
#include "base/dsp/envelopes/envelope_computer.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/graph.h"
#include "ui/graphs/steps/plain_steps.h"

// Shows an envelope and lets the user shape it: points, curvature handles, smoothing rods, freehand strokes and a menu.
// It edits its owner's copy, never the one that plays, and tells of every edit. GUI thread.
//
//     YEnvelopeGraph graph_{&settings_copy_.curve};
//     editor.AddGraph(graph_);
//     graph_.OnChange.AddHandler<&YFadePanel::HandOver>(*this);
//
// While it isn't `enabled` it is a mere picture of the curve.
class YEnvelopeGraph : public YGraph, public YWeakTarget {
public:
    using Point = YEnvelope::Point;
    using Indices = std::vector<int>;  // of points, ascending

    static constexpr int kMinUnits = 3;  // of a numbered grid

    explicit YEnvelopeGraph(YEnvelope* envelope = nullptr);
    ~YEnvelopeGraph() override;

    int min_point_count = 0;  // with no more than these, a double click deletes none
    int max_point_count = std::numeric_limits<int>::max();
    bool filled = true;
    double fill_base = 0;
    bool notify_on_change = true;                  // else only at the end of a gesture
    std::function<YString(const Point&)> readout;  // for a dragged point; none: the editor's text of its values
    std::optional<YPlainSteps> steps;              // as the menu's step sequencer was left

    YEvent<YOnNotifyParams> OnChange, OnEnvelopeChange;  // posted together, unless they wait already

    YEnvelope& GetEnvelope() const { return *envelope_; }
    // Borrows it; null gives the graph an empty one of its own. Call it again when the envelope has been changed from
    // elsewhere, and only then: it ends a drag.
    void SetEnvelope(YEnvelope* envelope);
    bool IsDragging() const { return drag_.has_value(); }

    Indices GetSelection() const;  // all points when none is selected
    void AddPointAt(YPoint pixel);
    void UpdateAxisRenderers();  // for the envelope's grid units
    void PostChange();           // after an edit that is complete

    bool SavePreset(YXMLItem& item);
    bool LoadPreset(YXMLItem& item);
    static void PaintCurveInto(const YEnvelope& envelope, YDrawer& drawer, const YRect& rect);

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override;
    void EndGestures(YGraphEditor& editor) override;
    std::optional<YStdCursor> GetCursorAt(YGraphEditor& editor, YPoint pixel) override;
    void OnViewChanged(YGraphEditor&) override { UpdateAxisRenderers(); }
    bool SaveState(YXMLItem& state) override;  // a borrowed envelope is no part of a window's state
    void LoadState(YXMLItem& state) override;
    void GenerateDoc(YXMLItem& doc) override;
    void GenerateDocCallback(YGraphEditor& editor, YDocumentationContext& context) override;

private:
    // What the pointer can hold, from the press to its release. The index is a point's; a segment goes by the point
    // where it begins.
    enum class Part { Nothing, Pen, Eraser, Point, Selection, Curvature, Segment, LeftSmoothing, RightSmoothing };
    struct Grip {
        Part part = Part::Nothing;
        int index = -1;
    };

    std::vector<Point>& Points() const { return envelope_->points; }
    static bool IsFree(const Point& point) { return !point.Has(Point::kFixedX | Point::kFixedY | Point::kLocked); }
    int Count() const { return static_cast<int>(Points().size()); }
    void NotifyChange(bool changed = true);  // after a step of a gesture
    bool FinishGesture();                    // whether there was one
    bool OwnsState() const;

    // envelope_graph_hits.cpp; -1 for a miss
    YPointF GetCurvatureHandlePosition(int segment);
    YPoint PixelOf(const Point& point) const { return Mapping().ToPixelTruncated({point.x, point.y}); }
    static bool HasCurvatureHandle(const Point& point) { return YEnvelope::GetInfo(point.type).has_c; }
    YRect RodRect(YPoint center, int left, int right) const;
    int CountPointsUpTo(double x) const;
    int HitTestPoint(YPoint pixel) const;
    int HitTestCurvatureHandle(YPoint pixel);
    int HitTestSmoothingHandle(YPoint pixel) const;
    int HitTestCurve(YPoint pixel);
    Grip FindGrip(YPoint pixel);  // what a press would take hold of
    Indices FindMenuPoints(YPoint pixel);
    bool IsInMultipleSelection(int index) const;

    // envelope_graph_edits.cpp
    YPointF Snapped(YPointF value) const;
    YPointF SnappedValue(YPoint pixel) const { return Snapped(Mapping().ToValue(pixel)); }
    int InsertPoint(YPoint pixel);
    bool RemovePointAt(YPoint pixel);
    void DrawAt(YPoint pixel, int previous_x);
    void ThinOutStroke(int index, YPoint pixel, int direction);
    void EraseAt(int x, int previous_x);
    void ContinueDrag(const YSystemEvent& event);
    bool GoesAlong(const Point& point, uint8_t fixed) const;
    YGraphRanges RoomToDrag() const;
    void DragPoints(const YSystemEvent& event);
    void DragCurvature(YPoint pixel);
    void DragSegment(const YSystemEvent& event);
    void DragSmoothing(YPoint pixel);

    // envelope_graph_input.cpp
    bool Draws(const YSystemEvent& press) const { return press.Ctrl() || envelope_->DrawingMode; }
    void OnLeftPress(const YSystemEvent& event);
    bool OnLeftRelease();
    void OnDoubleClick(YPoint pixel);
    bool OnWheel(const YSystemEvent& event);
    bool OnKeyDown(const YSystemEvent& event);
    void ShowMenu(YGraphEditor& editor, YPoint pixel);
    void SelectAll(bool selected);
    bool IsDragValid() const;
    bool IsInRubberBand(const Point& point) const;

    // envelope_graph_paint.cpp
    void PaintCurve(const YGraphEditor& editor, YDrawer& drawer, YColor color);
    void PaintPoints(YDrawer& drawer, YColor color) const;
    void PaintCurvatureHandles(YDrawer& drawer, YColor color);
    YString GetDragText(const YGraphEditor& editor) const;

    YEnvelope own_envelope_;
    YEnvelope* envelope_ = &own_envelope_;
    YEnvelopeComputer computer_;  // built anew for each paint and hit test
    YAxisRendererIntegers x_units_, y_units_;
    YWeak<YGraphEditor> units_shown_in_;

    std::optional<Grip> drag_;   // holding nothing, it spans the rubber band
    std::vector<Point> before_;  // the points at the last press, for Escape and double clicks
    YPointF band_start_, band_end_;
    YPoint last_pixel_;
    YPointF dragged_to_;     // which the grid, the ends and the neighbours may keep the held point from
    bool modified_ = false;  // and not yet told

    std::vector<YPointF> samples_, line_;  // in pixels; kept for their memory
};
