#include "base/dsp/envelopes/envelope_segment.h"

#include <algorithm>
#include <cmath>
#include <numbers>

double YEnvelopeSegment::Exponential::operator()(double x) const {
    const double t = std::pow(std::clamp(x * inverse_width, 0.0, 1.0), exponent);
    return start + height * (1 - std::pow(1 - t, 1 / exponent));
}

double YEnvelopeSegment::Bezier::operator()(double x) const {
    if (x <= 0) return y_start;
    const double t = 2 * x / (x_linear + std::sqrt(std::max(x_linear * x_linear + 4 * x_square * x, 0.0)));
    return y_start + t * (y_linear + t * y_square);
}

double YEnvelopeSegment::Wave::operator()(double x) const {
    const double phase = x * rate;
    switch (form) {
        case Form::Stairs: return start + height * std::trunc(phase);
        case Form::Pulses: return std::fmod(std::trunc(phase), 2) == 0 ? start : start + height;
        case Form::Saw: return start + height * std::fmod(phase, 1);
        case Form::Triangles: return start + height * (1 - std::fabs(std::fmod(phase, 2) - 1));
        default: return start + height * (0.5 - 0.5 * std::cos(phase * std::numbers::pi));
    }
}

double YEnvelopeSegment::GetValue(double x) const {
    return std::visit([&](const auto& curve) { return curve(x - origin); }, formula);
}

double YEnvelopeSegment::GetSlope(double x, double beside) const {
    if (const auto* polynomial = std::get_if<Polynomial>(&formula)) {
        const auto& c = polynomial->c;
        const double u = x - origin;
        return c[1] + u * (2 * c[2] + u * (3 * c[3] + u * 4 * c[4]));
    }
    if (const auto* wave = std::get_if<Wave>(&formula)) {  // three of these jump, often just here, at their end
        if (wave->form == Wave::Form::Stairs || wave->form == Wave::Form::Pulses) return 0;
        if (wave->form == Wave::Form::Saw) return wave->height * wave->rate;
    }
    return (GetValue(beside) - GetValue(x)) / (beside - x);
}

YEnvelopeSegment YEnvelopeSegment::Constant(double end, double value) { return {0, end, Polynomial{{value}}}; }

YEnvelopeSegment YEnvelopeSegment::Cubic(double x0, double y0, double slope0, double x1, double y1, double slope1) {
    const double h = x1 - x0, rise = y1 - y0;
    const double square = (3 * rise - (2 * slope0 + slope1) * h) / (h * h);
    return {x0, x1, Polynomial{{y0, slope0, square, (rise - square * h * h - slope0 * h) / (h * h * h)}}};
}

YEnvelopeSegment YEnvelopeSegment::FourthOrder(double x0, double y0, double x1, double y1, double c) {
    // Negative curvature is the same shape turned round.
    Polynomial curve = c > 0 ? Polynomial{{y0, 1 - c, 0, 0, c}} : Polynomial{{y0, 1 - 3 * c, 6 * c, -4 * c, c}};
    double scale = y1 - y0;
    for (size_t power = 1; power < curve.c.size(); ++power) {
        scale /= x1 - x0;
        curve.c[power] *= scale;
    }
    return {x0, x1, curve};
}

YEnvelopeSegment YEnvelopeSegment::ByControlPoint(double x0, double y0, double cx, double cy, double x1, double y1) {
    const Bezier curve{.x_linear = 2 * (cx - x0),
                       .x_square = x0 - 2 * cx + x1,
                       .y_start = y0,
                       .y_linear = 2 * (cy - y0),
                       .y_square = y0 - 2 * cy + y1};
    return {x0, x1, curve};
}
