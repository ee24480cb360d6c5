#include "ui/controls/rows/string_list_with_tree.h"

#include "ui/controls/basic/button_bars.h"
#include "ui/controls/containers/splitter.h"

YStringListBoxWithTree::YStringListBoxWithTree(const YString& id, const YString& root_caption)
    : YPanel(nullptr, id),
      splitter_(Add<YSplitter>("splitter")),
      tree_(splitter_.Add<YTreeControl>("tree")),
      list_(splitter_.Add<YListBox>("list")),
      single_list_(Add<YListBox>("listsingle")) {
    flags.use_parent_help = true;
    flags.contributes_help = false;

    tree_.CreateRoot().content = YRowItem::LeftAligned(root_caption);
    tree_.OnSelectionChange.AddHandler<&YStringListBoxWithTree::ShowCategory>(*this);
    tree_.OnItemOpen.AddHandler<&YStringListBoxWithTree::ShowCategory>(*this);  // closing moves the selection
    tree_.minimal_client_size = list_.minimal_client_size = {200, 200};
    single_list_.minimal_client_size = {300, 200};

    splitter_.SetDimensions({2, 1});
    splitter_.SetControl({0, 0}, &tree_);
    splitter_.SetControl({1, 0}, &list_);
}

void YStringListBoxWithTree::AddItem(const YStringList& path, int64_t value) {
    if (path.IsEmpty()) return;
    YTreeControlItem* category = tree_.GetRoot();
    for (int32_t i = 0; i + 1 < path.Count(); ++i) {
        YTreeControlItem* known = category->FindChild(path[i]);
        category = known ? known : &category->AddChild(std::make_unique<YStringTreeControlItem>(path[i]));
    }
    entries_.push_back({category, path[path.Count() - 1], value});
    shown_category_ = nullptr;
}

void YStringListBoxWithTree::ShowCategory() {
    if (std::exchange(shown_category_, tree_.GetSelected()) == tree_.GetSelected()) return;
    YListBox::Items items;
    for (const Entry& entry : entries_) {
        if (entry.category == shown_category_) {
            items.Append(std::make_unique<YStringListBoxItem>(entry.name, entry.value));
        }
    }
    ShownList().SetItems(std::move(items));
}

void YStringListBoxWithTree::PrepareLayout() {
    const YActualiseGuard guard(*this);
    splitter_.SetVisible(HasCategories());
    single_list_.SetVisible(!HasCategories());
    SetClientControl(HasCategories() ? static_cast<YControl*>(&splitter_) : &single_list_);
    ShowCategory();
}

void YStringListBoxWithTree::SetSelectedItem(int64_t value) {
    const auto entry = std::ranges::find(entries_, value, &Entry::value);
    if (entry == entries_.end()) throw YException(YTranslate("Unknown item to set."));
    tree_.SetSelected(entry->category);
    tree_.EnsureVisible(entry->category);
    ShowCategory();
    const auto row = std::ranges::count(entries_.begin(), entry, entry->category, &Entry::category);
    ShownList().SetSelected(static_cast<int32_t>(row));
}

std::optional<int64_t> YStringListBoxWithTree::GetSelectedValue() const {
    const auto* item = ShownList().GetSelectedItem<YStringListBoxItem>();
    return item ? std::optional(item->value) : std::nullopt;
}

YStringListBoxWithTreeWindow::YStringListBoxWithTreeWindow(const YString& id, const YString& caption,
                                                           const YString& root_caption)
    : YStringListBoxWithTree(id, root_caption) {
    SetControlType(YControlType::Window);
    InitializeWindow(nullptr, caption);
    flags.save_sub_control_state = false;
    SetCaptionButtonFlags(kYAllCaptionButtons & ~kYHelpButton);
    SetHelp(YTranslate("<name>Selection window</name> asks for one entry. Where there are many, choose their group on "
                       "the left first. A double click takes the entry at once."));
    for (YListBox* list : {&list_, &single_list_}) {
        list->OnDoubleClick.AddHandler(*this, [this, list](const YOnClickParams& click) {
            if (list->IsOnSelectedItem(click)) EndModal(YModalValue::Ok);
        });
    }
    YOkCancelButtonBar{*this};
}
