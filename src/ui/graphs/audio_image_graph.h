#pragma once

#include "ui/graphics/waveform.h"
#include "ui/graphs/graph.h"

// The waveform of a piece of audio. It walks the samples only when the source, the view, the size or the colours have
// changed; any other paint is one blit.
class YAudioImageGraph : public YGraph {
public:
    bool vertical = false;  // time runs along y
    YWaveformMapping display_mode = YWaveformMapping::Value;
    uint8_t image_opacity = 200;
    std::optional<YStdColor> mono_color;  // of a single channel; none: black

    void SetSource(const YAudioSampleBuffer* audio);  // not owned; again whenever its samples have changed

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    YWaveformView ViewFor(const YGraphEditor& editor, YDrawer& drawer) const;

    const YAudioSampleBuffer* source_ = nullptr;
    YBitmap image_;
    YWaveformView rendered_;
};
