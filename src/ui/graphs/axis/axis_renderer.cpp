#include "ui/graphs/axis/axis_renderer.h"

#include <atomic>
#include <cmath>
#include <limits>

#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/names.h"

namespace {

constexpr size_t kMaxNumberEntries = 1000;

int RoundHalfUp(double value) { return YPointF::Truncate(std::floor(value + 0.5)); }

// Works in pixels that grow with the values: on a vertical axis they count upwards from its bottom.
class Ruler {
public:
    Ruler(YFont& font, const YRect& rect, YDirection direction, YGraphRange view)
        : font_(font), rect_(rect), horizontal_(direction == YDirection::Horizontal) {
        if (horizontal_) {
            scale_.Set(view, rect.left, rect.right);
        } else {
            scale_.Set(view, 0, rect.bottom - rect.top);
        }
    }

    int PixelOf(double value) const { return scale_.ToPixelTruncated(value + kRoundingError); }
    int ExtentOf(const YString& label) const {
        const YSize size = font_.MeasureText(label);
        return horizontal_ ? size.width : size.height;
    }

    YAxisTick Tick(double value) const {
        return {horizontal_ ? scale_.ToPixelF(value) : rect_.bottom - scale_.ToPixelF(value), value};
    }
    YAxisMark Mark(const YAxisRendererList::Entry& entry, int start, int extent) const {
        const int end = start + extent - 1;
        return {Tick(entry.value), entry.label,
                horizontal_ ? YRect{start, rect_.top, end, rect_.bottom}
                            : YRect{rect_.left, rect_.bottom - end, rect_.right, rect_.bottom - start}};
    }

private:
    static constexpr double kRoundingError = 1e-12;  // must not push a mark off the pixel that it lies on exactly

    YFont& font_;
    YRect rect_;
    bool horizontal_;
    YGraphScale scale_;
};

}  // namespace

void YAxisRenderer::PaintAxis(YDrawer& drawer, const YRect& rect, YDirection direction,
                              const YAxisOptions& options) const {
    YFont& font = drawer.GetFont(kYFontOfControl);
    const YColor tick_color = drawer.GetColor(YStdColor::Shape).Faded(128);
    const bool horizontal = direction == YDirection::Horizontal;
    const YTextFlags side = horizontal || options.opposite_side ? TextLeft : TextRight;

    const YRect lying = horizontal ? rect : rect.Transposed();
    const int tick_start = options.opposite_side ? lying.top : lying.bottom - options.tick_length + 1;
    // On a vertical axis a tick stands beside its figure, on a horizontal one below it.
    const int tick_room = options.draw_ticks && !horizontal ? options.tick_length + 1 : 0;
    for (const YAxisMark& mark : ComputeMarks(font, rect, direction, options).marks) {
        const YRect tick = YRect::At({YPointF::Truncate(mark.position), tick_start}, {1, options.tick_length});
        if (options.draw_ticks) {
            drawer.FillRectangle(horizontal ? tick : tick.Transposed(), tick_color, YColorOp::Alphablend);
        }
        drawer.AlignedTextOut(font, mark.label_rect.Deflated(tick_room, 0), mark.label,
                              side | TextVCenter | TextSingleLine, drawer.GetColor(YStdColor::Text));
    }
}

YAxisLayout YAxisRendererList::ComputeMarks(YFont& font, const YRect& rect, YDirection direction,
                                            const YAxisOptions& options, YGraphRange view) const {
    const Ruler ruler(font, rect, direction, view);
    const bool pins_first = entries_.size() >= 2 && entries_.front().value == 0;
    const int lower_bound = pins_first ? ruler.PixelOf(0) + ruler.ExtentOf(entries_.front().label) + options.gap
                                       : std::numeric_limits<int>::min();
    int upper_bound = std::numeric_limits<int>::max();

    YAxisLayout layout;
    std::vector<YAxisTick> dropped, minor;
    for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry) {
        const bool at_end = entry == entries_.rbegin() && entry->value == 1;
        const bool at_start = pins_first && entry + 1 == entries_.rend();
        const int pixel = ruler.PixelOf(entry->value), extent = ruler.ExtentOf(entry->label);
        int start = pixel - extent / 2;
        if (at_start) start = pixel;
        if (at_end) start = pixel - extent + 1;

        if (at_end || at_start || (start >= lower_bound && start + extent - 1 <= upper_bound)) {
            upper_bound = start - options.gap - 1;
            layout.marks.push_back(ruler.Mark(*entry, start, extent));
            for (size_t i = entry->minor_values.size(); i-- > 0;) minor.push_back(ruler.Tick(entry->minor_values[i]));
        } else if (view == YGraphRange{} || (entry->value >= view.min && entry->value < view.max)) {
            dropped.push_back(ruler.Tick(entry->value));
        }
    }

    layout.shows_unlabelled_ticks = show_unlabelled_ticks_;
    if (show_unlabelled_ticks_) layout.unlabelled_ticks = std::move(dropped.empty() ? minor : dropped);
    std::ranges::reverse(layout.marks);
    std::ranges::reverse(layout.unlabelled_ticks);
    return layout;
}

void YAxisRendererList::SetEntries(std::vector<Entry> entries, bool show_unlabelled_ticks) {
    static std::atomic<uint64_t> last_revision = 0;
    entries_ = std::move(entries);
    show_unlabelled_ticks_ = show_unlabelled_ticks;
    revision_ = ++last_revision;
}

std::vector<YAxisRendererList::Entry> YAxisRendererList::NumberEntries(int first, int last, int step, YGraphRange range,
                                                                       const YString& suffix) {
    const auto place_of = [&](int64_t number) {
        if (range.Span() == 0) return 0.0;
        return number == last ? 1 : range.FractionOf(static_cast<double>(number));
    };
    std::vector<Entry> entries;
    for (int64_t number = first; number <= last && entries.size() < kMaxNumberEntries; number += std::max(step, 1)) {
        entries.push_back({YString::FromInt(number) + suffix, place_of(number)});
    }
    return entries;
}

void YAxisRendererList::SetIntegerRange(double minimum, double maximum, int step, const YString& unit) {
    if (!(maximum > minimum) || !std::isfinite(maximum - minimum)) return SetEntries({});
    int first = RoundHalfUp(minimum);
    const int last = RoundHalfUp(maximum);
    if (first < 0 && last >= 0) first -= first % std::max(step, 1);
    SetEntries(NumberEntries(first, last, step, {minimum, maximum}, unit.IsEmpty() ? unit : YString(" ") + unit));
}
