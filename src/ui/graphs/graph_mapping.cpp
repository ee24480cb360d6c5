#include "ui/graphs/graph_mapping.h"

#include <cmath>

namespace {

constexpr YGraphRange kPixels = {-16383, 16383};  // the deepest zoom puts values 10^11 pixels away

}  // namespace

bool YGraphScale::Set(YGraphRange visible, int first_pixel, int last_pixel) {
    const double pixels = last_pixel - first_pixel;
    if (!std::isnormal(pixels / visible.Span()) || !std::isnormal(visible.Span() / pixels)) return false;
    first_value_ = visible.min;
    first_pixel_ = first_pixel;
    pixels_per_value_ = pixels / visible.Span();
    values_per_pixel_ = visible.Span() / pixels;
    return true;
}

double YGraphScale::ToPixelF(double value) const {
    const double pixel = (value - first_value_) * pixels_per_value_ + first_pixel_;
    return kPixels.Clamp(std::isnan(pixel) ? first_pixel_ : pixel);
}

int YGraphScale::ToPixel(double value) const { return static_cast<int>(std::floor(ToPixelF(value) + 0.5)); }

void YGraphMapping::Update(const YGraphRanges& ranges, const YGraphRanges& view, const YRect& plot) {
    YGraphScale x, y;
    valid_ = !plot.IsEmpty() && x.Set(ranges.x.Part(view.x), plot.left, plot.right) &&
             y.Set(ranges.y.Part(view.y), plot.bottom, plot.top);
    if (!valid_) return;
    x_ = x;
    y_ = y;
}
