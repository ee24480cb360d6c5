#pragma once

#include "base/core/text/string.h"

// Names are matched the way a user reads them: the case of A to Z and all diacritics are ignored. This order also
// decides the order of attributes in every stored document.

// The letter without its diacritics: U+00E9 gives 'e'.
char16_t YFoldCharacter(char16_t character);

constexpr char16_t YLowerCharacter(char16_t character) {  // A to Z only
    return character >= u'A' && character <= u'Z' ? character + 32 : character;
}

// 0 when equal, else the difference of the first two characters that differ. Compares at most `count` characters.
int YCompareNoCase(const YString& first, const YString& second, int32_t count = INT32_MAX);

// Ignores diacritics but not case.
int YCompareFolded(const YString& first, const YString& second);

// Finds one text in many, the way names are compared.
class YTextSearcher {
public:
    void SetPattern(const YString& text);
    int32_t Find(const YString& text) const;  // the first position, or -1; an empty pattern stands everywhere

private:
    YString pattern_;
};
