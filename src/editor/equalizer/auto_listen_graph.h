#pragma once

#include "ui/graphs/graph.h"

class YEqualizerView;

// While the left button is held on empty space, with Shift or in auto-listen, only the region around that frequency is
// heard: the higher the pointer, the wider. It draws nothing but a hint.
class YAutoListenGraph final : public YGraph {
public:
    explicit YAutoListenGraph(YEqualizerView& view);

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override;
    void EndGestures(YGraphEditor&) override { Stop(); }

private:
    void Listen(YPoint point);
    bool Stop();

    YEqualizerView& view_;
};
