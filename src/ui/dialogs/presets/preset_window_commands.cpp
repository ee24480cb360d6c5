// What the buttons of the preset window do. Questions come before the change, since the file is locked during it.

#include "base/core/random.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/rows/list_box.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/files/file_dialog.h"
#include "ui/dialogs/presets/preset_folder_tree.h"
#include "ui/dialogs/presets/preset_prompts.h"
#include "ui/dialogs/presets/preset_window.h"

namespace {

YXMLItem& DeleteFromFolder(YXMLItem& element) {
    YXMLItem& folder = *element.Parent();
    element.Delete();
    return folder;
}

}  // namespace

void YPresetWindow::Run(const std::function<void()>& command) {
    const YWeak alive(this);
    const auto shown = presets_;  // the command holds its elements across dialogs and changes
    YRunCommand(*this, command);
    if (alive) YReportDamagedPresets(std::exchange(damaged_copy_, {}), IsOSWindowVisible() ? this : GetOwnerWindow());
}

bool YPresetWindow::Confirm(const YXMLItem& element, const YString& question, bool yes_is_default) {
    const YWeak alive(this);
    const YString name = element.Parent() ? element.GetAttribute("name") : YTranslate("All presets");
    return YMessageDialogWindow::AskQuestion(YLineOfText(question), this, yes_is_default, name) && alive;
}

const YXMLItem* YPresetWindow::Change(const YXMLItem& element, const std::function<YXMLItem&(YXMLItem&)>& alter) {
    YPresetPlace place(element);
    try {
        damaged_copy_ =
            manager_.Library().Change([&](YXMLItem& root) { place = YPresetPlace(alter(place.Require(root))); });
    } catch (const YException&) {
        Reload();
        throw;
    }
    Reload();
    return place.Find(presets_->root);
}

// --- folders ---

bool YPresetWindow::AskFolderName(const YString& prompt, YString& name) {
    const YWeak alive(this);
    return YEditTextDialog::EditText(YLineOfText(prompt), name, this) && alive;
}

void YPresetWindow::OnAddFolder() {
    YString name = YTranslate("New folder ");
    if (!AskFolderName(YTranslate("Enter name of the new folder"), name)) return;
    ShowFolder(Change(tree_->SelectedFolder(), [&](YXMLItem& parent) -> YXMLItem& {
        YXMLItem& folder = *parent.AddSubItem(kYFolderElement);
        folder.SetAttribute("Name", name);
        return folder;
    }));
}

void YPresetWindow::OnRenameFolder() {
    const YXMLItem& selected = tree_->SelectedFolder();
    YString name = YGetPresetFolderName(selected);
    if (!selected.Parent() || !AskFolderName(YTranslate("Enter new name of the folder"), name)) return;
    ShowFolder(Change(selected, [&](YXMLItem& folder) -> YXMLItem& {
        folder.SetAttribute("Name", name);
        return folder;
    }));
}

void YPresetWindow::OnDeleteFolder() {
    const YXMLItem& selected = tree_->SelectedFolder();
    if (selected.Parent() &&
        Confirm(selected,
                YTranslate("Are you sure you want to delete selected folder including all presets and subfolders?"))) {
        ShowFolder(Change(selected, DeleteFromFolder));
    }
}

std::optional<YString> YPresetWindow::AskDirectoryFile(bool save, const YString& title) {
    const YWeak alive(this);
    const YFileFilters filters = YMakeFileFilters(YTranslate("Preset directories"), "ypresets");
    const auto path = YFileDialog("ExportPresets", save, title, &filters, {}).Ask(this);
    return alive ? path : std::nullopt;
}

void YPresetWindow::ExportDirectory() {
    const auto path = AskDirectoryFile(true, YTranslate("Export preset directory"));
    if (!path) return;
    const std::shared_ptr<const YXMLItem> folder(presets_, &tree_->SelectedFolder());
    YSaveChosenFile(*this, *path, [folder](YStream& file) {
        YXMLItem exported;
        exported.Assign(*folder);
        YRemoveHistory(exported, YThread::EndIfAskedToStop);
        exported.SaveToStream(file, false);
    });
}

void YPresetWindow::ImportDirectory() {
    const auto path = AskDirectoryFile(false, YTranslate("Import preset directory"));
    if (!path) return;
    const YWeak alive(this);
    const YString task = YTranslate("Loading the file...");
    const auto imported = YLoadInBackground(task, *this, [task, path = *path](const YReportProgress& report) {
        const auto folder = std::make_shared<YXMLItem>();
        YLoadPresetDirectory(path, *folder, [&] { report(task, 0); });
        return folder;
    });
    if (!alive) return;
    const YString question = YTranslate(
        "This function will replace remove all presets in selected directory and replace them with presets loaded from "
        "the file. Are you sure you want to continue?");
    // A second Enter for the file dialog answers before the user has read it.
    const bool loses_nothing = tree_->SelectedFolder().SubItems().IsEmpty();
    if (!Confirm(tree_->SelectedFolder(), question, loses_nothing)) return;
    tree_->GetSelected()->features.open = true;  // its new folders are to be seen
    Change(tree_->SelectedFolder(), [&](YXMLItem& folder) -> YXMLItem& {
        while (!folder.SubItems().IsEmpty()) folder.RemoveSubItemAt(folder.SubItems().Count() - 1);
        folder.CopyFrom(*imported);
        return folder;
    });
}

// --- presets ---

void YPresetWindow::MakeCurrent(const YXMLItem* preset) {
    SelectRowOf(preset);
    if (!preset) return;
    manager_.SetCurrentPreset(*preset);
    manager_.OnCurrentPresetEdited.Raise({.sender = &manager_});
}

void YPresetWindow::OnLoadPreset() {
    const YXMLItem* preset = SelectedPreset();
    if (preset && !manager_.LoadPreset(*preset)) YThrowPresetRefused();
}

void YPresetWindow::OnLoadRandomPreset() {
    if (list_->Count() == 0) return;
    list_->SetSelected(static_cast<int32_t>(YRandomGenerator::Next()) % list_->Count());
    ShowPresetInfo();
    OnLoadPreset();
}

void YPresetWindow::OnAddPreset() {
    const YWeak alive(this);
    YXMLItem preset(kYPresetElement);
    if (!preview_.paint && !YAskNewPresetName(preset, tree_->SelectedFolder(), list_->Count(), this)) return;
    if (!alive || !manager_.FillPreset(preset)) return;
    MakeCurrent(
        Change(tree_->SelectedFolder(), [&](YXMLItem& folder) -> YXMLItem& { return YAddPreset(folder, preset); }));
    EndModal(YModalValue::Cancel);
}

void YPresetWindow::OnRenamePreset() {
    const YWeak alive(this);
    const YXMLItem* selected = SelectedPreset();
    if (!selected) return;
    YString name = YGetPresetName(*selected), information = selected->GetAttribute("info");
    if (!YEditTextDialog::EditNameAndInfo(YLineOfText(YTranslate("Rename preset")), name, YTranslate("Information"),
                                          information, this) ||
        !alive) {
        return;
    }
    const bool is_current = selected == CurrentPreset();
    const YXMLItem* renamed = Change(*selected, [&](YXMLItem& preset) -> YXMLItem& {
        preset.SetAttribute("name", name);
        preset.SetAttribute("info", information);
        return preset;
    });
    if (is_current) {
        MakeCurrent(renamed);
    } else {
        SelectRowOf(renamed);
    }
}

void YPresetWindow::OnReplacePreset() {
    const YXMLItem* selected = SelectedPreset();
    if (!selected || !Confirm(*selected, YTranslate("Are you sure you want to replace selected preset?"))) return;
    YXMLItem settings(kYPresetElement);
    const bool stored = manager_.StorePreset(settings);
    MakeCurrent(Change(*selected, [&](YXMLItem& preset) -> YXMLItem& {
        if (stored) YReplacePresetSettings(preset, settings);
        return preset;
    }));
    EndModal(YModalValue::Cancel);
}

void YPresetWindow::OnDeletePreset() {
    const YXMLItem* selected = SelectedPreset();
    if (!selected || !Confirm(*selected, YTranslate("Are you sure you want to delete selected preset?"))) return;
    const int32_t row = list_->GetSelected();
    Change(*selected, DeleteFromFolder);
    list_->SetSelected(std::min(row, list_->Count() - 1));
    ShowPresetInfo();
}

// The list has moved its rows already.
void YPresetWindow::OnPresetsMoved(int32_t from, int32_t to) {
    const YXMLItem* moved = PresetInRow(to);
    const YXMLItem* passed_last = PresetInRow(to > from ? to - 1 : to + 1);
    if (from == to || !moved || !passed_last) return;
    const YPresetPlace displaced(*passed_last);
    SelectRowOf(Change(*moved, [&](YXMLItem& preset) -> YXMLItem& {
        YMovePreset(preset, displaced.Require(YRootOf(preset)));
        return preset;
    }));
}
