#pragma once

#include "audio/modulation/multi/multi_parameter_settings.h"
#include "editor/modulation/model_window.h"
#include "editor/modulation/multi/bank_panel.h"
#include "ui/dialogs/presets/preset_controls.h"

class YEdit;

// The window of one multiparameter: how it behaves, what it is called, and what it drives.
class YMultiParameterEditor final : public YModelWindow {
public:
    YMultiParameterEditor(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, int32_t index,
                          std::function<void()> after_own_load);  // see YBankPanel

    // These change only what is shown.
    void PrepareForDocumentation() override;
    void GenerateDocCallback(YDocumentationContext& context) override;

private:
    using Options = YMultiParameterOptions;

    void AddBehaviour(YControl& parent);
    void AddInformation(YControl& parent);
    void AddEdit(YControl& panel, const YControlText& text, YString Options::*field);
    template <typename Field>
    YModelVariable* Option(Field field);
    void Change(const std::function<void(Options&)>& change);
    void EditInformation();
    void Refresh();
    void ShowOptions();

    YAudioPlugin& plugin_;
    YMultiParameter& multi_;
    Options options_;

    YModelControls controls_;
    YPresetControls presets_;
    std::vector<std::pair<YEdit*, YString Options::*>> edits_;
    YControl *speed_ = nullptr, *switch_time_ = nullptr;
    YBankPanel::TargetPanel* targets_ = nullptr;
    YBankPanel* banks_ = nullptr;
    YPopup information_;
};
