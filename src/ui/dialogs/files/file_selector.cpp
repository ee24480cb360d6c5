#include "ui/dialogs/files/file_selector.h"

#include "base/core/boundary.h"
#include "base/streams/files/file_system.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/containers/splitter.h"
#include "ui/dialogs/files/directory_tree.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/files/file_list_box.h"

namespace {

constexpr int32_t kFewRows = 4, kManyRows = 16;
constexpr int32_t kRoomForNames = 260;

}  // namespace

YFileSelector::YFileSelector(YControl* parent, const YString& id, const YString& root_path, const YFileFilters* filters,
                             uint16_t selector_flags)
    : YPanel(parent, id), filters_(filters) {
    flags.use_parent_help = flags.accepts_dropped_files = true;
    YFileQuestion::AskSoon(root_path, [root_path] { return YFile::CreatePath(root_path), true; });

    YSplitter* const splitter = selector_flags & kYNoFolderTree ? nullptr : &Add<YSplitter>("splitter");
    YControl& holder = splitter ? static_cast<YControl&>(*splitter) : *this;
    holder.flags.use_parent_help = true;
    AddTree(holder, root_path, selector_flags);
    AddList(holder, selector_flags);
    if (splitter) {
        splitter->SetDimensions({2, 1});
        splitter->SetControl({0, 0}, tree_);
        splitter->SetControl({1, 0}, list_);
        SetClientControl(splitter);
    } else {
        tree_->SetVisible(false);
        SetClientControl(list_);
    }
    Refresh();
}

void YFileSelector::AddTree(YControl& parent, const YString& root_path, uint16_t selector_flags) {
    tree_ = &parent.Add<YDirectoryTreeControl>("DirectoryTree", root_path, (selector_flags & kYFolderIcons) != 0);
    tree_->flags.use_parent_help = true;
    tree_->min_visible_rows = kFewRows;
    if (selector_flags & kYFileCaptions) tree_->SetCaption(YTranslate("Directory tree"));
    if (selector_flags & kYFolderButtons) tree_->CreateButtons();

    tree_->OnSelectionChange.AddHandler<&YFileSelector::FollowTree>(*this);
    tree_->OnItemOpen.AddHandler(*this, [this] {  // closing moves the selection
        if (list_->GetDirectory() != GetDirectory()) FollowTree();
    });
    DirectoryChanged.AddForwardTo(OnNotify);
}

void YFileSelector::AddList(YControl& parent, uint16_t selector_flags) {
    const bool needless = selector_flags & kYNoIconsForOneExtension && !YGetOnlyExtension(filters_).IsEmpty();
    list_ = &parent.Add<YFileListBox>("FileList", selector_flags & kYFileIcons && !needless);
    list_->flags.use_parent_help = true;
    list_->min_visible_rows = kFewRows;
    if (selector_flags & kYFileCaptions) list_->SetCaption(YTranslate("Available files"));
    if (selector_flags & kYFileButtons) list_->CreateButtons();

    list_->OnSelectionChange.AddForwardTo(OnNotify);
    list_->OnFileChosen.AddForwardTo(FileSelected);
    list_->OnDoubleClick.AddHandler(*this, [this](const YOnClickParams& click) {
        if (list_->IsOnSelectedItem(click)) FileActivated.Post({.sender = this});
    });
}

void YFileSelector::EnlargeLists() {
    tree_->min_visible_rows = list_->min_visible_rows = kManyRows;
    list_->minimal_client_size.width = kRoomForNames;
}

YString YFileSelector::GetRootPath() const { return tree_->GetRootPath(); }

YString YFileSelector::GetDirectory() const { return tree_->GetSelectedPath(); }

YString YFileSelector::GetRelativePath() const { return tree_->GetSelectedRelativePath(); }

YString YFileSelector::GetSelectedFileName() const { return list_->GetSelectedFileName(); }

// --- moving about ---

void YFileSelector::Refresh(const YString& file_name) { list_->SetDirectory(GetDirectory(), filters_, file_name); }

void YFileSelector::FollowTree() {
    const bool same_folder = list_->GetDirectory() == GetDirectory();  // of which a deletion may have left a part
    if (!same_folder || !list_->IsWaiting()) Refresh(same_folder ? GetSelectedFileName() : YString());
    DirectoryChanged.Post({.sender = this});
}

void YFileSelector::SetRootPath(const YString& path) {
    tree_->StartAt(path);
    Refresh();
}

void YFileSelector::SetDirectory(const YString& relative_path, const YString& file_name) {
    tree_->SelectPath(relative_path);
    Refresh(file_name);
}

void YFileSelector::SetFilters(const YFileFilters* filters) {
    filters_ = filters;
    Refresh(GetSelectedFileName());
}

void YFileSelector::SelectFile(const YString& name) { list_->SelectFile(name); }

void YFileSelector::NavigateTo(const YString& folder, const YString& file_name) {
    tree_->SelectAbsolutePath(folder);
    const bool reached = GetDirectory() == folder;  // else a namesake would be taken for the file
    Refresh(reached ? file_name : YString());
    DirectoryChanged.Post({.sender = this});
    if (reached && !file_name.IsEmpty() && GetSelectedFileName() == file_name) FileSelected.Post({.sender = this});
}

bool YFileSelector::OnFilesDropped(const YStringList& paths) {
    if (paths.IsEmpty() || !IsEnabled()) return false;
    const YString path = paths.GetFirst();
    const auto show = [this, path](bool is_folder) {
        if (is_folder) return NavigateTo(path);
        NavigateTo(YFile::GetFolder(path), YFile::GetFileName(path));
    };
    const auto is_folder = [path] { return YFile::IsDirectory(path); };
    return YGuardBoundary(false, [&] { return drop_question_.Ask(path, is_folder, show), true; });
}

// --- state and help ---

void YFileSelector::LoadState(YXMLItem& state) {
    YLoadTreeThenList(
        *tree_, *list_, [&] { YPanel::LoadState(state); }, [this] { FollowTree(); });
}

const YString& YFileSelector::Description() {
    static constexpr YString kText =
        "File selector contains a directory tree you use to move across the file system. In many cases the range is "
        "limited to a subtree to maintain better organisation. Next to the tree you can see list of files present in "
        "selected directory. There is a splitter between both of them you can use to change size of both of the lists.";
    return kText;
}

void YFileSelector::GenerateDoc(YXMLItem& doc) {
    YPanel::GenerateDoc(doc);
    doc.SetAttribute("controlname", YTranslate("File selector"));
    doc.SetAttribute("control", YTranslate(Description()));
}
