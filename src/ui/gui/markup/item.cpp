/*
 * Reads sizes from attributes, resolves them against the style and the room, and stacks the items
 * of a container. Arranging a container arranges its items, and each keeps its height; Paint
 * places them by these heights, so Arrange has to come first.
 */
#include "ui/gui/markup/item.h"

namespace {

constexpr int kLargestSize = 32767;

int Share(const YSTMLSize& size, int fixed, int room) {
    // Multiplied in 64 bits, as a large percentage of an unbounded room exceeds an int. 50 per
    // cent of 301 gives 150.
    if (size.kind == YSTMLSize::Kind::Percent) return YSTMLBounded(int64_t{size.value} * room / 100);
    return size.IsFixed() ? std::min(fixed, room) : 0;
}

}  // namespace

YSTMLSize YSTMLSize::Parse(const YString& text) {
    if (text.IsEmpty()) return {};
    // Whatever doesn't begin with a digit is looked up as the name of a metric, even -5.
    if (text[0] < u'0' || text[0] > u'9') {
        return {Kind::Metric, static_cast<int>(kYStdMetricNames.ParseIdentifier(text))};
    }
    const int value = static_cast<int>(std::clamp<int64_t>(text.ToInteger(), 0, kLargestSize));
    // Zero, also as 0%, counts as not given.
    if (value == 0) return {};
    return {text.Find("%") >= 0 ? Kind::Percent : Kind::Pixels, value};
}

int YSTMLSize::FixedWidth(YDrawer& drawer) const {
    if (kind == Kind::Metric) return drawer.GetMetric(static_cast<YStdMetric>(value));
    return kind == Kind::Pixels ? drawer.ScaleX(value) : 0;
}

int YSTMLSize::FixedHeight(YDrawer& drawer) const {
    // A metric is one number for both directions; a percentage ends up as 0 by the same path.
    return kind == Kind::Pixels ? drawer.ScaleY(value) : FixedWidth(drawer);
}

int YSTMLSize::WidthIn(YDrawer& drawer, int room) const { return Share(*this, FixedWidth(drawer), room); }
int YSTMLSize::HeightIn(YDrawer& drawer, int room) const { return Share(*this, FixedHeight(drawer), room); }

YSize YSTMLContainer::Measure(const YSTMLContext& context, int width) const {
    YSize total;
    for (const auto& item : items_) {
        const YSize size = item->Measure(context, width);
        total = {YSTMLBounded(std::max(total.width, size.width)), YSTMLBounded(total.height + size.height)};
    }
    return total;
}

int YSTMLContainer::GetMinimalWidth(const YSTMLContext& context) const {
    int width = 0;
    for (const auto& item : items_) width = std::max(width, item->GetMinimalWidth(context));
    return YSTMLBounded(width);
}

int YSTMLContainer::GetMinimalHeight(const YSTMLContext& context) const {
    int64_t height = 0;
    for (const auto& item : items_) height += item->GetMinimalHeight(context);
    return YSTMLBounded(height);
}

int YSTMLContainer::GetHeight(const YSTMLContext& context, YSize room) const {
    int total = 0;
    for (const auto& item : items_) {
        // Each item is offered what those above it leave: in a room of 100, after an item of 60,
        // the next gets 40.
        total = YSTMLBounded(total + item->Arrange(context, {room.width, YSTMLBounded(room.height - total)}));
    }
    return std::min(total, room.height);
}

bool YSTMLContainer::CanWrap() const { return std::ranges::any_of(items_, &YSTMLItem::CanWrap); }

void YSTMLContainer::AppendPlainText(YString& text) const {
    for (const auto& item : items_) item->AppendPlainText(text);
}

void YSTMLContainer::Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    int top = YSTMLBounded(rect.top);
    for (const auto& item : items_) {
        // The bottom row belongs to the rectangle, hence the -1.
        item->Paint(context, {rect.left, top, rect.right, top + YSTMLBounded(item->Height()) - 1}, inverted);
        top = YSTMLBounded(top + item->Height());
    }
}
