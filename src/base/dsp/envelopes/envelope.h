#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/core/text/name_index.h"
#include "base/streams/xml/storable.h"

// The editable form of a curve: control points in ascending order of x, each with the shape of the stretch that begins
// at it. YEnvelopeComputer evaluates it.
class YEnvelope {
public:
    enum class SegmentType : int32_t {
        Quadratic,
        FourthOrder,
        Exponential,
        Bezier,
        Double,
        SmoothSegments,
        SmoothPoints,
        Stairs,
        Pulses,
        Saw,
        Triangles,
        Sines,
        Count
    };

    struct Point {
        enum Flag : uint8_t {
            kFixedX = 0x01,        // never deleted or moved aside
            kFixedY = 0x02,        // never deleted, nor dragged up or down
            kLockSides = 0x04,     // both sides are smoothed alike
            kProportional = 0x08,  // smoothed as far on both sides, by the nearer neighbour
            kSelected = 0x10,
            kLocked = 0x40,  // never moved aside
        };

        void Store(const YStoreContext& context);
        bool Has(uint8_t flag) const { return (flags & flag) != 0; }
        void Set(uint8_t flag, bool on) { flags = static_cast<uint8_t>(on ? flags | flag : flags & ~flag); }
        bool operator==(const Point&) const = default;
        int32_t Repeats() const;           // of the repeating shapes
        YString GetCurvatureText() const;  // "50%", "16 teeth"; empty for shapes without any

        double x = 0, y = 0;
        uint8_t flags = kLockSides | kProportional;
        double cx = 0, c = 0;               // curvature, -1 to 1; of the repeating shapes how often
        double SmoothX1 = 0, SmoothX2 = 0;  // how far the corner is rounded on each side, 0 to 1
        SegmentType type = SegmentType::FourthOrder;
        bool faster_smoothing = false;  // always by a cubic curve
    };

    // What an editor offers for a shape.
    struct SegmentInfo {
        bool has_cx, has_c;    // the curvatures that count
        bool handle_on_curve;  // else at the control point
        YString help;
    };
    static const SegmentInfo& GetInfo(SegmentType type);

    static constexpr double kGap = 1e-10;  // the least between two points' x

    YEnvelope(double min_x = 0, double max_x = 1, double min_y = 0, double max_y = 1)
        : MinX(min_x), MaxX(max_x), MinY(min_y), MaxY(max_y) {}

    void Store(const YStoreContext& context);  // both ways; a loaded envelope is normalised
    void AddBoundaryPoints(double first, double last);
    // Brings the points into the limits, into order and apart. The indices follow their points; -1: it was dropped.
    void Normalize(std::span<int> indices = {});
    void SortPoints(std::span<int> indices = {});
    void NormalizeHeights();  // stretches all values but the first over the limits
    void RemoveDuplicatePoints();
    int32_t CountSelectedPoints() const;
    void DeleteSelectedPoints();
    void GetSmoothingLimits(int32_t index, double& left, double& right) const;
    void GetSmoothingHandles(int32_t index, double& left, double& right) const;  // where the rounding begins and ends
    double GetValueAt(double x) const;
    bool IsFlat(double value) const;  // every point has it

    bool operator==(const YEnvelope&) const = default;

    std::vector<Point> points;
    double MinX, MaxX, MinY, MaxY;

    // Of the editor
    int32_t DrawingMode = 0, SnapToGridX = 0, SnapToGridY = 0, OverrideUnitsX = 0, OverrideUnitsY = 0;
    bool store_limits = false;
    bool interpolated = false;  // its points glide when the host moves them
};

inline constexpr YEnumNameIndex kYEnvelopeSegmentNames("Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1",
                                                       "Smooth 2", "Stairs", "Pulses", "Saw", "Triangles", "Sines");
