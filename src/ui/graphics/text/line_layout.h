#pragma once

#include <cstdint>
#include <functional>

#include "ui/graphics/geometry.h"
#include "ui/graphics/text/text_flags.h"

// A character, or something that stands in a line like one.
struct YTextUnit {
    static constexpr char16_t kObject = 0xFFFC;

    char16_t code = 0;
    YPoint advance;
    int ascent = 0;
    int height = 0;  // that it asks of its line

    bool AllowsBreak() const { return code <= u' '; }
    bool IsGap() const { return code == u' ' || code == u'\t'; }  // which justification may widen
    bool IsControl() const { return AllowsBreak() && !IsGap(); }  // has neither width nor picture
};

// What is laid out: a plain text, or a paragraph of mark-up.
class YTextUnits {
public:
    virtual int Count() const = 0;
    virtual YTextUnit At(int index) = 0;

protected:
    ~YTextUnits() = default;
};

// Breaks units into lines that fit a rectangle's width and places them.
//
// Lines break after white space, and inside a word only when it is wider than the rectangle. A single unit that is
// wider ends the text.
class YLineLayout {
public:
    struct Cell {
        YRect rect;  // as wide as the unit advances and as high as its line
        int baseline;
    };

    YLineLayout(YTextUnits& units, const YRect& rect, YTextFlags flags);

    int LineCount() const { return line_count_; }
    YSize Size() const { return size_; }  // the widest line, and the height of all

    // Visits what is seen of the first line and of all that begin inside the rectangle. At() has just been called for
    // each unit that is visited.
    void ForEachUnit(const std::function<void(const YTextUnit&, const Cell&)>& visit) const;

    static int GetLongestWordWidth(YTextUnits& units);

private:
    struct Line;

    Line MeasureLine(int start) const;
    Line MeasureSingleLine() const;
    void PlaceLine(const Line& line, int start, int64_t top,
                   const std::function<void(const YTextUnit&, const Cell&)>& visit) const;

    YTextUnits& units_;
    YRect rect_;
    int64_t width_;
    YTextFlags flags_;
    YSize size_;
    int line_count_ = 0;
};
