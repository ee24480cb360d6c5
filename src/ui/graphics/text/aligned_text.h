#pragma once

#include "base/core/text/string.h"
#include "ui/graphics/text/line_layout.h"

class YAlphaMask;
class YFont;

// A text in one font, broken into lines that fit a rectangle and placed in it (line_layout.h has the rules). Lives on
// the stack for one call, refers to font and text, and allocates nothing.
class YAlignedText {
public:
    static constexpr YRect kUnbounded{0, 0, INT32_MAX - 2, INT32_MAX - 2};

    YAlignedText(YFont& font, const YString& text, const YRect& rect, YTextFlags flags)
        : characters_(font, text), layout_(characters_, rect, flags) {}
    YAlignedText(const YAlignedText&) = delete;
    YAlignedText& operator=(const YAlignedText&) = delete;

    int LineCount() const { return layout_.LineCount(); }
    YSize Size() const { return layout_.Size(); }  // the widest line, and the height of all

    // Calls visit(box, mask) for every glyph that is seen and has pixels.
    template <typename Visit>
    void ForEachGlyph(const Visit& visit) const {
        VisitGlyphs(std::cref(visit));  // as a reference it fits into a std::function without memory of its own
    }

    // The narrowest width at which the lines are no higher than that together; no word is cut for it.
    static int GetWidthForHeight(YFont& font, const YString& text, int max_height, YTextFlags flags);
    static int GetLongestWordWidth(YFont& font, const YString& text);

private:
    struct Characters final : YTextUnits {
        Characters(YFont& their_font, const YString& their_text) : font(their_font), text(their_text) {}
        int Count() const override { return text.Length(); }
        YTextUnit At(int index) override;

        YFont& font;
        const YString& text;
    };

    void VisitGlyphs(const std::function<void(const YRect&, const YAlphaMask&)>& visit) const;

    Characters characters_;
    YLineLayout layout_;
};
