#include "base/dsp/envelopes/envelope.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/envelopes/envelope_computer.h"
#include "base/streams/xml/store_values.h"

namespace {

constexpr double kSame = 1e-20;
constexpr YEnumNameIndex kSmoothingTypes("Mode 1", "Mode 2");

constexpr YEnvelope::SegmentInfo kSegments[] = {
    // in the order of their types
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, true, true, "Double curved shape."},
    {false, false, true, "Fast, no curvature, provides smooth connection between neighboring segments."},
    {false, false, true, "Fast, no curvature, provides smooth connection between neighboring segments."},
    {false, true, false, "Stairs-like image, curvature controls number of stairs."},
    {false, true, false, "Pulses, curvature controls number of pulses."},
    {false, true, false, "Saw, curvature controls number of saw teeth."},
    {false, true, false, "Triangles, curvature controls number of triangles."},
    {false, true, false, "Sines, curvature controls number of waves."},
};

// Of points with the same x, those that can't be moved at all come first.
bool Precedes(const YEnvelope::Point& a, const YEnvelope::Point& b) {
    const auto is_pinned = [](const YEnvelope::Point& p) { return p.Has(p.kFixedX) && p.Has(p.kFixedY); };
    return a.x != b.x ? a.x < b.x : is_pinned(a) && !is_pinned(b);
}

}  // namespace

void YEnvelope::Point::Store(const YStoreContext& context) {
    YStoreNumber(context, "x", x, 0);
    YStoreNumber(context, "y", y, 0);
    YStoreNumber(context, "c", c, 0);
    YStoreNumber(context, "cx", cx, 0);
    c = std::clamp(c, -1.0, 1.0);
    cx = std::clamp(cx, -1.0, 1.0);
    const auto default_type = std::fabs(c) < kSame ? SegmentType::FourthOrder : SegmentType::Exponential;
    if (context.store && type == default_type) {
        context.item->RemoveAttribute("Type");
    } else {
        if (!context.store) type = default_type;
        YStoreName(context, "Type", type, kYEnvelopeSegmentNames);
    }

    YXMLItem& item = *context.item;
    if (context.store) {
        item.SetAttributeInt("Flags", flags);
    } else if (item.HasAttribute("Flags")) {
        flags = static_cast<uint8_t>(item.GetCachedAttribute().ToInteger());
    } else {  // of older versions
        flags = static_cast<uint8_t>(item.GetAttribute("fixed").ToInteger() | kLockSides | kProportional);
    }
    if (context.store && !faster_smoothing) {
        item.RemoveAttribute("SmoothingType");
    } else {
        if (!context.store) faster_smoothing = false;
        YStoreName(context, "SmoothingType", faster_smoothing, kSmoothingTypes);
    }
    YStoreNumber(context, "SmoothX1", SmoothX1, 0);
    if (!Has(kLockSides)) YStoreNumber(context, "SmoothX2", SmoothX2, 0);
    if (!context.store) {
        SmoothX1 = std::clamp(SmoothX1, 0.0, 1.0);
        SmoothX2 = Has(kLockSides) ? SmoothX1 : std::clamp(SmoothX2, 0.0, 1.0);
    }
}

int32_t YEnvelope::Point::Repeats() const { return std::max(static_cast<int32_t>(std::floor(64 * c * c + 0.5)), 1); }

YString YEnvelope::Point::GetCurvatureText() const {
    const auto percent = [](double part) { return YString::FromDouble(std::floor(100 * part + 0.5), 0) + "%"; };
    const auto count = [this](const YString& one, const YString& several) {
        return Repeats() < 2 ? one : YString::FromInt(Repeats()) + several;
    };
    switch (type) {
        case SegmentType::Stairs: return count("1 stair", " stairs");
        case SegmentType::Pulses: return count("1 pulse", " pulses");
        case SegmentType::Saw: return count("1 tooth", " teeth");
        case SegmentType::Triangles: return count("1 triangle", " triangles");
        case SegmentType::Sines: return count("1 wave", " waves");
        case SegmentType::Bezier: return percent(cx) + " x " + percent(c);
        default: return GetInfo(type).has_c ? percent(c) : YString();
    }
}

const YEnvelope::SegmentInfo& YEnvelope::GetInfo(SegmentType type) { return kSegments[static_cast<size_t>(type)]; }

void YEnvelope::Store(const YStoreContext& context) {
    YStoreInteger(context, "DrawingMode", DrawingMode, 0);
    YStoreInteger(context, "SnapToGridX", SnapToGridX, 0);
    YStoreInteger(context, "SnapToGridY", SnapToGridY, 0);
    YStoreInteger(context, "OverrideUnitsX", OverrideUnitsX, 0);
    YStoreInteger(context, "OverrideUnitsY", OverrideUnitsY, 0);
    if (store_limits) {
        YStoreNumber(context, "MinX", MinX, 0);
        YStoreNumber(context, "MinY", MinY, 0);
        YStoreNumber(context, "MaxX", MaxX, 1);
        YStoreNumber(context, "MaxY", MaxY, 1);
    }
    if (context.store) {
        context.item->RemoveSubItems("Point");
        for (Point& point : points) point.Store(YStoreContext::Saving(*context.item->AddSubItem("Point")));
        return;
    }
    points.clear();
    for (YXMLItemIterator items(*context.item, "Point"); YXMLItem* item = items.Next();) {
        points.emplace_back().Store(YStoreContext::Loading(*item));
    }
    SortPoints();
    Normalize();
}

void YEnvelope::AddBoundaryPoints(double first, double last) {
    const uint8_t flags = Point::kFixedX | Point::kLockSides | Point::kProportional;
    points.push_back({.x = MinX, .y = first, .flags = flags});
    points.push_back({.x = MaxX, .y = last, .flags = flags});
}

void YEnvelope::Normalize(std::span<int> indices) {
    for (Point& point : points) {
        point.x = std::max(MinX, std::min(point.x, MaxX));
        point.y = std::max(MinY, std::min(point.y, MaxY));
    }
    for (size_t i = 0; i < points.size();) {
        Point& point = points[i];
        bool fits = true;
        if (!point.Has(Point::kFixedX | Point::kLocked)) {
            if (i > 0 && points[i - 1].x >= point.x) point.x = points[i - 1].x + kGap;
            fits = point.x <= MaxX;
            if (fits && i + 1 < points.size() && point.x >= points[i + 1].x) {
                point.x = points[i + 1].x - kGap;
                fits = point.x >= MinX;
            }
        }
        if (fits) {
            ++i;
            continue;
        }
        const int dropped = static_cast<int>(i);
        points.erase(points.begin() + dropped);
        for (int& index : indices) index = index == dropped ? -1 : index - (index > dropped);
    }
    SortPoints(indices);
}

void YEnvelope::SortPoints(std::span<int> indices) {
    if (std::ranges::is_sorted(points, {}, &Point::x)) return;
    for (int& index : indices) {
        if (index < 0) continue;
        const Point& own = points[index];
        index = static_cast<int>(std::ranges::count_if(
            points, [&](const Point& other) { return &other < &own ? !Precedes(own, other) : Precedes(other, own); }));
    }
    std::stable_sort(points.begin(), points.end(), Precedes);
}

void YEnvelope::NormalizeHeights() {
    const auto [low, high] =
        std::minmax_element(points.begin(), points.end(), [](const auto& a, const auto& b) { return a.y < b.y; });
    if (points.empty() || high->y - kSame <= low->y) return;
    const double lowest = low->y, scale = (MaxY - MinY) / (high->y - lowest);
    for (size_t i = 1; i < points.size(); ++i) points[i].y = (MinY - lowest + points[i].y) * scale;
}

void YEnvelope::RemoveDuplicatePoints() {
    const auto same = [](const Point& a, const Point& b) {
        return std::fabs(a.x - b.x) < kSame && std::fabs(a.y - b.y) < kSame;
    };
    points.erase(std::unique(points.begin(), points.end(), same), points.end());
}

int32_t YEnvelope::CountSelectedPoints() const {
    return static_cast<int32_t>(std::ranges::count_if(points, [](const Point& p) { return p.Has(Point::kSelected); }));
}

void YEnvelope::DeleteSelectedPoints() {
    std::erase_if(points,
                  [](const Point& p) { return p.Has(Point::kSelected) && !p.Has(Point::kFixedX | Point::kFixedY); });
}

void YEnvelope::GetSmoothingLimits(int32_t index, double& left, double& right) const {
    const Point& point = points[index];
    const bool first = index == 0, last = index + 1 == static_cast<int32_t>(points.size());
    const double before = first ? 0 : (point.x - points[index - 1].x) / 2;
    const double after = last ? 0 : (points[index + 1].x - point.x) / 2;
    double left_width = first ? after : before, right_width = last ? before : after;
    if (point.Has(Point::kProportional)) left_width = right_width = std::min(left_width, right_width);
    left = point.x - left_width;
    right = point.x + right_width;
}

void YEnvelope::GetSmoothingHandles(int32_t index, double& left, double& right) const {
    const Point& point = points[index];
    GetSmoothingLimits(index, left, right);
    left = std::lerp(point.x, left, point.SmoothX1);
    right = std::lerp(point.x, right, point.Has(Point::kLockSides) ? point.SmoothX1 : point.SmoothX2);
}

double YEnvelope::GetValueAt(double x) const {
    YEnvelopeComputer computer;
    computer.Build(*this);
    return computer.GetValue(x);
}

bool YEnvelope::IsFlat(double value) const {
    return std::all_of(points.begin(), points.end(), [=](const Point& p) { return std::fabs(p.y - value) < kSame; });
}
