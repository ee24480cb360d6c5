/*
 * Holds a parsed document, tells how large it is and paints it. Parse adds items to the container;
 * measuring and painting hand it a context made afresh from the drawer and the font, so no style
 * is kept between calls. Painting first arranges the items for its rectangle, as the document may
 * be shared and last arranged for another size.
 */
#include "ui/gui/markup/stml.h"

#include "base/streams/xml/xml_entities.h"
#include "ui/gui/markup/item.h"
#include "ui/gui/markup/parser.h"

YString YEscapeMarkup(const YString& text) {
    // Room for the worst case, in which every character becomes the longest reference; PutEscaped
    // returns how much of it was used.
    std::u16string escaped(static_cast<size_t>(text.Length()) * YMLEntities::kLongestReference, u'\0');
    return YString(std::u16string_view(escaped.data(), YMLEntities::PutEscaped(text, escaped.data())));
}

YSTML::YSTML(bool single_line) : items_(std::make_unique<YSTMLContainer>()), single_line_(single_line) {}
// Stands here because the header only declares YSTMLContainer, and unique_ptr needs the whole type
// to delete it.
YSTML::~YSTML() = default;

void YSTML::Parse(const YString& text) { YParseSTML(text, single_line_, *items_); }

const YBitmap* YSTML::FindBitmap(uint32_t key) const {
    const auto found = bitmaps_.find(key);
    return found != bitmaps_.end() ? found->second : nullptr;
}

uint32_t YSTML::KeyOfId(const YString& id) {
    uint32_t key = 0;
    // The first character goes into the lowest byte: "ab" gives 0x6261. Ids that share their first
    // four characters share a key.
    for (int i = 0; i < std::min(id.Length(), 4); ++i) key |= uint32_t{static_cast<uint8_t>(id[i])} << (8 * i);
    return key;
}

YSTMLContext YSTML::ContextFor(YDrawer& drawer, YStdFont font) const {
    return {*this, drawer, font == kYFontOfControl ? YStdFont::Normal : font, drawer.GetColor(YStdColor::Text)};
}

void YSTML::PaintContent(YDrawer& drawer, const YRect& rect, YStdFont font, std::optional<YColor> color) const {
    YSTMLContext context = ContextFor(drawer, font);
    // A fully transparent colour counts as none given.
    if (color && color->a != 0) context.color = *color;
    const YRect bounded = rect.Intersected(YRect::Around({}, kYSTMLUnbounded / 2));
    items_->Arrange(context, bounded.Size());
    items_->Paint(context, bounded, false);
}

int YSTML::GetHeightForWidth(YDrawer& drawer, int width, int* widest_line, YStdFont font) const {
    const YSize size = items_->Measure(ContextFor(drawer, font), YSTMLBounded(width));
    if (widest_line) *widest_line = size.width;
    return size.height;
}

int YSTML::GetWidthForHeight(YDrawer& drawer, int height, YStdFont font) const {
    const YSTMLContext context = ContextFor(drawer, font);
    int too_narrow = items_->GetMinimalWidth(context);
    int wide_enough = items_->Measure(context, kYSTMLUnbounded).width;
    // Height is taken not to grow with the width. Between 40 and 100 it tries 70, and then 85 if
    // that is too tall. If every width tried is too tall, the unwrapped width is returned.
    while (wide_enough - too_narrow > 1) {
        const int width = (too_narrow + wide_enough) / 2;
        if (items_->Measure(context, width).height > height) {
            too_narrow = width;
        } else {
            wide_enough = width;
        }
    }
    return wide_enough;
}

int YSTML::GetMinimalWidth(YDrawer& drawer, YStdFont font) const {
    return items_->GetMinimalWidth(ContextFor(drawer, font));
}

int YSTML::GetMinimalHeight(YDrawer& drawer, YStdFont font) const {
    return items_->GetMinimalHeight(ContextFor(drawer, font));
}

bool YSTML::CanWrap() const { return items_->CanWrap(); }

YString YSTML::PlainText() const {
    YString text;
    items_->AppendPlainText(text);
    return text;
}
