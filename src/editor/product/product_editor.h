#pragma once

#include "audio/product/veltrim_effect.h"
#include "editor/analyzer/analyzer_view.h"
#include "editor/analyzer/areas_graph.h"
#include "editor/equalizer/equalizer_graphs.h"
#include "editor/equalizer/equalizer_view.h"
#include "editor/panels/effect_containers.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/envelope/envelope_graph.h"

class YAnalysisPanel;
class YScroller;

// The product's own controls: the spectrum viewer with the equalizer's curve, the panel of the automatic equalizer and
// the table of bands.
//
// They work on copies. Sync hands over what the user has changed and reads the rest back; nothing else reads the effect
// but the commands of the buttons and the fetching of spectra, once a tick.
class YProductEditor final : public YEffectEditor, public YEventTarget {
public:
    YProductEditor(VeltrimAudioEffectPlugin& effect, const YEffectContainers& containers);
    ~YProductEditor() override;  // with its controls

    void Update() override;

private:
    void AddCurves();
    void AddViewer(YLayout& column);
    void AddBandsPanel(YLayout& column);
    void GrowForViewer();
    void EditAreas(YControl& button);
    template <typename Dialog, typename... Arguments>
    void ShowDialog(Arguments&... arguments);

    void Sync();
    void ShowSettings();
    void ShowState();

    VeltrimAudioEffectPlugin& effect_;
    YWeak<YControl> parent_;

    VeltrimAudioEffectPlugin::SettingsCopy known_;  // what the effect had at the last Sync
    YEditedSettings settings_;                      // what the controls are bound to
    YAnalyzerView analyzer_;
    YEqualizerView equalizer_;

    std::optional<YEqualizerGraphs> equalizer_graphs_;
    YSpectrumGraph *output_ = nullptr, *collected_ = nullptr, *target_ = nullptr, *source_ = nullptr;
    YEnvelopeGraph drawing_graph_{&settings_.drawn_source};
    YAreasGraph areas_graph_{settings_.areas};
    YPresetManager areas_presets_;
    YPresetControls areas_menu_{*parent_, areas_presets_};  // keeps the preset window that the menu opens

    YWeak<YGraphEditor> viewer_;
    YWeak<YAnalysisPanel> analysis_panel_;
    YWeak<YScroller> bands_panel_;

    YEvent<YOnNotifyParams> reloaded_;  // a project or a preset has replaced the settings
    std::unique_ptr<YControl> dialog_;  // while it is shown
};

// The effect's YEffectEditorFactory.
std::unique_ptr<YEffectEditor> YCreateProductEditor(YAudioEffectPlugin& effect, void* containers);
