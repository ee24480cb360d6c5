/*
 * Builds the window in which the user chooses the time graphs, their colours and opacity, the axes
 * and the speed. The controls work directly on the settings of the panel and of its graphs, so
 * both must outlive the window. After an edit, Panel::OnUserChange applies the settings and tells
 * the owner. The group buttons change many graphs from code, so they call it themselves and then
 * redraw the controls that Follow has collected.
 */
#include "ui/graphs/meters/time_graph_settings.h"

#include <set>

#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/streams/files/documentation.h"
#include "base/values/choice.h"
#include "base/values/scale.h"
#include "base/values/unit_values.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/switcher.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/graphs/meters/meters_panel.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/markup/stml.h"
#include "ui/gui/windows.h"

using YMeters::YPanelSettings;
using YMeters::YTimeGraph;

namespace {

constexpr int kGap = 4;

bool IsInGroup(const YTimeGraph& graph, const YString& group) { return graph.groups.FindNoCase(group) >= 0; }

YControl& AddSection(YControl& panel, const YTimeGraph& first) {
    YPanel& section = panel.LastLayout()->Add(panel.Add<YPanel>(first.section, true));
    section.SetCaption(first.section);
    // The name is escaped so that its characters are not read as markup. Alpha 255 keeps the
    // swatch solid even if the graph's colour is translucent.
    section.SetCaptionContent(YContent::FromSTML(
        YFormat("<tr><td width=16 valign=center><rectangle color={1} width=12 height=12 /></td><td>{0}</td>",
                YEscapeMarkup(first.section), first.settings.color.WithAlpha(255).ToText())));
    section.flags.collapsable = true;
    section.flags.use_parent_help = true;
    section.SetCollapsed(true);
    // Three columns, for the check box, colour button and opacity that AddGraphRow adds for a
    // graph.
    section.AddLayout<YLayoutGrid>(3);
    return section;
}

}  // namespace

YMetersTimeGraphSettings::YMetersTimeGraphSettings(YControl* owner, YMeters::Panel& meters)
    : YWindow(owner, "TimeGraphSettings", YTranslate("Time graph settings")), meters_(meters) {
    // The values shown here belong to the panel, whose StoreSettings writes them.
    flags.save_values = false;
    SetHelp(YTranslate("<name>Time graph settings</name> choose which measurements are drawn over time, in which "
                       "colors and how fast."));
    // The list is taken once and keeps the panel's order from front to back. A graph that is
    // offered later appears when the window is next built.
    std::ranges::copy_if(meters.TimeGraphs(), std::back_inserter(graphs_), &YTimeGraph::offered);
    const YCloseButtonBar bar(*this);
    AddValueControls();
    if (meters.settings.static_mode_available) {
        AddSwitch("TimeGraphStatic", "Static mode", meters.settings.static_mode, "FM_TimeGraphStatic");
    }
    AddSwitch("ProcessHiddenGraphs", "Process hidden graphs", meters.settings.process_hidden_graphs,
              "FM_ProcessHiddenGraphs");
    AddLayout<YLayoutOccupyBorder>(0, kGap, 0, kGap);
    // AddPanel uses the latest layout, so this one must be added after the value controls and
    // before the two panels.
    AddLayout<YLayoutTop>();
    AddGroupsPanel();
    AddGraphsPanel();
}

// For controls that edit a setting: a change is applied at once, and the control is remembered for
// Refresh.
void YMetersTimeGraphSettings::Follow(YControl& control) {
    control.OnNotify.AddHandler<&YMeters::Panel::OnUserChange>(meters_);
    editors_.push_back(&control);
}

void YMetersTimeGraphSettings::Refresh() {
    // The controls read the variables they were given, so a repaint is enough to show values that
    // code has changed.
    for (YControl* editor : editors_) editor->Invalidate();
    Actualise();
}

void YMetersTimeGraphSettings::AddValueControls() {
    YPanelSettings& settings = meters_.settings;
    // Three controls with a label each fill the six columns as one row.
    AddLayout<YLayoutGrid>(6);
    auto time = std::make_unique<YValueTimeMS>(&settings.seconds_per_pixel, YPanelSettings::kMinSecondsPerPixel,
                                               YPanelSettings::kMaxSecondsPerPixel);
    // Taken from a fresh settings object, so the control's default follows the one in the struct.
    time->default_value = YPanelSettings().seconds_per_pixel;
    YControl& resolution = AddValueControlDefault(*this, YWindows::EditorMode, YLineOfText(YTranslate("Resolution")),
                                                  "Resolution", std::make_unique<YValueScalePower<4>>(std::move(time)));
    resolution.SetHelp(YTranslate("<name>Resolution</name> controls the time it takes for the graph to move one pixel. "
                                  "Therefore this actually controls speed."));
    Follow(resolution);

    const auto add_axis = [this](const YString& id, const YString& label, YAxisRendererLevelGeneralizedType& type,
                                 const YString& help) {
        YSwitcher& switcher = Add<YSwitcher>(id, std::make_unique<YValueEnum>(&type, kYLevelAxisTypeNames));
        AddWithLabel(*this, YLineOfText(YTranslate(label)), switcher);
        Follow(switcher);
        switcher.SetHelp(YTranslate(help));
    };
    add_axis("Axis1", "Left axis", settings.left_axis,
             "<name>Left axis</name> chooses the scale on the left of the time graphs. With <value>-80dB</value> the "
             "level graphs reach down to -80 dB, else to -40 dB.");
    add_axis("Axis2", "Right axis", settings.right_axis,
             "<name>Right axis</name> chooses the scale on the right of the time graphs. It only labels them.");
}

void YMetersTimeGraphSettings::AddSwitch(const YString& id, const YString& text, bool& variable,
                                         const YString& help_topic) {
    // These buttons are not among the editors that Refresh repaints, since the group buttons do
    // not touch their variables.
    YCaptionButton& button =
        AddCaptionButton(std::make_unique<YCaptionButton>(id, YLineOfText(YTranslate(text)), true, &variable));
    button.SetHelp(YLoadDocumentation(help_topic));
    button.OnClick.AddHandler<&YMeters::Panel::OnUserChange>(meters_);
}

YControl& YMetersTimeGraphSettings::AddPanel(const YString& name, const YString& help) {
    YPanel& panel = LastLayout()->Add(Add<YPanel>(name, true));
    panel.SetCaption(YTranslate(name));
    panel.SetHelp(YTranslate(help));
    return panel;
}

void YMetersTimeGraphSettings::AddGroupsPanel() {
    // Names that differ only in case count as one group, in the spelling met first: "In,Level" and
    // "level,Out" give the rows In, Level and Out.
    const auto before = [](const YString& a, const YString& b) { return YCompareNoCase(a, b) < 0; };
    std::set<YString, decltype(before)> groups(before);
    for (const YTimeGraph* graph : graphs_) {
        YStringList names;
        graph->groups.Split(',', names);
        groups.insert(names.begin(), names.end());
    }
    // A graph without groups, or a stray comma, can leave an empty name, which must not get a row.
    groups.erase(YString());
    if (groups.empty()) return;

    YControl& panel = AddPanel(
        "Groups", "<name>Groups panel</name> lets you show or hide multiple graphs at once using provided groups.");
    panel.layout_ratio.width = 0;
    auto& grid = panel.AddLayout<YLayoutGrid>(3);
    for (const YString& group : groups) {
        grid.Add(panel.Add<YStatic>(group, YLineOfText(group)));
        YButton& solo = grid.Add(panel.Add<YButton>("Solo", YLineOfText(YTranslate("Solo"))));
        solo.usage = YTranslate("<name>Solo button</name> shows the graphs of this group and hides all others.");
        // The name is captured by copy, because the set is gone by the time of the click.
        solo.OnButtonClick.AddHandler(*this, [this, group] { SoloGroup(group); });
        YButton& show = grid.Add(panel.Add<YButton>("Show", YLineOfText(YTranslate("Show/Hide"))));
        show.usage = YTranslate("<name>Show/Hide button</name> shows or hides all graphs of this group.");
        show.OnButtonClick.AddHandler(*this, [this, group] { ShowGroup(group); });
    }
}

void YMetersTimeGraphSettings::AddGraphsPanel() {
    YControl& panel = AddPanel("Graphs", "<name>Graphs panel</name> contains all available graphs and lets you show or "
                                         "hide each of them, and change visual properties.");
    YControl* rows = &panel.AddLayout<YLayoutTop>().Add(panel.Add<YContainer>("GlobalGraphs"));
    rows->AddLayout<YLayoutGrid>(3);
    // AddSection puts its panel into the latest layout, so this grid must exist before the loop.
    panel.AddLayout<YLayoutGrid>(2);  // for the sections
    YString previous_section;
    for (YTimeGraph* graph : graphs_) {
        // A graph with a new section name opens that section, and graphs with an empty name stay
        // where the last one went. For the sections "", "A", "", "B", the first graph goes to the
        // global rows, the next two to A and the last to B.
        if (!graph->section.IsEmpty() && YCompareNoCase(graph->section, previous_section) != 0) {
            rows = &AddSection(panel, *graph);
        }
        previous_section = graph->section;
        AddGraphRow(*rows, *graph);
    }
}

void YMetersTimeGraphSettings::AddGraphRow(YControl& panel, YTimeGraph& graph) {
    // The panel's latest layout must be a grid of three columns, as exactly three controls are
    // added for a graph.
    YLayout& grid = *panel.LastLayout();
    YCheckBox& shown = grid.Add(panel.Add<YCheckBox>(graph.name, YLineOfText(graph.name), &graph.settings.visible));
    YButton& color = grid.Add(panel.Add<YColorSelectButton>(graph.name + "Color", &graph.settings.color));
    color.SetControlType(YControlType::NoBackground);
    shown.layout_ratio.width = color.layout_ratio.width = 0;
    shown.flags.use_parent_help = true;

    // The stored opacity runs from 0 to 1 and is shown in percent, so 0.5 reads as 50%.
    auto percents = std::make_unique<YValuePercentsF>(&graph.settings.opacity, 0.f, 1.f);
    percents->default_value = YMeters::YTimeGraphSettings().opacity;
    YControl& opacity = grid.Add(CreateValueControl(panel, YEditorMode::Buttons, "Opacity", std::move(percents)));
    opacity.SetControlType(YControlType::Edit);
    opacity.layout_ratio.height = 0;
    for (YControl* control : std::initializer_list<YControl*>{&shown, &color, &opacity}) Follow(*control);
}

// The group's first graph decides.
void YMetersTimeGraphSettings::ShowGroup(const YString& group) {
    std::optional<bool> show;
    for (YTimeGraph* graph : graphs_) {
        if (!IsInGroup(*graph, group)) continue;
        // Decided once, before any graph of the group is changed. If the first is shown and the
        // second hidden, both become hidden, and the next click shows both.
        if (!show) show = !graph->IsShown();
        graph->settings.visible = *show;
    }
    // Called once after the loop, so that a whole group makes a single change for the owner.
    meters_.OnUserChange();
    Refresh();
}

void YMetersTimeGraphSettings::SoloGroup(const YString& group) {
    // Graphs that belong to no group are hidden as well. Those not offered are not in the list and
    // keep their setting.
    for (YTimeGraph* graph : graphs_) graph->settings.visible = IsInGroup(*graph, group);
    meters_.OnUserChange();
    Refresh();
}
