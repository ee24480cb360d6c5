/*
 * Translates between paths and the items of a lazily listed tree. A path is followed name by name
 * as far as items exist; if the last one reached is still being listed, the selection resumes when
 * its children arrive. Replacing the root discards the items, so paths rather than item pointers
 * should be kept across such a change.
 */
#include "ui/dialogs/files/directory_tree.h"

#include "base/core/boundary.h"
#include "base/streams/files/file_system.h"
#include "ui/dialogs/files/file_commands.h"

namespace {

YContent RootCaption(YString text) {
    YContent caption = YRowItem::LeftAligned(std::move(text));
    caption.Edit().font = YStdFont::Italic;
    return caption;
}

}  // namespace

YDirectoryTreeControl::YDirectoryTreeControl(YControl* parent, const YString& id, const YString& root_path,
                                             bool show_icons)
    : YTreeControl(parent, id), show_icons_(show_icons) {
    flags.upper_case_text = false;  // names may differ in nothing else
    if (show_icons) RaiseItemHeight(kYRowHeightWithIcons);
    SetRootPath(root_path);
    if (!root_path.IsEmpty()) return;
    // Finding the home folder may fail; the tree then simply stays at its root.
    YGuardBoundary([this] { SelectPath(YFile::GetSystemPath(YSystemFolder::UserProfile)); });
    if (Item* home = GetSelected()) home->features.open = true;
    Invalidate();
}

bool YDirectoryTreeControl::OnMessage(const YSystemEvent& event) {
    root_menu_.Observe(event);
    return YTreeControl::OnMessage(event);
}

// --- the root ---

void YDirectoryTreeControl::SetRootPath(const YString& path, bool notify) {
    auto root = std::make_unique<YDirectoryTreeDynamic>(YFile::GetAbsolutePath(path), show_icons_);
    root->features.open = true;
    root->content = RootCaption(YTranslate("Root"));
    // The buttons are updated after the new root is in place, since they depend on the selected
    // path and on the root.
    SetRoot(std::move(root));
    UpdateButtons();
    if (!notify) return;
    PostNotify();
    OnSelectionChange.Post({.sender = this});
}

void YDirectoryTreeControl::StartAt(const YString& path, bool notify) {
    SetRootPath(path, notify);
    // Must follow SetRootPath, whose new root comes with the caption "Root". The empty path keeps
    // that one.
    if (!path.IsEmpty()) SetRootContent(RootCaption(path));
}

void YDirectoryTreeControl::SetRootContent(YContent content) {
    GetRoot()->content = std::move(content);
    RepaintRows();
}

// --- paths ---

YString YDirectoryTreeControl::GetPathOf(const Item* item) const {
    return item ? static_cast<const YDirectoryTreeDynamic*>(item)->GetPath() : GetRootPath();
}

YString YDirectoryTreeControl::GetRelativePathOf(const Item* item) {
    return item ? static_cast<const YDirectoryTreeDynamic*>(item)->GetRelativePath() : YString();
}

YTreeControlItem* YDirectoryTreeControl::FindItem(const YString& relative_path) {
    YStringList names;
    relative_path.Split(u'/', names);
    // The computer's only child is "/", so "/home/ann" is looked up as "/", "home", "ann".
    if (GetRootPath().IsEmpty() && !relative_path.IsEmpty()) names.InsertAt(0, "/");
    Item* item = GetRoot();
    for (const YString& name : names) {
        Item* child = item ? item->FindChild(name) : nullptr;
        // A missing name ends the walk at the deepest folder found: "a/b/c" without "c" gives the
        // item of "b".
        if (!child) break;
        item = child;
    }
    return item;
}

YDirectoryTreeDynamic* YDirectoryTreeControl::FolderAt(const YString& path) {
    Item* item = FindItem(YFile::GetRelativePath(path, GetRootPath()));
    // FindItem may have stopped at a folder above, which the comparison of whole paths rules out.
    return GetPathOf(item) == path ? static_cast<YDirectoryTreeDynamic*>(item) : nullptr;
}

void YDirectoryTreeControl::SelectPath(const YString& relative_path, bool notify) {
    Item* item = FindItem(relative_path);
    if (!item) return;
    OpenAncestors(*item);
    SetSelected(item, notify);
    EnsureVisible(item);
    UpdateButtons();
    // If "b" in "a/b/c" is still being listed, "b" is selected now and the whole search repeated
    // once its children are there. This may happen again at each level, and it ends when the
    // folder reached has no open question. The later rounds always notify, since the selection
    // moves after the caller has returned.
    static_cast<YDirectoryTreeDynamic*>(item)->OnceListed([=, this] {
        if (GetSelected() == item) SelectPath(relative_path, true);
    });
}

void YDirectoryTreeControl::SelectAbsolutePath(const YString& path, bool notify) {
    const YString relative = YFile::GetRelativePath(path, GetRootPath());
    // A relative path that still begins with "/" has nothing in common with the root: for "/etc"
    // under "/data" the root is selected. Under the empty root each whole path begins that way, so
    // the test is left out.
    const bool shares_nothing = !GetRootPath().IsEmpty() && relative.Find("/") == 0;
    SelectPath(shares_nothing ? YString() : relative, notify);
}
