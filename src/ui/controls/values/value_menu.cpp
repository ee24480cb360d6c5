#include "ui/controls/values/value_menu.h"

#include "base/values/value.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/values/window_menu.h"
#include "ui/gui/layout/stack_layouts.h"

namespace {

constexpr int kMinGroupedItems = 20;
constexpr int kMinGroup = 5;  // items in a row with the same first word; one such run makes the menu a grouped one
constexpr int kFirstModalValue = 100;

YString FirstWord(const YString& text) {
    if (text.IsEmpty() || !YCharFilter::LettersFilter.Accept(text[0])) return {};
    const int32_t space = text.Find(" ");
    return space < 0 ? text : text.Mid(0, space);
}

void ShowPlainMenu(YControl& control, std::span<const YContent> items, int current, YPopup& popup,
                   std::function<void(int)> choose) {
    YMenu& menu = popup.Open<YMenu>();
    for (int64_t id = 0; const YContent& item : items) menu.AddItem(item, id++);
    menu.SetSelected(current);
    menu.OnCloseNotify.AddHandler(control, [&menu, choose] {
        if (menu.ChosenId() >= 0) choose(static_cast<int>(menu.ChosenId()));
    });
    menu.ShowModeless(&control);
}

void ShowGroupedMenu(YControl& control, std::span<const YContent> items, int current, std::span<const int> columns,
                     YPopup& popup, std::function<void(int)> choose) {
    YWindowMenu& menu = popup.Open<YWindowMenu>(control.GetID() + "Menu");
    menu.SetOwnerWindow(&control);
    for (int i = 0; i < std::ssize(items); ++i) {
        if (std::ranges::binary_search(columns, i)) menu.AddLayout<YLayoutLeft>();
        YButton& button = menu.LastLayout()->Add(menu.Add<YButton>(YString::FromInt(i), items[i]));
        button.modal_value = static_cast<YModalValue>(kFirstModalValue + i);
        if (i == current) button.SetFocus();
    }
    menu.OnCloseNotify.AddHandler(control, [&menu, choose] {
        const int index = static_cast<int>(menu.GetModalValue()) - kFirstModalValue;
        if (index >= 0) choose(index);
    });
    menu.MoveToPointer();
    menu.ShowModeless(&control);
}

}  // namespace

std::vector<int> YFindValueMenuColumns(std::span<const YString> item_texts) {
    const auto count = static_cast<int>(item_texts.size());
    if (count < kMinGroupedItems) return {};
    std::vector<YString> words;
    for (const YString& text : item_texts) words.push_back(FirstWord(text));
    const auto like_previous = [&](int i) { return i < count && YCompareNoCase(words[i], words[i - 1]) == 0; };

    // A group gets a column of its own, and so does a lone first item; the lone items between two groups share one.
    std::vector<int> columns{0};
    int run = 1, longest_run = 1;
    for (int i = 1; i < count; ++i) {
        if (like_previous(i) && !words[i].IsEmpty()) {
            longest_run = std::max(longest_run, ++run);
            continue;
        }
        const bool column_is_full = run > 1 || i == 1;
        if (column_is_full || like_previous(i + 1)) columns.push_back(i);
        run = 1;
    }
    return longest_run >= kMinGroup ? columns : std::vector<int>();
}

void YShowValueMenu(YControl& control, const YValue& value, YPopup& popup, std::function<void(int index)> choose) {
    std::vector<YContent> items;
    std::vector<YString> texts;
    for (int i = 0; i < value.GetItemCount(); ++i) {
        texts.push_back(items.emplace_back(value.GetItemContent(i)).GetText());
    }
    const std::vector<int> columns = YFindValueMenuColumns(texts);
    if (columns.empty()) {
        ShowPlainMenu(control, items, value.GetItemIndex(), popup, std::move(choose));
    } else {
        ShowGroupedMenu(control, items, value.GetItemIndex(), columns, popup, std::move(choose));
    }
}
