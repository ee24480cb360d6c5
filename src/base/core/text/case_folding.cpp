#include "base/core/text/case_folding.h"

#include <algorithm>

namespace {

struct FoldPair {
    char16_t character;
    char16_t base;
};

constexpr FoldPair kFoldTable[] = {
#include "base/core/text/fold_table.inc"
};

char16_t FoldAndLower(char16_t character) { return YLowerCharacter(YFoldCharacter(character)); }

// Both texts are read up to the 0 that ends each.
template <typename Map>
int Compare(const YString& first, const YString& second, int32_t position, int32_t count, Map map) {
    return first.Visit([&](const auto* a) {
        return second.Visit([&](const auto* b) {
            b += std::clamp(position, 0, second.Length());
            for (int32_t i = 0; i < count; ++i) {
                const char16_t x = a[i];
                const char16_t y = b[i];
                if (x != y) {
                    if (const int difference = map(x) - map(y)) return difference;
                } else if (x == 0) {
                    break;
                }
            }
            return 0;
        });
    });
}

}  // namespace

char16_t YFoldCharacter(char16_t character) {
    if (character < kFoldTable[0].character) return character;
    const auto* const pair = std::ranges::lower_bound(kFoldTable, character, {}, &FoldPair::character);
    return pair != std::end(kFoldTable) && pair->character == character ? pair->base : character;
}

int YCompareNoCase(const YString& first, const YString& second, int32_t count) {
    return Compare(first, second, 0, count, FoldAndLower);
}

int YCompareFolded(const YString& first, const YString& second) {
    return Compare(first, second, 0, INT32_MAX, YFoldCharacter);
}

int32_t YString::CompareNoCaseAt(const YString& other, int32_t position, int32_t count) const {
    return Compare(*this, other, position, count, FoldAndLower);
}

// Reads two characters of a long text at most: a table of names needs no more to spread them.
uint32_t YString::HashNoCase() const {
    const int32_t step = length_ < 16 ? 1 : 4;
    const int32_t end = length_ < 16 ? length_ : std::min(length_ / 4, 8);
    uint32_t hash = 0;
    for (int32_t i = 0; i < end; i += step) {
        hash ^= static_cast<uint32_t>(static_cast<int8_t>(YLowerCharacter((*this)[i]))) << i;
    }
    return hash;
}

YString YString::ToUpper() const {
    YString text = *this;
    char16_t* const units = text.Reserve(length_ + 1);
    std::transform(units, units + length_, units,
                   [](char16_t unit) { return unit >= u'a' && unit <= u'z' ? char16_t(unit - 32) : unit; });
    return text;
}

YString YString::ToLower() const {
    YString text = *this;
    char16_t* const units = text.Reserve(length_ + 1);
    std::transform(units, units + length_, units, YLowerCharacter);
    return text;
}

void YString::RemoveDiacritics() {
    char16_t* const units = Reserve(length_ + 1);
    std::transform(units, units + length_, units, YFoldCharacter);
}

YString YString::WithoutDiacritics() const {
    YString text = *this;
    text.RemoveDiacritics();
    return text;
}

void YTextSearcher::SetPattern(const YString& text) { pattern_ = text.WithoutDiacritics().ToLower(); }

int32_t YTextSearcher::Find(const YString& text) const {
    return text.Visit([&](const auto* units) {
        return pattern_.Visit([&](const auto* pattern) {
            const auto* const end = units + text.Length();
            const auto* const found =
                std::search(units, end, pattern, pattern + pattern_.Length(),
                            [](char16_t unit, char16_t wanted) { return FoldAndLower(unit) == wanted; });
            return found == end && !pattern_.IsEmpty() ? -1 : static_cast<int32_t>(found - units);
        });
    });
}
