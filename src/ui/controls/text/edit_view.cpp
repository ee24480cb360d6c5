// What an edit shows: its lines, how far they are scrolled, the selection and the caret.

#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/text/edit.h"
#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"

namespace {

constexpr uint8_t kSelectionAlpha = 90;
constexpr int kBlinkPeriod = 200;  // milliseconds on, and as many off

// Goes back from `end` for as long as the characters passed are no wider than that together.
int FitBackwards(YFont& font, std::u16string_view text, int end, int width) {
    while (end > 0) {
        const int before = YTextBuffer::Snap(text, end - 1);
        width -= font.GetTextWidth(text.substr(before, end - before));
        if (width < 0) break;
        end = before;
    }
    return end;
}

}  // namespace

std::u16string YEdit::DisplayText() const {
    return IsMasked() ? std::u16string(buffer_.Text().size(), mask_) : std::u16string(buffer_.Text());
}

int YEdit::LineHeight() { return std::max(GetFont().LineHeight(), 1); }

void YEdit::RecalculateLayout() {
    YControl::RecalculateLayout();
    ActualiseLines();
}

void YEdit::ActualiseLines() {
    const YSize room = GetTextRect().Size();
    if (!multi_line_ || room.width <= 0) {
        lines_ = {};
    } else {
        if (wrap_lines_) {
            lines_.Wrap(buffer_.Text(), GetFont(), room.width - 1);  // the last pixel is the caret's
        } else {
            lines_.BreakAtLineFeeds(buffer_.Text(), GetFont());
        }
        visible_lines_ = std::max(room.height / LineHeight(), 1);
    }
    UpdateScrollBars();
}

// The bars hold both scroll positions in range.
void YEdit::UpdateScrollBars() {
    const bool scrolls_sideways = multi_line_ && !wrap_lines_;
    vertical_bar_.SetVisible(multi_line_ && show_scroll_bar);
    horizontal_bar_.SetVisible(scrolls_sideways);
    if (scrolls_sideways) horizontal_bar_.SetRange(0, lines_.Widest(), scroll_x_, GetTextRect().Width() - 1);
    if (multi_line_) vertical_bar_.SetRange(0, lines_.Count() - 1, first_line_, visible_lines_);
    scroll_x_ = scrolls_sideways ? std::max(horizontal_bar_.GetPosition(), 0) : 0;
    first_line_ = multi_line_ ? std::clamp(vertical_bar_.GetPosition(), 0, lines_.Count() - 1) : 0;
}

void YEdit::OnScroll() {
    first_line_ = vertical_bar_.GetPosition();
    scroll_x_ = horizontal_bar_.GetPosition();
    UpdateScrollBars();
    Invalidate();
}

int YEdit::CaretOffsetInLine() {
    return GetFont().GetTextWidth(buffer_.Text({lines_[GetCaretLine()].begin, buffer_.Caret()}));
}

// A single line follows its caret when it is painted.
void YEdit::EnsureCaretVisible() {
    if (!multi_line_ || GetTextRect().Width() <= 0) return;
    const YPoint before{scroll_x_, first_line_};
    const int line = GetCaretLine();
    first_line_ = std::clamp(first_line_, line - visible_lines_ + 1, line);
    if (!wrap_lines_) {
        const int x = CaretOffsetInLine();
        scroll_x_ = std::clamp(scroll_x_, x - GetTextRect().Width() + 1, x);
    }
    if (YPoint{scroll_x_, first_line_} == before) return;
    UpdateScrollBars();
    Invalidate();
}

// By whole characters, and only as far as the caret needs. Text isn't hidden on the left for empty room on the right.
void YEdit::ScrollSingleLine(YFont& text_font, std::u16string_view text) {
    const int width = GetTextRect().Width() - 1;
    const int earliest = FitBackwards(text_font, text, buffer_.Caret(), width);
    const int latest = std::min(buffer_.Caret(), FitBackwards(text_font, text, buffer_.Length(), width));
    first_character_ = YTextBuffer::Snap(text, std::max(earliest, std::min(first_character_, latest)));
}

int YEdit::PositionInLine(int index, int x) {
    const YTextRange line = lines_[std::clamp(index, 0, lines_.Count() - 1)];
    return line.begin + GetFont().FitCharacters(buffer_.Text(line), x);
}

int32_t YEdit::PositionFromPoint(YPoint point) {
    if (center_text_) return buffer_.Caret();
    const YPoint inside = point - GetTextRect().TopLeft();
    if (multi_line_) {
        const int row = (first_line_ * LineHeight() + inside.y) / LineHeight();
        return PositionInLine(row, inside.x + scroll_x_);
    }
    const std::u16string text = DisplayText();
    const int first = YTextBuffer::Snap(text, first_character_);
    if (inside.x < 0) return YTextBuffer::Snap(text, FitBackwards(GetFont(), text, first, -inside.x - 1) - 1);
    return first + GetFont().FitCharacters(std::u16string_view(text).substr(first), inside.x);
}

void YEdit::Paint(YDrawer& drawer) {
    const YRect rect = GetTextRect();
    const YClipScope clip(drawer, rect);
    if (!clip) return;
    YFont& text_font = drawer.GetFont(font);

    if (!multi_line_) {
        const std::u16string text = DisplayText();
        ScrollSingleLine(text_font, text);
        // the character that the edge cuts, and one more: a line's last blank is left out
        const int shown = text_font.FitCharacters(std::u16string_view(text).substr(first_character_), rect.Width()) + 2;
        return PaintLine(drawer, rect, text, {first_character_, std::min(first_character_ + shown, buffer_.Length())},
                         true);
    }
    const int height = LineHeight(), caret_line = GetCaretLine();
    YRect row{rect.left - scroll_x_, rect.top, rect.right, rect.top + height - 1};
    for (int line = first_line_; line < lines_.Count() && row.top <= rect.bottom; ++line) {
        PaintLine(drawer, row, buffer_.Text(), lines_[line], line == caret_line);
        row = row.Moved({0, height});
    }
}

// Centred text doesn't move the selection and the caret.
void YEdit::PaintLine(YDrawer& drawer, const YRect& rect, std::u16string_view text, YTextRange line, bool has_caret) {
    YFont& text_font = drawer.GetFont(font);
    const std::u16string_view shown = text.substr(line.begin, line.Length());
    drawer.AlignedTextOut(text_font, rect, YString(shown),
                          TextSingleLine | TextVCenter | (center_text_ ? TextCenter : TextLeft),
                          drawer.GetColor(YStdColor::Text));

    const auto x_of = [&](int position) {
        return rect.left + text_font.GetTextWidth(shown.substr(0, std::max(position - line.begin, 0)));
    };
    const YTextRange selection = GetSelection();
    if (const int left = x_of(selection.begin), right = x_of(selection.end) - 1; left <= right) {
        drawer.FillRectangle({left, rect.top, right, rect.bottom},
                             drawer.GetColor(YStdColor::Blue).Faded(kSelectionAlpha), YColorOp::Alphablend);
    }
    if (has_caret && caret_shown_) {
        drawer.FillVerticalLine(x_of(buffer_.Caret()), rect.top, rect.bottom, kYWhite, YColorOp::Invert);
    }
}

void YEdit::ShowCaret(bool blinking) {
    if (blinking == caret_blinks_) return;
    caret_shown_ = caret_blinks_ = blinking;
    if (blinking) {
        caret_timer_.Start(kBlinkPeriod);
    } else {
        caret_timer_.Stop();
    }
    Invalidate();
}
