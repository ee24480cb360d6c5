#include "editor/adapter/easy_screen.h"

#include <algorithm>

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"
#include "base/core/text/case_folding.h"
#include "base/streams/files/documentation.h"
#include "base/values/number.h"
#include "editor/modulation/multi/multi_parameter_control.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/markup/stml.h"

namespace {

constexpr int kMargin = 10;
constexpr size_t kMaxInARow = 4;

// Those with a name that doesn't begin with a star, group by group.
std::vector<YMultiParameter*> CollectShown(YModulation& modulation) {
    std::vector<YMultiParameter*> shown;
    for (YMultiParameter& each : modulation.MultiParameters()) {
        const YString name = each.GetOptions().Name;
        if (!name.IsEmpty() && name[0] != u'*') shown.push_back(&each);
    }
    std::ranges::stable_sort(shown, [](const YMultiParameter* left, const YMultiParameter* right) {
        return YCompareNoCase(left->GetOptions().Group, right->GetOptions().Group) < 0;
    });
    return shown;
}

YControl& AddGroup(YControl& editors, const YString& name) {
    YLayout& column = *editors.LastLayout();
    if (!editors.Children().empty()) column.Add(editors.Add<YSpacer>("spacer", YSize{8, 8}));
    YPanel& panel = column.Add(editors.Add<YPanel>(name, true));
    panel.SetCaption(name, YCaptionType::Small);
    panel.layout_ratio.height = 0;
    panel.AddLayout<YLayoutVertical>();
    return panel;
}

YControl& AddButton(YControl& cell, YMultiParameter& multi_parameter, const YMultiParameterOptions& options) {
    YButton& button = cell.Add<YButton>(options.Name, options.Name);
    button.layout_ratio = {0, 0};
    button.layout_border = {kMargin, kMargin};
    button.layout_placement = YAlignment::Center;
    button.minimal_client_size = options.GUISize ? YSize{120, 80} : YSize{80, 40};
    if (options.GUISize) button.font = YStdFont::Large1;
    button.OnButtonClick.AddHandler(button, [&] { button.SetSwitched(multi_parameter.ToggleSwitch()); });
    if (options.Mode != YMultiParameterMode::Switch) return button;

    const auto show_state = [&] { button.SetSwitched(multi_parameter.IsSwitchedOn()); };
    multi_parameter.OnEditorUpdate.AddHandler(button, show_state);
    show_state();
    return button;
}

YControl& AddKnob(YControl& cell, YMultiParameter& multi_parameter, const YMultiParameterOptions& options) {
    YKnob& knob = options.GUISize ? cell.Add<YRotator>(options.Name) : cell.Add<YKnob>(options.Name);
    knob.SetValue(YMakeMultiParameterValue(multi_parameter));
    knob.SetContent(options.Name);
    multi_parameter.OnEditorUpdate.AddHandler(knob, [&knob] { knob.Invalidate(); });
    return knob;
}

}  // namespace

YEasyScreen::YEasyScreen(YControl* parent, YAudioEffectPluginToAudioPluginAdapter& plugin)
    : YContainer(parent, "ActivePresets"), plugin_(plugin) {
    AddSelector();
    AddLayout<YLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
    auto& row = AddLayout<YLayoutHorizontal>();
    editors_ = &row.Add(Add<YContainer>("Editors"));
    editors_->layout_ratio.width = 0;
    meters_place_ = &row.Add(Add<YContainer>("Meters"));
}

void YEasyScreen::AddSelector() {
    auto& edge = AddLayout<YLayoutLeft>();
    YButton& edit = edge.Add(Add<YButton>("Edit", YContent(YTranslate("Edit"), YStdIcon::Pencil)));
    edit.switchable = true;
    edit.SetHelp(YLoadDocumentation("F_ActivePresets"));
    edit.SetSwitchedVariable(&plugin_.ActivePresets().edit_screen);
    edit.layout_ratio.height = 0;

    selector_ = &edge.Add(Add<YSelector>("Selector"));
    selector_->SetControlType(YControlType::Switcher);
    selector_->font = YStdFont::Bold;
    selector_->minimal_client_size.width = 100;
    selector_->multi_row = selector_->unclamped_selection = true;
    for (const YActivePreset& preset : plugin_.ActivePresets().List()) {
        selector_->AddItem(YContent::FromSTML("<center>" + YEscapeMarkup(preset.name)));
    }
    selector_->SetHelp(YTranslate(
        "<name>Active preset selector</name> lets you choose from the few predefined active presets. These are "
        "different from normal presets as they can actually have a few controls available via bit knobs or buttons. "
        "Click on an preset to load it. Check our video tutorials for information about creating your own active "
        "presets. Despite you cannot put your own active presets into this selector, you can still save them as normal "
        "presets while these will work the exactly same way."));
    selector_->OnNotify.AddHandler(*this, [this] {
        const int chosen = selector_->GetSelection();
        selector_->SetSelectionVariable(plugin_.ActivePresets().Selected());  // until it has been loaded
        if (chosen >= 0) YRunCommand(*this, [&] { plugin_.ApplyActivePreset(chosen); });
    });
}

void YEasyScreen::BuildActivePresetEditors() {
    selector_->SetSelectionVariable(plugin_.ActivePresets().Selected());
    editors_->DeleteAllChildren();
    const std::vector<YMultiParameter*> shown = CollectShown(plugin_.Modulation());
    if (shown.empty()) {
        auto& notice = editors_->Add<YStaticMultiLine>(
            "NoEditor", YContent::FromSTML(YTranslate(
                            "<l1>No editor available</l1><p><p>There are no named multiparameters, therefore there "
                            "are no controls here.<p><p>Select an active preset, or switch to the edit mode and define "
                            "some multiparameters.")));
        notice.minimal_client_size.width = 150;
        return editors_->SetClientControl(&notice);
    }

    editors_->AddLayout<YLayoutVertical>();
    YControl *group = editors_, *row = nullptr;
    YString group_name;
    for (YMultiParameter* multi_parameter : shown) {
        const YMultiParameterOptions options = multi_parameter->GetOptions();
        if (YCompareNoCase(options.Group, group_name) != 0) {
            group_name = options.Group;
            group = &AddGroup(*editors_, group_name);
            row = nullptr;
        }
        if (!row || !options.GUISameRow || row->Children().size() == kMaxInARow) {
            row = &group->LastLayout()->Add(group->Add<YContainer>());
            row->AddLayout<YLayoutHorizontal>();
        }
        AddEditor(*multi_parameter, *row);
    }
}

void YEasyScreen::AddEditor(YMultiParameter& multi_parameter, YControl& row) {
    const YMultiParameterOptions options = multi_parameter.GetOptions();
    YContainer& cell = row.LastLayout()->Add(row.Add<YContainer>(options.Name));
    YControl& control =
        options.IsSwitch() ? AddButton(cell, multi_parameter, options) : AddKnob(cell, multi_parameter, options);
    control.SetHelp(YEscapeMarkup(options.Information));
    cell.SetClientControl(&control);
}
