/*
 * Searches, cuts, splits and edits texts. Search serves both the finding and the replacing
 * methods, with a comparison that decides whether case matters, while SplitWhere and TrimBoth take
 * a test for single characters. Methods that edit in place first get a private block from Reserve
 * or Extend, then move units within it; the others assemble a new text and assign it. The split
 * methods append to the list they are given and don't clear it.
 */
#include <algorithm>
#include <cstring>

#include "base/core/list.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/char_filter.h"
#include "base/core/text/string.h"

namespace {

// The character 0 counts as white space here, so loops that use this test have to stop at the
// length, not at the terminator.
bool IsWhiteSpace(char16_t character) { return character <= u' '; }

bool IsWhiteSpaceOrDigit(char16_t character) {
    return IsWhiteSpace(character) || (character >= u'0' && character <= u'9');
}

bool IsSame(char16_t a, char16_t b) { return a == b; }

bool IsSameNoCase(char16_t a, char16_t b) { return YLowerCharacter(a) == YLowerCharacter(b); }

template <typename Same>
int32_t Search(const YString& text, const YString& wanted, int32_t start, Same same) {
    start = std::max(start, 0);
    // An empty `wanted` is never found. ReplaceEach relies on this, as its start would not advance
    // past an empty match and its loop would not end.
    if (wanted.IsEmpty() || start > text.Length()) return -1;
    return text.Visit([&](const auto* units) {
        return wanted.Visit([&](const auto* pattern) {
            const auto* const end = units + text.Length();
            const auto* const found = std::search(units + start, end, pattern, pattern + wanted.Length(), same);
            return found == end ? -1 : static_cast<int32_t>(found - units);
        });
    });
}

// Replaces every occurrence of `wanted`, never inside of a replacement.
template <typename Same>
int32_t ReplaceEach(YString& text, const YString& wanted, const YString& replacement, Same same) {
    // The result is built apart, and `text` stays unchanged until the end, so `wanted` or
    // `replacement` may be the text itself. Replacing "a" by "aa" in "aba" appends "" and "aa",
    // then "b" and "aa", which gives "aabaa" and the count 2.
    YString result;
    int32_t count = 0;
    int32_t start = 0;
    while (true) {
        const int32_t found = Search(text, wanted, start, same);
        if (found < 0) break;
        result.Append(text.Mid(start, found - start)).Append(replacement);
        start = found + wanted.Length();
        ++count;
    }
    // Without a match the text is not assigned, so it keeps its literal or shared block.
    if (count > 0) text = result.Append(text.Mid(start));
    return count;
}

template <typename IsSeparator>
void SplitWhere(const YString& text, YStringList& pieces, IsSeparator is_separator) {
    const int32_t length = text.Length();
    for (int32_t start = 0; start < length; ++start) {
        int32_t end = start;
        while (end < length && !is_separator(text[end])) ++end;
        // Empty pieces are dropped: ",a,,b" split at "," gives "a" and "b".
        if (end > start) pieces.Append(text.Mid(start, end - start));
        start = end;
    }
}

template <typename Drop>
YString TrimBoth(const YString& text, Drop drop) {
    int32_t start = 0;
    int32_t end = text.Length();
    while (start < end && drop(text[start])) ++start;
    while (start < end && drop(text[end - 1])) --end;
    // If everything is dropped, start meets end and Mid returns the empty text for a count of 0.
    return text.Mid(start, end - start);
}

}  // namespace

YString YString::Mid(int32_t start, int32_t count) const {
    if (start < 0 || start >= length_ || count <= 0) return {};
    // Limits the count by what is left instead of computing start + count, which would overflow
    // with the default INT32_MAX.
    count = std::min(count, length_ - start);
    // Only possible with start 0: the whole text is wanted, so it is shared instead of copied.
    if (count == length_) return *this;
    YString part;
    char16_t* const units = part.Extend(count);
    Visit([&](const auto* from) { std::copy_n(from + start, count, units); });
    return part;
}

void YString::Insert(int32_t position, const YString& text) {
    if (text.IsEmpty()) return;
    const YString added(text);  // still whole when a text is inserted into itself
    // The number of characters behind the gap. A negative position inserts at the front, one past
    // the end appends.
    const int32_t moved = length_ - std::clamp(position, 0, length_);
    // Extend returns the old end, and going back by `moved` gives the insertion point. For "c"
    // into "abd" at 2, moved is 1, "d" moves from unit 2 to 3 and "c" takes its place. The ranges
    // may overlap, hence memmove.
    char16_t* const gap = Extend(added.length_) - moved;
    std::memmove(gap + added.length_, gap, moved * sizeof(char16_t));
    added.CopyTo(gap);
}

void YString::InsertCharacter(int32_t position, char16_t character) { Insert(position, YString(character)); }

void YString::Delete(int32_t position, int32_t count) {
    if (position < 0 || position >= length_ || count <= 0) return;
    count = std::min(count, length_ - position);
    // Reserving the present size only makes the text private; the block of another holder must not
    // change. Deleting 2 characters at 1 from "abcde" moves "de" to unit 1 and leaves "ade".
    char16_t* const gap = Reserve(length_ + 1) + position;
    std::memmove(gap, gap + count, (length_ - position - count) * sizeof(char16_t));
    Truncate(length_ - count);
}

int32_t YString::Find(const YString& text) const { return Search(*this, text, 0, IsSame); }

int32_t YString::FindNoCase(const YString& text, int32_t start) const {
    return Search(*this, text, start, IsSameNoCase);
}

int32_t YString::Replace(const YString& find, const YString& replacement) {
    return ReplaceEach(*this, find, replacement, IsSameNoCase);
}

int32_t YString::ReplaceCharacter(char16_t character, const YString& replacement) {
    return ReplaceEach(*this, YString(character), replacement, IsSame);
}

void YString::Split(char16_t separator, YStringList& pieces) const {
    SplitWhere(*this, pieces, [separator](char16_t character) { return character == separator; });
}

void YString::SplitWords(YStringList& pieces) const { SplitWhere(*this, pieces, IsWhiteSpace); }

// The separator is found without regard to case. An empty piece at the very end is not added:
// "a,,b," gives "a", "" and "b". With an empty separator the whole text is one piece.
void YString::Split(const YString& separator, YStringList& pieces) const {
    int32_t start = 0;
    while (true) {
        const int32_t found = FindNoCase(separator, start);
        if (found < 0) break;
        pieces.Append(Mid(start, found - start));
        start = found + separator.length_;
    }
    if (start < length_) pieces.Append(Mid(start));
}

void YString::TrimLeft() {
    int32_t start = 0;
    while (start < length_ && IsWhiteSpace((*this)[start])) ++start;
    *this = Mid(start);
}

void YString::Trim() { *this = TrimBoth(*this, IsWhiteSpace); }

void YString::TrimNumbers() { *this = TrimBoth(*this, IsWhiteSpaceOrDigit); }

template <typename Drop>
void YString::RemoveWhere(Drop drop) {
    // Makes the text private before remove_if moves the kept characters forward in place, in their
    // order; Truncate then sets the new end.
    char16_t* const units = Reserve(length_ + 1);
    Truncate(static_cast<int32_t>(std::remove_if(units, units + length_, drop) - units));
}

void YString::RemoveWhiteSpace() { RemoveWhere(IsWhiteSpace); }

void YString::Filter(const YCharFilter& filter) {
    RemoveWhere([&filter](char16_t character) { return !filter.Accept(character); });
}

// Separators stand only between pieces, and empty pieces keep theirs: "a", "" and "b" joined with
// ";" give "a;;b". An empty list gives the empty text.
YString YStringList::Join(const YString& separator) const {
    YString text;
    for (int32_t i = 0; i < Count(); ++i) {
        if (i > 0) text.Append(separator);
        text.Append((*this)[i]);
    }
    return text;
}
