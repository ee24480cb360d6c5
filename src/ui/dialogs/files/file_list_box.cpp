#include "ui/dialogs/files/file_list_box.h"

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/rows/text_index.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/gui/layout/stack_layouts.h"

YString YGetOnlyExtension(const YFileFilters* filters) {
    if (!filters) return {};
    int32_t count = 0;
    for (const auto& filter : *filters) count += filter->extensions.Count();
    return count == 1 ? YFile::GetFirstExtension(*filters) : YString();
}

YString YWithExtension(const YString& name, const YString& extension) {
    return extension.IsEmpty() ? name : name + "." + extension;
}

YString YWithoutExtension(const YString& name, const YString& extension) {
    const int32_t stop = name.Length() - extension.Length() - 1;
    const bool has_it =
        !extension.IsEmpty() && stop >= 0 && name[stop] == u'.' && YCompareNoCase(name.Mid(stop + 1), extension) == 0;
    return has_it ? name.Mid(0, stop) : name;
}

YFileListBox::YFileListBox(YControl* parent, const YString& id, bool icons) : YListBox(parent, id) {
    if (icons) RaiseItemHeight(kYRowHeightWithIcons);
}

void YFileListBox::SelectByMouse(const YSystemEvent& event, int32_t index) {
    const int32_t former = GetSelected();
    YListBox::SelectByMouse(event, index);
    const bool on_row = event.IsButtonDown() && GetItemRect(index).Contains(ToControl(event.position));
    const bool moved_by_key = event.kind == YSystemEvent::KeyDown && GetSelected() != former;
    if (on_row || moved_by_key) OnFileChosen.Post({.sender = this});
}

std::unique_ptr<YFileListBoxItem> YFileListBox::MakeItem(const YString& name) const {
    return std::make_unique<YFileListBoxItem>(name, YWithoutExtension(name, only_extension_));
}

void YFileListBox::SetDirectory(const YString& folder, const YFileFilters* filters, const YString& selected_file) {
    if (std::exchange(folder_, folder) != folder) Clear();
    only_extension_ = YGetOnlyExtension(filters);
    awaited_file_ = selected_file;
    const auto own_filters = filters ? std::make_shared<YFileFilters>() : nullptr;
    if (filters) own_filters->AppendCopies(*filters);
    const auto list = [folder, own_filters] {
        return YGuardBoundary(std::optional<Entries>(), [&] {
            constexpr int32_t kWanted = YFile::kFiles | YFile::kOnlyRegularFiles | YFile::kWithoutWaiting;
            return std::optional(YFile::ListDirectory(folder, kWanted, own_filters.get()));
        });
    };
    question_.Ask(folder, list, std::bind_front(&YFileListBox::ShowFiles, this));
    if (IsWaiting()) ShowFiles({});
}

void YFileListBox::ShowFiles(const std::optional<Entries>& files) {
    Items items;
    for (const auto& file : files.value_or(Entries())) items.Append(MakeItem(file.name));
    SetItems(std::move(items));
    SortByText();
    SetEnabled(files.has_value());
    SelectFile(awaited_file_);
}

void YFileListBox::SelectFile(const YString& name) {
    awaited_file_ = name;
    SetSelected(FindItem(name));
}

YString YFileListBox::GetSelectedFileName() const {
    const auto* item = GetSelectedItem<YFileListBoxItem>();
    return item ? item->name : YString();
}

YString YFileListBox::GetSelectedFilePath() const {
    return Count() > 0 ? YFile::CombinePath(folder_, GetSelectedFileName()) : YString();
}

YString YFileListBox::GetSelectedText() const { return Count() > 0 ? GetItem(GetSelected()).GetText() : YString(); }

int32_t YFileListBox::FindItem(const YString& name) const {
    return YFindRow(AllItems(), name, [](const auto& item) { return static_cast<YFileListBoxItem&>(*item).name; });
}

// --- commands ---

void YFileListBox::CreateButtons() {
    AddLayout<YLayoutBottom>();
    rename_button_ = &YAddListButton(*this, "rename", YLineOfText(YTranslate("Rename")),
                                     "<name>Rename button</name> gives the selected file another name.");
    delete_button_ = &YAddListButton(*this, "delete", YLineOfText(YTranslate("Delete")),
                                     "<name>Delete button</name> asks, and then deletes the selected file for good.");
    rename_button_->OnButtonClick.AddHandler<&YFileListBox::OnRenameClick>(*this);
    delete_button_->OnButtonClick.AddHandler<&YFileListBox::OnDeleteClick>(*this);
}

void YFileListBox::Invalidate() {
    YListBox::Invalidate();
    YSetControlsEnabled({rename_button_, delete_button_}, Count() > 0);
}

void YFileListBox::OnRenameClick() {
    if (Count() == 0) return;
    const YString path = GetSelectedFilePath(), text = GetSelectedText();
    YAskNameAndDo(*this, YFormat(YTranslate("Rename file \"{0}\" to"), text), text, false, [&](const YString& answer) {
        const YString name = YWithExtension(answer, only_extension_);
        YChangeFiles(*this, folder_, [=] { YFile::Rename(path, YFile::ReplaceFileName(path, name)); });
        RemoveAt(FindItem(YFile::GetFileName(path)));
        AddItem(MakeItem(name));
        SortByText();
        SetSelected(FindItem(name));
    });
}

void YFileListBox::OnDeleteClick() {
    if (Count() == 0) return;
    const YString path = GetSelectedFilePath();
    YConfirmAndDo(*this, YFormat(YTranslate("Are you sure you want to delete file \"{0}\"?"), GetSelectedText()), [&] {
        YChangeFiles(*this, folder_, [path] { YFile::Delete(path); });
        RemoveAt(FindItem(YFile::GetFileName(path)));
    });
}
