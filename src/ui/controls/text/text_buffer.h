#pragma once

#include <climits>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The characters from `begin` up to, but without, `end`.
struct YTextRange {
    int begin = 0, end = 0;

    int Length() const { return end - begin; }
    bool IsEmpty() const { return end <= begin; }
    bool operator==(const YTextRange&) const = default;
};

// A text that is being edited, with its caret and its selection. Positions lie between characters and count UTF-16
// units; whatever it is given, no position lies outside the text or inside a surrogate pair.
class YTextBuffer {
public:
    static constexpr bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
    static constexpr bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
    // The nearest position in the text, the earlier one inside a pair.
    static int Snap(std::u16string_view text, int position);

    std::u16string_view Text() const { return text_; }
    std::u16string_view Text(YTextRange range) const { return Text().substr(range.begin, range.Length()); }
    int Length() const { return static_cast<int>(text_.size()); }
    void SetText(std::u16string text);  // whatever its length; the caret stays where it can, the selection goes

    int MaxLength() const { return max_length_; }
    void SetMaxLength(int length);  // cuts the text
    int Room() const { return max_length_ - Length(); }

    int Caret() const { return caret_; }
    void SetCaret(int position) { caret_ = Snap(text_, position); }

    YTextRange Selection() const;  // empty at 0 when there is none
    void Select(int anchor, int end);
    void ExtendSelectionToCaret() { selection_end_ = caret_; }
    void ClearSelection();  // the next one begins at the caret

    // Both end with the caret where the change ends, and without a selection.
    void Erase(YTextRange range) { Replace(range, {}); }
    void Insert(std::u16string_view text);  // in place of the selection, whatever the maximum length

    int Before(int position) const { return Snap(text_, position - 1); }
    int After(int position) const;
    // As far as the text goes on without white space.
    int RunStart(int position) const;
    int RunEnd(int position) const;
    YTextRange WordAround(int position) const;  // of letters and digits

private:
    void Replace(YTextRange range, std::u16string_view text);

    std::u16string text_;
    int max_length_ = INT32_MAX;
    int caret_ = 0;
    int anchor_ = 0;
    std::optional<int> selection_end_;  // on either side of the anchor
};
