#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "base/dsp/envelopes/envelope.h"
#include "base/dsp/envelopes/envelope_segment.h"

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

    static constexpr double kEnd = YEnvelopeSegment::kEnd;

private:
    using Segment = YEnvelopeSegment;

    // What lies between two points: at most a double curve and the rounded corner behind it.
    struct Stretch {
        void Append(const Segment& segment) { segments[count++] = segment; }
        Segment& Last() { return segments[count - 1]; }

        std::array<Segment, 3> segments;
        size_t count = 0;
    };

    // The steps of Build. Stretch i ends at point i; the first and the last hold the values of the end points.
    void LayPlainStretches(const YEnvelope& envelope);
    void LaySmoothStretches(const YEnvelope& envelope);  // these take their slopes from their neighbours
    void RoundCorners(const YEnvelope& envelope);
    bool RoundCorner(const YEnvelope& envelope, int32_t index);  // false: it stays sharp

    static void AppendCurve(Stretch& stretch, const YEnvelope::Point& from, const YEnvelope::Point& to);
    void Seek(double x, size_t& cursor) const;

    std::vector<Segment> segments_;
    std::vector<Stretch> stretches_;  // while building; kept for its memory
    size_t cursor_ = 0;
    double zero_from_ = kEnd;
};
