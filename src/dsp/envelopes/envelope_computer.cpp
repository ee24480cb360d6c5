/*
 * Turns the points of an envelope into a row of segments, each a formula that holds up to its
 * `end`, and evaluates them. Build lays the curves between the points, then the smooth ones that
 * need their neighbours' slopes, then rounds corners, and finally copies all pieces into one array
 * in order of x. Readers walk this array with a cursor that stays where the last access ended, so
 * rising x costs little. Build must have run before a value is read.
 */
#include "dsp/envelopes/envelope_computer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/exception.h"

using Type = YEnvelope::SegmentType;

constexpr double kNothing = 1e-20;

double YEnvelopeComputer::Segment::GetValue(double x) const {
    // Formulas count from the segment's own origin, so the coefficients don't depend on where it
    // lies.
    const double u = x - origin;
    switch (shape) {
        case Shape::Polynomial:
            return p[0] + u * (p[1] + u * (p[2] + u * (p[3] + u * p[4])));
        case Shape::Exponential: {  // start, height, 1 / width, exponent
            // The clamp keeps both powers from a negative base. Exponent 1 gives a straight line;
            // with 2 the curve has reached 1 - sqrt(0.75), about 0.13 of its height, halfway.
            const double t = std::pow(std::clamp(u * p[2], 0.0, 1.0), p[3]);
            return p[0] + p[1] * (1 - std::pow(1 - t, 1 / p[3]));
        }
        case Shape::Bezier: {  // in t: ax t^2 + bx t = u; y = p[0] + p[1] t + p[2] t^2
            if (u <= 0) return p[0];
            const double ax = p[3], bx = p[4];
            // The quadratic formula with the root in the denominator: it still holds when ax is 0,
            // where it gives u / bx. The early return above also avoids 0 / 0 at the start when bx
            // is 0.
            const double t = 2 * u / (bx + std::sqrt(std::max(bx * bx + 4 * ax * u, 0.0)));
            return p[0] + t * (p[1] + t * p[2]);
        }
        case Shape::Stairs:  // start, step height, steps per x
            // With 4 steps from 0 to 1 over a width of 2, p is 0, 0.25, 2; at u = 1.1 two steps
            // are done, so the value is 0.5.
            return p[0] + p[1] * std::trunc(u * p[2]);
        case Shape::Pulses:  // first value, step to the second, half periods per x
            return std::fmod(std::trunc(u * p[2]), 2) == 0 ? p[0] : p[0] + p[1];
        case Shape::Saw:
            return p[0] + p[1] * std::fmod(u * p[2], 1);
        case Shape::Triangles:
            // The remainder runs from 0 to 2, so the bracket rises from 0 to 1 and falls back to
            // 0.
            return p[0] + p[1] * (1 - std::fabs(std::fmod(u * p[2], 2) - 1));
        default:
            return p[0] + p[1] * (0.5 + 0.5 * std::sin(u * p[2] - std::numbers::pi / 2));
    }
}

// Exact for polynomials and saws; other continuous shapes use the difference to `beside`, which
// may lie on either side of x but must differ from it and belong to the same segment.
double YEnvelopeComputer::Segment::GetSlope(double x, double beside) const {
    const double u = x - origin;
    switch (shape) {
        case Shape::Polynomial:
            return p[1] + u * (2 * p[2] + u * (3 * p[3] + u * 4 * p[4]));
        case Shape::Stairs:  // these jump, often just here, at their end
        case Shape::Pulses:
            return 0;
        case Shape::Saw:
            return p[1] * p[2];
        default:
            return (GetValue(beside) - GetValue(x)) / (beside - x);
    }
}

YEnvelopeComputer::Segment YEnvelopeComputer::Constant(double end, double value) { return {.end = end, .p = {value}}; }

YEnvelopeComputer::Segment YEnvelopeComputer::Cubic(double x0, double y0, double slope0, double x1, double y1,
                                                    double slope1) {
    // The cubic that meets both values and both slopes. From 0 to 1 over width 1 with flat ends it
    // is 3u^2 - 2u^3.
    const double h = x1 - x0, rise = y1 - y0;
    const double square = (3 * rise - (2 * slope0 + slope1) * h) / (h * h);
    return {.end = x1, .origin = x0, .p = {y0, slope0, square, (rise - square * h * h - slope0 * h) / (h * h * h)}};
}

YEnvelopeComputer::Segment YEnvelopeComputer::FourthOrder(double x0, double y0, double x1, double y1, double c) {
    // In t = u / h, a positive c mixes a line with t^4. Halfway, c = 1 gives 0.0625 of the rise
    // and c = -1 gives 0.9375; c = 0 is the line.
    const double h = x1 - x0, rise = y1 - y0;
    Segment segment{.end = x1, .origin = x0};
    // Negative curvature is the same shape turned round.
    segment.p = c > 0 ? std::array{y0, 1 - c, 0.0, 0.0, c} : std::array{y0, 1 - 3 * c, 6 * c, -4 * c, c};
    double scale = rise;
    // Converts the coefficients from t to u: the scale is rise / h for the first power, rise / h^2
    // for the second, and so on.
    for (size_t i = 1; i < segment.p.size(); ++i) segment.p[i] *= scale /= h;
    return segment;
}

YEnvelopeComputer::Segment YEnvelopeComputer::Bezier(double x0, double y0, double cx, double cy, double x1, double y1) {
    // The quadratic curve with control point (cx, cy), multiplied out in t. GetValue solves x for
    // t, so cx has to lie between x0 and x1 for x to rise steadily.
    return {.end = x1,
            .shape = Shape::Bezier,
            .origin = x0,
            .p = {y0, 2 * (cy - y0), y0 - 2 * cy + y1, x0 - 2 * cx + x1, 2 * (cx - x0)}};
}

// The stretch between two points, except the smooth types, which need their neighbours.
void YEnvelopeComputer::AppendCurve(Stretch& stretch, const YEnvelope::Point& from, const YEnvelope::Point& to) {
    const double h = to.x - from.x, rise = to.y - from.y, c = from.c;
    const double count = from.Repeats();
    // The tolerance counts a curvature of about 0 as upwards; a negative one makes the repeating
    // shapes start from the value of the far end.
    const bool upwards = c >= -kNothing;
    const auto repeating = [&](Shape shape, double rate) {
        stretch.Append({.end = to.x,
                        .shape = shape,
                        .origin = from.x,
                        .p = {upwards ? from.y : to.y, upwards ? rise : -rise, rate / h}});
    };
    switch (from.type) {
        case Type::Stairs:
            // A single step is level all the way, and this also keeps the division below from a
            // count of 0.
            if (count < 2) return stretch.Append(Constant(to.x, from.y));
            return stretch.Append(
                {.end = to.x, .shape = Shape::Stairs, .origin = from.x, .p = {from.y, rise / count, count / h}});
        case Type::Pulses: {  // begins with the value of the other end when the curvature is positive
            const bool from_end = c > kNothing;
            return stretch.Append({.end = to.x,
                                   .shape = Shape::Pulses,
                                   .origin = from.x,
                                   .p = {from_end ? to.y : from.y, from_end ? -rise : rise, 2 * count / h}});
        }
        case Type::Saw:
            return repeating(Shape::Saw, count);
        case Type::Triangles:
            // An odd number of half periods, so that the shape ends at the opposite value from its
            // start: 3 repeats make 5 halves. The sines do the same in units of pi.
            return repeating(Shape::Triangles, 2 * count - 1);
        case Type::Sines:
            return repeating(Shape::Sines, (2 * count - 1) * std::numbers::pi);
        case Type::Quadratic:
            // In t this is (1 - c)t + ct^2: halfway, c = 1 gives 0.25 of the rise and c = -1 gives
            // 0.75.
            return stretch.Append(
                {.end = to.x, .origin = from.x, .p = {from.y, rise / h * (1 - c), rise * c / (h * h)}});
        case Type::FourthOrder:
            return stretch.Append(FourthOrder(from.x, from.y, to.x, to.y, c));
        case Type::Exponential:
            // The exponent is 1 at c = 0, hence a straight line, and stays positive for every c.
            return stretch.Append({.end = to.x,
                                   .shape = Shape::Exponential,
                                   .origin = from.x,
                                   .p = {from.y, rise, 1 / h, std::exp(3 * c)}});
        case Type::Bezier:
            // cx and c from -1 to 1 span the rectangle between the points; 0 and 0 put the control
            // point at its centre, which gives a line.
            return stretch.Append(
                Bezier(from.x, from.y, from.x + h * (from.cx + 1) / 2, from.y + rise * (c + 1) / 2, to.x, to.y));
        case Type::Double: {
            // Two halves of opposite curvature meet in the middle of the stretch, forming an S.
            const double x = from.x + h / 2, y = from.y + rise / 2;
            stretch.Append(FourthOrder(from.x, from.y, x, y, c));
            return stretch.Append(FourthOrder(x, y, to.x, to.y, -c));
        }
        default:
            throw YException("Invalid control point type.");
    }
}

// Room for the largest result, so that a Build with up to this many points doesn't have to enlarge
// either vector.
void YEnvelopeComputer::Reserve(size_t points) {
    stretches_.reserve(points + 1);
    segments_.reserve((points + 1) * std::tuple_size_v<decltype(Stretch::segments)>);
}

void YEnvelopeComputer::Build(const YEnvelope& envelope) {
    const auto& points = envelope.points;
    const auto count = static_cast<int32_t>(points.size());
    cursor_ = 0;
    zero_from_ = kEnd;
    segments_.clear();
    if (count < 2) {
        // One point gives its value everywhere, none the middle of the range.
        segments_.push_back(Constant(kEnd, count ? points[0].y : (envelope.MinY + envelope.MaxY) / 2));
        return;
    }

    // Stretch i ends at point i; the first and the last hold the values of the end points.
    stretches_.assign(static_cast<size_t>(count) + 1, {});
    const auto is_smooth = [&](int32_t i) {
        // The width limit matches the one in the loop below, so a smooth type never reaches
        // AppendCurve, which would throw.
        const Type type = points[i].type;
        return (type == Type::SmoothSegments || type == Type::SmoothPoints) && points[i + 1].x - points[i].x > 1e-8;
    };
    stretches_[0].Append(Constant(points[0].x, points[0].y));
    stretches_[count].Append(Constant(kEnd, points[count - 1].y));
    for (int32_t i = 1; i < count; ++i) {
        // A jump still gets a segment, of almost no width, because later steps read the first or
        // last segment of this stretch.
        if (points[i].x - points[i - 1].x <= 1e-8)
            stretches_[i].Append(Constant(points[i].x, points[i - 1].y));
        else if (!is_smooth(i - 1))
            AppendCurve(stretches_[i], points[i - 1], points[i]);
    }
    const auto slope_at = [&](int32_t i) {  // of a curve through the neighbours; flat in a valley
        const auto &left = points[std::max(i - 1, 0)], &point = points[i], &right = points[std::min(i + 1, count - 1)];
        // At either end of the envelope a neighbour is the point itself, so the width is 0 and the
        // slope flat. In a valley any other slope would carry the curve below the point.
        if (point.x - left.x < 1e-6 || right.x - point.x < 1e-6 || point.y - kNothing <= std::min(left.y, right.y)) {
            return 0.0;
        }
        // The mean of both sides: through (0, 0), (1, 1), (3, 2) the slopes are 1 and 0.5, so the
        // middle point gets 0.75.
        return ((right.y - point.y) / (right.x - point.x) + (point.y - left.y) / (point.x - left.x)) / 2;
    };
    // Must go upwards: a smooth segment takes its start slope from the stretch before, which is
    // complete by then. The next stretch is still empty when it is smooth too; the end is then
    // flat, and that stretch starts from this slope.
    for (int32_t i = 1; i < count; ++i) {
        if (!is_smooth(i - 1)) continue;
        const auto &from = points[i - 1], &to = points[i];
        const bool by_points = from.type == Type::SmoothPoints;
        Stretch& next = stretches_[i + 1];
        const double start = by_points ? slope_at(i - 1) : stretches_[i - 1].Last().GetSlopeBefore(from.x);
        const double end = by_points ? slope_at(i) : next.count == 0 ? 0 : next.segments[0].GetSlopeAfter(to.x);
        stretches_[i].Append(Cubic(from.x, from.y, start, to.x, to.y, end));
    }

    // Rounds the corners, and finds out from where on the curve is 0.
    bool zero = true;
    for (int32_t i = count - 1; i >= 0; --i) {
        const auto& point = points[i];
        // Points that share an x form a jump, which has no width to round on one side.
        if ((i + 1 < count && points[i + 1].x - point.x < 1e-8) || (i > 0 && point.x - points[i - 1].x < 1e-8))
            continue;
        zero &= std::fabs(point.y) < kNothing;
        if (zero) zero_from_ = point.x;
        const double right_width = point.Has(YEnvelope::Point::kLockSides) ? point.SmoothX1 : point.SmoothX2;
        if (std::fabs(point.SmoothX1) < 1e-5 && std::fabs(right_width) < 1e-5) continue;

        double left, right;
        envelope.GetSmoothingLimits(i, left, right);
        // The smoothing values are fractions of the way to the limits: for a point at 2 with its
        // left limit at 1, 0.5 gives a = 1.5.
        const double a = point.x + (left - point.x) * point.SmoothX1, b = point.x + (right - point.x) * right_width;
        Segment& before = stretches_[i].Last();
        const Segment& after = stretches_[i + 1].segments[0];
        const double ya = before.GetValue(a), yb = after.GetValue(b);
        // Both ends of the rounding are already level with the point, so there is no corner.
        if (std::fabs(ya - yb) < kNothing && std::fabs(ya - point.y) < kNothing) continue;
        const double slope_a = before.GetSlopeBefore(a), slope_b = after.GetSlopeAfter(b);
        // The distance from a at which the tangents meet. With a = 0, b = 2, both values 0 and
        // slopes 1 and -1 it is 1; parallel tangents give kEnd, which fails the test below.
        const double crossing =
            std::fabs(slope_b - slope_a) < kNothing ? kEnd : (ya - yb - (a - b) * slope_b) / (slope_b - slope_a);
        const bool tangents_meet = crossing >= 1e-10 && crossing <= b - a - 1e-10;
        // The segment before is cut at a, and the new one fills the gap up to b. The segment after
        // needs no change: its formula keeps its origin, and it simply comes into use at b.
        before.end = a;
        // A control point where the tangents cross keeps both slopes without overshoot. Otherwise,
        // or when faster smoothing is asked for, a cubic joins the same values and slopes.
        stretches_[i].Append(tangents_meet && !point.faster_smoothing
                                 ? Bezier(a, ya, a + crossing, ya + crossing * slope_a, b, yb)
                                 : Cubic(a, ya, slope_a, b, yb, slope_b));
        zero &= std::fabs(yb) < kNothing;
        if (zero) zero_from_ = b;
    }
    for (const Stretch& stretch : stretches_) {
        segments_.insert(segments_.end(), stretch.segments.begin(), stretch.segments.begin() + stretch.count);
    }
}

// An end belongs to the next segment, so at a jump the later point's value holds. The cursor must
// be a valid index on entry; it moves either way and stops at the last segment.
void YEnvelopeComputer::Seek(double x, size_t& cursor) const {
    while (cursor > 0 && segments_[cursor - 1].end > x) --cursor;
    while (cursor + 1 < segments_.size() && segments_[cursor].end <= x) ++cursor;
}

// The caller brings the cursor, so reading single values leaves the position of ComputeBlock
// alone.
double YEnvelopeComputer::GetValue(double x, size_t& cursor) const {
    Seek(x, cursor);
    return segments_[cursor].GetValue(x);
}

template <typename T>
void YEnvelopeComputer::ComputeBlock(T* values, double x, double dx, int32_t count) {
    for (int32_t i = 0; i < count;) {
        // Computed from the index rather than summed up, so that rounding errors don't build up
        // over a block.
        const double start = x + i * dx;
        Seek(start, cursor_);
        const Segment& segment = segments_[cursor_];
        // With the end at 1, start 0.25 and dx 0.25 this is 3, for 0.25, 0.5 and 0.75.
        const double left = std::ceil((segment.end - start) / dx);  // samples that the segment still serves
        // Compared as a double before the cast, since the last segment may reach further than an
        // int32_t can count. At least one sample is served, so rounding can't stall the loop.
        const int32_t end = left < count - i ? i + std::max(static_cast<int32_t>(left), 1) : count;
        // The common shape is computed here, which spares a choice of shape for each sample.
        if (segment.shape == Shape::Polynomial) {
            const auto [c0, c1, c2, c3, c4] = segment.p;
            for (; i < end; ++i) {
                const double u = x + i * dx - segment.origin;
                values[i] = static_cast<T>(c0 + u * (c1 + u * (c2 + u * (c3 + u * c4))));
            }
        } else {
            for (; i < end; ++i) values[i] = static_cast<T>(segment.GetValue(x + i * dx));
        }
    }
}

// The body is in this file alone, so these are the sample types that other files can link to.
template void YEnvelopeComputer::ComputeBlock(float*, double, double, int32_t);
template void YEnvelopeComputer::ComputeBlock(double*, double, double, int32_t);
