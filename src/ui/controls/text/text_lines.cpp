#include "ui/controls/text/text_lines.h"

#include "ui/graphics/text/font.h"

void YTextLines::BreakAtLineFeeds(std::u16string_view text, YFont& font) {
    lines_.clear();
    widest_ = 0;
    for (size_t begin = 0, end = 0; begin <= text.size(); begin = end + 1) {
        end = std::min(text.find(u'\n', begin), text.size());
        lines_.push_back({static_cast<int>(begin), static_cast<int>(end)});
        widest_ = std::max(widest_, font.GetTextWidth(text.substr(begin, end - begin)));
    }
}

void YTextLines::Wrap(std::u16string_view text, YFont& font, int width) {
    const int length = static_cast<int>(text.size());
    lines_.clear();
    widest_ = 0;
    for (int begin = 0, next = 0; begin < length; begin = next) {
        next = YTextBuffer::Snap(text, begin + font.FitLine(text.substr(begin), width));
        for (int more = 1; next <= begin; ++more) next = YTextBuffer::Snap(text, begin + more);
        const char16_t last = text[next - 1];
        const bool ends_at_break = last == u'\n' || (last <= u' ' && next < length);
        lines_.push_back({begin, next - ends_at_break});
    }
    if (text.empty() || text.back() == u'\n') lines_.push_back({length, length});
}

int YTextLines::LineOf(int position) const {
    const auto line = std::ranges::lower_bound(lines_, position, {}, &YTextRange::end);
    return std::min(static_cast<int>(line - lines_.begin()), Count() - 1);
}
