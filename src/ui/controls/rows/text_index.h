#pragma once

#include <algorithm>
#include <vector>

#include "base/core/text/case_folding.h"

// Rows are found by their texts: the first one that is spelt exactly so, else the first whatever its case and
// diacritics, else -1. An empty text names no row. `rows` is any sequence of pointers to items.

template <typename Rows, typename TextOf>
int32_t YFindRow(const Rows& rows, const YString& text, TextOf text_of) {
    if (text.IsEmpty()) return -1;
    int32_t index = 0, alike = -1;
    for (const auto& row : rows) {
        const YString own = text_of(row);
        if (own == text) return index;
        if (alike < 0 && YCompareNoCase(own, text) == 0) alike = index;
        ++index;
    }
    return alike;
}

template <typename Rows>
int32_t YFindRow(const Rows& rows, const YString& text) {
    return YFindRow(rows, text, [](const auto& row) { return row->GetText(); });
}

// The same for many searches in the same rows.
class YTextIndex {
public:
    template <typename Rows>
    explicit YTextIndex(const Rows& rows) {
        for (const auto& row : rows) entries_.push_back({row->GetText(), static_cast<int32_t>(entries_.size())});
        std::ranges::stable_sort(entries_, IsBefore, &Entry::text);
    }

    int32_t Find(const YString& text) const {
        const auto [first, last] = std::equal_range(entries_.begin(), entries_.end(), Entry{text, 0},
                                                    [](auto& a, auto& b) { return IsBefore(a.text, b.text); });
        if (text.IsEmpty() || first == last) return -1;
        const auto exact = std::ranges::find(first, last, text, &Entry::text);
        return (exact != last ? exact : first)->index;
    }

private:
    struct Entry {
        YString text;
        int32_t index;
    };

    static bool IsBefore(const YString& a, const YString& b) { return YCompareNoCase(a, b) < 0; }

    std::vector<Entry> entries_;
};
