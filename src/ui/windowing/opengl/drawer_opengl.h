#pragma once

#include <vector>

#include "ui/graphics/drawer.h"

class YGlDevice;
class YOpenGLTexture;

// The drawer of the graphics card; it draws only within a frame of its YGlSurface. Any coordinates will do. A drawer that
// is kept allocates nothing for a frame like the last.
//
// Unlike the software drawer it draws thick lines and smooth ones. But it knows only Alphablend, Copy, Add, Modulate,
// Invert and Subtract, the last three without alpha, and blends for all other operations. A list needs three points, a
// polygon four, and that must be convex.
class YDrawerOpenGL final : public YDrawer {
public:
    explicit YDrawerOpenGL(YGlDevice& device) : device_(device) {}

    // For the surface. The frame lies at the top of a target of that height.
    void SetSize(YSize size) { size_ = size; }
    void SetUp(int target_height);
    void CopyFrame(const YOpenGLTexture& frame);

    int GetWidth() const override { return size_.width; }
    int GetHeight() const override { return size_.height; }
    YRect GetClipRectangle() const override { return clip_; }
    void SetClipRectangle(YRect clip) override;

    void BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op) override;
    void PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) override;
    void AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op) override;

    void Line(YPoint from, YPoint to, YLineStyle style) override;
    void LineF(YPointF from, YPointF to, YLineStyle style) override;
    // Each point has its own colour; width and operation are those of the first. Drawn at the end.
    void PolyLinePoint(YPoint point, YLineStyle style) override;
    void PolyLinePointF(YPointF point, YLineStyle style) override;
    void PolyLineEnd() override;

    void SetPixel(YPoint point, YColor color) override;  // blended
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
    struct Vertex {
        float x, y, s, t;
        uint8_t r, g, b, a;
    };
    // Where a thick line passes a point: the two edges of its solid core, and the unit vector from the first outwards.
    struct Section {
        YPointF first, second, outwards;
    };
    struct OpenLine {
        std::vector<YPointF> points;
        std::vector<YColor> colors;
        YLineStyle style;
    };

    // drawer_opengl.cpp: vertices are gathered, then drawn as one primitive of OpenGL's
    void Add(YPointF place, YColor color, YPointF in_texture = {});
    void AddCorner(YPointF place, YColor color);  // of an area, which may lie anywhere
    void Draw(uint32_t primitive, YColorOp op, const YOpenGLTexture* texture = nullptr);
    void DrawLines(uint32_t primitive, YLineStyle style);
    void ApplyClip();

    // drawer_opengl_images.cpp
    void Fill(const YRect& dest, const YBitmap& bitmap, YRect source, YBitmapFill fill, uint8_t opacity, YColorOp op);
    void DrawTexture(const YRect& dest, const YOpenGLTexture& texture, YRect source, YBitmapFill fill, YColor color,
                     YColorOp op);

    // drawer_opengl_shapes.cpp
    void DrawRounded(const YRect& centers, int radius, YColor color, YColorOp op);
    void FillRounded(const YRect& centers, int radius, double solid_radius, YColor color, YColorOp op);

    // drawer_opengl_lines.cpp
    template <typename Point, typename DrawRun>
    void ForEachRun(std::span<const Point> points, YPoint origin, DrawRun draw_run);
    void DrawThinLine(YLineStyle style);
    void ComputeNormals();
    void DrawSections(YLineStyle style);
    void DrawFringe(YPointF Section::*edge, double side, YLineStyle style);

    YGlDevice& device_;
    YSize size_;
    int target_height_ = 0;
    YRect clip_;
    bool clip_pending_ = true;

    std::vector<Vertex> vertices_;
    std::vector<YPointF> path_, normals_;
    std::vector<Section> sections_;
    OpenLine open_line_;
};
