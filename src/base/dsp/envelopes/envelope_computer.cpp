#include "base/dsp/envelopes/envelope_computer.h"

#include <algorithm>
#include <cmath>

#include "base/core/exception.h"

namespace {

using Type = YEnvelope::SegmentType;
using Point = YEnvelope::Point;
using Wave = YEnvelopeSegment::Wave;

constexpr double kNothing = 1e-20;
constexpr double kSameX = 1e-8;  // points this close make a jump

bool IsSmooth(const Point& from, const Point& to) {
    return (from.type == Type::SmoothSegments || from.type == Type::SmoothPoints) && to.x - from.x > kSameX;
}

// Of a curve through the point's neighbours; flat in a valley.
double SlopeAt(const std::vector<Point>& points, size_t i) {
    const Point &left = points[i > 0 ? i - 1 : 0], &point = points[i],
                &right = points[std::min(i + 1, points.size() - 1)];
    if (point.x - left.x < 1e-6 || right.x - point.x < 1e-6 || point.y - kNothing <= std::min(left.y, right.y)) {
        return 0;
    }
    return ((right.y - point.y) / (right.x - point.x) + (point.y - left.y) / (point.x - left.x)) / 2;
}

// What a smooth stretch takes over of its neighbour's slope. A bent Exponential ends level or upright, and the latter would
// lead it out of the graph.
double TakenOver(double slope, const YEnvelopeSegment& neighbour) {
    const auto* curve = std::get_if<YEnvelopeSegment::Exponential>(&neighbour.formula);
    const bool is_bent = curve && curve->exponent != 1;
    return is_bent ? 0 : slope;
}

}  // namespace

// The stretch between two points, except the smooth types.
void YEnvelopeComputer::AppendCurve(Stretch& stretch, const Point& from, const Point& to) {
    const double h = to.x - from.x, rise = to.y - from.y, c = from.c;
    const double count = from.Repeats();
    const auto append = [&](const auto& formula) { stretch.Append({from.x, to.x, formula}); };
    const auto append_wave = [&](Wave::Form form, double repeats, bool from_other_end) {
        append(Wave{form, from_other_end ? to.y : from.y, from_other_end ? -rise : rise, repeats / h});
    };
    switch (from.type) {
        case Type::Stairs: return append(Wave{Wave::Form::Stairs, from.y, count < 2 ? 0 : rise / count, count / h});
        case Type::Pulses: return append_wave(Wave::Form::Pulses, 2 * count, c > kNothing);
        case Type::Saw: return append_wave(Wave::Form::Saw, count, c < -kNothing);
        case Type::Triangles: return append_wave(Wave::Form::Triangles, 2 * count - 1, c < -kNothing);
        case Type::Sines: return append_wave(Wave::Form::Sines, 2 * count - 1, c < -kNothing);
        case Type::Quadratic: return append(Segment::Polynomial{{from.y, rise / h * (1 - c), rise * c / (h * h)}});
        case Type::FourthOrder: return stretch.Append(Segment::FourthOrder(from.x, from.y, to.x, to.y, c));
        case Type::Exponential: return append(Segment::Exponential{from.y, rise, 1 / h, std::exp(3 * c)});
        case Type::Bezier: {
            const double x = from.x + h * (from.cx + 1) / 2, y = from.y + rise * (c + 1) / 2;
            return stretch.Append(Segment::ByControlPoint(from.x, from.y, x, y, to.x, to.y));
        }
        case Type::Double: {
            const double x = from.x + h / 2, y = from.y + rise / 2;
            stretch.Append(Segment::FourthOrder(from.x, from.y, x, y, c));
            return stretch.Append(Segment::FourthOrder(x, y, to.x, to.y, -c));
        }
        default: throw YException("Invalid control point type.");
    }
}

void YEnvelopeComputer::Reserve(size_t points) {
    stretches_.reserve(points + 1);
    segments_.reserve((points + 1) * std::tuple_size_v<decltype(Stretch::segments)>);
}

void YEnvelopeComputer::Build(const YEnvelope& envelope) {
    const auto& points = envelope.points;
    cursor_ = 0;
    zero_from_ = kEnd;
    segments_.clear();
    if (points.size() < 2) {
        segments_.push_back(
            Segment::Constant(kEnd, points.empty() ? (envelope.MinY + envelope.MaxY) / 2 : points[0].y));
        return;
    }
    LayPlainStretches(envelope);
    LaySmoothStretches(envelope);
    RoundCorners(envelope);
    for (const Stretch& stretch : stretches_) {
        segments_.insert(segments_.end(), stretch.segments.begin(), stretch.segments.begin() + stretch.count);
    }
}

void YEnvelopeComputer::LayPlainStretches(const YEnvelope& envelope) {
    const auto& points = envelope.points;
    stretches_.assign(points.size() + 1, {});
    stretches_.front().Append(Segment::Constant(points.front().x, points.front().y));
    stretches_.back().Append(Segment::Constant(kEnd, points.back().y));
    for (size_t i = 1; i < points.size(); ++i) {
        const Point &from = points[i - 1], &to = points[i];
        if (to.x - from.x <= kSameX) {
            stretches_[i].Append(Segment::Constant(to.x, from.y));
        } else if (!IsSmooth(from, to)) {
            AppendCurve(stretches_[i], from, to);
        }
    }
}

void YEnvelopeComputer::LaySmoothStretches(const YEnvelope& envelope) {
    const auto& points = envelope.points;
    for (size_t i = 1; i < points.size(); ++i) {
        const Point &from = points[i - 1], &to = points[i];
        if (!IsSmooth(from, to)) continue;
        const bool by_points = from.type == Type::SmoothPoints;
        const Segment& previous = stretches_[i - 1].Last();
        const Stretch& next = stretches_[i + 1];
        const double start = by_points ? SlopeAt(points, i - 1) : TakenOver(previous.GetSlopeBefore(from.x), previous);
        double end = 0;
        if (by_points) {
            end = SlopeAt(points, i);
        } else if (next.count > 0) {
            end = TakenOver(next.segments[0].GetSlopeAfter(to.x), next.segments[0]);
        }
        stretches_[i].Append(Segment::Cubic(from.x, from.y, start, to.x, to.y, end));
    }
}

// From the end, so that it finds on its way from where on the curve is 0.
void YEnvelopeComputer::RoundCorners(const YEnvelope& envelope) {
    const auto& points = envelope.points;
    const auto count = static_cast<int32_t>(points.size());
    bool zero = true;
    const auto note_value = [&](double x, double y) {
        zero &= std::fabs(y) < kNothing;
        if (zero) zero_from_ = x;
    };
    for (int32_t i = count - 1; i >= 0; --i) {
        const Point& point = points[i];
        const bool jumps =
            (i + 1 < count && points[i + 1].x - point.x < kSameX) || (i > 0 && point.x - points[i - 1].x < kSameX);
        if (jumps) continue;
        note_value(point.x, point.y);
        if (!RoundCorner(envelope, i)) continue;
        const double end = stretches_[i].Last().end;
        note_value(end, stretches_[i + 1].segments[0].GetValue(end));
    }
}

// Replaces the curve from a, before the point, to b, behind it.
bool YEnvelopeComputer::RoundCorner(const YEnvelope& envelope, int32_t index) {
    const Point& point = envelope.points[index];
    const double right_width = point.Has(Point::kLockSides) ? point.SmoothX1 : point.SmoothX2;
    if (std::fabs(point.SmoothX1) < 1e-5 && std::fabs(right_width) < 1e-5) return false;

    double left, right;
    envelope.GetSmoothingLimits(index, left, right);
    const double a = point.x + (left - point.x) * point.SmoothX1, b = point.x + (right - point.x) * right_width;
    Segment& before = stretches_[index].Last();
    const Segment& after = stretches_[index + 1].segments[0];
    const double ya = before.GetValue(a), yb = after.GetValue(b);
    if (std::fabs(ya - yb) < kNothing && std::fabs(ya - point.y) < kNothing) return false;

    const double slope_a = before.GetSlopeBefore(a), slope_b = after.GetSlopeAfter(b);
    const double crossing =
        std::fabs(slope_b - slope_a) < kNothing ? kEnd : (ya - yb - (a - b) * slope_b) / (slope_b - slope_a);
    const bool tangents_meet = crossing >= 1e-10 && crossing <= b - a - 1e-10;
    before.end = a;
    stretches_[index].Append(tangents_meet && !point.faster_smoothing
                                 ? Segment::ByControlPoint(a, ya, a + crossing, ya + crossing * slope_a, b, yb)
                                 : Segment::Cubic(a, ya, slope_a, b, yb, slope_b));
    return true;
}

void YEnvelopeComputer::Seek(double x, size_t& cursor) const {
    while (cursor > 0 && segments_[cursor - 1].end > x) --cursor;
    while (cursor + 1 < segments_.size() && segments_[cursor].end <= x) ++cursor;
}

double YEnvelopeComputer::GetValue(double x, size_t& cursor) const {
    Seek(x, cursor);
    return segments_[cursor].GetValue(x);
}

template <typename T>
void YEnvelopeComputer::ComputeBlock(T* values, double x, double dx, int32_t count) {
    for (int32_t i = 0; i < count;) {
        const double start = x + i * dx;
        Seek(start, cursor_);
        const Segment& segment = segments_[cursor_];
        const double left = std::ceil((segment.end - start) / dx);  // samples that the segment still serves
        const int32_t end = left < count - i ? i + std::max(static_cast<int32_t>(left), 1) : count;
        std::visit(
            [&, origin = segment.origin](const auto curve) {  // copies, which writing the values can't change
                for (int32_t k = i; k < end; ++k) values[k] = static_cast<T>(curve(x + k * dx - origin));
            },
            segment.formula);
        i = end;
    }
}

template void YEnvelopeComputer::ComputeBlock(float*, double, double, int32_t);
template void YEnvelopeComputer::ComputeBlock(double*, double, double, int32_t);
