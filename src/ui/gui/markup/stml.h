#pragma once

#include <map>
#include <memory>
#include <optional>

#include "ui/graphics/drawer.h"

class YSTMLContainer;
struct YSTMLContext;

// Makes a text from outside (the name of a file or a preset, an exception's message) fit to stand in mark-up.
YString YEscapeMarkup(const YString& text);

// A rich text in the system's own mark-up, which measures and paints itself in the style of the drawer it is given.
//
//     <b>Gain</b> sets the <cgreen>level</cgreen>.<p><img icon=bell> A second paragraph.
//
//     fonts      normal b i s l1 l2 l3 l4             colours   cd cred cgreen cblue ci alpha
//     blocks     p left center right justify header1 header2
//     tables     tr td li                             objects   img hline rectangle indicator
//     <tagset name="warning"><b><cred></tagset> defines a tag of the text's own.
//
// Unknown tags and attributes pass silently. A document doesn't change once it is parsed and has its bitmaps, so
// contents share it. GUI thread.
class YSTML {
public:
    explicit YSTML(bool single_line = false);  // whether paragraphs that don't say otherwise stay unbroken
    ~YSTML();

    // Appends to the document. Throws "Invalid file contents. ..." for broken mark-up; what stood before it stays.
    void Parse(const YString& text);

    // For <img number=key> and <img id=...>. The bitmap is not owned; the first one of a key stays.
    void SetBitmap(uint32_t key, const YBitmap* bitmap) { bitmaps_.emplace(key, bitmap); }
    const YBitmap* FindBitmap(uint32_t key) const;
    static uint32_t KeyOfId(const YString& id);  // of its first four characters

    // `font` and `color` are those of text outside all tags; without them it is normal and in the style's text colour.
    void PaintContent(YDrawer& drawer, const YRect& rect, YStdFont font = kYFontOfControl,
                      std::optional<YColor> color = {}) const;
    int GetHeightForWidth(YDrawer& drawer, int width, int* widest_line = nullptr,
                          YStdFont font = kYFontOfControl) const;
    int GetWidthForHeight(YDrawer& drawer, int height, YStdFont font = kYFontOfControl) const;  // the narrowest
    int GetMinimalWidth(YDrawer& drawer, YStdFont font = kYFontOfControl) const;                // cuts no word
    int GetMinimalHeight(YDrawer& drawer, YStdFont font = kYFontOfControl) const;               // when nothing wraps
    bool CanWrap() const;

    YString PlainText() const;  // without tags and objects; a line for each paragraph

private:
    YSTMLContext ContextFor(YDrawer& drawer, YStdFont font) const;

    std::unique_ptr<YSTMLContainer> items_;
    std::map<uint32_t, const YBitmap*> bitmaps_;
    bool single_line_;
};
