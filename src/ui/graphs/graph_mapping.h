#pragma once

#include "ui/graphics/geometry.h"

// A stretch of an axis: of its values, or of its length as fractions from 0 to 1.
struct YGraphRange {
    double min = 0, max = 1;

    constexpr double Span() const { return max - min; }
    constexpr double At(double fraction) const { return min + Span() * fraction; }
    constexpr double FractionOf(double value) const { return (value - min) / Span(); }
    constexpr YGraphRange Part(YGraphRange fractions) const { return {At(fractions.min), At(fractions.max)}; }
    constexpr double Clamp(double value) const { return value > min ? std::min(value, max) : min; }  // NaN gives min

    bool operator==(const YGraphRange&) const = default;
};

struct YGraphRanges {
    YGraphRange x, y;

    bool operator==(const YGraphRanges&) const = default;
};

// 20 Hz to 20 kHz, as logarithms to the base of 10.
inline constexpr YGraphRange kYAudibleLogRange = {1.3010299956639813, 4.301029995663981};

// From the values of one axis to pixels and back. Whatever it is given, its pixels are finite and within +-16383.
class YGraphScale {
public:
    // `visible.min` lies on the first pixel and `visible.max` on the last. When the range is empty or not finite, or
    // the pixels are the same, it keeps its numbers and returns false.
    bool Set(YGraphRange visible, int first_pixel, int last_pixel);

    double ToPixelF(double value) const;
    int ToPixel(double value) const;                                                        // rounded: for painting
    int ToPixelTruncated(double value) const { return static_cast<int>(ToPixelF(value)); }  // for hit tests
    double ToValue(double pixel) const { return (pixel - first_pixel_) * values_per_pixel_ + first_value_; }

private:
    double first_value_ = 0, first_pixel_ = 0;
    double pixels_per_value_ = 1, values_per_pixel_ = 1;
};

// Where values lie in a graph editor: x grows to the right, y upwards.
class YGraphMapping {
public:
    // `view` is the part of the ranges, in fractions, that fills the plot.
    void Update(const YGraphRanges& ranges, const YGraphRanges& view, const YRect& plot);
    // False for an empty or non-finite span, and for a plot under two pixels. The last sound numbers stay then.
    bool IsValid() const { return valid_; }

    const YGraphScale& X() const { return x_; }
    const YGraphScale& Y() const { return y_; }

    YPointF ToPixelF(YPointF value) const { return {x_.ToPixelF(value.x), y_.ToPixelF(value.y)}; }
    YPoint ToPixel(YPointF value) const { return {x_.ToPixel(value.x), y_.ToPixel(value.y)}; }
    YPoint ToPixelTruncated(YPointF value) const { return ToPixelF(value).Truncated(); }
    YPointF ToValue(YPoint pixel) const { return {x_.ToValue(pixel.x), y_.ToValue(pixel.y)}; }

private:
    YGraphScale x_, y_;
    bool valid_ = false;
};
