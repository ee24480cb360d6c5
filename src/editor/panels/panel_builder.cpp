#include "editor/panels/panel_builder.h"

#include <algorithm>
#include <numeric>

#include "audio/plugin/effect/effect_protocol.h"
#include "audio/plugin/effect/group_presets.h"
#include "base/core/text/string.h"
#include "editor/panels/builders.h"
#include "editor/panels/parameter_controls.h"
#include "editor/panels/plugin_parameters.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr int32_t kGap = 8;
constexpr int32_t kMinGroupWidth = 195;

}  // namespace

YPanelBuilder::YPanelBuilder(YPluginParameters& panel, YEditorMode mode)
    : panel_(panel), effect_(panel.host_->Effect().Info()), mode_(mode), advanced_(panel.main_panel_ != nullptr) {}

YParameterInfo& YPanelBuilder::Description(int32_t index) const { return effect_.Description(index); }

const YParameterLook::Place& YPanelBuilder::PlaceOf(int32_t index) const {
    const YParameterLook& look = Description(index).look;
    switch (mode_) {
        case YEditorMode::Sliders: return look.sliders;
        case YEditorMode::Knobs: return look.knobs;
        default: return look.buttons;
    }
}

// With both flags or with neither it is shown in both panels.
bool YPanelBuilder::IsShown(int32_t index) const {
    const YParameterInfo& info = Description(index);
    const bool in_main = info.Has(kYParameterMainPanel), in_advanced = info.Has(kYParameterAdvancedPanel);
    return !info.Has(kYParameterHidden) && (in_main == in_advanced || in_advanced == advanced_);
}

std::vector<int32_t> YPanelBuilder::PanelOrder() const {
    std::vector<int32_t> order(effect_.description_count);
    std::iota(order.begin(), order.end(), 0);
    for (int32_t index = 0; index < effect_.description_count; ++index) {
        if (PlaceOf(index).move_by == 0) continue;
        const auto from = std::ranges::find(order, index);
        const auto to = std::clamp<ptrdiff_t>(from - order.begin() + PlaceOf(index).move_by, 0, std::ssize(order) - 1);
        order.erase(from);
        order.insert(order.begin() + to, index);
    }
    return order;
}

void YPanelBuilder::Build(YControl& area) {
    content_ = &area;
    if (effect_.panel.side_containers) AddSideContainers(area);
    YLayout& bottom = content_->AddLayout<YLayoutBottom>();
    parent_ = content_;

    const std::vector<int32_t> order = PanelOrder();
    if (!order.empty()) default_columns_ = std::max(PlaceOf(order[0]).columns, 1);
    Enter(*content_, 0);
    const auto first_group = std::ranges::find_if(
        order, [this](int32_t index) { return IsShown(index) && Description(index).type == YParameterType::Group; });
    if (first_group != order.end() && PlaceOf(*first_group).same_row) {
        StartRow(false);
        Enter(row_layout_->Add(content_->Add<YContainer>("MainContainer")), 0);
    }

    for (int32_t position = 0; position < std::ssize(order); ++position) {
        const int32_t index = order[position];
        if (!IsShown(index)) continue;
        if (PlaceOf(index).columns > 0) Enter(*container_, PlaceOf(index).columns);
        switch (Description(index).type) {
            case YParameterType::None: break;
            case YParameterType::Button: AddButton(index, position); break;
            case YParameterType::Group: AddGroup(index, position); break;
            case YParameterType::Tab: AddTab(index, position + 1 < std::ssize(order) ? order[position + 1] : -1); break;
            default: AddParameter(index);
        }
    }

    if (!user_) {
        user_ = &content_->Add<YContainer>("user");
        if (content_->GetClientControl()) {
            bottom.Add(*user_);
        } else {
            content_->SetClientControl(user_);
        }
    }
    const auto is_advanced = [this](int32_t index) { return Description(index).Has(kYParameterAdvancedPanel); };
    if (!advanced_ && std::ranges::any_of(order, is_advanced)) AddAdvancedButton(bottom);
}

void YPanelBuilder::AddSideContainers(YControl& area) {
    const bool halves = effect_.panel.split && mode_ == YEditorMode::Sliders;
    const bool narrow_right = effect_.panel.narrow_right;
    YControl& left = halves ? area.Add<YContainer>("left") : area;
    content_ = &left.Add<YContainer>("standard");
    user_ = &left.Add<YContainer>("user");
    right_ = &area.Add<YContainer>("right");
    if (!advanced_) content_->layout_ratio.height = 0;

    if (halves) {
        YLayout& row = area.AddLayout<YLayoutHorizontal>();
        for (YControl* half : {&left, right_}) row.Add(*half).flags.minimal_size_to_layout_ratio = !narrow_right;
        if (narrow_right) right_->layout_ratio.width = 0;
    } else if (narrow_right) {
        area.AddLayout<YLayoutRight>().Add(*right_);
    } else {
        area.SetClientControl(right_);
    }
    if (halves || narrow_right) {
        left.AddLayout<YLayoutVertical>();
    } else {
        left.AddLayout<YLayoutLeft>();
    }
    left.LastLayout()->Add(*content_);
    left.LastLayout()->Add(*user_);
}

void YPanelBuilder::AddAdvancedButton(YLayout& strip) {
    panel_.CreateAdvancedPanel();
    YButton& button = strip.Add(content_->Add<YButton>("AdvancedButton", YLineOfText(YTranslate("Advanced settings"))));
    button.font = YStdFont::Large3;
    button.SetHelp(YTranslate("<name>Advanced settings button</name> displays additional settings."));
    YControl& window = *panel_.advanced_panel_;
    button.OnButtonClick.AddHandler(window, [&window, &button] {
        window.SetOwnerWindow(&button.Window());
        window.Show();
        window.ActivateWindow();
    });
}

// --- controls ---

void YPanelBuilder::Enter(YControl& container, int32_t columns) {
    container_ = &container;
    columns_ = columns > 0 ? columns : default_columns_;
    grid_ = nullptr;
}

YLayout& YPanelBuilder::Grid() {
    if (!grid_) grid_ = &container_->AddLayout<YLayoutGrid>(2 * columns_);
    return *grid_;
}

void YPanelBuilder::AddParameter(int32_t index) {
    YParameterInfo& info = Description(index);
    if (info.type == YParameterType::Bool && info.look.in_caption && captioned_) return AddCaptionSwitch(index);
    const YParameterControl made = YCreateParameterControl(info, *container_, mode_);
    Place(index, made);
    if (YControl* control = made.control) {
        control->OnNotify.AddHandler(panel_, [&panel = panel_, index, control] { panel.OnUserChange(index, control); });
    }
}

void YPanelBuilder::AddCaptionSwitch(int32_t index) {
    YParameterInfo& info = Description(index);
    YCaptionButton& button = YAddCaptionButton(*captioned_, info.id, YLineOfText(info.name), info.help,
                                               [&panel = panel_, index] { panel.ReportParameterChange(index); });
    button.stateful = true;
    button.state = &info.value;
    button.enabled = info.Has(kYParameterEnabled);
    panel_.caption_switches_[index] = &button;
}

void YPanelBuilder::AddButton(int32_t index, int32_t position) {
    const YParameterInfo& info = Description(index);
    YButton& button = container_->Add<YButton>("Button" + YString::FromInt(position), YLineOfText(info.name));
    button.SetHelp(info.help);
    if (info.on_click) button.OnButtonClick.AddHandler(panel_, [&info, index] { info.on_click(index); });
    Place(index, {&button, false});
}

void YPanelBuilder::Place(int32_t index, YParameterControl made) {
    YPlaceParameterControl(Description(index), made, *container_, Grid(), PlaceOf(index).span);
    if (made.control) Remember(index, *made.control);
}

void YPanelBuilder::Remember(int32_t index, YControl& control) {
    control.SetEnabled(Description(index).Has(kYParameterEnabled));
    panel_.controls_[index] = &control;
}

// --- groups ---

void YPanelBuilder::StartRow(bool fills) {
    if (fills) {
        parent_->AddLayout<YLayoutHorizontal>();
    } else {
        parent_->AddLayout<YLayoutTop>();
    }
    row_layout_ = parent_->LastLayout();
    row_ = std::make_shared<Row>();
}

void YPanelBuilder::AddGroup(int32_t index, int32_t position) {
    const YParameterInfo& info = Description(index);
    const YParameterLook::Place& place = PlaceOf(index);
    if (info.look.top_level) parent_ = content_;
    if (!place.same_row || container_->Parent() != parent_ || !row_) StartRow(info.Has(kYParameterPanelLayout));

    YPanel& group = row_layout_->Add(parent_->Add<YPanel>("Group" + YString::FromInt(position), true));
    row_->push_back(&group);
    group.minimal_client_size.width = kMinGroupWidth;
    group.layout_ratio.width = place.ratio;
    group.flags.documented = info.Has(kYParameterOwnSection);
    group.SetHelp(info.help);
    if (info.help.IsEmpty()) group.SetCaptionButtonFlags(kYAllCaptionButtons & ~kYHelpButton);
    if (info.Has(kYParameterCaption)) {
        group.SetCaption(info.name, YCaptionType::Small);
        captioned_ = &group;
    } else if (place.same_row) {
        group.AddLayout<YLayoutOccupyBorder>(kGap);
    }
    if (info.look.icon) {
        auto& icon = group.Add<YControlContent>("icon", YContent(info.look.icon, YImageFlags{}));
        icon.SetControlType(YControlType::Static);
        group.AddLayout<YLayoutRight>().Add(icon).layout_ratio.width = 0;
    }
    if (info.Has(kYParameterCollapsible)) MakeCollapsible(index, group);
    if (info.group_presets) AddGroupPresets(index, group);
    if (info.group_switch) AddGroupSwitch(index, group);
    Remember(index, group);

    Enter(group, place.columns);
    if (info.Has(kYParameterPanelLayout)) parent_ = &group;
}

void YPanelBuilder::MakeCollapsible(int32_t index, YControl& group) {
    YParameterInfo& info = Description(index);
    group.flags.collapsable = true;
    group.SetCollapsed(info.collapsed);
    group.OnNotify.AddHandler(panel_, [&info, &group, row = row_] {
        info.collapsed = group.IsShownCollapsed();
        for (YControl* neighbour : *row) neighbour->SetCollapsed(info.collapsed);
    });
    if (info.collapsed) group.PostNotify();  // the row isn't complete yet
}

void YPanelBuilder::AddGroupPresets(int32_t index, YControl& group) {
    YGroupPresets& presets = *Description(index).group_presets;
    auto& buttons = *panel_.group_presets_.emplace_back(std::make_unique<YPresetControls>(group, presets.manager));
    buttons.AddRandomButton().OnClick.AddHandler(panel_, [&panel = panel_, index] { panel.OnGroupRandomized(index); });
    buttons.AddPresetButtons();
    if (presets.clipboard) buttons.AddClipboardButtons();
}

void YPanelBuilder::AddGroupSwitch(int32_t index, YControl& group) {
    std::atomic<bool>* on = Description(index).group_switch;
    YCaptionButton& button = YAddCaptionButton(group, "enable", {YTranslate("Enable"), YStdIcon::Enable}, {},
                                               [&panel = panel_, index] { panel.ReportParameterChange(index); });
    button.stateful = true;
    button.state = on;
    group.flags.switched_on = *on;
}

// --- tabs ---

void YPanelBuilder::AddTabSet(const YParameterInfo& first_tab) {
    tabs_ = &parent_->Add<YContainerWithTabSet>();
    YTabSet& tab_set = tabs_->GetTabSet();
    tab_set.minimal_client_size.height = 24;
    if (!first_tab.help.IsEmpty()) tab_set.SetHelp(first_tab.help);

    // A page's switch counts as touched when the page is chosen, for whatever is learning parameters.
    tab_set.OnNotify.AddHandler(panel_, [&panel = panel_, &tab_set, count = effect_.description_count] {
        const int32_t group = tab_set.GetItem(tab_set.GetSelection()).tag + 1;
        if (group < count && panel.Description(group).group_switch) panel.ReportParameterChange(group);
    });

    parent_->AddLayout<YLayoutOccupyBorder>(0, kGap);
    if (first_tab.Has(kYParameterPanelLayout)) {
        parent_->SetClientControl(tabs_);
    } else {
        parent_->AddLayout<YLayoutTop>().Add(*tabs_);
    }
}

void YPanelBuilder::AddTab(int32_t index, int32_t next_index) {
    if (!YPluginParameters::EnableTabs) return;
    const YParameterInfo& info = Description(index);
    if (!tabs_) AddTabSet(info);
    YContainer& page = tabs_->GetContainer().Add<YContainer>(info.name);
    page.flags.documented = info.Has(kYParameterOwnSection);
    YTabSet::Button& tab = tabs_->AddPage(YLineOfText(info.name), &page);
    tab.tag = index;
    Remember(index, page);
    parent_ = &page;
    Enter(page, 0);

    if (next_index < 0 || !Description(next_index).group_presets) return;
    YPresetManager& presets = Description(next_index).group_presets->manager;
    const auto add = [&](const YString& id, YStdIcon icon, auto command, const YString& help) {
        YButton& button = tabs_->GetTabSet().AddItemButton(tab, id, icon);
        button.SetHelp(YTranslate(help));
        button.OnButtonClick.AddHandler(panel_, [&panel = panel_, &presets, command, next_index] {
            YRunCommand(panel, [&] {
                (presets.*command)();
                panel.OnGroupRandomized(next_index);
            });
        });
    };
    add("Randomizer", YStdIcon::Randomize, &YPresetManager::GenerateRandomPreset,
        "<name><img icon=randomize> Randomize button</name> generates random settings for the tab.");
    add("RandomPreset", YStdIcon::Presets, &YPresetManager::LoadRandomPreset,
        "<name><img icon=presets> Presets button</name> chooses a random preset for the tab.");
}
