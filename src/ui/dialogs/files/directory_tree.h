#pragma once

#include "ui/controls/popup.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/dialogs/files/directory_item.h"

// Browses the folders below a root; the empty root is the whole computer, and starts at the user's home. Relative paths
// lead from the root, so under the empty one they are whole paths.
class YDirectoryTreeControl : public YTreeControl {
public:
    explicit YDirectoryTreeControl(YControl* parent, const YString& id = {}, const YString& root_path = {},
                                   bool show_icons = true);

    // "Create", "Rename" and "Delete" below the rows. Under the empty root also a menu of places to start from.
    void CreateButtons();

    YString GetRootPath() const { return GetRoot() ? GetPathOf(GetRoot()) : YString(); }
    void SetRootPath(const YString& path, bool notify = false);  // posts OnNotify and OnSelectionChange
    void StartAt(const YString& path, bool notify = false);      // the same, and the root's row shows the path
    YContent GetRootContent() const { return GetRoot()->content; }
    void SetRootContent(YContent content);

    YString GetPathOf(const Item* item) const;  // null stands for the root
    static YString GetRelativePathOf(const Item* item);
    YString GetSelectedPath() { return GetPathOf(GetSelected()); }
    YString GetSelectedRelativePath() { return GetRelativePathOf(GetSelected()); }

    // All three go as far down the path as it exists. Where a folder on it answers late, a selection goes on then, unless
    // the user has chosen another meanwhile.
    Item* FindItem(const YString& relative_path);
    void SelectPath(const YString& relative_path, bool notify = false);
    void SelectAbsolutePath(const YString& path, bool notify = false);  // the root for one outside it

    void LoadFromXml(YXMLItem& element) override { LoadTreeAttributes(element); }
    bool OnMessage(const YSystemEvent& event) override;

private:
    YDirectoryTreeDynamic* FolderAt(const YString& path);  // null unless that very one is in the tree
    bool CanRemoveSelected();
    void UpdateButtons();

    void OnCreateClick();
    void OnRenameClick();
    void OnDeleteClick();
    void OnRootClick();

    const bool show_icons_;
    YWeak<YControl> create_button_, rename_button_, delete_button_;
    YString path_of_buttons_;
    YFileQuestion removable_question_;
    YPopup root_menu_;
};
