#include "ui/graphs/envelope/segment_pictures.h"

#include "base/dsp/envelopes/envelope_computer.h"

namespace {

using Type = YEnvelope::SegmentType;

constexpr int kMargin = 3, kSpan = 42;
constexpr uint8_t kOpaque = 255;

// These two have upright edges, which samples would slant.
constexpr YPointF kStairs[] = {{0.25, 0}, {0.25, 0.33}, {0.5, 0.33}, {0.5, 0.66}, {0.75, 0.66}, {0.75, 1}, {1, 1}};
constexpr YPointF kPulses[] = {{0, 1}, {0.25, 1}, {0.25, 0}, {0.5, 0}, {0.5, 1}, {0.75, 1}, {0.75, 0}, {1, 0}, {1, 1}};

YPointF ToPixel(YPointF value) { return {kMargin + kSpan * value.x, kMargin + kSpan * (1 - value.y)}; }

// The start of a segment that is bent enough to show the shape's character.
YEnvelope::Point Example(Type type) {
    switch (type) {
        case Type::Quadratic:
        case Type::FourthOrder: return {.c = 1, .type = type};
        case Type::Exponential:
        case Type::Double: return {.c = 0.9, .type = type};
        case Type::Bezier: return {.cx = 1, .c = -0.6, .type = type};
        default: return {.c = 0.2, .type = type};
    }
}

}  // namespace

YAlphaMask YDrawSegmentPicture(Type type) {
    YAlphaMask mask({kSpan + 2 * kMargin, kSpan + 2 * kMargin});
    mask.pen = ToPixel({0, 0});
    if (type == Type::Stairs || type == Type::Pulses) {
        for (const YPointF corner : type == Type::Stairs ? std::span<const YPointF>(kStairs) : kPulses) {
            mask.LineTo(ToPixel(corner), kOpaque);
        }
        return mask;
    }

    YEnvelope envelope;
    envelope.points = {Example(type), {.x = 1, .y = 1}};
    YEnvelopeComputer computer;
    computer.Build(envelope);
    const YEnvelope::SegmentInfo& info = YEnvelope::GetInfo(type);
    const auto curve_at = [&](double x) {
        return ToPixel(
            {x, info.has_c ? computer.GetValue(x) : x * x * (3 - 2 * x)});  // smooth, between level neighbours
    };
    for (int i = 1; i < kSpan; ++i) mask.LineTo(curve_at(static_cast<double>(i) / kSpan), kOpaque);
    if (type == Type::Exponential) mask.LineTo(ToPixel({1, 1}), kOpaque);

    if (info.has_c && info.handle_on_curve) mask.AddDot(curve_at(0.5).Truncated(), kOpaque);
    if (info.has_cx) mask.AddDot((ToPixel({1, 0.2}) + YPointF{0.5, 0.5}).Truncated(), kOpaque);
    return mask;
}
