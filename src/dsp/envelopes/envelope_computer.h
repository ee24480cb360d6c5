#pragma once

#include <array>
#include <cstddef>
#include <limits>
#include <vector>

#include "dsp/envelopes/envelope.h"

// Evaluates an envelope. Build turns its points into segments; after that nothing allocates, and building again doesn't
// either as long as the envelope has no more points than before, or than Reserve was told.
class YEnvelopeComputer {
public:
    void Reserve(size_t points);
    void Build(const YEnvelope& envelope);  // throws "Invalid control point type."

    // The curve at x, x + dx, x + 2 dx ... Quickest when x grows from call to call.
    template <typename T>
    void ComputeBlock(T* values, double x, double dx, int32_t count);
    double GetValue(double x) { return GetValue(x, cursor_); }
    // The same for several readers, each with a cursor of its own; a new one is 0.
    double GetValue(double x, size_t& cursor) const;

    double ZeroFrom() const { return zero_from_; }  // from here on the curve stays 0; kEnd when it doesn't

    static constexpr double kEnd = std::numeric_limits<double>::infinity();

private:
    enum class Shape : uint8_t { Polynomial, Exponential, Bezier, Stairs, Pulses, Saw, Triangles, Sines };

    // Serves every x below its end and not below the end of the segment before it. What the parameters mean depends on
    // the shape.
    struct Segment {
        double GetValue(double x) const;
        double GetSlopeBefore(double x) const { return GetSlope(x, x - kStep); }
        double GetSlopeAfter(double x) const { return GetSlope(x, x + kStep); }
        double GetSlope(double x, double beside) const;  // at x, on the side where the other place is

        static constexpr double kStep = 1e-7;

        double end = kEnd;
        Shape shape = Shape::Polynomial;
        double origin = 0;                // x is counted from here
        std::array<double, 5> p = {};
    };

    // What lies between two points: at most a double curve and the rounded corner behind it.
    struct Stretch {
        void Append(const Segment& segment) { segments[count++] = segment; }
        Segment& Last() { return segments[count - 1]; }

        std::array<Segment, 3> segments;
        size_t count = 0;
    };

    static Segment Constant(double end, double value);
    static Segment Cubic(double x0, double y0, double slope0, double x1, double y1, double slope1);
    static Segment FourthOrder(double x0, double y0, double x1, double y1, double curvature);
    static Segment Bezier(double x0, double y0, double cx, double cy, double x1, double y1);
    static void AppendCurve(Stretch& stretch, const YEnvelope::Point& from, const YEnvelope::Point& to);
    void Seek(double x, size_t& cursor) const;

    std::vector<Segment> segments_;
    std::vector<Stretch> stretches_;  // while building; kept for its memory
    size_t cursor_ = 0;
    double zero_from_ = kEnd;
};
