#pragma once

#include <algorithm>

// Places and sizes in pixels; y grows downwards.

struct YPoint {
    int x = 0, y = 0;

    constexpr YPoint operator+(YPoint other) const { return {x + other.x, y + other.y}; }
    constexpr YPoint operator-(YPoint other) const { return {x - other.x, y - other.y}; }
    constexpr YPoint operator-() const { return {-x, -y}; }
    constexpr YPoint& operator+=(YPoint other) { return *this = *this + other; }
    constexpr YPoint& operator-=(YPoint other) { return *this = *this - other; }
    bool operator==(const YPoint&) const = default;
};

// A place between pixels; whole numbers are pixel centres.
struct YPointF {
    double x = 0, y = 0;

    static constexpr YPointF From(YPoint point) { return {static_cast<double>(point.x), static_cast<double>(point.y)}; }

    // Towards zero. Safe for any number: the result stays within +-2^30, and what is not a number gives the low end.
    constexpr YPoint Truncated() const { return {Truncate(x), Truncate(y)}; }
    static constexpr int Truncate(double value) {
        constexpr int kFar = 1 << 30;
        return value > -kFar ? (value < kFar ? static_cast<int>(value) : kFar) : -kFar;
    }

    constexpr YPointF operator+(YPointF other) const { return {x + other.x, y + other.y}; }
    constexpr YPointF operator-(YPointF other) const { return {x - other.x, y - other.y}; }
    constexpr YPointF operator*(double factor) const { return {x * factor, y * factor}; }
    bool operator==(const YPointF&) const = default;
};

struct YSize {
    int width = 0, height = 0;

    constexpr bool IsEmpty() const { return width < 1 || height < 1; }
    constexpr YSize Transposed() const { return {height, width}; }
    constexpr YSize Max(YSize other) const { return {std::max(width, other.width), std::max(height, other.height)}; }
    constexpr YSize Min(YSize other) const { return {std::min(width, other.width), std::min(height, other.height)}; }

    constexpr YSize operator+(YSize other) const { return {width + other.width, height + other.height}; }
    constexpr YSize operator-(YSize other) const { return {width - other.width, height - other.height}; }
    bool operator==(const YSize&) const = default;
};

// All four edges belong to the rectangle: that of one pixel has left == right and top == bottom. It is empty when
// right < left or bottom < top, as the default is. No operation changes it; each returns a new one.
struct YRect {
    int left = 0, top = 0, right = -1, bottom = -1;

    static constexpr YRect At(YPoint top_left, YSize size) {
        return {top_left.x, top_left.y, top_left.x + size.width - 1, top_left.y + size.height - 1};
    }
    static constexpr YRect Of(YSize size) { return At({}, size); }
    // From two opposite corners in any order.
    static constexpr YRect Between(YPoint a, YPoint b) {
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
    static constexpr YRect Around(YPoint center, int radius) { return Between(center, center).Inflated(radius); }

    constexpr int Width() const { return right - left + 1; }
    constexpr int Height() const { return bottom - top + 1; }
    constexpr YSize Size() const { return {Width(), Height()}; }
    constexpr bool IsEmpty() const { return right < left || bottom < top; }

    constexpr YPoint TopLeft() const { return {left, top}; }
    constexpr YPoint TopRight() const { return {right, top}; }
    constexpr YPoint BottomLeft() const { return {left, bottom}; }
    constexpr YPoint BottomRight() const { return {right, bottom}; }
    constexpr YPoint Center() const { return {(left + right) / 2, (top + bottom) / 2}; }

    constexpr bool Contains(YPoint point) const {
        return point.x >= left && point.x <= right && point.y >= top && point.y <= bottom;
    }
    constexpr bool Contains(const YRect& other) const {
        return Contains(other.TopLeft()) && Contains(other.BottomRight());
    }
    constexpr bool Intersects(const YRect& other) const { return !Intersected(other).IsEmpty(); }

    constexpr YRect Moved(YPoint by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    constexpr YRect MovedTo(YPoint top_left) const { return At(top_left, Size()); }
    // By the shortest way. One that is too large keeps its left and top edges inside.
    constexpr YRect MovedInto(const YRect& area) const {
        return MovedTo({std::max(std::min(left, area.right - Width() + 1), area.left),
                        std::max(std::min(top, area.bottom - Height() + 1), area.top)});
    }
    constexpr YRect Inflated(int x, int y) const { return {left - x, top - y, right + x, bottom + y}; }
    constexpr YRect Inflated(int by) const { return Inflated(by, by); }
    constexpr YRect Deflated(int x, int y) const { return Inflated(-x, -y); }
    constexpr YRect Deflated(int by) const { return Inflated(-by, -by); }
    constexpr YRect Transposed() const { return {top, left, bottom, right}; }
    constexpr YRect Intersected(const YRect& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    // The smallest rectangle around both; an empty one adds nothing.
    constexpr YRect United(const YRect& other) const {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    // The point of the rectangle that is nearest to the given one.
    constexpr YPoint Clamp(YPoint point) const {
        return {std::max(left, std::min(point.x, right)), std::max(top, std::min(point.y, bottom))};
    }

    bool operator==(const YRect&) const = default;
};
