#pragma once

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/dsp/generator/harmonics.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/audio_image_graph.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/line_graph.h"
#include "ui/gui/control/control.h"

class YEdit;
class YSignalGeneratorEditor;

// "Harmonics generator": the settings by which harmonics are drawn at random or taken from a recording. Every change in
// here makes the harmonics anew; opening it doesn't. Of the recording only the path is a setting, so the window loads
// it when it opens and with each of its presets.
class YSignalGeneratorEditorHarmonicsGenerator final : public YWindow {
public:
    explicit YSignalGeneratorEditorHarmonicsGenerator(YSignalGeneratorEditor& owner);

    bool LoadPreset(YXMLItem& item);
    void Randomize();  // and forgets the recording

private:
    void AddGeneratorPanel();
    void AddPostProcessorPanel();
    void AddAnalyzerPanel();
    void AddAnalyzerControls(YControl& panel);
    YGraphEditor& AddSampleView(YControl& panel, const YString& id, const YString& caption, const YString& help);
    YControl& Connect(YControl& control);

    void LoadSample();
    void OnLoadFile();
    void Generate();
    void ShowCopy();
    void ActualiseSampleViews();

    YSignalGeneratorEditor& owner_;
    YHarmonics& harmonics_;

    // What the two images show; they outlive them.
    std::shared_ptr<const YAudioSampleBuffer> sample_;
    std::shared_ptr<const YPeriod> period_;
    YAudioSampleBuffer period_samples_;

    YAxisRendererPercents percent_axis_{-100, 100, 50};
    YAudioImageGraph sample_image_, period_image_;
    YLineGraphVertical position_line_;
    YEdit* log_ = nullptr;
    std::vector<YControl*> sample_views_;  // seen only with a recording
    YPresetControls presets_;
};
