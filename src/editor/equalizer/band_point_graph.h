#pragma once

#include "audio/equalizer/band.h"
#include "ui/graphs/graph.h"
#include "ui/gui/endless_drag.h"

class YEqualizerView;

// The ranges of all of an equalizer's graphs: log10 of Hz, and dB.
inline constexpr YGraphRanges kYEqualizerRanges{kYAudibleLogRange, {-BandPoint::kMaxGain, BandPoint::kMaxGain}};

// A handle for each band at its frequency and gain, with a bar for its width on either side. The mouse drags both,
// switches bands, makes new ones and asks for their windows.
class YBandPointGraph final : public YGraph {
public:
    explicit YBandPointGraph(YEqualizerView& view);

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override;
    void EndGestures(YGraphEditor&) override;
    std::optional<YStdCursor> GetCursorAt(YGraphEditor& editor, YPoint point) override;
    void GenerateDoc(YXMLItem& doc) override;

private:
    // The part of a band that the mouse is on, or holds.
    struct Grip {
        enum Part { Point, LeftWidth, RightWidth };

        int32_t band;
        Part part;
    };
    struct Moved {
        int32_t band;
        BandPoint before;
    };

    int RadiusOf(int32_t band) const;
    bool IsAt(YPoint point, int32_t band, int beside_handle = 0) const;
    std::optional<Grip> HitTest(YPoint point) const;
    std::optional<Grip> HitTestPoint(YPoint point) const;
    std::optional<Grip> HitTestWidthHandle(YPoint point) const;

    bool BeginDrag(std::optional<Grip> grip, YPoint point);
    bool EndDrag();
    void TakeBack();
    void DragPoint(const YSystemEvent& event);
    void DragWidth(const YSystemEvent& event);
    bool OnRightRelease(YPoint point);
    bool OnDoubleClick(const YSystemEvent& event);
    bool CreateBand(YPoint point);
    bool OnWheel(const YSystemEvent& event);
    void ResetWidth(int32_t band);

    void PaintBand(int32_t index, const YGraphEditor& editor, YDrawer& drawer) const;
    void ShowHint(YGraphEditor& editor, YColor color) const;

    YEqualizerView& view_;
    std::optional<Grip> drag_;
    std::optional<Moved> moved_;  // by the last press
    std::optional<YEndlessDrag> width_drag_;
    std::optional<Grip> right_target_;  // where the right button went down
    YPoint last_mouse_;
    YPointF dragged_to_;  // frequency and gain, which the edge may keep the band from
};
