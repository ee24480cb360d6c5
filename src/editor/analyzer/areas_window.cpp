/*
 * Edits the list of frequency areas in place, along with the settings common to them. The global
 * controls write straight into the areas object, while the properties of the selected area are
 * edited in the copy shown_ and written back by OnAreaEdited. Row i of the list stands for area i,
 * so adding, deleting or loading a preset goes through Refresh, which rebuilds the rows. Edits end
 * in RaiseNotify, by which the window's owner can learn of them.
 */
#include "editor/analyzer/areas_window.h"

#include "base/values/frequency.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/graphs/graph_mapping.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

namespace {

constexpr int32_t kMinPanelWidth = 200;

// Binds a control to the variable, which must outlive it. Label and help are translated here, so
// callers pass the untranslated texts.
template <typename Value, typename T>
YControl& AddNumber(YControl& panel, const YString& id, const YString& label, T* variable, T from, T to,
                    T default_value, const YString& help) {
    auto value = std::make_unique<Value>(variable, from, to);
    value->default_value = default_value;
    YControl& control = AddValueControlOfEditorMode(panel, YLineOfText(YTranslate(label)), id, std::move(value));
    control.SetHelp(YTranslate(help));
    return control;
}

}  // namespace

YAreasWindow::YAreasWindow(YControl* owner, YFrequencyAreas& areas, YPresetManager& presets)
    : YWindow(owner, "YEqualizerAreasEditor", YTranslate("Area settings")), areas_(areas), presets_(*this, presets) {
    flags.save_sub_control_state = flags.save_values = false;
    presets_.AddPresetButtons();
    // A loaded preset replaces the areas behind the controls' back, so the rows and the shown copy
    // must be built anew.
    presets.OnPresetLoaded.AddHandler<&YAreasWindow::Refresh>(*this);
    AddGlobalsPanel();
    AddList();
    AddPropertiesPanel();
    // Comes last, because it uses list_, name_ and properties_, which the calls above set.
    Refresh();
}

// --- building ---

void YAreasWindow::AddGlobalsPanel() {
    YPanel& panel = AddLayout<YLayoutTop>().Add(Add<YPanel>("Globals", true));
    panel.SetCaption(YTranslate("Global settings"));
    panel.SetHelp(
        YTranslate("<name>Global settings</name> apply to all areas. These lie in rows, which are stacked from the "
                   "bottom of the graph or from its top, in either order, and can be stretched to fill its height."));
    panel.AddLayout<YLayoutGrid>(YWindows::EditorMode == YEditorMode::Sliders ? 2 : 4);
    const auto connect = [this](YControl& control) { control.OnNotify.AddHandler<&YAreasWindow::RaiseNotify>(*this); };

    // The limits of 2 and 64 are the ones YAreasGraph::Paint clamps the row height to.
    connect(AddNumber<YValueNumber<int32_t>>(
        panel, "RowHeight", "Row height", &areas_.RowHeight, 2, 64, 20,
        "<name>Row height</name> defines the height of a row in pixels, unless the rows are maximized."));
    connect(AddNumber<YValuePercents>(panel, "Opacity", "Opacity", &areas_.Alpha, 0.0, 1.0, 0.5,
                                      "<name>Opacity</name> controls opacity of all areas."));

    const struct {
        YString id, title, explanation;
        bool* setting;
    } checks[] = {
        {"MaximizeRows", "Maximize rows", "Makes the rows covert the entire area if possible.", &areas_.MaximizeRows},
        {"FromTop", "Start on the top", "Makes the first row at the top of the editor as opposed to bottom.",
         &areas_.FromTop},
        {"InvertRows", "Invert rows", "Inverts the row order making the bottom one appear at the top.",
         &areas_.InvertRows},
    };
    // These controls write to areas_ themselves, so a change only has to be announced; neither the
    // list nor shown_ depends on it.
    for (const auto& [id, title, explanation, setting] : checks) {
        auto& box = panel.Add<YCheckBoxWithInfo>(id, YTranslate(title), YTranslate(explanation), setting);
        box.flags.use_parent_help = true;
        connect(panel.AddLayout<YLayoutTop>().Add(box));
    }
}

void YAreasWindow::AddList() {
    list_ = &AddLayout<YLayoutLeft>().Add(Add<YListBox>("ListBox"));
    list_->minimal_client_size.width = kMinPanelWidth;
    list_->min_visible_rows = 6;
    list_->item_checks = true;
    list_->SetCaption(YTranslate("Areas"));
    list_->SetHelp(YTranslate("<name>Areas list</name> contains all areas. Only those with a check mark are shown."));
    // This handler uses name_ and properties_, which don't exist yet. The list must therefore stay
    // unfilled until AddPropertiesPanel has run.
    list_->OnSelectionChange.AddHandler<&YAreasWindow::ShowSelected>(*this);
    list_->OnItemCheck.AddHandler<&YAreasWindow::OnChecked>(*this);
    YAddCaptionButton(*list_, "Add", YStdIcon::Add, YTranslate("<name><img icon=plus> button</name> adds a new area."),
                      [this] { AddArea(); });
    YAddCaptionButton(*list_, "Delete", YStdIcon::Delete,
                      YTranslate("<name><img icon=minus> button</name> deletes selected area."),
                      [this] { DeleteArea(); });
}

void YAreasWindow::AddPropertiesPanel() {
    YPanel& panel = Add<YPanel>("Properties", true);
    properties_ = &panel;
    SetClientControl(properties_);
    panel.SetCaption(YTranslate("Area properties"));
    panel.minimal_client_size.width = kMinPanelWidth;
    const auto connect = [this](YControl& control) { control.OnNotify.AddHandler<&YAreasWindow::OnAreaEdited>(*this); };

    name_ = &panel.Add<YEdit>("Name");
    name_->SetHelp(YTranslate("<name>Name</name> is shown inside the area."));
    AddWithLabel(panel, YLineOfText(YTranslate("Name")), *name_);
    connect(*name_);
    // This and the number controls below are bound to fields of shown_, whose address is fixed.
    // Bound to an element of the areas, they would point to the wrong place after a new selection
    // or a deletion.
    auto& color = panel.Add<YColorSelectButton>("Color", &shown_.color);
    color.SetHelp(YTranslate("<name>Color</name> defines the color of the area."));
    AddWithLabel(panel, YLineOfText(YTranslate("Color")), color);
    connect(color);

    panel.AddLayout<YLayoutGrid>(4);
    const auto [lowest, highest] = kYAudibleLogRange;
    // The values are base-10 logarithms of the frequency: the defaults 2.0 and 3.0 mean 100 Hz and
    // 1000 Hz. Min isn't kept below Max here; YAreasGraph::Paint sorts the two.
    connect(AddNumber<YValueFrequencyLog>(panel, "Min", "Min", &shown_.minimum, lowest, highest, 2.0,
                                          "<name>Min</name> defines the frequency at which the area begins."));
    connect(AddNumber<YValueFrequencyLog>(panel, "Max", "Max", &shown_.maximum, lowest, highest, 3.0,
                                          "<name>Max</name> defines the frequency at which the area ends."));
    connect(AddNumber<YValueNumber<int32_t>>(panel, "Row", "Row", &shown_.row, 0, 16, 0,
                                             "<name>Row</name> defines the first row that the area lies in."));
    // A height of at least 1 keeps an area from vanishing. With the row at most 16, areas set here
    // end no later than 16 + 16 = 32.
    connect(AddNumber<YValueNumber<int32_t>>(panel, "Height", "Height", &shown_.height, 1, 16, 1,
                                             "<name>Height</name> defines how many rows the area covers."));
}

// --- showing ---

YFrequencyAreas::Area* YAreasWindow::Selected() const {
    // Looked up afresh on each call, as adding or deleting can move the areas; don't keep the
    // pointer across either.
    return list_->GetSelected() < std::ssize(areas_.areas) ? &areas_.areas[list_->GetSelected()] : nullptr;
}

void YAreasWindow::Refresh() {
    YListBox::Items rows;
    for (const YFrequencyAreas::Area& area : areas_.areas) {
        auto row = std::make_unique<YStringListBoxItem>(area.name);
        row->features.has_check_box = true;
        row->SetCheck(area.state != 0);
        rows.Append(std::move(row));
    }
    list_->SetItems(std::move(rows));
    // Called directly, so that the properties match the new rows even if the selected index is the
    // same as before.
    ShowSelected();
}

void YAreasWindow::ShowSelected() {
    // With nothing selected, a default area with an empty name fills the controls, and the panel
    // is disabled below.
    shown_ = Selected() ? *Selected() : YFrequencyAreas::Area{.name = {}};
    // The edit keeps its own text instead of being bound to shown_, so it is filled here and read
    // back in OnAreaEdited.
    name_->SetText(shown_.name);
    properties_->SetEnabled(Selected() != nullptr);
    if (IsActualised()) Actualise();
}

// --- editing ---

void YAreasWindow::OnAreaEdited() {
    if (!Selected()) return;
    shown_.name = name_->GetText();
    // The check mark is changed through the list and doesn't reach shown_. Without this line, an
    // area selected while on and then unchecked would be switched on again by the next edit of its
    // name.
    shown_.state = Selected()->state;
    *Selected() = shown_;
    // Changes the text of the one row instead of calling Refresh, which would replace all rows at
    // each edit.
    list_->GetSelectedItem<YStringListBoxItem>()->text = shown_.name;
    list_->Invalidate();
    RaiseNotify();
}

void YAreasWindow::OnChecked() {
    // The handler isn't told which row was clicked, so it compares them all.
    for (int32_t i = 0; i < list_->Count(); ++i) {
        const bool checked = list_->GetItem(i).GetCheck() != 0;
        // Writes only where on and off differ, so a nonzero state other than 1 survives a click on
        // another row.
        if (checked != (areas_.areas[i].state != 0)) areas_.areas[i].state = checked;
    }
    RaiseNotify();
}

void YAreasWindow::AddArea() {
    areas_.areas.emplace_back();
    Refresh();
    // The new area is at the end of the list, and its row exists only after Refresh.
    list_->SetSelected(list_->Count() - 1);
    // Must precede the focus: it enables the panel and puts in the name that SelectAll then marks
    // for overtyping.
    ShowSelected();
    name_->SetFocus();
    name_->SelectAll();
    RaiseNotify();
}

void YAreasWindow::DeleteArea() {
    if (!Selected()) return;
    // The index is read before Refresh replaces the rows, while it still matches the areas.
    areas_.areas.erase(areas_.areas.begin() + list_->GetSelected());
    Refresh();
    RaiseNotify();
}
