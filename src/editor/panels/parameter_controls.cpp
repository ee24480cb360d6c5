/*
 * Turns a parameter's description into a value object and a control, and places that control in a
 * grid. Creation branches by type, then by look, range or editor mode; numbers and enumerations
 * get a value that points into the description, so the description must outlive the control.
 * Placement comes second, because creation decides whether a label stands beside the control.
 */
#include "editor/panels/parameter_controls.h"

#include <cmath>

#include "audio/plugin/parameters/parameter_info.h"
#include "base/core/text/format.h"
#include "base/core/text/string.h"
#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/scale.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/dialogs/files/directory_dialog.h"
#include "ui/gui/layout/layout.h"

namespace {

constexpr int32_t kFewSteps = 20;  // a narrower range of integers is switched through

// A number with texts that only its description knows.
class YValueDescribed final : public YValueNumber<double> {
public:
    // Keeps a reference to the description as well as the address of its value, since the texts
    // are asked for again at each conversion.
    explicit YValueDescribed(YParameterInfo& info)
        : YValueNumber(&info.value, info.minimum, info.maximum), info_(info) {}

private:
    YString Format(double value) const override { return info_.GetValueText(value); }
    bool FromText(const YString& text) override {
        // NaN is the sign for a text that can't be read: SetValue is then skipped, the old value
        // stays and the caller gets false.
        const double value = info_.ParseValueText(text);
        return !std::isnan(value) && SetValue(value);
    }

    const YParameterInfo& info_;
};

std::unique_ptr<YValueNumber<double>> MakeNumber(YParameterInfo& info) {
    // Compares addresses, so the description must point to this very object. The test has to come
    // before the general one below, which would also match and give a number without the piano.
    if (info.value_text == &kYFrequencyLogText) {  // brings its piano
        return std::make_unique<YValueFrequencyLog>(&info.value, info.minimum, info.maximum);
    }
    if (info.value_text) return std::make_unique<YValueDescribed>(info);
    return std::make_unique<YValueNumber<double>>(&info.value, info.minimum, info.maximum);
}

std::unique_ptr<YValue> MakeContinuous(YParameterInfo& info) {
    auto number = MakeNumber(info);
    // Steps are a share of the range: 0 to 200 gives a fine step of 0.1 and a coarse one of 1.
    number->fine_step = (info.maximum - info.minimum) * 0.0005;
    number->coarse_step = number->fine_step * 10;
    number->default_value = info.default_value;
    if (!info.format.IsEmpty()) number->format = info.format;
    // The curve wraps the finished number, which is moved into it, so steps, default and format
    // have to be set before this point.
    switch (info.curve) {
        case YParameterCurve::Square: return std::make_unique<YValueScaleSqr>(std::move(number));
        case YParameterCurve::FourthPower: return std::make_unique<YValueScalePower<4>>(std::move(number));
        default: return number;
    }
}

std::unique_ptr<YValue> MakeInteger(YParameterInfo& info) {
    // The casts cut off fractions: a maximum of 9.5 becomes 9.
    auto number = std::make_unique<YValueNumber<int32_t>>(&info.value, static_cast<int32_t>(info.minimum),
                                                          static_cast<int32_t>(info.maximum));
    number->default_value = static_cast<int32_t>(info.default_value);
    if (!info.format.IsEmpty()) number->format = info.format;
    return number;
}

std::unique_ptr<YValue> MakeChoice(YParameterInfo& info) {
    const std::span names = info.value_names;
    std::unique_ptr<YValueList> list;
    if (info.look.contents) {
        // The contents are a bare pointer without a length, so the description must supply at
        // least as many of them as there are names.
        list = std::make_unique<YValueContentList>(&info.value, names, std::span(info.look.contents, names.size()));
    } else {
        list = std::make_unique<YValueList>(&info.value, names);
    }
    list->default_index = static_cast<int32_t>(info.default_value);
    return list;
}

YString HelpOf(const YParameterInfo& info) {
    const bool is_number = info.type == YParameterType::Float || info.type == YParameterType::Int;
    // The range is added to an existing help text of a number; an empty help stays empty. The
    // description's own text isn't changed, so building the controls again doesn't add the range
    // twice.
    if (!is_number || info.help.IsEmpty()) return info.help;
    return info.help + YFormat(YTranslate("<p><range>Range: {0} to {1}, default {2}</range>"),
                               info.GetValueText(info.minimum), info.GetValueText(info.maximum),
                               info.GetValueText(info.default_value));
}

YParameterControl CreateForNumber(YParameterInfo& info, YControl& parent, YEditorMode mode) {
    const bool is_integer = info.type == YParameterType::Int;
    // The limit itself is excluded: 0 to 19 differs by 19 and gets a switcher, 0 to 20 differs by
    // 20 and gets the control of the editor mode.
    if (is_integer && info.maximum - info.minimum < kFewSteps) {
        return {&parent.Add<YSwitcher>(info.id, YCreateParameterValue(info))};
    }
    const bool is_knob = mode == YEditorMode::Knobs;
    YControlValue& control = is_knob ? parent.Add<YKnob>(info.id, YCreateParameterValue(info))
                                     : CreateValueControl(parent, mode, info.id, YCreateParameterValue(info));
    // A knob carries the name as its content, which is why the result below asks for no label.
    if (is_knob) control.SetContent(YLineOfText(info.name));
    if (mode == YEditorMode::Buttons) control.layout_ratio.height = 0;
    control.menu_allowed = !is_integer;
    return {&control, !is_knob};
}

YControl& CreateForChoice(YParameterInfo& info, YControl& parent) {
    if (!info.look.selector) return parent.Add<YSwitcher>(info.id, YCreateParameterValue(info));
    auto& selector = parent.Add<YSelector>(info.id, YCreateParameterValue(info));
    selector.minimal_client_size.height = 24;
    return selector;
}

YControl& CreateForSwitch(YParameterInfo& info, YControl& parent) {
    // Check box and button work on the description's variable directly, without a YValue, and show
    // the name themselves. Create therefore reports that they need no label.
    if (!info.look.switch_button) return parent.Add<YCheckBox>(info.id, YContent(info.name), &info.value);
    auto& button = parent.Add<YButton>(info.id, YLineOfText(info.name));
    button.switchable = true;
    button.SetSwitchedVariable(&info.value);
    return button;
}

YControl& CreateForText(const YParameterInfo& info, YControl& parent) {
    // The control starts with the description's text, and edits have to be written back by its
    // owner. EditOf in plugin_parameters.cpp casts by the same test of look.folder, so a change of
    // the control types here must be made there too.
    if (!info.look.folder) return parent.Add<YEdit>(info.id, info.text);
    auto& folder = parent.Add<YDirectoryEdit>(info.id, YString());
    folder.edit.SetText(info.text);
    return folder;
}

YParameterControl Create(YParameterInfo& info, YControl& parent, YEditorMode mode) {
    switch (info.type) {
        case YParameterType::Float:
        case YParameterType::Int: return CreateForNumber(info, parent, mode);
        case YParameterType::Enum: return {&CreateForChoice(info, parent)};
        case YParameterType::Bool: return {&CreateForSwitch(info, parent), false};
        case YParameterType::Text: return {&CreateForText(info, parent)};
        default: return {};
    }
}

}  // namespace

std::unique_ptr<YValue> YCreateParameterValue(YParameterInfo& info) {
    switch (info.type) {
        case YParameterType::Float: return MakeContinuous(info);
        case YParameterType::Int: return MakeInteger(info);
        case YParameterType::Enum: return MakeChoice(info);
        default: return nullptr;
    }
}

YParameterControl YCreateParameterControl(YParameterInfo& info, YControl& parent, YEditorMode mode) {
    YParameterControl made = Create(info, parent, mode);
    // Both sides must agree: the kind of control has to need a label and the description has to
    // ask for a separate one. A knob stays without even if the flag is set.
    made.needs_label &= info.Has(kYParameterSeparateLabel);
    if (made.control) made.control->SetHelp(HelpOf(info));
    return made;
}

void YPlaceParameterControl(const YParameterInfo& info, YParameterControl made, YControl& parent, YLayout& grid,
                            int32_t span) {
    // A parameter without a control still fills its cells with a spacer, so that what follows
    // keeps to its columns.
    YControl& control = made.control ? *made.control : parent.Add<YSpacer>();
    // Counts cells, two for a pair, and a span below 1 is taken as 1. A span of 2 gives 4 cells:
    // the control covers 3 beside a label, or all 4 without one.
    int32_t cells = 2 * std::max(span, 1);
    if (made.needs_label) {
        // The label must enter the grid before the control to get the cell in front of it.
        YLabel& label = grid.Add(parent.Add<YLabel>(info.id + "Label", YLineOfText(info.name)));
        if (info.Has(kYParameterLargeLabel)) label.font = YStdFont::Bold;
        control.linked_control = &label;
        --cells;
    }
    control.layout_ratio.width = 100;
    grid.Add(control);
    if (cells > 1) grid.SetSpan(control, cells);
}

YControl* YAddParameterControl(YParameterInfo& info, YControl& parent, YLayout& grid, YEditorMode mode) {
    const YParameterControl made = YCreateParameterControl(info, parent, mode);
    // Runs for a null control too, so the caller gets null back although a spacer now stands in
    // the grid.
    YPlaceParameterControl(info, made, parent, grid);
    return made.control;
}
