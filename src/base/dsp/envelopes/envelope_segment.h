#pragma once

#include <array>
#include <limits>
#include <variant>

// A piece of an envelope's curve that one formula describes. It serves every x below its end and not below the end of
// the segment before it. The formulas count x from the origin.
struct YEnvelopeSegment {
    static constexpr double kEnd = std::numeric_limits<double>::infinity();

    struct Polynomial {
        double operator()(double x) const { return c[0] + x * (c[1] + x * (c[2] + x * (c[3] + x * c[4]))); }

        std::array<double, 5> c;  // by power
    };
    struct Exponential {
        double operator()(double x) const;

        double start, height, inverse_width, exponent;
    };
    // Both coordinates are parabolas over t from 0 to 1.
    struct Bezier {
        double operator()(double x) const;

        double x_linear, x_square;
        double y_start, y_linear, y_square;
    };
    struct Wave {
        enum class Form { Stairs, Pulses, Saw, Triangles, Sines };
        double operator()(double x) const;

        Form form;
        double start, height;  // of stairs, one step's
        double rate;           // a unit of x has so many steps, teeth, or half periods
    };

    static YEnvelopeSegment Constant(double end, double value);
    static YEnvelopeSegment Cubic(double x0, double y0, double slope0, double x1, double y1, double slope1);
    static YEnvelopeSegment FourthOrder(double x0, double y0, double x1, double y1, double curvature);
    static YEnvelopeSegment ByControlPoint(double x0, double y0, double cx, double cy, double x1, double y1);

    double GetValue(double x) const;
    double GetSlopeBefore(double x) const { return GetSlope(x, x - 1e-7); }
    double GetSlopeAfter(double x) const { return GetSlope(x, x + 1e-7); }
    double GetSlope(double x, double beside) const;  // at x, on the side of `beside`

    double origin = 0, end = kEnd;
    std::variant<Polynomial, Exponential, Bezier, Wave> formula;
};
