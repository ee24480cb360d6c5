#pragma once

#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/gui/control/control.h"

class YAnalyzerView;
class YContainerWithTabSet;
class YValueHandle;
struct YAnalyzerSettings;
struct YCurveStyle;

// Every setting of an analyzer, on five pages. It edits the view's copy, where a change counts at once; it follows the
// view, and goes before it.
class YAnalyzerSettingsWindow final : public YWindow {
public:
    YAnalyzerSettingsWindow(YControl* owner, YAnalyzerView& view);

private:
    struct Slider;

    YControl& AddPage(const YString& id, const YString& caption, const YString& help, bool framed = false);
    void AddViewPanel(YControl& page);
    void AddAnalysisPanel(YControl& page);
    void AddAnalysisPage();
    void AddGraphsPage();
    YControl& AddGraphPanel(YControl& page, const YString& name, bool& enabled, YCurveStyle& style);
    void AddSonogramPage();
    void AddPrefilteringPage();

    // Each goes into the panel's last layout.
    void AddSliders(YControl& panel, std::span<const Slider> sliders);
    void AddSlider(YControl& panel, const YString& id, const YString& label, YValueHandle value, const YString& help);
    void AddLabelled(const YString& label, YControl& control, const YString& help);
    YControl& AddCheckBox(YControl& panel, const YString& id, const YString& label, bool& setting, const YString& help);

    void Connect(YControl& control, const YString& help);
    void HandOver();
    void Refresh();
    void OnReplaced();

    YAnalyzerView& view_;
    YAnalyzerSettings& settings_;
    YContainerWithTabSet& pages_;
    std::vector<std::pair<YControl*, const bool*>> graph_panels_;  // with their switches

    YAxisRendererFrequencyLog frequency_marks_;
    YAxisRendererVolumedBValues level_marks_{-80, 20, 10, "dB"};
    YEnvelopeGraph prefilter_graph_;
    std::optional<YPresetControls> prefilter_presets_;
    YPresetControls presets_;
};
