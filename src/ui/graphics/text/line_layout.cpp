#include "ui/graphics/text/line_layout.h"

namespace {

// Far outside every picture, and yet sizes can be added to it.
int Bounded(int64_t place) { return static_cast<int>(std::clamp<int64_t>(place, -(1 << 29), 1 << 29)); }

}  // namespace

struct YLineLayout::Line {
    int length = 0;   // units, the one at which it breaks included
    int visible = 0;  // without that one
    int gaps = 0;
    int64_t width = 0;
    int height = 0;
    int ascent = 0;
    bool ends_paragraph = false;

    void MakeRoomFor(const YTextUnit& unit) {
        height = std::max(height, unit.height);
        ascent = std::max(ascent, unit.ascent);
    }
    void Add(const YTextUnit& unit) {
        MakeRoomFor(unit);
        visible = ++length;
        gaps += unit.IsGap();
        if (!unit.IsControl()) width += unit.advance.x;
    }
    Line BrokenAt(const YTextUnit& unit) const {
        Line line = *this;
        line.MakeRoomFor(unit);
        ++line.length;
        line.ends_paragraph = unit.code == u'\n';
        return line;
    }
};

YLineLayout::YLineLayout(YTextUnits& units, const YRect& rect, YTextFlags flags)
    : units_(units), rect_(rect), width_(int64_t{rect.right} - rect.left + 1), flags_(flags) {
    const auto count = [this](const Line& line) {
        ++line_count_;
        size_ = {std::max(size_.width, Bounded(line.width)), Bounded(int64_t{size_.height} + line.height)};
    };
    if (flags_ & TextSingleLine) {
        count(MeasureSingleLine());
        return;
    }
    int start = 0;
    Line line = MeasureLine(start);
    while (line.length != 0) {
        count(line);
        start += line.length;
        line = MeasureLine(start);
    }
}

YLineLayout::Line YLineLayout::MeasureLine(int start) const {
    Line line, at_last_break;
    for (int index = start, end = units_.Count(); index < end; ++index) {
        const YTextUnit unit = units_.At(index);
        if (unit.AllowsBreak()) at_last_break = line.BrokenAt(unit);
        if (unit.code == u'\n') return at_last_break;
        if (!unit.IsControl() && line.width + unit.advance.x > width_) {
            if (at_last_break.length != 0) return at_last_break;
            if (unit.code != YTextUnit::kObject) line.MakeRoomFor(unit);
            return line;
        }
        line.Add(unit);
    }
    line.ends_paragraph = true;
    return line;
}

YLineLayout::Line YLineLayout::MeasureSingleLine() const {
    Line line{.ends_paragraph = true};
    for (int index = 0, end = units_.Count(); index < end; ++index) {
        const YTextUnit unit = units_.At(index);
        if (unit.code == u'\n') return line.BrokenAt(unit);
        line.Add(unit);
        if (index == end - 1 && unit.AllowsBreak()) --line.visible;
    }
    return line;
}

void YLineLayout::ForEachUnit(const std::function<void(const YTextUnit&, const Cell&)>& visit) const {
    const int64_t free = std::max<int64_t>(int64_t{rect_.bottom} - rect_.top + 1 - size_.height, 0);
    int64_t top = rect_.top;
    if (flags_ & TextVCenter) {
        top += free / 2;
    } else if (flags_ & TextBottom) {
        top += free;
    }
    for (int number = 0, start = 0; number < line_count_ && (number == 0 || top <= rect_.bottom); ++number) {
        const Line line = flags_ & TextSingleLine ? MeasureSingleLine() : MeasureLine(start);
        PlaceLine(line, start, top, visit);
        start += line.length;
        top += line.height;
    }
}

void YLineLayout::PlaceLine(const Line& line, int start, int64_t top,
                            const std::function<void(const YTextUnit&, const Cell&)>& visit) const {
    const int64_t free = width_ - line.width;
    const YTextFlags placement = flags_ & TextJustify;
    int64_t x = rect_.left;
    if (placement == TextCenter) x += (free + 1) >> 1;
    if (placement == TextRight) x += free;

    // Justification spreads the letters evenly; the gaps share what doesn't divide.
    int64_t spread = 0, remainder = 0;
    if (placement == TextJustify && !line.ends_paragraph) {
        spread = line.length > 1 ? free / (line.length - 1) : 0;
        remainder = free - (line.length - 1) * spread;
    }
    int gaps = line.gaps;
    for (int index = start; index < start + line.visible; ++index) {
        const YTextUnit unit = units_.At(index);
        if (unit.IsControl()) continue;
        const int64_t share = unit.IsGap() && gaps > 0 ? remainder / gaps-- : 0;
        remainder -= share;
        const int64_t advance = unit.advance.x + share;
        visit(unit,
              {YRect::At({Bounded(x), Bounded(top)}, {Bounded(advance), line.height}), Bounded(top) + line.ascent});
        x += advance + spread;
        top += unit.advance.y;
    }
}

int YLineLayout::GetLongestWordWidth(YTextUnits& units) {
    int64_t longest = 0, word = 0;
    for (int index = 0, end = units.Count(); index < end; ++index) {
        const YTextUnit unit = units.At(index);
        word = unit.AllowsBreak() ? 0 : word + unit.advance.x;
        longest = std::max(longest, word);
    }
    return Bounded(longest);
}
