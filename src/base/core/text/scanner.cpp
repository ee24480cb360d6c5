/*
 * Matches a text with a pattern in one pass and stores the piece of text at each placeholder under
 * the placeholder's number. The getters convert these pieces later, moving next_ from 0 up to
 * count_, so a pattern has to number its placeholders from 0 without gaps or repeats.
 */
#include "base/core/text/scanner.h"

#include "base/core/text/placeholder.h"

namespace {

bool IsWhiteSpace(char16_t character) { return character != 0 && character <= u' '; }

void SkipWhiteSpace(const YString& text, int32_t& position) {
    while (IsWhiteSpace(text[position])) ++position;
}

// A field ends at the character that follows its placeholder in the pattern; white space stands for all white space.
int32_t FindFieldEnd(const YString& text, int32_t position, char16_t stop) {
    // A placeholder at the end of the pattern has stop 0, so its field ends at white space, too:
    // "{0}" takes "12" from "12 ab".
    const auto ends = [stop](char16_t character) { return stop <= u' ' ? character <= u' ' : character == stop; };
    while (text[position] != 0 && !ends(text[position])) ++position;
    return position;
}

}  // namespace

YStringScanner::YStringScanner(const YString& pattern, const YString& text) {
    int32_t position = 0;
    bool fits = true;  // once it doesn't, the pattern is still checked to its end
    for (int32_t i = 0; pattern[i] != 0;) {
        char16_t expected = pattern[i++];
        if (expected == u'{' && pattern[i] != u'{') {
            const YPlaceholder placeholder = YPlaceholder::Read(pattern, i);
            // At the end of the text there is no field, but before more text a field may be empty:
            // "{0},{1}" finds two fields in ",7" and one in "5,".
            fits = fits && text[position] != 0;
            if (!fits) continue;
            const int32_t end = FindFieldEnd(text, position, pattern[i]);
            fields_[placeholder.number] = {text.Mid(position, end - position), placeholder.hexadecimal};
            ++count_;
            position = end;
            continue;
        }
        if (expected == u'{' || expected == u'}') {  // the first of two
            if (pattern[i] == 0) break;
            expected = pattern[i++];
        }
        if (!fits) continue;
        // The text needs at least one white space character here; the rest of both runs is
        // skipped.
        if (IsWhiteSpace(expected)) {
            fits = IsWhiteSpace(text[position]);
            SkipWhiteSpace(pattern, i);
            SkipWhiteSpace(text, position);
        } else {
            fits = text[position] == expected;
            if (fits) ++position;
        }
    }
}

YStringScanner& YStringScanner::GetReal(double& value) {
    if (next_ < count_) value = fields_[next_++].text.ToDouble();
    return *this;
}

YStringScanner& YStringScanner::ReadInteger(int64_t& value, bool needs_number) {
    if (next_ >= count_) return *this;
    const Field& field = fields_[next_];
    int32_t used = 0;
    value = field.text.ToInteger(field.hexadecimal ? 16 : 10, &used);
    if (used == 0 && needs_number) {
        // With count_ lowered, later getters leave their destinations alone and GetFieldCount()
        // shrinks as well.
        count_ = next_;
    } else {
        ++next_;
    }
    return *this;
}
