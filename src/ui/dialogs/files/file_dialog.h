#pragma once

#include <optional>

#include "base/streams/files/file_list.h"
#include "base/streams/files/file_question.h"
#include "ui/controls/popup.h"
#include "ui/dialogs/files/file_selector_flags.h"
#include "ui/gui/control/control.h"

class YButton;
class YEdit;
class YFileSelector;

// Asks for a file to load or to save. Opening it, and telling why that failed, is the caller's business.
//
//     const YFileFilters filters = YMakeFileFilters("Audio files", "wav;mp3;flac");
//     YFileDialog dialog("AudioFileAnalysis", false, "Select a file", &filters, "");
//     if (const auto path = dialog.Ask(&editor)) Analyse(*path);
//
// Each name has a state file of its own, so every kind of file reopens in its own last folder. The user can't leave the
// root folder, which is created when it is missing; an empty root is the whole computer.
class YFileDialog : public YControl {
public:
    // The filters may be null, and outlive the dialog.
    YFileDialog(const YString& name, bool save, const YString& title, const YFileFilters* filters,
                const YString& root_path, uint16_t selector_flags = kYUsualFileSelector);

    bool confirm_overwrite = true;

    std::optional<YString> Ask(YControl* owner);  // ShowModal, then GetFilePath; none when it was cancelled

    YString GetFileName() const;  // for saving, with the filter's extension if it has just one
    YString GetFilePath() const;
    YString GetRelativeFilePath() const;  // both from the root
    YString GetRelativePath() const;
    YString GetRootPath() const;

    void SetFileName(const YString& name);               // wins over the stored one
    void ChangeDirectory(const YString& relative_path);  // tells the user when it can't be read

    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

protected:
    YControl& CustomArea() const { return *custom_; }  // above OK and Cancel, for derived dialogs

private:
    void AddPathRow(bool visible);
    void AddSelector(const YString& root_path, uint16_t selector_flags);
    void AddBottomRows(bool save);

    int32_t FilterCount() const { return filters_ ? filters_->Count() : 0; }
    YString GetFilterText(int32_t index) const;
    void ApplyFilter(int64_t index);
    void OnFilterClick();

    void ShowPath();
    void ShowFileName(const YString& name);
    void TakeSelectedFileName();
    void OnOkClick();
    void Accept(const YString& path, bool exists, bool is_folder);
    void OpenFolder(const YString& path);

    const YFileFilters* const filters_;
    const bool may_leave_root_;
    int32_t filter_index_ = 0;
    YFileFilters current_filter_;

    YEdit* path_edit_ = nullptr;
    YFileSelector* selector_ = nullptr;
    YEdit* name_edit_ = nullptr;  // only for saving
    YButton* filter_button_ = nullptr;
    YControl* custom_ = nullptr;
    YPopup filter_menu_;
    YFileQuestion question_;                // about the path that was entered or chosen
    YEvent<YOnStringParams> inaccessible_;  // the box waits until the dialog is there to be its owner
};

// One filter; the extensions are separated by ";".
YFileFilters YMakeFileFilters(const YString& name, const YString& extensions);
