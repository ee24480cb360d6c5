#pragma once

#include "audio/modulation/multi/multi_parameter_target.h"
#include "editor/modulation/targets/target_panel.h"
#include "ui/controls/popup.h"

class YAudioEffectPluginToAudioPluginAdapter;
class YMultiParameter;
class YScroller;

// A multiparameter's banks as columns, with a row for each target: the page of its target panel in the mode Banks.
class YBankPanel final : public YContainer {
public:
    using TargetPanel = YTargetPanel<YMultiParameterTarget>;

    YBankPanel(YControl* parent, TargetPanel& targets, YAudioEffectPluginToAudioPluginAdapter& plugin,
               YMultiParameter& multi, YModelVariable* bank_count);

    std::function<void()> after_own_load;  // "Random" has had the plug-in load settings, which shall close no window

    void Refresh();

private:
    class Column;

    void AddCommands(YControl& panel);
    void ShowBankMenu(int32_t bank);
    void RandomizeBank(int32_t bank);

    TargetPanel& targets_;
    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YMultiParameter& multi_;
    YModelVariable& bank_count_;

    YModelControls controls_;
    YScroller* scroller_ = nullptr;
    std::vector<Column*> columns_;
    YPopup menu_;
};
