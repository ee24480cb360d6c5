#pragma once

#include "base/streams/files/file_list.h"
#include "base/streams/files/file_question.h"
#include "ui/controls/basic/panel.h"
#include "ui/dialogs/files/file_selector_flags.h"

class YDirectoryTreeControl;
class YFileListBox;

// A folder tree, and beside it the files of the selected folder. OnNotify tells that either has another selection.
// A file that is dropped on it is shown.
class YFileSelector : public YPanel {
public:
    // The root is created when it is missing. The filters may be null; they live as long as they are in use.
    explicit YFileSelector(YControl* parent, const YString& id = {}, const YString& root_path = {},
                           const YFileFilters* filters = nullptr, uint16_t selector_flags = kYUsualFileSelector);

    // All are posted.
    YEvent<YOnNotifyParams> DirectoryChanged;
    YEvent<YOnNotifyParams> FileSelected;   // by the user: a click, a key or a drop
    YEvent<YOnNotifyParams> FileActivated;  // by a double click

    YDirectoryTreeControl& Tree() const { return *tree_; }
    YFileListBox& List() const { return *list_; }
    void EnlargeLists();

    YString GetRootPath() const;
    YString GetDirectory() const;
    YString GetRelativePath() const;  // of that folder, from the root
    YString GetSelectedFileName() const;

    void SetRootPath(const YString& path);
    void SetDirectory(const YString& relative_path, const YString& file_name = {});
    void SetFilters(const YFileFilters* filters);  // the selected file stays so, if they let it pass
    void SelectFile(const YString& name);
    void NavigateTo(const YString& folder, const YString& file_name = {});  // the folder's whole path
    void Refresh(const YString& file_name = {});

    bool OnFilesDropped(const YStringList& paths) override;
    void LoadState(YXMLItem& state) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

    static const YString& Description();

private:
    void AddTree(YControl& parent, const YString& root_path, uint16_t selector_flags);
    void AddList(YControl& parent, uint16_t selector_flags);
    void FollowTree();

    const YFileFilters* filters_;
    YDirectoryTreeControl* tree_ = nullptr;
    YFileListBox* list_ = nullptr;
    YFileQuestion drop_question_;
};
