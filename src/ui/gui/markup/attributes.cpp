/*
 * Turns the attributes of a tag, which are text, into the fields of a document's items. Each
 * ApplyTo overload lists the attribute names that its kind of item knows and hands them to Read,
 * which looks a name up, converts the text and stores the result. A name that isn't found leaves
 * its field alone, so the defaults in the item classes hold. Appearance depends on order only
 * where two names write to the same field, as for an image's source.
 */
#include "ui/gui/markup/attributes.h"

#include "base/streams/xml/xml_item.h"
#include "ui/gui/markup/paragraph.h"
#include "ui/gui/markup/stml.h"
#include "ui/gui/markup/table.h"

namespace {

// The order matters: the index of a name becomes YSTMLObject::align, where 0 is left, 1 centre and
// 2 right.
constexpr YEnumNameIndex kHorizontalNames("Left", "Center", "Right");

// Narrowed to 16 bits so that sums such as 2 * hspace + 1 stay far within an int. Negative values
// pass, and 40000 wraps to -25536.
int Pixels(const YString& text) { return static_cast<int16_t>(text.ToInteger()); }
uint8_t Byte(const YString& text) { return static_cast<uint8_t>(text.ToInteger()); }
uint8_t HexByte(const YString& text) { return static_cast<uint8_t>(text.ToInteger(16)); }
uint32_t Key(const YString& text) { return static_cast<uint32_t>(text.ToInteger()); }
// Only the low byte counts: 2 switches on, 256 doesn't.
bool Switch(const YString& text) { return Byte(text) != 0; }
double Number(const YString& text) { return text.ToDouble(); }
int Horizontal(const YString& text) { return kHorizontalNames.Parse(text); }

template <const auto& names>
auto Named(const YString& text) {
    return names.ParseIdentifier(text);
}

template <typename Field, typename Parse>
void Read(const YSTMLAttributes& tag, const YString& name, Parse parse, Field& field) {
    // parse runs only for an attribute that is there, so a converter never has to stand for a
    // missing one.
    if (const YString* text = tag.Find(name)) field = parse(*text);
}

void ReadFill(const YSTMLAttributes& tag, YSTMLBackground& background) {
    Read(tag, "invert", Key, background.invert);
    Read(tag, "fillalpha", HexByte, background.fill_alpha);
    Read(tag, "fill", YColor::FromText, background.fill);
}

void ReadBorder(const YSTMLAttributes& tag, YSTMLBackground& background) {
    Read(tag, "border", Pixels, background.border);
    Read(tag, "borderalpha", HexByte, background.border_alpha);
}

void ReadPlacement(const YSTMLAttributes& tag, YSTMLObject& object) {
    Read(tag, "width", YSTMLSize::Parse, object.width);
    Read(tag, "height", YSTMLSize::Parse, object.height);
    Read(tag, "align", Horizontal, object.align);
    Read(tag, "valign", Named<kYVerticalObjectLayoutNames>, object.valign);
}

}  // namespace

const YString* YSTMLAttributes::Find(const YString& name) const {
    // Goes on after a match, so of equal names the last in the list wins: with a=1 before a=2 this
    // gives 2, and FindLatest gives 1. The pointer leads into the list and is good only while that
    // lives.
    const YString* found = nullptr;
    for (const YAttribute& attribute : attributes_) {
        if (YCompareNoCase(attribute.name, name) == 0) found = &attribute.value;
    }
    return found;
}

const YString* YSTMLAttributes::FindLatest(const YString& name) const {
    for (const YAttribute& attribute : attributes_) {
        if (YCompareNoCase(attribute.name, name) == 0) return &attribute.value;
    }
    return nullptr;
}

void YSTMLAttributes::ApplyTo(YSTMLParagraph& paragraph) const {
    Read(*this, "singleline", Switch, paragraph.single_line);
    ReadFill(*this, paragraph.background);
}

void YSTMLAttributes::ApplyTo(YSTMLTableRow& row) const {
    Read(*this, "height", YSTMLSize::Parse, row.height);
    Read(*this, "padding", Pixels, row.padding);
    Read(*this, "cellspaces", Pixels, row.cell_spaces);
    // A row takes a border but no fill, a paragraph a fill but no border; a cell takes both.
    ReadBorder(*this, row.background);
}

void YSTMLAttributes::ApplyTo(YSTMLTableCell& cell) const {
    Read(*this, "width", YSTMLSize::Parse, cell.width);
    Read(*this, "autosize", Switch, cell.autosize);
    Read(*this, "padding", Pixels, cell.padding);
    Read(*this, "valign", Named<kYVerticalObjectLayoutNames>, cell.valign);
    ReadFill(*this, cell.background);
    ReadBorder(*this, cell.background);
}

void YSTMLAttributes::ApplyTo(YSTMLImage& image) const {
    ReadPlacement(*this, image);
    // each overrides those before it
    Read(*this, "bitmap", Named<kYStdBitmapNames>, image.source);
    Read(*this, "icon", Named<kYStdIconNames>, image.source);
    Read(*this, "id", YSTML::KeyOfId, image.source);
    // With icon and number both given, the variant ends up with the key, so YSTMLImage::Icon finds
    // nothing and the bitmap is drawn.
    Read(*this, "number", Key, image.source);
}

void YSTMLAttributes::ApplyTo(YSTMLLine& line) const {
    ReadPlacement(*this, line);
    Read(*this, "size", Pixels, line.size);
    Read(*this, "color", Named<kYStdColorNames>, line.color);
    // Decimal, unlike fillalpha and borderalpha: 80 means 80 here, but 128 there.
    Read(*this, "alpha", Byte, line.alpha);
    Read(*this, "hspace", Pixels, line.hspace);
    Read(*this, "vspace", Pixels, line.vspace);
}

void YSTMLAttributes::ApplyTo(YSTMLRectangle& rectangle) const {
    ReadPlacement(*this, rectangle);
    Read(*this, "color", YColor::FromText, rectangle.color);
    Read(*this, "bordercolor", YColor::FromText, rectangle.border_color);
}

void YSTMLAttributes::ApplyTo(YSTMLIndicator& indicator) const {
    ReadPlacement(*this, indicator);
    Read(*this, "color", YColor::FromText, indicator.color);
    Read(*this, "bordercolor", YColor::FromText, indicator.border_color);
    Read(*this, "value", Number, indicator.value);
    // Equal limits are stored as they come; PaintObject then leaves out the bar and the mark.
    Read(*this, "min", Number, indicator.min);
    Read(*this, "max", Number, indicator.max);
    Read(*this, "middle", Number, indicator.middle);
}
