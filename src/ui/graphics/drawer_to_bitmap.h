/*
 * Declares the drawer at the inner end of a chain of windows. It never attaches an inner drawer of
 * its own, so size and clip are answered from the bitmap, and requests to the style, which it
 * doesn't override, throw. The only drawing operation left to the base class is AlignedTextOut,
 * which lays the text out and comes back through AlphaMask. Between calls a drawer remembers just
 * its target and how far a poly line has come.
 */
#pragma once

#include "ui/graphics/drawer.h"
#include "ui/graphics/raster/blitter.h"
#include "ui/graphics/raster/polygon.h"

// The software drawer: paints into a bitmap, in that bitmap's coordinates and within its clip. Any coordinates will do.
// Lines are one pixel wide and polygons not smoothed. A drawer that is kept allocates nothing for a frame like the last.
class YDrawerToYBitmap : public YDrawer {
public:
    // The bitmap is not owned and must outlive the drawer.
    explicit YDrawerToYBitmap(YBitmap& target) : target_(&target) {}

    // Needed because the base class would ask an inner drawer, and there is none.
    int GetWidth() const override { return target_->Width(); }
    int GetHeight() const override { return target_->Height(); }
    YRect GetClipRectangle() const override { return target_->Clip(); }
    // The clip belongs to the bitmap: it is shared by all drawers on that bitmap and stays after
    // this one is gone. Use YClipScope to have it put back.
    void SetClipRectangle(YRect clip) override { target_->SetClip(clip); }

    void BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op) override;
    void PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op) override;

    void Line(YPoint from, YPoint to, YLineStyle style) override;
    void LineF(YPointF from, YPointF to, YLineStyle style) override;
    void PolyLinePoint(YPoint point, YLineStyle style) override;
    void PolyLinePointF(YPointF point, YLineStyle style) override;
    // Clearing the flag is enough, as the next first point overwrites the remembered place.
    void PolyLineEnd() override { in_poly_line_ = false; }

    void SetPixel(YPoint point, YColor color) override;
    void Rectangle(YRect rect, YColor color, YColorOp op) override;
    void FillRectangle(YRect rect, YColor color, YColorOp op) override;
    void FillRectangleGradient(YRect rect, YColor first, YColor second, YGradientDirection direction,
                               YColorOp op) override;
    void RoundRectangle(YRect rect, int radius, YColor color, YColorOp op) override;
    void FillRoundRectangle(YRect rect, int radius, YColor color, YColorOp op) override;
    void Circle(YPoint center, int radius, YColor color, YColorOp op) override;
    void FillCircle(YPoint center, int radius, YColor color, YColorOp op) override;
    void FillTriangle(YPoint a, YPoint b, YPoint c, YColor color, YColorOp op) override;

    void PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint origin) override;
    void PolyLineF(std::span<const YPointF> points, YLineStyle style, YPoint origin) override;
    void FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op, YPoint origin) override;
    void FillPolygonF(std::span<const YPointF> points, YColor color, YColorOp op, YPoint origin) override;

    void PaintHorizontalPolyLine(std::span<const YPointF> points, YLineStyle style, YPoint origin) override;
    void PaintHorizontalGraph(std::span<const YPointF> points, int baseline, YColor color, YColorOp op,
                              YPoint origin) override;
    void PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower, YColor color, YColorOp op,
                              YPoint origin) override;

private:
    void Stretch(const YBlitter::Job& job, const YRect& source, YBitmapFill fill);
    void LineTo(YPoint point, YLineStyle style);
    void LineTo(YPointF point, YLineStyle style);
    // Defined in the .cpp file, which works because only members defined there use it.
    template <typename Point>
    void FillOutline(std::span<const Point> forwards, std::span<const Point> backwards, YColor color, YColorOp op,
                     YPoint origin);

    // Set once by the constructor and never null.
    YBitmap* target_;
    // Their memory outlives the drawers, which last for one paint.
    static thread_local YBlitter blitter_;
    // One for each thread, so drawers on different threads don't disturb each other's outlines.
    // Drawers on the same thread share it, so an outline has to be begun, added and filled within
    // one call.
    static thread_local YPolygonFiller polygon_;

    // True from the first point until PolyLineEnd, for whole and sub-pixel points alike. PolyLine
    // and PolyLineF leave it alone.
    bool in_poly_line_ = false;
    YPoint current_;  // where the last line ended
    YPointF current_f_;
};
