#pragma once

#include <variant>

#include "ui/gui/markup/item.h"

// What a document holds besides text. A given size only enlarges an object, and it never leaves its rectangle.
class YSTMLObject : public YSTMLItem {
public:
    virtual YSize GetNaturalSize(const YSTMLContext&) const { return {1, 1}; }

    YSize Measure(const YSTMLContext& context, int) const override { return GetNaturalSize(context); }
    int GetMinimalWidth(const YSTMLContext& context) const override { return GetNaturalSize(context).width; }
    int GetMinimalHeight(const YSTMLContext& context) const override { return GetNaturalSize(context).height; }
    void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const override;

    YSTMLSize width, height;
    int align = 0;  // 0 left, 1 centre, 2 right
    YVerticalObjectLayout valign = YVerticalObjectLayout::Center;

protected:
    int GetHeight(const YSTMLContext& context, YSize room) const override;
    virtual void PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const = 0;
};

// <img>
class YSTMLImage : public YSTMLObject {
public:
    YSize GetNaturalSize(const YSTMLContext& context) const override;

    std::variant<uint32_t, YStdIcon, YStdBitmap> source;  // a number is the key of one of the document's bitmaps

private:
    const YAlphaMask* Icon(const YSTMLContext& context) const;
    const YBitmap* Bitmap(const YSTMLContext& context) const;
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const override;
};

// <hline>
class YSTMLLine : public YSTMLObject {
public:
    YSTMLLine() { width = {YSTMLSize::Kind::Percent, 100}; }

    YSize GetNaturalSize(const YSTMLContext&) const override { return {2 * hspace + 1, size + 2 * vspace}; }

    int size = 1;  // its thickness
    YStdColor color = YStdColor::Shape;
    uint8_t alpha = 200;
    int hspace = 6, vspace = 6;  // on each side

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const override;
};

// <rectangle>: a sample of a colour, which the style therefore doesn't adapt.
class YSTMLRectangle : public YSTMLObject {
public:
    YColor color = YColor::FromRGB(255, 0, 0);
    YColor border_color = kYTransparent;

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const override;
};

// <indicator>: a bar from the mark at `middle` to the value.
class YSTMLIndicator : public YSTMLObject {
public:
    YColor color = YColor::FromRGB(255, 0, 0);
    YColor border_color = kYBlack;
    double value = 0, min = 0, max = 1, middle = 0;

private:
    void PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const override;
};
