#include "editor/modulation/targets/target_panel.h"

#include "audio/modulation/multi/multi_parameter_target.h"
#include "base/values/choice.h"
#include "base/values/unit_values.h"
#include "editor/modulation/targets/checked_row.h"
#include "editor/modulation/targets/parameter_selector.h"
#include "editor/modulation/targets/target_value.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/graphs/envelope/envelope_editor.h"

namespace {

// clang-format off
constexpr YControlText
    kAdd = {"add", {},
            "<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. Alternatively "
            "choose <value>Learn</value> in the menu of the button that opened this window, and move the parameters."},
    kDelete = {"delete", {},
               "<name><img icon=delete> button</name> deletes the selected parameter from the list."},
    kParameter = {"Parameter", "Parameter",
                  "<name>Parameter</name> defines target parameter being modulated. The set contains all automatable "
                  "parameters."},
    kRangeMode = {"RangeMode", "Range mode", "F_RangeMode"},
    kValue = {"Value", "Value", "F_RangeMode_Value"},
    kMaxValue = {"MaxValue", "Maximal value", "F_RangeMode_MaxValue"},
    kDepth = {"Depth", "Depth", "F_RangeMode_Depth"},
    kInvert = {"Invert", "Invert",
               "<name>Invert</name> turns the parameter's range round, so that its minimum becomes its maximum."},
    kUseFirstRange = {"UseFirstRange", "Use first parameter's range",
                      "<name>Use first parameter's range</name> makes the parameter move over the range of the first "
                      "one in the list, so that you set up a range once for many parameters."},
    kShape = {"Shape", "Show transformation shape",
              "<name>Show transformation shape</name> opens a graph that bends the parameter's way through its range: "
              "the X axis is the input value, the Y axis the result. It costs some processing power, and counts only "
              "once you have switched it on with the button in its caption."};
// clang-format on

}  // namespace

template <typename Target>
YTargetPanel<Target>::YTargetPanel(YControl* parent, const Kind& kind, YAudioPlugin& plugin,
                                   YParameterToEditContainer<Target>& list)
    : YPanel(parent, kind.text.id, true),
      plugin_(plugin),
      model_(list),
      shape_window_id_(kind.shape_window_id),
      targets_(list.CopyTargets()) {
    SetCaption(YTranslate(kind.text.label));
    SetHelp(kind.text.Help());
    MakeList();
    YControl& settings = MakeSettings();
    if (kind.list_side == YSide::Left) {
        AddLayout<YLayoutLeft>().Add(*list_);
        SetClientControl(&settings);
    } else {
        AddLayout<YLayoutBottom>().Add(settings);
        SetClientControl(list_);
    }
    YEvent<YOnNotifyParams>& update = list.OnEditorUpdate;
    update.AddHandler<&YTargetPanel::Refresh>(*this);
    Refresh();
}

template <typename Target>
void YTargetPanel<Target>::MakeList() {
    YListBox& list = Add<YListBox>("ParameterList");
    list_ = &list;
    list.item_checks = true;
    list.min_visible_rows = 8;
    list.minimal_client_size.width = 290;
    list.SetHelp(YTranslate("<name>Parameter list</name> contains the controlled parameters. Select one to edit it, "
                            "or uncheck it to leave it alone for a while."));
    list.OnSelectionChange.AddHandler(*this, [this] {
        selected_ = list_->GetSelected();
        Refresh();
    });
    list.OnDoubleClick.AddHandler(*this, [this](const YOnClickParams& click) {
        if (list_->IsOnSelectedItem(click)) ChooseParameter();
    });
    list.AddLayout<YLayoutTop>();
    YAddCommandButton(list, kAdd, YStdIcon::Add, [this] { AddParameter(); });
    YAddCommandButton(list, kDelete, YStdIcon::Delete, [this] { DeleteParameter(); });
}

template <typename Target>
YControl& YTargetPanel<Target>::MakeSettings() {
    YControl& settings = Add<YContainer>("ParameterSettings");
    YButton& parameter = settings.Add<YButton>(kParameter.id);
    parameter_ = &parameter;
    parameter.SetHelp(kParameter.Help());
    parameter.OnButtonClick.AddHandler<&YTargetPanel::ChooseParameter>(*this);
    AddWithLabel(settings, YLineOfText(YTranslate(kParameter.label)), parameter);

    YControl& pages = settings.Add<YContainer>("Pages");
    settings.SetClientControl(&pages);
    pages_ = &pages;
    range_page_ = &pages.AddLayout<YLayoutSwitch>().Add(pages.Add<YContainer>("Normal"));
    FillRangePage(*range_page_);
    return settings;
}

template <typename Target>
void YTargetPanel<Target>::FillRangePage(YControl& page) {
    constexpr YTargetRange kUsual;
    const auto make_value = [this](double YTargetRange::*field) {
        return std::make_unique<YTargetValue>(Variable(field), YTargetRange().*field, plugin_,
                                              [this] { return Current().ParameterIndex; });
    };
    auto depth = std::make_unique<YValuePercents>(Variable(&Target::Range), 0, 1);
    depth->default_value = kUsual.Range;

    YModelVariable* mode = controls_.Variable(
        [this] { return static_cast<double>(Current().RangeMode); },
        [this](double chosen) {
            Edit(selected_, [chosen](Target& target) { target.SetMode(static_cast<YRangeMode>(chosen)); });
        });
    range_mode_ = &controls_.AddSwitcher(page, kRangeMode, std::make_unique<YValueEnum>(mode, kYRangeModeNames));
    if (YUsesKnobs()) page.AddLayout<YLayoutGrid>(6);
    value_ = &controls_.AddValue(page, kValue, make_value(&Target::Value));
    max_value_ = &controls_.AddValue(page, kMaxValue, make_value(&Target::MaxValue));
    depth_ = &controls_.AddValue(page, kDepth, std::move(depth));

    page.AddLayout<YLayoutTop>();
    AddCheckBox(page, kInvert, &Target::Invert);
    use_first_range_ = &AddCheckBox(page, kUseFirstRange, &Target::UseFirstRange);
    YAddGap(page);
    page.AddLayout<YLayoutTop>();
    YAddCommandButton(page, kShape, {}, [this] { EditShape(); });
}

template <typename Target>
YCheckBox& YTargetPanel<Target>::AddCheckBox(YControl& page, const YControlText& text, bool Target::*field) {
    return controls_.AddCheckBox(page, text, Variable(field));
}

template <typename Target>
template <typename Field>
YModelVariable* YTargetPanel<Target>::Variable(Field field) {
    return controls_.Variable([this, field] { return static_cast<double>(Current().*field); },
                              [this, field](double value) {
                                  Edit(selected_,
                                       [&](Target& each) { YValueBinding<double>(&(each.*field)).Set(value); });
                              });
}

template <typename Target>
void YTargetPanel<Target>::Edit(int32_t position, const std::function<void(Target&)>& change) {
    if (position < std::ssize(targets_)) change(targets_[position]);
    model_.Edit(position, change);
}

// --- showing ---

template <typename Target>
void YTargetPanel<Target>::Refresh() {
    targets_ = model_.CopyTargets();
    for (Target& target : targets_) {
        if (target.ParameterName.IsEmpty()) target.ParameterName = plugin_.GetParameterID(target.ParameterIndex);
    }
    selected_ = std::min(selected_, static_cast<int32_t>(targets_.size()) - 1);
    FillList();
    YShowName(*parameter_, Current().ParameterName);
    EnableRange();
    controls_.Refresh();
    OnRefresh.Raise({});
}

template <typename Target>
void YTargetPanel<Target>::FillList() {
    while (list_->Count() > std::ssize(targets_)) list_->RemoveAt(list_->Count() - 1);
    for (int32_t i = list_->Count(); i < std::ssize(targets_); ++i) {
        list_->AddItem(std::make_unique<YCheckedRow>(
            [this, i] { return targets_[i].ParameterName; }, [this, i] { return targets_[i].ParameterEnabled; },
            [this, i](bool on) { Edit(i, [on](Target& target) { target.SwitchTo(on); }); }));
    }
    list_->Invalidate();
}

template <typename Target>
void YTargetPanel<Target>::EnableRange() {
    const bool own = selected_ == 0 || !Current().UseFirstRange;
    const bool interval = Current().RangeMode == YRangeMode::Interval;
    use_first_range_->SetEnabled(selected_ > 0);
    YSetControlsEnabled({range_mode_, value_}, own);
    max_value_->SetEnabled(own && interval);
    depth_->SetEnabled(own && !interval);
}

// --- commands ---

template <typename Target>
void YTargetPanel<Target>::ChooseParameter() {
    if (const auto chosen = YLetUserSelectParameter(*this, plugin_, Current().ParameterIndex)) {
        model_.Rebind(selected_, *chosen);
    }
}

template <typename Target>
void YTargetPanel<Target>::AddParameter() {
    if (const auto chosen = YLetUserSelectParameter(*this, plugin_, 0)) {
        selected_ = model_.AddTarget(selected_, *chosen);
        Refresh();
        list_->SetSelected(selected_);
    }
}

template <typename Target>
void YTargetPanel<Target>::DeleteParameter() {
    model_.RemoveTarget(selected_);
    Refresh();
}

template <typename Target>
void YTargetPanel<Target>::EditShape() {
    YEnvelope shape = Current().Shape;
    bool enabled = Current().ShapeEnabled;
    const auto hand_over = [&, panel = YWeak(this), position = selected_] {
        if (!panel) return;
        model_.SetShape(position, shape);
        model_.Edit(position, [&](Target& target) { target.ShapeEnabled = enabled; });
    };

    YModelControls switches;
    YEnvelopeEditor window(shape_window_id_, YTranslate("Transformation shape"), shape);
    window.flags.save_values = false;
    switches
        .AddEnableSwitch(window, &enabled, nullptr,
                         "<name><img icon=enable> button</name> enables or disables the shape.")
        .OnClick.AddHandler(window, hand_over);
    window.OnNotify.AddHandler(window, hand_over);
    window.ShowModal(this);
    hand_over();  // the last change may not have been announced yet
}

template class YTargetPanel<YLFOTarget>;
template class YTargetPanel<YMultiParameterTarget>;
