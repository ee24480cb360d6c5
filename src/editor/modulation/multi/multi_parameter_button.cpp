#include "editor/modulation/multi/multi_parameter_button.h"

#include "audio/modulation/multi/multi_parameter.h"
#include "base/values/number.h"
#include "editor/modulation/multi/multi_parameter_control.h"
#include "ui/controls/values/labelled_controls.h"

YMultiParameterButton::YMultiParameterButton(YControl* parent, YMultiParameter& multi, int32_t index)
    : YStripButton(parent, "multiparam" + YString::FromInt(index), index,
                   {"F_MultiParameterButton", "F_MultiParameterSmartLearn"}, multi.targets),
      multi_(multi),
      index_(index) {
    YContainer& editors = AddLayout<YLayoutBottom>().Add(Add<YContainer>("MultiParamEditors"));
    value_ = &editors.AddLayout<YLayoutSwitch>().Add(
        CreateValueControl(editors, YEditorMode::Buttons, "value", YMakeMultiParameterValue(multi)));
    switch_ = &YAddCommandButton(editors, {"switch", {}}, YStdIcon::Enable, [this] {
        multi_.ToggleSwitch();
        Refresh();
    });
    value_->flags.use_parent_help = switch_->flags.use_parent_help = true;
    value_->flags.enable_save_state = switch_->flags.enable_save_state = false;

    multi.OnEditorUpdate.AddHandler<&YMultiParameterButton::Refresh>(*this);
    Refresh();
}

void YMultiParameterButton::Refresh() {
    const YMultiParameterOptions options = multi_.GetOptions();
    ShowCaption(options.Name.IsEmpty() ? "M " + YString::FromInt(index_ + 1) : options.Name);
    value_->SetVisible(!options.IsSwitch());
    switch_->SetVisible(options.IsSwitch());
    value_->Invalidate();
    switch_->SetSwitched(multi_.IsSwitchedOn());
}
