#pragma once

#include "base/streams/files/file_list.h"
#include "base/streams/files/file_question.h"
#include "ui/controls/rows/list_box.h"

class YButton;

// A file's row. Its text is what the list shows of its name.
class YFileListBoxItem : public YStringListBoxItem {
public:
    YFileListBoxItem(YString name, YString text) : YStringListBoxItem(std::move(text)), name(std::move(name)) {}

    YString name;
};

// The regular files of a folder that pass some filters, sorted. Where the filters know a single extension, names are
// shown and typed without it.
class YFileListBox : public YListBox {
public:
    // Files have no icons on this system; `icons` only gives the rows the height of a folder tree's.
    explicit YFileListBox(YControl* parent, const YString& id = {}, bool icons = true);

    // Posted when a file's row is pressed or a key moves to it. A press below the files only selects the last.
    YEvent<YOnNotifyParams> OnFileChosen;

    void CreateButtons();  // "Rename" and "Delete" below the rows, disabled while there are none

    // The filters may be null. The list is disabled while there is nothing to show: the folder can't be read, or hasn't
    // answered yet.
    void SetDirectory(const YString& folder, const YFileFilters* filters, const YString& selected_file);
    const YString& GetDirectory() const { return folder_; }
    bool IsWaiting() const { return question_.IsOpen(); }  // for the folder to answer

    void SelectFile(const YString& name);  // when it is there

    // Empty in an empty list.
    YString GetSelectedFileName() const;
    YString GetSelectedFilePath() const;
    YString GetSelectedText() const;

    int32_t FindItem(const YString& name) const;  // exactly, else whatever the case; -1: none

    void Invalidate() override;  // the buttons follow the rows
    void LoadFromXml(YXMLItem& element) override { LoadListAttributes(element); }

private:
    using Entries = std::vector<YFile::DirectoryEntry>;

    void SelectByMouse(const YSystemEvent& event, int32_t index) override;
    void ShowFiles(const std::optional<Entries>& files);
    std::unique_ptr<YFileListBoxItem> MakeItem(const YString& name) const;
    void OnRenameClick();
    void OnDeleteClick();

    YString folder_;
    YString only_extension_;
    YString awaited_file_;
    YFileQuestion question_;
    YButton *rename_button_ = nullptr, *delete_button_ = nullptr;
};

YString YGetOnlyExtension(const YFileFilters* filters);                    // empty unless they have exactly one
YString YWithExtension(const YString& name, const YString& extension);     // both leave the name alone for an empty one
YString YWithoutExtension(const YString& name, const YString& extension);  // and this one for any other
