#include "ui/graphs/audio_image_graph.h"

#include "base/dsp/audio_files/sample_buffer.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

void YAudioImageGraph::SetSource(const YAudioSampleBuffer* audio) {
    source_ = audio;
    image_.Free();
    RequestPaint();
}

YWaveformView YAudioImageGraph::ViewFor(const YGraphEditor& editor, YDrawer& drawer) const {
    const YGraphRanges& view = editor.View();
    const YGraphRange time = vertical ? view.y : view.x;
    const YGraphRange all_heights = {display_mode == YWaveformMapping::Value ? -1.0 : 0.0, 1};
    const YGraphRange heights = all_heights.Part(vertical ? view.x : view.y);
    const auto sample_at = [length = source_->Length()](double fraction) {
        return std::min(YPointF::Truncate(length * fraction), length - 1);
    };
    return {.vertical = vertical,
            .first = sample_at(time.min),
            .last = sample_at(time.max),
            .top_value = static_cast<float>(vertical ? heights.min : heights.max),
            .bottom_value = static_cast<float>(vertical ? heights.max : heights.min),
            .odd_color = drawer.GetColor(YStdColor::Red).WithAlpha(255),
            .even_color = drawer.GetColor(YStdColor::Blue).WithAlpha(255),
            .mono_color = mono_color ? drawer.GetColor(*mono_color) : kYBlack,
            .mapping = display_mode};
}

void YAudioImageGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (!source_) return;
    const YWaveformView view = ViewFor(editor, drawer);
    if (image_.Size() != editor.Plot().Size() || view != rendered_) {
        image_.SetSize(editor.Plot().Size());
        image_.Fill(kYWhite.WithAlpha(0));
        YDrawWaveform(*source_, image_, view);
        rendered_ = view;
    }
    drawer.BitBlt(editor.Plot(), image_, {}, image_opacity, YColorOp::Alphablend);
}
