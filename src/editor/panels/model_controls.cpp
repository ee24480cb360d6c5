#include "editor/panels/model_controls.h"

#include "audio/plugin/parameters/automation.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "editor/panels/builders.h"
#include "editor/panels/parameter_controls.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/gui/windows.h"

namespace {

YContent Label(const YControlText& text) { return YLineOfText(YTranslate(text.label)); }

}  // namespace

bool YUsesKnobs() { return YWindows::EditorMode == YEditorMode::Knobs; }

void YShowName(YButton& button, const YString& name) {
    if (button.GetContent().GetText() != name) button.SetContent(YLineOfText(name));
}

void YModelControls::Refresh() {
    for (YControl* control : controls_) {
        if (control) control->Invalidate();
    }
    for (auto& [button, shown] : switches_) {
        if (!button || shown == button->state.Get()) continue;
        shown = !shown;
        if (auto* enable = dynamic_cast<YCaptionButtonEnable*>(&*button)) enable->StateChanged();
        if (button->Owner()->IsActualised()) button->Owner()->Actualise();
    }
}

// --- variables ---

YModelVariable* YModelControls::Variable(std::function<double()> read, std::function<void(double)> write) {
    return &variables_.emplace_back(std::move(read), [this, write = std::move(write)](double value) {
        write(value);
        OnEdit.PostOnce({});
    });
}

YModelVariable* YModelControls::Variable(YParameterInfo& info) {
    return Variable([&info] { return info.GetValue(); },
                    [&info](double value) {
                        info.SetValue(value);
                        info.parameter->SendAllAutomation();
                    });
}

void YModelControls::Attach(YControl& control, YParameterInfo& info) {
    control.OnNotify.AddHandler(*this, [this, &info] {
        info.parameter->SendAllAutomation();
        OnEdit.PostOnce({});
    });
}

// --- controls ---

template <typename Control>
Control& YModelControls::Describe(Control& control, const YControlText& text) {
    control.SetHelp(text.Help());
    return Follow(control);
}

YControlValue& YModelControls::AddValue(YControl& parent, const YControlText& text, YValueHandle value) {
    return Describe(AddValueControlOfEditorMode(parent, Label(text), text.id, std::move(value)), text);
}

YControlValue& YModelControls::AddParameter(YControl& parent, const YControlText& text, YParameterInfo& info,
                                            YValueHandle value) {
    if (!value.Get()) value = YCreateParameterValue(info);
    YControlValue& control = info.type == YParameterType::Enum ? AddSwitcher(parent, text, std::move(value))
                                                               : AddValue(parent, text, std::move(value));
    Attach(control, info);
    return control;
}

YControlValue& YModelControls::AddSwitcher(YControl& parent, const YControlText& text, YValueHandle value) {
    auto& switcher = parent.Add<YSwitcher>(text.id, std::move(value));
    AddWithLabel(parent, Label(text), switcher);
    return Describe(switcher, text);
}

YControlValue& YModelControls::AddSelector(YControl& parent, const YControlText& text, YValueHandle value) {
    auto& selector = parent.Add<YSelector>(text.id, std::move(value));
    AddWithLabel(parent, Label(text), selector);
    return Describe(selector, text);
}

YCheckBox& YModelControls::AddCheckBox(YControl& parent, const YControlText& text, YVariablePointer<int32_t> variable) {
    return Describe(parent.LastLayout()->Add(parent.Add<YCheckBox>(text.id, Label(text), variable)), text);
}

YCaptionButton& YModelControls::AddCaptionSwitch(YControl& owner, const YControlText& text,
                                                 YValueBinding<bool> variable) {
    return AddSwitch(owner, std::make_unique<YCaptionButton>(text.id, Label(text), true, variable), text.Help());
}

YCaptionButton& YModelControls::AddEnableSwitch(YControl& owner, YValueBinding<bool> variable, YControl* switched,
                                                const YString& help) {
    return AddSwitch(owner,
                     std::make_unique<YCaptionButtonEnable>(variable, switched, YCaptionButtonEnable::Mode::SwitchOn,
                                                            YContent(YTranslate("Enable"), YStdIcon::Enable)),
                     YTranslate(help));
}

YCaptionButton& YModelControls::AddSwitch(YControl& owner, std::unique_ptr<YCaptionButton> button,
                                          const YString& help) {
    button->SetHelp(help);
    switches_.push_back({YWeak(button.get()), button->state.Get()});
    return owner.AddCaptionButton(std::move(button));
}
