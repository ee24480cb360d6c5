#pragma once

#include <optional>

#include "ui/gui/markup/background.h"
#include "ui/gui/markup/objects.h"

struct YSTMLTextStyle {
    std::optional<YStdFont> font;  // none: the document's
    std::optional<YStdColor> color;
    uint8_t alpha = 255;
    bool inverse = false;  // on a box in the text colour
};

// Text in runs of one style each, with objects among the characters. All characters of a line share one baseline.
class YSTMLParagraph : public YSTMLItem {
public:
    explicit YSTMLParagraph(const YSTMLTextStyle& style) { runs_.emplace_back().style = style; }

    void SetStyle(const YSTMLTextStyle& style);  // of what is appended from now on
    void AppendText(YString text);               // white space at the paragraph's start is dropped
    void AppendObject(std::unique_ptr<YSTMLObject> object);

    YSize Measure(const YSTMLContext& context, int width) const override;
    int GetMinimalWidth(const YSTMLContext& context) const override;
    int GetMinimalHeight(const YSTMLContext& context) const override;
    bool CanWrap() const override { return !single_line; }
    void AppendPlainText(YString& text) const override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const override;

    YTextFlags alignment = TextJustify;
    bool single_line = false;
    YSTMLBackground background;

private:
    struct Run {
        int End() const { return start + (object ? 1 : text.Length()); }

        int start = 0;  // the position of its first character in the paragraph
        YString text;
        std::unique_ptr<YSTMLObject> object;  // in place of the text
        YSTMLTextStyle style;
    };
    class Cursor;

    int GetHeight(const YSTMLContext& context, YSize room) const override;
    YTextFlags Flags() const { return single_line ? alignment | TextSingleLine : alignment; }

    std::vector<Run> runs_;  // never empty; the last one is text
};
