/*
 * Turns the texts of skins into enumeration values. A name's place in its table becomes the
 * enumerator's number, so each table must keep the order of its enumeration: "Modulate" is found
 * at 2, "Pattern" at 3.
 */
#include "ui/graphics/color_op.h"

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/core/text/name_index.h"

namespace {

constexpr YEnumNameIndex kColorOpNames("None", "Alphablend", "Modulate", "Copy", "Overlay", "Color", "Invert", "Add",
                                       "Subtract", "Lighten", "Darken", "Difference", "IncContrast", "DecContrast",
                                       "LightenByContrast", "DarkenByContrast", "AddAndOverflow");
constexpr YEnumNameIndex kFillNames("Stretch", "HPattern", "VPattern", "Pattern", "Disabled");

}  // namespace

YColorOp YParseColorOp(const YString& text) {
    // Empty text becomes -1 before any lookup and so throws, whereas YParseBitmapFill looks it up.
    const int op = text.IsEmpty() ? -1 : kColorOpNames.Find(text);
    if (op < 0) throw YException(YFormat("Invalid YColorOp identifier to parse ({0}).", text));
    return static_cast<YColorOp>(op);
}

YBitmapFill YParseBitmapFill(const YString& text) {
    const int fill = kFillNames.Find(text);
    if (fill < 0) throw YException(YFormat("Invalid YBitmapFill identifier to parse ({0}).", text));
    return static_cast<YBitmapFill>(fill);
}
