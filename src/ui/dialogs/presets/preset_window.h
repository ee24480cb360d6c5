#pragma once

#include <span>

#include "base/presets/preset_manager.h"
#include "ui/dialogs/presets/preset_preview.h"
#include "ui/gui/control/control.h"

class YEdit;
class YListBox;
class YPresetFolderTree;

// Where the user manages one owner's presets: folders on the left, the presets of one of them on the right.
// It shows the file as it was last read. Each command that changes something does so in the file as it is by then, and
// reads it again, so that what other instances have saved meanwhile is kept and appears.
class YPresetWindow : public YWindow {
public:
    YPresetWindow(YControl& parent, YPresetManager& manager, YPresetPreview preview);

    void LoadState(YXMLItem& state) override;

private:
    using Command = void (YPresetWindow::*)();
    struct Button;

    void AddFolderTree(YControl& parent);
    void AddPresetList(YControl& parent, bool with_names);
    void AddInformationField();
    void AddButtonRow(YControl& parent, std::span<const Button> buttons, bool with_names = false);

    void Reload();
    void ListPresets();
    void ShowPresetInfo();
    void SelectCurrentPreset();
    void SelectRowOf(const YXMLItem* preset);
    const YXMLItem* PresetInRow(int32_t row) const;  // null when there is no such row
    const YXMLItem* SelectedPreset() const;
    const YXMLItem* CurrentPreset() const;  // the one that the settings came from; null when it isn't there

    // --- preset_window_commands.cpp ---

    void Run(const std::function<void()>& command);  // and shows what went wrong
    // Under the name of the preset or folder that is at stake. False also when this window has gone meanwhile.
    bool Confirm(const YXMLItem& element, const YString& question, bool yes_is_default = true);
    bool AskFolderName(const YString& prompt, YString& name);
    std::optional<YString> AskDirectoryFile(bool save, const YString& title);
    // `alter` gets the element as it is in the file, and answers with one that it leaves there. The answer is that
    // element in the new reading, or null when somebody else has removed it already.
    const YXMLItem* Change(const YXMLItem& element, const std::function<YXMLItem&(YXMLItem&)>& alter);
    void ShowFolder(const YXMLItem* folder);
    void MakeCurrent(const YXMLItem* preset);

    void OnAddFolder();
    void OnRenameFolder();
    void OnDeleteFolder();
    void ExportDirectory();
    void ImportDirectory();

    void OnLoadPreset();
    void OnLoadRandomPreset();
    void OnAddPreset();
    void OnRenamePreset();
    void OnReplacePreset();
    void OnDeletePreset();
    void OnPresetsMoved(int32_t from, int32_t to);

    YPresetManager& manager_;
    const YPresetPreview preview_;
    std::shared_ptr<YPresetLibrary::Contents> presets_;  // rows point into it
    YString damaged_copy_;                               // until the user has been told

    YPresetFolderTree* tree_ = nullptr;
    YListBox* list_ = nullptr;
    YPresetPlace listed_;           // the folder whose presets are in the list
    YEdit* information_ = nullptr;  // only where presets have names
    std::vector<YControl*> needing_folder_, needing_preset_;
};
