#include "editor/equalizer/auto_listen_graph.h"

#include "base/core/text/value_texts.h"
#include "editor/equalizer/equalizer_view.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

YAutoListenGraph::YAutoListenGraph(YEqualizerView& view) : YGraph({kYAudibleLogRange, {0, 1}}), view_(view) {
    view.OnReloaded.AddHandler(*this, [this] { Stop(); });
}

void YAutoListenGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (!view_.Listening().ListenAtFrequency) return;
    const double frequency = view_.Listening().ListenFrequency;
    editor.SetHint(YFormatFrequency(frequency) + "\n" + YFormatCents(frequency), drawer.GetColor(YStdColor::Text));
}

bool YAutoListenGraph::OnMessage(YGraphEditor& editor, const YSystemEvent& event) {
    if (event.kind == YSystemEvent::LeftButtonUp) return Stop();
    const YEqualizerBase::Listening& listening = view_.Listening();
    const bool begins = event.kind == YSystemEvent::LeftButtonDown && editor.GetRectangle().Contains(event.position) &&
                        (listening.AutoListenEnabled || event.Shift());
    const bool goes_on = event.kind == YSystemEvent::MouseMove && listening.ListenAtFrequency;
    if (begins || goes_on) Listen(event.position);
    return begins || goes_on;
}

void YAutoListenGraph::Listen(YPoint point) {
    const YPointF place = Mapping().ToValue(point);
    YEqualizerBase::Listening& listening = view_.Listening();
    listening.ListenAtFrequency = true;
    listening.ListenFrequency = std::pow(10, ranges.x.Clamp(place.x));
    listening.ListenWidth = ranges.y.Clamp(place.y);
    view_.Sync();
}

bool YAutoListenGraph::Stop() {
    if (!std::exchange(view_.Listening().ListenAtFrequency, false)) return false;
    view_.Sync();
    return true;
}
