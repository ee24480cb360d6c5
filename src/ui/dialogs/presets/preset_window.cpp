#include "ui/dialogs/presets/preset_window.h"

#include "base/core/text/format.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/containers/splitter.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/presets/preset_folder_tree.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/windows.h"

namespace {

constexpr YSize kListSize{150, 300};
constexpr int32_t kInformationHeight = 80;
constexpr int32_t kColumnGap = 10;

enum class Needs { Nothing, Folder, Preset, NamedPreset };  // a folder: one other than the root

struct PresetRow : YListBoxItem {
    PresetRow(YContent entry, const YXMLItem& its_preset) : YListBoxItem(std::move(entry)), preset(its_preset) {}

    const YXMLItem& preset;
};

bool HasNames(const YXMLItem& root) {
    const YXMLItem* first = root.FindSubItem(kYPresetElement);
    return first && YIsNamedPreset(*first);
}

}  // namespace

struct YPresetWindow::Button {
    YString id, text;
    YStdIcon icon;
    Command command;
    Needs needs;
    YString help;
};

YPresetWindow::YPresetWindow(YControl& parent, YPresetManager& manager, YPresetPreview preview)
    : YWindow(&parent, "Presets_" + manager.Name(), YTranslate("Presets")),
      manager_(manager),
      preview_(std::move(preview)),
      presets_(manager.Library().Read()) {
    SetHelp(YTranslate("<name>Preset management window</name> provides management for your presets."));
    const bool with_names = HasNames(presets_->root);

    auto& splitter = Add<YSplitter>("splitter");
    splitter.SetDimensions({2, 1});
    SetClientControl(&splitter);
    AddFolderTree(splitter);
    AddPresetList(splitter, with_names);
    splitter.SetControl({0, 0}, tree_);
    splitter.SetControl({1, 0}, list_);
    YCloseButtonBar{*this};
    if (with_names) AddInformationField();
    YWindows::Get().OnStyleChange.AddHandler<&YPresetWindow::ListPresets>(*this);

    tree_->FillTree(presets_->root);
    ListPresets();
    SelectCurrentPreset();
}

void YPresetWindow::AddFolderTree(YControl& parent) {
    // clang-format off
    static const Button kUpperRow[] = {
        {"add", "Add", YStdIcon::Add, &YPresetWindow::OnAddFolder, Needs::Nothing,
         "<name><img icon=add> Add button</name> creates a new folder in the tree"},
        {"rename", "Rename", YStdIcon::Pencil, &YPresetWindow::OnRenameFolder, Needs::Folder,
         "<name><img icon=pencil> Rename button</name> lets you rename selected folder."},
        {"delete", "Delete", YStdIcon::Delete, &YPresetWindow::OnDeleteFolder, Needs::Folder,
         "<name><img icon=delete> Delete button</name> deletes the folder including all presets and subfolders in it."},
    };
    static const Button kLowerRow[] = {
        {"export", "Export", YStdIcon::Export, &YPresetWindow::ExportDirectory, Needs::Nothing,
         "<name><img icon=export> Export button</name> lets you export the selected folder including all presets and "
         "subfolder into a file, which you can then transfer to any computer."},
        {"import", "Import", YStdIcon::Import, &YPresetWindow::ImportDirectory, Needs::Nothing,
         "<name><img icon=import> Import button</name> lets you import a file containing presets and folders and add "
         "it to selected folder. Note that all contents of the specified folder are first deleted and then the "
         "selected file is imported including all presets and subfolders."},
    };
    // clang-format on

    tree_ = &parent.Add<YPresetFolderTree>("tree");
    tree_->SetCaption(YTranslate("Folders"), YCaptionType::Small);
    tree_->layout_ratio.width = 1;
    tree_->flags.upper_case_text = false;
    tree_->SetHelp(YTranslate(
        "<name>Folders tree</name> lets you organize your presets into any number of folders. Use the buttons in the "
        "bottom to create, rename or delete subfolders. Note that these are not actual files & folders, but records in "
        "the preset database."));
    tree_->OnSelectionChange.AddHandler<&YPresetWindow::ListPresets>(*this);
    tree_->OnItemOpen.AddHandler<&YPresetWindow::ListPresets>(*this);  // closing moves the selection
    AddButtonRow(*tree_, kLowerRow);
    AddButtonRow(*tree_, kUpperRow);
}

void YPresetWindow::AddPresetList(YControl& parent, bool with_names) {
    // clang-format off
    static const Button kRow[] = {
        {"load", "Load", YStdIcon::Load, &YPresetWindow::OnLoadPreset, Needs::Preset,
         "<name><img icon=load> Load button</name> loads specified preset. Note that you can do the same thing by "
         "double-clicking the preset item or pressing enter key."},
        {"loadrandom", "", YStdIcon::Randomize, &YPresetWindow::OnLoadRandomPreset, Needs::Preset,
         "<name><img icon=randomize> Randomize button</name> selects a random preset from current folder and loads. "
         "This way you can quickly browse the presets in the folder in completely random order."},
        {"add", "Add", YStdIcon::Add, &YPresetWindow::OnAddPreset, Needs::Nothing,
         "<name><img icon=add> Add button</name> creates a new preset using current settings."},
        {"rename", "Rename", YStdIcon::Pencil, &YPresetWindow::OnRenamePreset, Needs::NamedPreset,
         "<name><img icon=pencil> Rename button</name> lets you rename the selected preset."},
        {"replace", "Replace", YStdIcon::Replace, &YPresetWindow::OnReplacePreset, Needs::Preset,
         "<name><img icon=replace> Replace button</name> replaces the selected preset by current settings."},
        {"delete", "Delete", YStdIcon::Delete, &YPresetWindow::OnDeletePreset, Needs::Preset,
         "<name><img icon=delete> Delete button</name> deletes the specified preset."},
    };
    // clang-format on

    list_ = &parent.Add<YListBox>("listbox");
    list_->SetCaption(YTranslate("Presets"), YCaptionType::Small);
    list_->SetItemHeight(0);
    list_->SetComputeColumnCount(true);
    list_->minimal_client_size = kListSize;
    list_->item_movable = true;
    list_->SetHelp(YTranslate(
        "<name>Presets list</name> contains all presets available in selected folder. <control>Double-click</control> "
        "or a preset or use <control>Load</control> button to load a preset. Use buttons in the bottom of the list to "
        "perform additional changes. Note that these are not actual files & folders, but records in the preset "
        "database."));
    AddButtonRow(*list_, kRow, with_names);
    list_->SetFocus();

    const auto load = [this] { Run([this] { OnLoadPreset(); }); };
    list_->OnSelectionChange.AddHandler<&YPresetWindow::ShowPresetInfo>(*this);
    list_->OnItemActivate.AddHandler(*this, load);
    list_->OnDoubleClick.AddHandler(*this, [this, load](const YOnClickParams& click) {
        if (list_->IsOnSelectedItem(click)) load();
    });
    list_->OnItemMoveEnd.AddHandler(
        *this, [this](const YOnItemParams<YPoint>& move) { Run([&] { OnPresetsMoved(move.item.x, move.item.y); }); });
}

void YPresetWindow::AddInformationField() {
    information_ = &AddLayout<YLayoutBottom>().Add(Add<YMultiLineEdit>("info"));
    information_->SetCaption(YTranslate("Preset information"), YCaptionType::Small);
    information_->flags.collapsable = true;
    information_->SetCollapsed(true);
    information_->SetReadOnly(true);
    information_->minimal_client_size.height = kInformationHeight;
    information_->SetHelp(
        YTranslate("<name>Preset information</name> field contains optional information about the preset, which you "
                   "can edit when creating or renaming the preset."));
}

void YPresetWindow::AddButtonRow(YControl& parent, std::span<const Button> buttons, bool with_names) {
    parent.AddLayout<YLayoutBottom>();
    for (const Button& row : buttons) {
        if (row.needs == Needs::NamedPreset && !with_names) continue;
        const bool icon_only = row.text.IsEmpty();
        YButton& button =
            YAddListButton(parent, row.id, icon_only ? YContent(row.icon) : YContent(YTranslate(row.text), row.icon));
        if (icon_only) button.layout_ratio.width = 0;
        button.SetHelp(YTranslate(row.help));
        button.OnButtonClick.AddHandler(*this, [this, &row] { Run([&] { (this->*row.command)(); }); });
        if (row.needs == Needs::Nothing) continue;
        auto& dependent_buttons = row.needs == Needs::Folder ? needing_folder_ : needing_preset_;
        dependent_buttons.push_back(&button);
    }
}

// --- what is shown ---

void YPresetWindow::Reload() {
    const auto earlier = std::exchange(presets_, manager_.Library().Read());
    tree_->Follow(presets_->root);
    ListPresets();
}

void YPresetWindow::ListPresets() {
    const YXMLItem& folder = tree_->SelectedFolder();
    YMeasuringDrawer drawer(*list_);
    YListBox::Items rows;
    int32_t widest = 0;
    for (const YXMLItem* preset : YPresetsIn(folder)) {
        if (!preview_.paint && !YIsNamedPreset(*preset)) continue;
        auto row = std::make_unique<PresetRow>(YMakePresetEntry(*preset, preview_, *this), *preset);
        widest = std::max(widest, row->content.ComputeSize(drawer).width);
        rows.Append(std::move(row));
    }

    const YPresetPlace place(folder);
    if (std::exchange(listed_, place) != place) list_->Clear();
    const int32_t selected = list_->GetSelected();
    list_->SetColumnWidth(widest + kColumnGap);
    list_->SetItems(std::move(rows));
    list_->SetSelected(list_->IsValidIndex(selected) ? selected : 0);
    for (YControl* button : needing_folder_) button->SetEnabled(folder.Parent() != nullptr);
    for (YControl* button : needing_preset_) button->SetEnabled(list_->Count() > 0);
    ShowPresetInfo();
}

void YPresetWindow::ShowPresetInfo() {
    if (information_ && SelectedPreset()) information_->SetText(SelectedPreset()->GetAttribute("info"));
}

void YPresetWindow::SelectCurrentPreset() {
    const YXMLItem* current = CurrentPreset();
    if (!current) return;
    if (current->Parent() != &tree_->SelectedFolder()) ShowFolder(current->Parent());
    SelectRowOf(current);
}

void YPresetWindow::SelectRowOf(const YXMLItem* preset) {
    for (int32_t row = 0; row < list_->Count(); ++row) {
        if (PresetInRow(row) == preset) list_->SetSelected(row);
    }
    ShowPresetInfo();
}

void YPresetWindow::ShowFolder(const YXMLItem* folder) {
    if (folder && tree_->SelectFolder(*folder)) ListPresets();
}

const YXMLItem* YPresetWindow::PresetInRow(int32_t row) const {
    return list_->IsValidIndex(row) ? &list_->GetItem<PresetRow>(row).preset : nullptr;
}

const YXMLItem* YPresetWindow::SelectedPreset() const { return PresetInRow(list_->GetSelected()); }

const YXMLItem* YPresetWindow::CurrentPreset() const {
    const YPresetList all = YCollectPresets(presets_->root);
    const int32_t current = manager_.FindCurrentPreset(all);
    return current < 0 ? nullptr : all[current];
}

void YPresetWindow::LoadState(YXMLItem& state) {
    YLoadTreeThenList(
        *tree_, *list_, [&] { YWindow::LoadState(state); }, [this] { ListPresets(); });
    if (information_) information_->SetText({});
    ShowPresetInfo();
    SelectCurrentPreset();
}
