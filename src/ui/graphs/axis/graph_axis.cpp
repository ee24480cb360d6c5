#include "ui/graphs/axis/graph_axis.h"

#include <cmath>

#include "base/core/text/unit_texts.h"
#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/names.h"

namespace {

constexpr double kMinViewWithMarks = 0.1;
constexpr int kLabelDistance = 4;  // from the sides of the plot
constexpr int kLabelHalfHeight = 10;
constexpr uint8_t kLabelAlpha = 175, kMajorAlpha = 24, kMinorAlpha = 8;

// A label that is too wide loses its unit rather than its sign and first digits.
YString FitLabel(const YString& text, YFont& font, int width) {
    const int32_t blank = text.Find(" ");
    return blank > 0 && font.MeasureText(text).width > width ? text.Mid(0, blank) : text;
}

}  // namespace

YGraphAxis::YGraphAxis(Side side)
    : show_labels(side != Side::Right),
      label_spacing(side == Side::Bottom ? 60 : 30),
      side_(side),
      formatter_(YFormatPercent) {}

void YGraphAxis::SetFormatter(YGraphValueFormatter formatter) {
    formatter_ = formatter ? std::move(formatter) : YFormatPercent;
    basis_.reset();
}

double YGraphAxis::Snap(double fraction) const {
    if (snap_values_.empty()) return fraction;
    const auto above = std::lower_bound(snap_values_.begin() + 1, snap_values_.end() - 1, fraction);
    return fraction - above[-1] < *above - fraction ? above[-1] : *above;
}

void YGraphAxis::Paint(YDrawer& drawer, const Setting& setting, YColor color) {
    const bool horizontal = side_ == Side::Bottom;
    const YAxisRenderer* marks = override_renderer ? override_renderer : renderer;
    if (setting.view.Span() <= kMinViewWithMarks) marks = nullptr;
    YFont& font = drawer.GetFont(YStdFont::Small);
    const int zoomed = horizontal ? drawer.ScaleX(label_spacing) : drawer.ScaleY(label_spacing);
    const int spacing = std::max({zoomed, label_spacing, 1});  // small labels are hardly shorter

    const Basis basis = {setting,
                         range,
                         marks ? std::optional(marks->Revision()) : std::nullopt,
                         font.MeasureText("-0123456789 dB"),
                         show_labels,
                         spacing,
                         subdivisions};
    if (basis_ != basis) {
        basis_.reset();
        labels_.clear();
        grid_.clear();
        snap_values_.clear();
        const auto direction = horizontal ? YDirection::Horizontal : YDirection::Vertical;
        if (marks) {
            FollowMarks(marks->ComputeMarks(font, LabelArea(setting), direction, {}, setting.view));
        } else {
            DivideEvenly(setting, font, spacing);
        }
        if (marks && setting.view != YGraphRange()) {  // a label that has begun to leave would show as crumbs
            const YRect area = LabelArea(setting);
            std::erase_if(labels_, [&](const Label& label) { return area.United(label.rect) != area; });
        }
        basis_ = basis;
    }

    const YRect& plot = setting.plot;
    const YClipScope clip(drawer, plot.United(LabelArea(setting)));
    if (!clip) return;
    for (const Label& label : labels_) {
        drawer.AlignedTextOut(font, label.rect, label.text, label.flags | TextSingleLine, color.Faded(kLabelAlpha));
    }
    for (const auto [pixel, major] : grid_) {
        const YRect line =
            horizontal ? YRect{pixel, plot.top, pixel, plot.bottom} : YRect{plot.left, pixel, plot.right, pixel};
        drawer.FillRectangle(line, color.Faded(major ? kMajorAlpha : kMinorAlpha), YColorOp::Alphablend);
    }
}

YRect YGraphAxis::LabelArea(const Setting& setting) const {
    const YRect &client = setting.client, &plot = setting.plot;
    switch (side_) {
        case Side::Bottom: return {plot.left, plot.bottom + 1, plot.right, client.bottom};
        case Side::Left: return {client.left, plot.top, plot.left - kLabelDistance, plot.bottom};
        default: return {plot.right + kLabelDistance, plot.top, client.right, plot.bottom};
    }
}

// Across the axis.
YTextFlags YGraphAxis::Alignment() const {
    if (side_ == Side::Bottom) return TextVCenter;
    return side_ == Side::Left ? TextRight : TextLeft;
}

void YGraphAxis::DivideEvenly(const Setting& setting, YFont& font, int spacing) {
    const bool horizontal = side_ == Side::Bottom;
    const YRect& plot = setting.plot;
    const YGraphRange shown = range.Part(setting.view);
    if (horizontal && show_labels) {  // the last one ends where the plot does: half a label more, and a gap
        spacing = std::max(spacing, font.MeasureText(formatter_(shown.max)).width * 5 / 3);
    }
    const int length = horizontal ? plot.Width() : plot.Height(), steps = length / spacing;
    const auto pixel_at = [&](int64_t step, int64_t count) {
        const auto distance = static_cast<int>(step * length / count);
        return horizontal ? plot.left + distance : plot.bottom - distance;
    };

    if (show_labels) {
        const YRect area = LabelArea(setting);
        const auto add = [&](double value, const YRect& rect, YTextFlags along) {
            labels_.push_back(
                {FitLabel(formatter_(value), font, rect.Width()), rect, static_cast<YTextFlags>(along | Alignment())});
        };
        add(shown.min, area, horizontal ? TextLeft : TextBottom);
        add(shown.max, area, horizontal ? TextRight : TextTop);
        for (int step = 1; step < steps; ++step) {
            const int at = pixel_at(step, steps);
            const YRect rect = horizontal ? YRect{at - spacing, area.top, at + spacing, area.bottom}
                                          : YRect{area.left, at - kLabelHalfHeight, area.right, at + kLabelHalfHeight};
            add(shown.min + step * shown.Span() / steps, rect, horizontal ? TextCenter : TextVCenter);
        }
    }
    if (side_ == Side::Right) return;
    const int count = steps * std::max(label_spacing / std::max(setting.crossing_label_spacing, 1), 1) * subdivisions;
    for (int line = 1; line < count; ++line) grid_.push_back({pixel_at(line, count), line % subdivisions == 0});
}

void YGraphAxis::FollowMarks(const YAxisLayout& layout) {
    const std::vector<YAxisMark>& marks = layout.marks;
    if (show_labels || side_ != Side::Bottom) {
        const auto flags = static_cast<YTextFlags>(Alignment() | TextVCenter);
        for (const YAxisMark& mark : marks) labels_.push_back({mark.label, mark.label_rect, flags});
    }
    if (side_ == Side::Right) return;

    const auto add = [&](double position, double value, bool major) {
        grid_.push_back({YPointF::Truncate(position), major});
        snap_values_.push_back(value);
    };
    for (size_t i = 1; i + 1 < marks.size(); ++i) add(marks[i].position, marks[i].value, true);
    for (const YAxisTick& tick : layout.unlabelled_ticks) add(tick.position, tick.value, false);
    for (size_t i = 1; i < marks.size() && !layout.shows_unlabelled_ticks; ++i) {
        const YAxisMark &from = marks[i - 1], &to = marks[i];
        const int start = YPointF::Truncate(from.position), distance = YPointF::Truncate(to.position - from.position);
        for (int part = 1; part < subdivisions; ++part) {
            add(start + part * distance / subdivisions, std::lerp(from.value, to.value, 1.0 * part / subdivisions),
                false);
        }
    }
    if (snap_values_.empty()) return;
    snap_values_.push_back(0);
    snap_values_.push_back(1);
    std::ranges::sort(snap_values_);
}
