#include "editor/equalizer/equalizer_graphs.h"

#include "base/core/text/value_texts.h"
#include "base/streams/files/documentation.h"
#include "editor/equalizer/band_settings_window.h"
#include "editor/equalizer/equalizer_view.h"
#include "editor/panels/builders.h"
#include "ui/graphs/graph_editor.h"

YEqualizerGraphs::YEqualizerGraphs(YGraphEditor& editor, YEqualizerView& view)
    : points_(view), auto_listen_(view), shape_(view) {
    points_.top_layer = shape_.top_layer = true;
    editor.AddGraph(points_);
    editor.AddGraph(auto_listen_);
    editor.AddGraph(shape_);

    editor.x_axis.range = kYEqualizerRanges.x;
    editor.x_axis.renderer = &frequency_marks_;
    editor.x_axis.SetFormatter(YFormatFrequencyLog);
    editor.y_axis.range = kYEqualizerRanges.y;
    editor.y_axis.renderer = &gain_marks_;
    editor.y_axis.SetFormatter(YGraphFormatSignedDecibel);
    editor.SetHelp(YLoadDocumentation("E_EqGraph"));

    editor.OnGenerateDoc.AddHandler(*this, [&view](const YOnItemParams<YDocumentationContext*>& manual) {
        YDocumentWindow(YBandSettingsWindow(nullptr, view, 0), *manual.item);
    });
    view.OnChanged.AddHandler(*this, [this] { points_.RequestPaint(); });
}

void YEqualizerGraphs::SetVisible(bool visible) {
    if (visible == points_.visible) return;
    points_.visible = points_.enabled = shape_.visible = visible;
    if (!visible && points_.Editor()) points_.EndGestures(*points_.Editor());
    points_.RequestPaint();
}
