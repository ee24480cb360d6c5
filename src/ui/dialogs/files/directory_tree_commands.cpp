// The buttons below a directory tree. While the user is asked, the tree may change: commands hold paths, not items.

#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/mounts.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/dialogs/files/directory_tree.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/markup/stml.h"

namespace {

// A place offered by the root menu. The label is the untranslated text, which OnRootClick
// translates when it builds the menu.
struct StartFolder {
    YString label;
    YStdIcon icon;
    YSystemFolder folder;
};
// clang-format off
constexpr StartFolder kStartFolders[] = {
    {"Documents",   YStdIcon::Pencil,   YSystemFolder::Documents},
    {"Home",        YStdIcon::User,     YSystemFolder::UserProfile},
    {"Desktop",     YStdIcon::Layout,   YSystemFolder::Desktop},
    {"Downloads",   YStdIcon::Download, YSystemFolder::Downloads},
    {"My Music",    YStdIcon::Audio,    YSystemFolder::Music},
    {"My Video",    YStdIcon::Video,    YSystemFolder::Videos},
    {"My Pictures", YStdIcon::Eye,      YSystemFolder::Pictures},
};
// clang-format on

std::unique_ptr<YMenuItem> MakeDriveItem(const YString& path) {
    const auto load = [path, largest = YLargestFolderIcon()] { return YLoadFolderIcon(path, largest); };
    // A drive that doesn't answer soon gets the standard icon, just like one without an icon, so
    // that the menu needn't wait for it.
    YFolderIcon icon = YFileQuestion::AskSoon(path, load).value_or(nullptr);
    if (!icon) return std::make_unique<YMenuItem>(YEscapeMarkup(path), YStdIcon::Save, 0);
    return std::make_unique<YMenuItem>(YEscapeMarkup(path), std::move(icon), 0);
}

// Refuses mount points and folders that hold the tree's root or the user's home: with the home
// "/home/ann", "/home" can be neither renamed nor deleted. It asks the file system, so
// UpdateButtons runs it as a question.
bool IsRemovable(const YString& path, const YString& root) {
    return !YFile::IsMountPoint(path) && !YFile::Encloses(path, root) &&
           !YFile::Encloses(path, YFile::GetSystemPath(YSystemFolder::UserProfile));
}

}  // namespace

void YDirectoryTreeControl::CreateButtons() {
    using Self = YDirectoryTreeControl;
    const auto add = [this](const YString& id, YContent content, void (Self::*command)(), const YString& usage) {
        YButton& button = YAddListButton(*this, id, std::move(content), usage);
        button.OnButtonClick.AddHandler(*this, [this, command] { (this->*command)(); });
        return &button;
    };
    // YAddListButton puts buttons into the last layout, so this one has to exist before the first
    // `add`.
    AddLayout<YLayoutBottom>();
    create_button_ = add("create", YLineOfText(YTranslate("Create")), &Self::OnCreateClick,
                         "<name>Create button</name> makes a new folder inside the selected one.");
    rename_button_ = add("rename", YLineOfText(YTranslate("Rename")), &Self::OnRenameClick,
                         "<name>Rename button</name> gives the selected folder another name.");
    delete_button_ =
        add("delete", YLineOfText(YTranslate("Delete")), &Self::OnDeleteClick,
            "<name>Delete button</name> asks, and then deletes the selected folder with all that is in it, for good.");
    // Decided once, here: the button stays when the user later starts the tree at another folder.
    if (GetRootPath().IsEmpty()) {
        add("root", YStdIcon::Directory, &Self::OnRootClick,
            "<name>Folder button</name> chooses where the tree starts: at the root, in one of your own folders or on a "
            "drive.");
    }

    OnSelectionChange.AddHandler<&Self::UpdateButtons>(*this);
    OnItemOpen.AddHandler<&Self::UpdateButtons>(*this);  // closing moves the selection
    UpdateButtons();
}

void YDirectoryTreeControl::UpdateButtons() {
    // The constructor already sets a root and selects a folder, before there are buttons.
    if (!create_button_) return;
    // Remembered so that CanRemoveSelected can tell whether the buttons belong to the present
    // selection.
    const YString path = path_of_buttons_ = GetSelectedPath();
    create_button_->SetEnabled(!path.IsEmpty());
    const auto enable = [this](bool removable) { YSetControlsEnabled({rename_button_, delete_button_}, removable); };
    // An answer about the former selection must not enable the buttons for the new one.
    removable_question_.Withdraw();
    if (!GetSelected() || GetSelected() == GetRoot()) return enable(false);
    removable_question_.Ask(
        path, [path, root = GetRootPath()] { return IsRemovable(path, root); }, enable);
    // Ask may have called `enable` already, and that result must stand. Only while the answer is
    // pending are the buttons disabled.
    if (removable_question_.IsOpen()) enable(false);
}

// Changes of the selection are posted, so a click can arrive before UpdateButtons has heard of
// them. If the new question is still open after the update, the button is disabled and the command
// does nothing.
bool YDirectoryTreeControl::CanRemoveSelected() {
    if (path_of_buttons_ != GetSelectedPath()) UpdateButtons();  // the selection is newer than they are
    return delete_button_->IsEnabled();
}

void YDirectoryTreeControl::OnCreateClick() {
    const YString folder = GetSelectedPath();
    if (folder.IsEmpty()) return;
    YAskNameAndDo(*this, YTranslate("Enter new directory name"), {}, true, [&](const YString& name) {
        const YString path = YFile::CombinePath(folder, name);
        const auto show = [&] {
            // The children on show were listed before the new folder existed. They are dropped
            // first, so that the selection below lists them again and finds it.
            if (auto* item = FolderAt(folder)) item->ListAfresh();
            SelectAbsolutePath(path, true);  // as far as it has come
        };
        // The job copies the path, since it may outlive this call after a cancellation.
        YChangeFiles(
            *this, path, [path] { YFile::CreatePath(path); }, show);
    });
}

void YDirectoryTreeControl::OnRenameClick() {
    if (!CanRemoveSelected()) return;
    const YString path = GetSelectedPath(), former_name = GetSelected()->GetText();
    const YString prompt = YFormat(YTranslate("Rename directory \"{0}\" to"), former_name);
    YAskNameAndDo(*this, prompt, former_name, false, [&](const YString& name) {
        // Throws on failure, so the item gets its new name only when the folder has it.
        YChangeFiles(*this, path, [=] { YFile::Rename(path, YFile::ReplaceFileName(path, name)); });
        // Searched by the old path, which the item still has until SetName. It is null if the tree
        // has moved on while the user was asked or the disk was busy.
        YDirectoryTreeDynamic* item = FolderAt(path);
        if (item) item->SetName(name);
        InvalidateItem(item);
        OnSelectionChange.Post({.sender = this});  // the selected path is another
    });
}

void YDirectoryTreeControl::OnDeleteClick() {
    if (!CanRemoveSelected()) return;
    const YString path = GetSelectedPath();
    const YString question =
        YFormat(YTranslate("Are you sure you want to delete directory \"{0}\" and all subdirectories?"),
                GetSelected()->GetText());
    YConfirmAndDo(*this, question, [&] {
        const auto show = [&] {
            // This also runs after a failed or cancelled deletion, when a part of the children may
            // be gone.
            if (auto* item = FolderAt(path)) item->ListAfresh();  // after a failure it shows what is left
            OnSelectionChange.Post({.sender = this});
        };
        YChangeFiles(
            *this, path, [path] { YFile::DeleteTree(path); }, show);
        // Reached only if the deletion succeeded, as YChangeFiles throws otherwise. The item is
        // looked up again because `show` and the wait may have changed the tree.
        if (auto* item = FolderAt(path)) RemoveItem(*item);
    });
}

void YDirectoryTreeControl::OnRootClick() {
    YMenu& menu = root_menu_.Open<YMenu>(this);
    const auto offer = [&](YMenuItem& item, const YString& path) {
        // A place that doesn't answer soon stays enabled, so a slow disk doesn't take away the
        // choice.
        item.features.enabled =
            YFileQuestion::AskSoon(path, [path] { return YFile::IsDirectory(path); }).value_or(true);
        // The path is copied into the handler, since the menu is modeless and outlives this
        // function.
        item.OnActivate.AddHandler(*this, [this, path] { StartAt(path, true); });
    };
    offer(menu.AddItem(YTranslate("Root"), YStdIcon::Www, 0), {});
    for (const StartFolder& start : kStartFolders) {
        offer(menu.AddItem(YTranslate(start.label), start.icon, 0), YFile::GetSystemPath(start.folder));
    }
    menu.AddSeparator();
    for (const YString& drive : YFile::GetDrives()) offer(menu.AddItem(MakeDriveItem(drive)), drive);
    menu.ShowModeless(this);
}
