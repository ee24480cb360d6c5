#include "ui/controls/text/text_buffer.h"

#include <algorithm>

namespace {

bool IsWordCharacter(char16_t unit) {
    constexpr char16_t kFirstForeignLetter = 0xC0;
    return unit >= kFirstForeignLetter || (unit >= u'0' && unit <= u'9') || (unit >= u'A' && unit <= u'Z') ||
           (unit >= u'a' && unit <= u'z');
}

}  // namespace

int YTextBuffer::Snap(std::u16string_view text, int position) {
    const int length = static_cast<int>(text.size());
    position = std::clamp(position, 0, length);
    const bool inside_pair =
        position > 0 && position < length && IsHighSurrogate(text[position - 1]) && IsLowSurrogate(text[position]);
    return position - inside_pair;
}

void YTextBuffer::SetText(std::u16string text) {
    text_ = std::move(text);
    SetCaret(caret_);
    ClearSelection();
}

void YTextBuffer::SetMaxLength(int length) {
    max_length_ = std::max(length, 0);
    text_.resize(Snap(text_, max_length_));
    SetCaret(caret_);
}

YTextRange YTextBuffer::Selection() const {
    if (!selection_end_) return {};
    const int anchor = Snap(text_, anchor_), end = Snap(text_, *selection_end_);
    return anchor == end ? YTextRange{} : YTextRange{std::min(anchor, end), std::max(anchor, end)};
}

void YTextBuffer::Select(int anchor, int end) {
    anchor_ = anchor;
    selection_end_ = end < 0 ? std::nullopt : std::optional(end);
}

void YTextBuffer::ClearSelection() {
    anchor_ = caret_;
    selection_end_.reset();
}

void YTextBuffer::Insert(std::u16string_view text) {
    const YTextRange selection = Selection();
    Replace(selection.IsEmpty() ? YTextRange{caret_, caret_} : selection, text);
}

void YTextBuffer::Replace(YTextRange range, std::u16string_view text) {
    text_.replace(range.begin, range.Length(), text);
    SetCaret(range.begin + static_cast<int>(text.size()));
    ClearSelection();
}

int YTextBuffer::After(int position) const {
    const int next = Snap(text_, position + 1);
    return next > position ? next : Snap(text_, position + 2);
}

int YTextBuffer::RunStart(int position) const {
    while (position > 0 && text_[position - 1] > u' ') --position;
    return position;
}

int YTextBuffer::RunEnd(int position) const {
    while (position < Length() && text_[position] > u' ') ++position;
    return position;
}

YTextRange YTextBuffer::WordAround(int position) const {
    YTextRange word{position, position};
    while (word.begin > 0 && IsWordCharacter(text_[word.begin - 1])) --word.begin;
    while (word.end < Length() && IsWordCharacter(text_[word.end])) ++word.end;
    return word;
}
