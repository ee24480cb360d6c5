/*
 * Turns drawing into text and lists that a test can compare, without any pixels. Shapes and
 * bitmaps go through Note into two lists that grow together, while characters go into a list of
 * their own. A character's code travels in the first byte of its mask: the font writes it there
 * and AlphaMask reads it back. Fonts, icon and bitmap are members of fixed size, so a layout
 * doesn't depend on the machine.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"

// Every character is a block of one width, and its mask holds its code.
class FixedFont final : public YFont {
public:
    FixedFont(int width = 10, int ascent = 8, int height = 10) : width_(width) {
        // The second metric is what lies below the baseline: 10 - 8 = 2 for the normal font and 20
        // - 16 = 4 for the large one.
        SetMetrics(ascent, height - ascent, height);
    }

private:
    Glyph RenderGlyph(char16_t code) override {
        // Blanks have a width but no mask, so they show in the result as a gap between words and
        // not as glyphs.
        if (code == u' ' || code == u'\t') return {{width_, 0}, {}, nullptr};
        // The mask needs at least one row and column to hold the code. The low byte alone is kept:
        // 0x41 comes back as "A", but so does 0x141.
        auto mask = std::make_shared<YAlphaMask>(YSize{width_, Ascent()});
        *mask->EditRow(0) = static_cast<uint8_t>(code);
        return {{width_, 0}, {}, mask};
    }

    int width_;
};

// Writes down what is drawn, in a style of round numbers. The normal font is 10 x 10, bold 12 x 10, the large ones
// 20 x 20; icons are 16 x 16 and bitmaps 32 x 32. Colour n has the blue n, red and green 100.
class RecordingDrawer : public YDrawer {
public:
    using Calls = std::vector<std::string>;
    struct Glyph {
        char code;
        YPoint place;
        int width;
        YColor color;
    };

    // Static, so that a test can work out the colour it expects without a drawer.
    static YColor StyleColor(int id) { return {static_cast<uint8_t>(id), 100, 100, 255}; }

    Calls calls;                 // "fill 0,0,9,9", without glyphs
    std::vector<YColor> colors;  // one for each
    std::vector<Glyph> glyphs;
    std::map<int, int> metrics;
    int zoom = 1;
    // Wide enough to hold any usual drawing. It is stored as given and cuts nothing off: calls
    // outside it are written down as well.
    YRect clip{-10000, -10000, 10000, 10000};

    // Where the text lies: "ab@0,0 c@30,0". Glyphs that touch are one word.
    std::string Words() const {
        std::string words, place;
        YPoint next;
        for (const Glyph& glyph : glyphs) {
            // A word's place follows its letters, so it is held back until the next word begins or
            // the list ends. With widths of 10, "a" at 0,0 expects the next glyph at 10,0, where
            // "b" joins it. "c" at 30,0 doesn't fit, so "@0,0" is written first. Without glyphs
            // the result is empty.
            if (place.empty() || glyph.place != next) {
                words += place.empty() ? "" : place + " ";
                place = "@" + Text(glyph.place);
            }
            words += glyph.code;
            next = glyph.place + YPoint{glyph.width, 0};
        }
        return words + place;
    }

    int GetWidth() const override { return 100; }
    int GetHeight() const override { return 50; }
    YRect GetClipRectangle() const override { return clip; }
    void SetClipRectangle(YRect rect) override { clip = rect; }

    const YAlphaMask* GetIcon(YStdIcon) override { return &icon_; }
    const YBitmap* GetBitmap(YStdBitmap) override { return &bitmap_; }
    YFont& GetFont(YStdFont id) override {
        // Number 1 is bold, those above 3 are large, and the rest are normal.
        return static_cast<int>(id) == 1 ? bold_ : static_cast<int>(id) > 3 ? large_ : normal_;
    }
    YColor GetColor(YStdColor id) override { return StyleColor(static_cast<int>(id)); }
    YColor AdaptColor(YColor color) override { return color; }
    // A metric that the test hasn't set is 0, as the map adds it on first use.
    int GetMetric(YStdMetric id) override { return metrics[static_cast<int>(id)]; }
    // Zoom acts on sizes that the caller scales, 5 to 10 at a zoom of 2; fonts, icon and bitmap
    // keep theirs.
    int ScaleX(int size) override { return size * zoom; }
    int ScaleY(int size) override { return size * zoom; }

    void AlphaMask(YRect dest, const YAlphaMask& mask, YPoint, YColor color, YColorOp) override {
        // The icon is known by its address, since its mask carries no code. Any other mask is
        // taken for a character, whose width Words needs to find the next place.
        if (&mask == &icon_) return Note("icon " + Text(dest), color);
        glyphs.push_back({static_cast<char>(*mask.Row(0)), dest.TopLeft(), dest.Width(), color});
    }
    void BitBlt(YRect dest, const YBitmap&, YPoint source, uint8_t, YColorOp) override {
        Note("copy " + Text(dest) + " of " + Text(source));
    }
    void PatBlt(YRect dest, const YBitmap&, YRect source, uint8_t, YColorOp) override { Blit("tile", dest, source); }
    void StretchBlt(YRect dest, const YBitmap&, YRect source, uint8_t, YColorOp) override {
        Blit("stretch", dest, source);
    }
    void StretchBltH(YRect dest, const YBitmap&, YRect source, uint8_t, YColorOp) override {
        Blit("wide", dest, source);
    }
    void StretchBltV(YRect dest, const YBitmap&, YRect source, uint8_t, YColorOp) override {
        Blit("high", dest, source);
    }
    void Rectangle(YRect rect, YColor color, YColorOp) override { Note("outline " + Text(rect), color); }
    void FillRectangle(YRect rect, YColor color, YColorOp) override { Note("fill " + Text(rect), color); }
    void FillRectangleGradient(YRect rect, YColor first, YColor, YGradientDirection direction, YColorOp) override {
        // The direction and the first colour are kept; the second colour isn't written down.
        Note((direction == YGradientDirection::Vertical ? "down " : "across ") + Text(rect), first);
    }
    void RoundRectangle(YRect rect, int, YColor color, YColorOp) override { Note("round " + Text(rect), color); }
    void FillRoundRectangle(YRect rect, int, YColor color, YColorOp) override { Note("pill " + Text(rect), color); }
    void FillCircle(YPoint center, int, YColor color, YColorOp) override {
        // The radius is left out, but the clip rectangle is part of the text: "disc 5,5 in
        // 0,0,9,9".
        Note("disc " + Text(center) + " in " + Text(clip), color);
    }
    void PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint) override {
        Note("line" + Text(points), style.color);
    }
    void FillPolygon(std::span<const YPoint> points, YColor color, YColorOp, YPoint) override {
        Note("polygon" + Text(points), color);
    }

private:
    static std::string Text(YPoint point) { return std::to_string(point.x) + "," + std::to_string(point.y); }
    // Two corners and not a size: left, top, right, bottom.
    static std::string Text(const YRect& rect) { return Text(rect.TopLeft()) + "," + Text(rect.BottomRight()); }
    static std::string Text(std::span<const YPoint> points) {
        std::string text;
        for (const YPoint point : points) text += " " + Text(point);
        return text;
    }
    void Blit(const std::string& how, YRect dest, YRect source) {
        Note(how + " " + Text(dest) + " of " + Text(source));
    }
    // Both lists get an entry even when a call has no colour, as with copied bitmaps, so that one
    // index fits both.
    void Note(std::string call, YColor color = {}) {
        calls.push_back(std::move(call));
        colors.push_back(color);
    }

    FixedFont normal_, bold_{12}, large_{20, 16, 20};
    YAlphaMask icon_{{16, 16}};
    YBitmap bitmap_{{32, 32}};
};
