#pragma once

#include <deque>

#include "audio/analyzer/spectral_analyzer.h"
#include "base/core/events/event.h"
#include "editor/analyzer/sonogram_graph.h"
#include "ui/graphs/axis/axis_renderers.h"

// The graphs of an analyzer and the editor that shows them. It works on its owner's copy of the settings: the owner
// hands that to the analyzer when OnChanged is raised, and calls ShowSettings whenever it differs from before.
//
// GUI thread. Only Update and CopySpectrum read the analyzer; painting doesn't.
class YAnalyzerView : public YEventTarget {
public:
    YAnalyzerView(YSpectralAnalyzer& analyzer, YAnalyzerSettings& settings);

    YEvent<YOnNotifyParams> OnChanged;   // the user has changed the settings
    YEvent<YOnNotifyParams> OnShown;     // by ShowSettings
    YEvent<YOnNotifyParams> OnReloaded;  // by the owner: a load has replaced them

    YAnalyzerSettings& Settings() { return settings_; }
    YSpectralAnalyzer& Analyzer() { return analyzer_; }

    // A curve of the owner's, which decides on its style and whether it is visible. Before CreateGraphEditor.
    YSpectrumGraph& AddGraph(YSpectrumGraph::Source source);
    YSpectrumGraph::Source SourceOf(AnalysisState& state, ProcessorKind kind);

    // Whose the editor's bottom and left axes are; otherwise the levels stand on the right.
    enum class Axes { Own, Owners };
    YGraphEditor& CreateGraphEditor(YControl& parent, Axes axes);

    void ShowSettingsWindow();  // in place of one that is open

    void ShowSettings(double sample_rate);
    void Update();  // once a tick: fetches all that is visible, and has it painted if it has moved

    // Between analyzers, through the clipboard. Both throw when that fails, and when there is nothing to copy or paste.
    void CopySpectrum(std::optional<ProcessorKind> kind = {});  // none: the first that is shown
    void PasteComparison();

private:
    static constexpr int32_t kChannels = 2;

    YSpectrumGraph& Comparison() { return graphs_.front(); }
    YSpectrumGraph& GraphOf(int32_t kind, int32_t channel) { return graphs_[1 + kind * kChannels + channel]; }
    void UpdateAppearance();
    void ShowLevelAxis();

    YSpectralAnalyzer& analyzer_;
    YAnalyzerSettings& settings_;
    YAnalyzerLook look_;
    std::deque<YSpectrumGraph> graphs_;  // the comparison, those of the processors, the owner's
    YSonogramGraph sonogram_{look_};

    YWeak<YGraphEditor> editor_;
    Axes axes_ = Axes::Own;
    YAxisRendererFrequencyLog frequency_marks_;
    YAxisRendererList level_marks_;

    std::unique_ptr<YControl> settings_window_;
};
