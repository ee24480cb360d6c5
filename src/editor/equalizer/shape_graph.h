#pragma once

#include "ui/graphs/function_graph.h"

class YEqualizerView;

// The curve of what the equalizer does, up to half the sample rate. It is worked out only when the design or the view
// has changed.
class YEqShapeGraph final : public YColumnGraph {
public:
    explicit YEqShapeGraph(YEqualizerView& view);

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    void OnViewChanged(YGraphEditor&) override { columns_.clear(); }

private:
    YEqualizerView& view_;
    std::vector<float> columns_;  // dB; none: outdated
};
