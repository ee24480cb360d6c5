#pragma once

#include <vector>

#include "ui/controls/text/text_buffer.h"

class YFont;

// Where a text that is edited breaks into lines. The line feed or blank at which a line ends belongs to no line. There
// is always a line, and after a final line feed an empty one.
class YTextLines {
public:
    void BreakAtLineFeeds(std::u16string_view text, YFont& font);
    void Wrap(std::u16string_view text, YFont& font, int width);  // at least one character a line

    int Count() const { return static_cast<int>(lines_.size()); }
    YTextRange operator[](int index) const { return lines_[index]; }
    int Widest() const { return widest_; }  // pixels; 0 when wrapped
    int LineOf(int position) const;         // of two that meet there, the earlier one

private:
    std::vector<YTextRange> lines_{1};
    int widest_ = 0;
};
