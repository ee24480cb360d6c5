#pragma once

#include <cstddef>
#include <span>

#include "base/core/text/case_folding.h"

// The names of an enumeration's values, as they are stored in settings, presets and skins. A constant: it needs no
// building, so threads may read it at any time.
//
//     constexpr YEnumNameIndex kPriorities("Idle", "Lowest", "Low");
//     kPriorities.Parse("lowest");  // 1
template <size_t N>
class YEnumNameIndex {
public:
    template <size_t... Lengths>
    consteval YEnumNameIndex(const char (&... names)[Lengths]) : names_{YString(names)...} {}

    const YString& ToName(int value) const { return names_[value]; }
    std::span<const YString> Names() const { return names_; }

    // The value of that name, case and diacritics ignored; 0 for the empty text and -1 for any other.
    int Find(const YString& text) const {
        if (text.IsEmpty()) return 0;
        for (int value = 0; value < static_cast<int>(N); ++value) {
            // folding keeps lengths, and comparing them passes over nearly every other name
            if (names_[value].Length() == text.Length() && YCompareNoCase(names_[value], text) == 0) return value;
        }
        return -1;
    }

    // For the enumerations in which any other text stands for the first value.
    int Parse(const YString& text) const {
        const int value = Find(text);
        return value < 0 ? 0 : value;
    }

private:
    YString names_[N];
};

template <size_t... Lengths>
YEnumNameIndex(const char (&... names)[Lengths]) -> YEnumNameIndex<sizeof...(Lengths)>;
