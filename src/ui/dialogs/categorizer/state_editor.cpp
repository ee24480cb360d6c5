/*
 * Shows the categories of a set as columns of switches over bit masks, one mask for each category
 * and one bit for each value, and filters a list of presets by them. A click changes the owner's
 * mask, then ShowState sets the buttons from the masks and notifies. In the selector, the
 * overridden UpdateControls also runs the set's filter and rebuilds the rows, so the list already
 * matches when the notification goes out.
 */
#include "ui/dialogs/categorizer/state_editor.h"

#include "base/core/path.h"
#include "base/core/text/case_folding.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/rows/list_box.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr int32_t kMaxValues = 64;  // the bits of a mask

// The value must be below 64, since a wider shift is undefined; AddGroup's limit on the buttons
// sees to that.
constexpr uint64_t Bit(size_t value) { return uint64_t{1} << value; }

}  // namespace

YCategorizerStateEditor::YCategorizerStateEditor(YControl* parent, const YString& id, YCategoryCache* set,
                                                 YCategoryCache::Masks* state)
    : YControl(parent, id), set_(*set), state_(state) {
    SetControlType(YControlType::Panel);
    SetHelp(YTranslate("<name>Categories</name> describe an item, so that it can be found again. Click a word to "
                       "switch it on or off."));
    YLayout& strip = AddLayout<YLayoutLeft>();
    for (int32_t group = 0; group < std::min(set_.categories.Count(), YCategoryCache::kMaxCategories); ++group) {
        AddGroup(strip, group);
    }
}

void YCategorizerStateEditor::AddGroup(YLayout& strip, int32_t group) {
    const YCategoryCache::Category& category = set_.categories[group];
    YControl& panel = strip.Add(Add<YContainer>(category.name));
    panel.flags.use_parent_help = true;
    YLayout& column = panel.AddLayout<YLayoutVertical>();
    YLabel& heading = column.Add(panel.Add<YLabel>("Label", category.name));
    heading.layout_ratio = {100, 0};
    heading.font = YStdFont::Bold;

    // Groups must be added in order from 0, because the position in buttons_ is the group's
    // number.
    std::vector<YButton*>& buttons = buttons_.emplace_back();
    for (int32_t value = 0; value < std::min(category.values.Count(), kMaxValues); ++value) {
        YButton& button = column.Add(panel.Add<YButton>(YString(), category.values[value]));
        button.switchable = true;
        button.ShowBackground(false);
        button.ApplyStyleDefaultSizes();
        button.layout_ratio.height = 0;
        button.flags.enable_save_state = false;  // the masks are the owner's
        button.flags.use_parent_help = true;
        button.OnButtonClick.AddHandler(*this, [this, group, value] { OnButtonClick(group, value); });
        buttons.push_back(&button);
    }
    UpdateGroup(group);
}

void YCategorizerStateEditor::UpdateGroup(int32_t group) {
    for (size_t value = 0; value < buttons_[group].size(); ++value) {
        buttons_[group][value]->SetEnabled(state_);
        if (state_) buttons_[group][value]->SetSwitched((*state_)[group] & Bit(value));
    }
}

void YCategorizerStateEditor::UpdateControls() {
    for (int32_t group = 0; group < std::ssize(buttons_); ++group) UpdateGroup(group);
}

void YCategorizerStateEditor::ShowState() {
    UpdateControls();
    RaiseNotify();
}

void YCategorizerStateEditor::OnButtonClick(int32_t group, int32_t value) {
    if (!state_) return;
    uint64_t& mask = (*state_)[group];
    // With multiple choice a click flips one bit: 0b0101 becomes 0b0111 for value 1, and a second
    // click restores it. Otherwise the value replaces the whole mask, so a click on the one that
    // is on leaves it on, and no click can empty the group.
    mask = set_.categories[group].multiple_choice ? mask ^ Bit(value) : Bit(value);
    ShowState();
}

// --- with the list ---

YCategorizerItemSelector::YCategorizerItemSelector(YControl* parent, const YString& id, YCategoryCache* set,
                                                   YCategoryCache::Masks* state)
    : YCategorizerStateEditor(parent, id, set, state), list_(Add<YListBox>("ListBox")) {
    list_.SetControlType(YControlType::NoBackground);
    SetClientControl(&list_);
    for (auto* click : {&list_.OnClick, &list_.OnDoubleClick}) {
        click->AddHandler(*this, [this] { ItemChosen.Raise({.sender = this}); });
    }
}

// No handler may run in the middle of a layout, so the owner hears of it a tick later.
void YCategorizerItemSelector::RecalculateLayout() {
    YCategorizerStateEditor::RecalculateLayout();
    // The constructor leaves the list empty; given masks, the first layout fills it.
    UpdateControls();
    PostNotify();
}

void YCategorizerItemSelector::UpdateControls() {
    YCategorizerStateEditor::UpdateControls();
    if (!state_) return;
    // Taken before names_ and the rows are rebuilt, as it is looked up through both.
    const YString chosen = GetSelectedItemName();
    set_.Filter(*state_);
    YListBox::Items rows;
    names_.clear();
    for (const auto& entry : set_.Entries()) {
        if (!entry->matches) continue;
        // Path and row are added together, so that a row's number finds its path; the row itself
        // shows only the bare file name.
        names_.push_back(entry->name);
        rows.Append(std::make_unique<YStringListBoxItem>(YFile::GetFileNameWithoutExtension(entry->name)));
    }
    list_.SetItems(std::move(rows));
    // A preset that no longer matches has no row to find, and this call then selects nothing.
    SelectByName(chosen);
}

void YCategorizerItemSelector::SelectByName(const YString& path) {
    const YString wanted = YFile::GetFileNameWithoutExtension(path);
    for (int32_t row = 0; row < list_.Count(); ++row) {
        if (YCompareNoCase(list_.GetItem(row).GetText(), wanted) == 0) return list_.SetSelected(row);
    }
}

YString YCategorizerItemSelector::GetSelectedItemName() const {
    return list_.GetSelectedItem() ? names_[list_.GetSelected()] : YString();
}
