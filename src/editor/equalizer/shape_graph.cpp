#include "editor/equalizer/shape_graph.h"

#include "editor/equalizer/band_point_graph.h"
#include "editor/equalizer/equalizer_view.h"
#include "ui/graphs/graph_editor.h"

YEqShapeGraph::YEqShapeGraph(YEqualizerView& view) : YColumnGraph(kYEqualizerRanges), view_(view) {
    drawing_mode = YDrawingMode::HeavyLine | YDrawingMode::FaintFill;
    view.OnChanged.AddHandler(*this, [this] { columns_.clear(); });
}

void YEqShapeGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (columns_.empty()) {
        const YEqualizerResponse& response = view_.Response();
        for (int x = editor.Plot().left; x <= editor.Plot().right; ++x) {
            const double frequency = std::pow(10, Mapping().X().ToValue(x));
            if (response.sample_rate > 0 && frequency > response.sample_rate / 2) break;
            columns_.push_back(static_cast<float>(response.Db(frequency)));
        }
    }
    PaintColumns(editor, drawer, columns_);
}
