/*
 * Draws a filled rectangle with a border and square, round or cut corners, and the gradients for
 * such fills. Paint picks one routine from the corner type, border width and corner size, and
 * falls back to square corners when there is too little to shape. The routines fill first and then
 * add the border, whose bars are shortened where another part covers the corner, since a
 * translucent colour laid twice would show.
 */
#include "ui/graphics/frame_painter.h"

#include <array>

namespace {

// A corner of a frame, and the directions that lead inwards from it.
struct Corner {
    YPoint point, inwards;

    // The top right corner (99, 0) leads inwards by (-1, 1), so Inside(3, 5) is (96, 5). One pair
    // of offsets thus serves all four corners.
    YPoint Inside(int x, int y) const { return point + YPoint{x * inwards.x, y * inwards.y}; }
};

class FramePainter {
public:
    FramePainter(YDrawer& drawer, const YFrameDescription& frame)
        : drawer_(drawer), frame_(frame), rect_(frame.rect), width_(frame.line_width), cut_(frame.corner_size) {}

    void Paint() {
        const YCornerType type = frame_.corner_type;
        const bool exterior = type == YCornerType::RoundExterior || type == YCornerType::TriangleExterior;
        // An exterior shape comes from the border's width and needs at least two pixels; the
        // others need a corner size of at least one.
        if ((exterior ? width_ - 1 : cut_) < 1) return PaintSquare();
        switch (type) {
            case YCornerType::Round: return PaintRound();
            case YCornerType::RoundExterior: return PaintRoundExterior();
            case YCornerType::TriangleExterior: return PaintCutExterior();
            case YCornerType::Triangle:
                // A cut no deeper than the border leaves the inner edge square, so only the
                // outside is shaped.
                if (cut_ <= width_) return PaintCutExterior();
                return width_ < 2 ? PaintThinOctagon() : PaintThickOctagon();
        }
    }

private:
    bool HasBorder() const { return frame_.border_color.a != 0; }
    bool HasFill() const { return frame_.fill_color.a != 0; }

    std::array<Corner, 4> Corners() const {
        return {{{rect_.TopLeft(), {1, 1}},
                 {rect_.BottomLeft(), {1, -1}},
                 {rect_.BottomRight(), {-1, -1}},
                 {rect_.TopRight(), {-1, 1}}}};
    }

    // The frame with its corners cut, `inset` inside its edges. The last point is the first again.
    std::array<YPoint, 9> Octagon(int inset) const {
        // With edges 0 to 99, a cut of 10 and no inset this runs (0, 10), (0, 89), (10, 99), (89,
        // 99), (99, 89), (99, 10), (89, 0), (10, 0), (0, 10). An inset moves the straight sides
        // only; the cut is still counted from the outer corner.
        const auto [a, b, c, d] = Corners();
        return {a.Inside(inset, cut_), b.Inside(inset, cut_), b.Inside(cut_, inset),
                c.Inside(cut_, inset), c.Inside(inset, cut_), d.Inside(inset, cut_),
                d.Inside(cut_, inset), a.Inside(cut_, inset), a.Inside(inset, cut_)};
    }

    void FillInside() {
        // Beneath a border nothing is filled, so a translucent one shows the background and not
        // the fill.
        const YRect inside = HasBorder() ? rect_.Deflated(width_) : rect_;
        if (frame_.fill_color != frame_.fill_color2) {
            YFillGradientLayout(drawer_, inside, frame_.fill_color, frame_.fill_color2, frame_.fill_op,
                                frame_.gradient_type);
        } else if (HasFill()) {
            drawer_.FillRectangle(inside, frame_.fill_color, frame_.fill_op);
        }
    }

    void FillOctagon(int inset) {
        const std::array outline = Octagon(inset);
        if (HasFill()) drawer_.FillPolygon(std::span(outline).first(8), frame_.fill_color, frame_.fill_op, {});
    }

    void FillBorder(const YRect& part) { drawer_.FillRectangle(part, frame_.border_color, frame_.border_op); }

    // Both leave `inset` pixels free at each end.
    void FillBorderSides(int inset) {
        const YRect span = rect_.Deflated(0, inset);
        FillBorder({span.left, span.top, span.left + width_ - 1, span.bottom});
        FillBorder({span.right - width_ + 1, span.top, span.right, span.bottom});
    }
    void FillBorderTopBottom(int inset) {
        const YRect span = rect_.Deflated(inset, 0);
        FillBorder({span.left, span.top, span.right, span.top + width_ - 1});
        FillBorder({span.left, span.bottom - width_ + 1, span.right, span.bottom});
    }

    void PaintSquare() {
        if (HasFill()) FillInside();
        if (!HasBorder()) return;
        if (width_ < 2) return drawer_.Rectangle(rect_, frame_.border_color, frame_.border_op);
        FillBorderSides(0);
        FillBorderTopBottom(width_);
    }

    void PaintRound() {
        if (HasFill()) drawer_.FillRoundRectangle(rect_, cut_, frame_.fill_color, frame_.fill_op);
        if (HasBorder()) drawer_.RoundRectangle(rect_, cut_, frame_.border_color, frame_.border_op);
    }

    void PaintRoundExterior() {
        FillInside();
        if (!HasBorder()) return;
        for (const Corner& corner : Corners()) {
            // Cuts a quarter out of the circle: with a width of 5 at (0, 0) the clip is 0 to 4
            // each way and the centre (5, 5).
            if (YClipScope quarter{drawer_, YRect::Between(corner.point, corner.Inside(width_ - 1, width_ - 1))}) {
                drawer_.FillCircle(corner.Inside(width_, width_), width_, frame_.border_color, frame_.border_op);
            }
        }
        FillBorderSides(width_);
        FillBorderTopBottom(width_);
    }

    void PaintCutExterior() {
        FillInside();
        if (!HasBorder()) return;
        // From the outermost row inwards, at the top and the bottom together, each row is a pixel
        // longer at both ends, which makes the slant.
        for (int row = 0; row < width_; ++row) {
            for (const int y : {rect_.top + row, rect_.bottom - row}) {
                drawer_.HorizontalLine(rect_.left + width_ - 1 - row, y, rect_.right - width_ + row,
                                       frame_.border_color, frame_.border_op);
            }
        }
        FillBorderSides(width_);
    }

    void PaintThinOctagon() {
        FillOctagon(0);
        if (HasBorder()) drawer_.PolyLine(Octagon(0), {frame_.border_color, frame_.border_op}, {});
    }

    void PaintThickOctagon() {
        FillOctagon(width_);
        if (!HasBorder()) return;
        for (const Corner& corner : Corners()) {
            const YPoint slant[] = {corner.Inside(0, cut_), corner.Inside(width_, cut_), corner.Inside(cut_, width_),
                                    corner.Inside(cut_, 0)};
            drawer_.FillPolygon(slant, frame_.border_color, frame_.border_op, {});
        }
        // The slants reach as far as cut_ itself, so the bars start one pixel later.
        FillBorderSides(cut_ + 1);
        FillBorderTopBottom(cut_ + 1);
    }

    YDrawer& drawer_;
    const YFrameDescription& frame_;
    const YRect rect_;
    const int width_;  // of the border
    const int cut_;    // radius or cut of a corner
};

}  // namespace

void YDrawer::PaintFrame(const YFrameDescription& frame) {
    if (frame.border_color.a != 0 || frame.fill_color.a != 0) FramePainter(*this, frame).Paint();
}

void YFillGradientLayout(YDrawer& drawer, const YRect& rect, YColor first, YColor second, YColorOp op,
                         YGradientType type) {
    // The values of YGradientType are made of bits: 1 inverts, 2 doubles, 4 is horizontal, so
    // HorizontalDouble is 4 + 2 = 6. A new value in between would break this; one outside 0 to 7
    // paints nothing.
    const auto bits = static_cast<uint32_t>(type);
    if (bits > static_cast<uint32_t>(YGradientType::HorizontalDoubleInverted)) return;
    const bool inverted = bits & 1, doubled = bits & 2, horizontal = bits & 4;
    const auto direction = horizontal ? YGradientDirection::Horizontal : YGradientDirection::Vertical;
    if (inverted) std::swap(first, second);
    if (!doubled) return drawer.FillRectangleGradient(rect, first, second, direction, op);

    YRect there = rect, back = rect;
    if (horizontal) {
        // The middle goes to the first half: 0 to 9 is split into 0 to 4 and 5 to 9.
        there.right = rect.Center().x;
        back.left = there.right + 1;
    } else {
        there.bottom = rect.Center().y;
        back.top = there.bottom + 1;
    }
    drawer.FillRectangleGradient(there, first, second, direction, op);
    drawer.FillRectangleGradient(back, second, first, direction, op);
}
