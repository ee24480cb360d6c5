#include "ui/graphics/text/aligned_text.h"

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/text/font.h"

YTextUnit YAlignedText::Characters::At(int index) {
    const char16_t code = text[index];
    return {code, font.GetGlyph(code).advance, font.Ascent(), font.LineHeight()};
}

void YAlignedText::VisitGlyphs(const std::function<void(const YRect&, const YAlphaMask&)>& visit) const {
    layout_.ForEachUnit([this, &visit](const YTextUnit& unit, const YLineLayout::Cell& cell) {
        const YFont::Glyph& glyph = characters_.font.GetGlyph(unit.code);
        if (glyph.mask) visit(YRect::At(cell.rect.TopLeft() + glyph.offset, glyph.mask->Size()), *glyph.mask);
    });
}

int YAlignedText::GetWidthForHeight(YFont& font, const YString& text, int max_height, YTextFlags flags) {
    int wide_enough = font.MeasureText(text).width;
    if (flags & TextSingleLine) return wide_enough;

    int too_narrow = GetLongestWordWidth(font, text);
    while (wide_enough - too_narrow > 1) {
        const int width = (wide_enough + too_narrow) / 2;
        const YSize size = YAlignedText(font, text, YRect::Of({width, kUnbounded.Height()}), TextLeft).Size();
        if (size.height > max_height) {
            too_narrow = width;
        } else {
            wide_enough = size.width;
        }
    }
    return wide_enough;
}

int YAlignedText::GetLongestWordWidth(YFont& font, const YString& text) {
    Characters characters(font, text);
    return YLineLayout::GetLongestWordWidth(characters);
}
