#include "base/core/text/name_matching.h"

#include <algorithm>

#include "base/core/list.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/char_filter.h"

namespace {

bool IsNumber(const YString& word) {
    const std::u16string characters = word.UTF16();
    return std::all_of(characters.begin(), characters.end(), [](char16_t c) { return c >= u'0' && c <= u'9'; });
}

YStringList NormalizeWords(const YString& name) {
    YStringList pieces, words;
    name.Split(u' ', pieces);
    for (YString& piece : pieces) {
        piece.Filter(YCharFilter::AlphaStrictFilter);
        if (piece.IsEmpty()) continue;
        if (!words.IsEmpty() && IsNumber(piece)) {
            words[words.Count() - 1] += " " + piece;
        } else {
            words.Append(piece);
        }
    }
    return words;
}

int32_t CountCommon(const YStringList& words, const YStringList& others) {
    return static_cast<int32_t>(std::count_if(words.begin(), words.end(), [&others](const YString& word) {
        return std::any_of(others.begin(), others.end(),
                           [&word](const YString& other) { return YCompareFolded(word, other) == 0; });
    }));
}

}  // namespace

int32_t YSimilarity(const YString& first, const YString& second) {
    const YStringList a = NormalizeWords(first);
    const YStringList b = NormalizeWords(second);
    if (CountCommon(a, b) >= std::min(a.Count(), b.Count())) return INT32_MAX;

    int32_t score = 0;
    for (auto word = a.begin(); word != a.end(); ++word) {
        for (auto other = b.begin(); other != b.end();) {
            const auto end = std::mismatch(word, a.end(), other, b.end(), [](const YString& x, const YString& y) {
                                 return YCompareNoCase(x, y) == 0;
                             }).second;
            const auto run = static_cast<int32_t>(end - other);
            score += run * run;
            other += std::max(run, 1);
        }
    }
    return score;
}

YString YAbbreviate(const YString& name, int32_t length) {
    if (name.Length() <= length) return name;

    YStringList words;
    name.SplitWords(words);
    int32_t longest = 0;
    for (YString& word : words) {
        word = word.Mid(0, 1).ToUpper() + word.Mid(1);
        longest = std::max(longest, word.Length());
    }
    const YString joined = words.Join();
    if (joined.Length() <= length) return joined;
    if (longest < 3) return joined.Mid(0, length);  // no word can spare a letter

    for (YString& word : words) word = word.Mid(0, longest - 1);
    return words.Join();
}
