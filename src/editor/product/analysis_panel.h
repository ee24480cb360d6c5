#pragma once

#include "audio/product/veltrim_effect.h"
#include "ui/controls/basic/panel.h"
#include "ui/graphics/bitmap.h"

class YButton;

// "Automatic equalizer": the buttons that take the two analyses and place the bands.
class YAnalysisPanel final : public YPanel {
public:
    // The settings are the editor's copy.
    YAnalysisPanel(YControl* parent, VeltrimAudioEffectPlugin& effect, YEditedSettings& settings);

    // Before and after each command: the copies and the effect must be in step.
    YEvent<YOnNotifyParams> OnSync;
    YEvent<YOnNotifyParams> OnShowSettings;  // the user asks for those of the matching

    // The user draws the source, and isn't recording it instead.
    bool IsDrawing() const { return effect_.drawing_source && !effect_.Collecting(); }
    void ShowState(bool target_defined, bool source_defined);

private:
    using Recording = VeltrimAudioEffectPlugin::Recording;

    void MakeSwatches();
    YButton& AddAnalyseButton(Recording recording);
    YButton& AddMatchingButton(YMatchingGoal goal);
    void AddSourceButtons();
    void Run(const std::function<void()>& command);

    void ToggleAnalysis(Recording recording);
    void AnalyseAudioFile(Recording recording, const YString& path);
    void Match(YMatchingGoal goal);
    void OnFileClick();
    void OnDrawClick();
    void OnLoadSourceAnalysisClick();
    void OnSaveSourceAnalysisClick();
    std::optional<YString> AskForAnalysisFile(bool save, const YString& title);

    VeltrimAudioEffectPlugin& effect_;
    YEditedSettings& settings_;
    YBitmap target_swatch_, source_swatch_;

    YButton *analyse_source_, *analyse_target_, *equalize_, *separate_;
    YButton *file_, *draw_, *load_, *save_;
};
