#include "ui/dialogs/files/file_dialog.h"

#include <filesystem>

#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/files/file_list_box.h"
#include "ui/dialogs/files/file_selector.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int32_t kEditBorder = 4;
constexpr int32_t kButtonHeight = 24;

constexpr YString kWindowHelp =
    "<name>File selection window</name> serves to select a file to save data to or load from. You can see a file "
    "selector in the middle of the window. ";
constexpr YString kPathHelp =
    "<name>Path</name> contains current path. Write a different one and press enter to get into it.";
constexpr YString kFileNameHelp =
    "<name>Filename</name> contains current filename to save data to. It is modified automatically when you select an "
    "existing file or you can modify it manually.";
constexpr YString kFilterHelp =
    "<name>Filter button</name> changes current filter, which modifies files shown in the file list. It may also "
    "define resulting file extension.";

// From the top, and without "." and "..", which the tree has no rows for.
YString ResolveDots(const YString& path) {
    if (path.IsEmpty()) return path;
    const auto from_the_top = std::filesystem::path("/") / YToSystemPath(path);
    return YFile::GetAbsolutePath(YFromSystemPath(from_the_top.lexically_normal().native()));
}

// A document can't hold a name that isn't UTF-8. What remains is the folder above, or nothing.
YString Storable(YString path) {
    while (YString::FromUTF8(path.UTF8()) != path) path = YFile::GetFolder(path);
    return path;
}

}  // namespace

YFileFilters YMakeFileFilters(const YString& name, const YString& extensions) {
    YFileFilters filters;
    YFileFilter& filter = *filters.Append(std::make_unique<YFileFilter>());
    filter.name = name;
    extensions.Split(u';', filter.extensions);
    filter.extensions.Sort();
    return filters;
}

// --- building ---

YFileDialog::YFileDialog(const YString& name, bool save, const YString& title, const YFileFilters* filters,
                         const YString& root_path, uint16_t selector_flags)
    : YControl(nullptr, "File_" + name), filters_(filters), may_leave_root_(root_path.IsEmpty()) {
    const YSize screen = GetWorkArea().Size();
    InitializeWindow(nullptr, title, true, {}, {screen.width / 3, screen.height / 3});
    flags.save_sub_control_state = false;
    SetHelp(YTranslate(kWindowHelp + YFileSelector::Description()));

    AddPathRow(!(selector_flags & kYNoFolderTree));
    if (FilterCount() > 0) current_filter_.Append(std::make_unique<YFileFilter>(*(*filters_)[0]));
    AddSelector(root_path, selector_flags);
    AddBottomRows(save);
    ShowPath();
    if (save) {
        name_edit_->SetFocus();
    } else {
        selector_->List().SetFocus();
    }
}

void YFileDialog::AddPathRow(bool visible) {
    path_edit_ = &Add<YEdit>("path");
    path_edit_->layout_border.height = kEditBorder;
    path_edit_->SetHelp(YTranslate(kPathHelp));
    path_edit_->OnEnter.AddHandler(*this, [this] { ChangeDirectory(path_edit_->GetText()); });
    inaccessible_.AddHandler(*this, [this](const YOnStringParams& folder) {
        YMessageDialogWindow::ShowError(YFormat(YTranslate("Sorry, directory {0} is not accessible."), folder.text),
                                        this);
    });
    AddWithLabel(*this, YTranslate("Path"), *path_edit_);
    path_edit_->SetVisible(visible);
}

void YFileDialog::AddSelector(const YString& root_path, uint16_t selector_flags) {
    const YFileFilters* filter = current_filter_.IsEmpty() ? nullptr : &current_filter_;
    selector_ = &Add<YFileSelector>("fileselector", root_path, filter, selector_flags);
    selector_->EnlargeLists();
    SetClientControl(selector_);
    selector_->DirectoryChanged.AddHandler<&YFileDialog::ShowPath>(*this);
    selector_->FileSelected.AddHandler<&YFileDialog::TakeSelectedFileName>(*this);
    selector_->FileActivated.AddHandler(*this, [this] {
        TakeSelectedFileName();
        OnOkClick();
    });
}

void YFileDialog::AddBottomRows(bool save) {
    // The rows are stacked from the bottom up, while the Tab key follows the order in which the controls are made.
    YLayout& button_row = AddLayout<YLayoutBottom>();
    YLayout& custom_row = AddLayout<YLayoutBottom>();
    YLayout& filter_row = AddLayout<YLayoutBottom>();
    YLayout& name_row = AddLayout<YLayoutBottom>();
    if (save) {
        name_row.Add(Add<YStatic>("filenamelabel", YTranslate("Filename")));
        name_edit_ = &name_row.Add(Add<YEdit>("filename"));
        name_edit_->layout_border = {kEditBorder, kEditBorder};
        name_edit_->SetHelp(YTranslate(kFileNameHelp));
    }
    if (FilterCount() > 0) {
        filter_button_ = &filter_row.Add(Add<YButton>("filter", YLineOfText(GetFilterText(0))));
        filter_button_->SetEnabled(FilterCount() > 1);
        filter_button_->SetHelp(YTranslate(kFilterHelp));
        filter_button_->OnButtonClick.AddHandler<&YFileDialog::OnFilterClick>(*this);
    }
    custom_ = &custom_row.Add(Add<YPanel>("custom"));
    custom_->flags.use_parent_help = true;

    YButton& ok = button_row.Add(Add<YButton>("ok", YContent(YStdIcon::Ok)));
    YButton& cancel = button_row.Add(Add<YButton>("cancel", YContent(YStdIcon::Cancel)));
    ok.minimal_client_size.height = cancel.minimal_client_size.height = kButtonHeight;
    ok.SetDefault();
    ok.OnButtonClick.AddHandler<&YFileDialog::OnOkClick>(*this);
    cancel.modal_value = YModalValue::Cancel;
    ok.usage = YGetUsage(YStdButton::Ok);
    cancel.usage = YGetUsage(YStdButton::Cancel);
}

// --- the answer ---

std::optional<YString> YFileDialog::Ask(YControl* owner) {
    if (ShowModal(owner) != YModalValue::Ok) return {};
    return GetFilePath();
}

YString YFileDialog::GetFileName() const {
    if (!name_edit_) return selector_->GetSelectedFileName();
    return YWithExtension(name_edit_->GetText(), YGetOnlyExtension(&current_filter_));
}

YString YFileDialog::GetFilePath() const { return YFile::CombinePath(selector_->GetDirectory(), GetFileName()); }

YString YFileDialog::GetRelativeFilePath() const { return YFile::CombinePath(GetRelativePath(), GetFileName()); }

YString YFileDialog::GetRelativePath() const { return selector_->GetRelativePath(); }

YString YFileDialog::GetRootPath() const { return selector_->GetRootPath(); }

void YFileDialog::OnOkClick() {
    const YString path = GetFilePath();
    const auto look = [path] { return std::pair(YFile::Exists(path), YFile::IsDirectory(path)); };
    question_.Ask(path, look, [this, path](const auto& found) {
        if (path == GetFilePath()) Accept(path, found.first, found.second);
    });
}

void YFileDialog::Accept(const YString& path, bool exists, bool is_folder) {
    const YWeak alive(this);
    const bool named = name_edit_ ? YIsPlainFileName(name_edit_->GetText()) : exists;
    if (!named || selector_->GetDirectory().IsEmpty() || is_folder) {
        return YMessageDialogWindow::ShowInformation(YTranslate("You have to select a file."), this);
    }
    if (name_edit_ && exists && confirm_overwrite) {
        const YString question = YFormat(YTranslate("Are you sure you want to rewrite file \"{0}\"?"), path);
        if (!YMessageDialogWindow::AskQuestion(question, this, false) || !alive) return;
        if (path != GetFilePath()) return;  // a slow folder has answered meanwhile, and moved the selection
    }
    EndModal(YModalValue::Ok);
}

// --- name and folder ---

void YFileDialog::SetFileName(const YString& name) {
    selector_->SelectFile(name);
    selector_->flags.enable_save_state = false;
    ShowFileName(name);
}

void YFileDialog::ShowFileName(const YString& name) {
    if (!name_edit_) return;
    name_edit_->SetText(YWithoutExtension(name, YGetOnlyExtension(&current_filter_)));
    name_edit_->SelectAll();
}

void YFileDialog::TakeSelectedFileName() {
    if (const YString name = selector_->GetSelectedFileName(); !name.IsEmpty()) ShowFileName(name);
}

void YFileDialog::ShowPath() { path_edit_->SetText(GetRelativePath()); }

void YFileDialog::ChangeDirectory(const YString& relative_path) {
    const bool from_the_top = may_leave_root_ && relative_path.Find("/") == 0;
    const YString path = ResolveDots(from_the_top ? relative_path : YFile::CombinePath(GetRootPath(), relative_path));
    if (path.IsEmpty()) return OpenFolder(path);
    const auto open = [=, this, shown = selector_->GetDirectory()](bool accessible) {
        if (selector_->GetDirectory() != shown) return;  // the user didn't wait for it
        if (accessible) return OpenFolder(path);
        inaccessible_.Post({.text = relative_path});
    };
    question_.Ask(
        path, [path] { return YFile::IsDirectoryAccessible(path); }, open);
}

void YFileDialog::OpenFolder(const YString& path) {
    const YString root = GetRootPath();
    const bool is_inside = root.IsEmpty() || path == root || path.Find(YFile::CombinePath(root, "/")) == 0;
    if (may_leave_root_ && !is_inside) selector_->SetRootPath({});
    selector_->NavigateTo(path);
    ShowPath();
}

// --- filters ---

YString YFileDialog::GetFilterText(int32_t index) const {
    const YFileFilter& filter = *(*filters_)[index];
    const YString extensions = filter.extensions.Join(";");
    return extensions.IsEmpty() ? filter.name : YFormat("{0} ({1})", filter.name, extensions);
}

void YFileDialog::ApplyFilter(int64_t index) {
    if (index < 0 || index >= FilterCount() || index == filter_index_) return;
    filter_index_ = static_cast<int32_t>(index);
    *current_filter_[0] = *(*filters_)[filter_index_];
    selector_->SetFilters(&current_filter_);
    filter_button_->SetContent(YLineOfText(GetFilterText(filter_index_)));
}

void YFileDialog::OnFilterClick() {
    YMenu& menu = filter_menu_.Open<YMenu>(this, YString("FilterMenu"));
    for (int32_t i = 0; i < FilterCount(); ++i) menu.AddItem(YLineOfText(GetFilterText(i)), i);
    menu.SetSelected(filter_index_);
    menu.OnCloseNotify.AddHandler(*this, [this, &menu] { ApplyFilter(menu.ChosenId()); });
    menu.ShowModeless(this);
}

// --- state ---

bool YFileDialog::SaveState(YXMLItem& state) {
    YControl::SaveState(state);
    selector_->SaveState(*state.GetOrAddSubItem("Selector"));
    custom_->SaveState(*state.GetOrAddSubItem("Custom"));
    if (FilterCount() > 1) state.SetAttributeInt("filterindex", filter_index_);
    const YString root = Storable(GetRootPath());
    state.SetAttribute("RootPath", root);
    state.SetAttribute("Path", root == GetRootPath() ? Storable(GetRelativePath()) : YString());
    state.SetAttribute("FileName", Storable(GetFileName()));
    return true;
}

void YFileDialog::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    ApplyFilter(YIntegerAttribute(state, "filterindex").value_or(-1));
    // A root that the caller has given holds: its tree has no button with which to leave a stale one.
    const YString root = state.GetAttribute("RootPath");
    const auto is_accessible = [root] { return YFile::IsDirectoryAccessible(root); };
    if (may_leave_root_ && YFileQuestion::AskSoon(root, is_accessible).value_or(true)) selector_->SetRootPath(root);

    const bool name_is_preset = !selector_->flags.enable_save_state;
    if (YXMLItem* stored = state.FindSubItem("Selector"); stored && !name_is_preset) selector_->LoadState(*stored);
    custom_->LoadState(*state.GetOrAddSubItem("Custom"));
    const YString preset_name = GetFileName();
    // The path was counted from the stored root.
    if (root == GetRootPath() && state.HasAttribute("Path") && state.GetCachedAttribute() != GetRelativePath()) {
        ChangeDirectory(state.GetAttribute("Path"));
    }
    ShowPath();
    if (name_is_preset) {
        selector_->SelectFile(preset_name);
    } else if (state.HasAttribute("FileName")) {
        SetFileName(state.GetCachedAttribute());
    }
}
