#include "gallery/pages.h"

#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/unit_values.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/check_grid.h"
#include "ui/controls/basic/color_box.h"
#include "ui/controls/basic/panel_gradient.h"
#include "ui/controls/basic/piano.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/repeater_button.h"
#include "ui/controls/basic/time_line.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/controls/containers/splitter.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/menus/menu_bar.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/scrolling/viewer.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/controls/text/combo_edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/controls/values/tracker.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/dialogs/vector_editor.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/markup/stml.h"

namespace {

using Text = const YString&;

constexpr YString kId = "It";
constexpr YEnumNameIndex kShapes("Bell", "Shelf", "Notch");

auto Gain(double decibels = 6) { return std::make_unique<YValueGain>(decibels, -24, 24); }
auto Frequency() { return std::make_unique<YValueFrequency>(632.0, 20, 20000); }
auto Shape() { return std::make_unique<YValueEnum>(1, kShapes); }

template <typename Control>
YControl& Labelled(YControl& parent, Text text) {
    return parent.Add<Control>(kId, text);
}

template <typename Control>
YControl& Plain(YControl& parent, Text) {
    return parent.Add<Control>(kId);
}

// --- buttons ---

YControl& Switch(YControl& parent, Text text) {
    auto& button = parent.Add<YButton>(kId, YContent(text, YStdIcon::Bypass));
    button.switchable = true;
    button.SetSwitched(true);
    return button;
}

YControl& FlatButton(YControl& parent, Text text) {
    auto& button = parent.Add<YButton>(kId, text);
    button.ShowBackground(false);
    button.switchable = true;
    button.SetSwitched(text.Length() > 4);
    return button;
}

template <YCheckBoxState kState, bool kRadio = false>
YControl& CheckBox(YControl& parent, Text text) {
    auto& box = parent.Add<YCheckBox>(kId, text, kState);
    box.three_state = kState == YCheckBoxState::Grayed;
    box.radio_button = kRadio;
    return box;
}

YControl& CheckBoxWithInfo(YControl& parent, Text text) { return parent.Add<YCheckBoxWithInfo>(kId, text, text); }

YControl& ColorButton(YControl& parent, Text) { return parent.Add<YColorButton>(kId, YColor::FromRGB(230, 120, 40)); }

constexpr Exhibit kButtons[] = {
    {"Button", Labelled<YButton>},
    {"Switch", Switch},
    {"FlatButton", FlatButton},
    {"Repeater", Labelled<YRepeaterButton>},
    {"CheckBox", CheckBox<YCheckBoxState::On>},
    {"ThreeStates", CheckBox<YCheckBoxState::Grayed>},
    {"Radio", CheckBox<YCheckBoxState::On, true>},
    {"WithInfo", CheckBoxWithInfo},
    {"ColorButton", ColorButton},
};

// --- what only shows ---

YControl& MarkUp(YControl& parent, Text text) {
    return parent.Add<YStatic>(kId, YContent::FromSTML("<b>Bold</b> <name>" + YEscapeMarkup(text) + "</name>"));
}

YControl& ProgressBar(YControl& parent, Text) {
    auto& bar = parent.Add<YProgressBar>(kId);
    bar.SetPosition(40);
    return bar;
}

YControl& TimeLine(YControl& parent, Text text) {
    auto& line = parent.Add<YTimeLine>(kId);
    line.steps = {"First", text, "Last"};
    line.current_step = 1;
    return line;
}

YControl& ColorBox(YControl& parent, Text text) {
    auto& box = parent.Add<YColorBox>(kId, text);
    box.own_color = YColor::FromRGB(40, 90, 150);
    box.corner_radius = 4;
    return box;
}

constexpr Exhibit kStatics[] = {
    {"Static", Labelled<YStatic>},
    {"Label", Labelled<YLabel>},
    {"MultiLine", Labelled<YStaticMultiLine>},
    {"MarkUp", MarkUp},
    {"Banner", Labelled<YPanelGradient>},
    {"BlackBanner", Labelled<YPanelGradientBlack>},
    {"RedBanner", Labelled<YPanelGradientRed>},
    {"ColorBox", ColorBox},
    {"ProgressBar", ProgressBar},
    {"TimeLine", TimeLine},
};

// --- values ---

template <typename Control, auto kValue>
YControl& Value(YControl& parent, Text) {
    return parent.Add<Control>(kId, kValue());
}

template <typename Control>
YControl& Dial(YControl& parent, Text text) {
    auto& dial = parent.Add<Control>(kId, Gain());
    dial.SetContent(text);
    return dial;
}

YControl& Interval(YControl& parent, Text) {
    auto& tracker = parent.Add<YTracker>(kId, Gain(-12));
    tracker.SetMaximumValue(Gain(12));
    return tracker;
}

YControl& Selector(YControl& parent, Text text) {
    auto& selector = parent.Add<YSelector>(kId);
    for (Text item : {YString("Off"), text}) selector.AddItem(item);
    return selector;
}

constexpr Exhibit kValues[] = {
    {"Tracker", Value<YTracker, Frequency>},
    {"Interval", Interval},
    {"ValueButton", Value<YValueButton, Frequency>},
    {"ListButton", Value<YValueButton, Shape>},
    {"Switcher", Value<YSwitcher, Shape>},
    {"Selector", Selector},
    {"ListSelector", Value<YSelector, Shape>},
    {"Knob", Dial<YKnob>},
    {"ListKnob", Value<YKnob, Shape>},
    {"Rotator", Dial<YRotator>},
    {"Vector", Plain<YVector2DEditor>},
};

// --- text, grids and scrolling ---

YControl& Password(YControl& parent, Text text) {
    auto& edit = parent.Add<YEdit>(kId, text, true);
    edit.SetMaskCharacter(u'*');
    return edit;
}

YControl& MultiLineEdit(YControl& parent, Text text) {
    auto& edit = parent.Add<YMultiLineEdit>(kId, text + "\n" + text);
    edit.SetMinimalLines(3);
    return edit;
}

YControl& ComboEdit(YControl& parent, Text text) {
    auto& edit = parent.Add<YComboEdit>(kId, text);
    YStringList items;
    YString("Vocals Drums Master").SplitWords(items);
    edit.SetItems(std::move(items));
    return edit;
}

template <bool kSquare>
YControl& CheckGrid(YControl& parent, Text) {
    struct Grid : YCheckGrid {
        using YCheckGrid::YCheckGrid;
        bool cells[2][4] = {{true, false, true, false}, {false, true, true, false}};
    };
    auto& grid = parent.Add<Grid>(kId, YSize{4, 2});
    grid.square_cells = kSquare;
    grid.row_labels = {"L", "R"};
    grid.column_labels = {"1", "2", "3", "4"};
    for (int i = 0; i < 8; ++i) grid.Bind({i % 4, i / 4}, &grid.cells[i / 4][i % 4]);
    return grid;
}

YControl& Piano(YControl& parent, Text) {
    auto& piano = parent.Add<YPiano>(kId);
    piano.SetSelectionVariable(69);
    return piano;
}

YControl& ScrollBar(YControl& parent, Text) {
    auto& bar = parent.Add<YScrollBar>(kId, YDirection::Horizontal);
    bar.SetRange(0, 100, 20, 40);
    return bar;
}

YControl& Zoomer(YControl& parent, Text) {
    auto& zoomer = parent.Add<YZoomer>(kId, YDirection::Horizontal, 0, 1);
    zoomer.SetRange(0, 1, 0.2, 0.5);
    return zoomer;
}

constexpr Exhibit kInput[] = {
    {"Edit", Labelled<YEdit>},
    {"Password", Password},
    {"ComboEdit", ComboEdit},
    {"MultiLineEdit", MultiLineEdit},
    {"CheckGrid", CheckGrid<true>},
    {"RoundGrid", CheckGrid<false>},
    {"Piano", Piano},
    {"ScrollBar", ScrollBar},
    {"Zoomer", Zoomer},
};

// --- rows ---

YControl& ListBox(YControl& parent, Text text) {
    auto& list = parent.Add<YListBox>(kId);
    list.item_checks = list.item_movable = true;
    list.min_visible_rows = 4;
    for (int i = 0; i < 9; ++i) list.AddItem(std::make_unique<YStringListBoxItem>(i % 2 ? text : YString::FromInt(i)));
    list.SetItemCheck(0, YItemFeatures::kChecked);
    list.GetItem(2).features.enabled = false;
    return list;
}

YControl& Tree(YControl& parent, Text text) {
    auto& tree = parent.Add<YTreeControl>(kId);
    tree.min_visible_rows = 4;
    YTreeControlItem& root = tree.CreateRoot();
    root.content = YRowItem::LeftAligned("Presets");
    for (const bool open : {true, false}) {
        auto& folder = root.AddChild(std::make_unique<YTreeControlItem>(YContent("Folder", YStdIcon::Directory)));
        folder.AddChild(std::make_unique<YStringTreeControlItem>(text));
        folder.features.open = open;
    }
    return tree;
}

YControl& MenuBar(YControl& parent, Text text) {
    auto menu = std::make_unique<YMenu>(&parent);
    menu->AddItem("Copy", YStdIcon::ClipboardCopy, 1);
    menu->AddItem("Paste", YStdIcon::ClipboardPaste, 2).features.enabled = false;
    menu->AddSeparator();
    menu->AddItem("Save", "With a line that explains it", YStdIcon::Save, 3);
    menu->AddSubMenu("Recent").AddItem(YContent(text), 4);
    auto& bar = parent.Add<YMenuBar>(kId);
    bar.AddItem(std::make_unique<YMenuBarItem>("Edit", std::move(menu)));
    bar.AddItem(std::make_unique<YMenuBarItem>(text));
    return bar;
}

YControl& Viewer(YControl& parent, Text text) { return parent.Add<YViewer>(kId, text + "\n" + text); }

constexpr Exhibit kRows[] = {{"MenuBar", MenuBar}, {"ListBox", ListBox}, {"Tree", Tree}, {"Viewer", Viewer}};

// --- containers ---

void Fill(YControl& container) { container.SetClientControl(&container.Add<YValueButton>("Gain", Gain())); }

template <YCaptionType kType>
YControl& Panel(YControl& parent, Text text) {
    auto& panel = parent.Add<YPanel>(kId, true);
    panel.SetCaption(text, kType);
    panel.flags.collapsable = true;
    panel.AddCaptionButton(std::make_unique<YCaptionButton>(YString("Copy"), YStdIcon::ClipboardCopy));
    Fill(panel);
    return panel;
}

YControl& Collapsable(YControl& parent, Text) {
    auto& panel = parent.Add<YCollapsableContainer>(kId, YSide::Top, YDirection::Vertical);
    Fill(panel.GetContainer());
    return panel;
}

template <bool kFitAll>
YControl& Tabs(YControl& parent, Text text) {
    auto& tabs = parent.Add<YContainerWithTabSet>(kId);
    tabs.GetTabSet().SetFitAllButtons(kFitAll);
    for (Text caption : {YString("First"), text, YString("Last")}) {
        auto& page = tabs.GetContainer().Add<YContainer>(YString::FromInt(tabs.GetTabSet().GetItemCount()));
        Fill(page);
        tabs.AddPage(caption, &page);
    }
    return tabs;
}

YControl& Splitter(YControl& parent, Text) {
    auto& splitter = parent.Add<YSplitter>(kId);
    splitter.bar_margin = 12;  // wide enough to be hit by chance
    splitter.SetDimensions({2, 1});
    for (int x = 0; x < 2; ++x) splitter.SetControl({x, 0}, &splitter.Add<YButton>(YString::FromInt(x), "Cell"));
    return splitter;
}

constexpr Exhibit kContainers[] = {
    {"Panel", Panel<YCaptionType::Normal>}, {"SmallPanel", Panel<YCaptionType::Small>},
    {"Collapsable", Collapsable},           {"FittedTabs", Tabs<true>},
    {"ScrollingTabs", Tabs<false>},         {"Splitter", Splitter},
};

constexpr Page kPages[] = {{"buttons", kButtons}, {"statics", kStatics}, {"values", kValues},
                           {"input", kInput},     {"rows", kRows},       {"containers", kContainers}};

}  // namespace

std::span<const Page> GalleryPages() { return kPages; }
