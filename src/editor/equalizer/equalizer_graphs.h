#pragma once

#include "editor/equalizer/auto_listen_graph.h"
#include "editor/equalizer/band_point_graph.h"
#include "editor/equalizer/shape_graph.h"
#include "ui/graphs/axis/axis_renderers.h"

// Makes a graph editor show and edit an equalizer, over whatever it shows already. It gives the editor its bottom and
// left axes, so the editor goes first, and the view last.
class YEqualizerGraphs : public YEventTarget {
public:
    YEqualizerGraphs(YGraphEditor& editor, YEqualizerView& view);

    void SetVisible(bool visible);  // curve and handles

private:
    YBandPointGraph points_;
    YAutoListenGraph auto_listen_;
    YEqShapeGraph shape_;
    YAxisRendererFrequencyLog frequency_marks_;
    YAxisRendererVolumedBValues gain_marks_{kYEqualizerRanges.y.min, kYEqualizerRanges.y.max, 6, "dB"};
};
