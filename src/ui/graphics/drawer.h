#pragma once

#include <cstdint>
#include <span>

#include "base/core/color.h"
#include "base/core/object.h"
#include "ui/graphics/color_op.h"
#include "ui/graphics/geometry.h"
#include "ui/graphics/text/text_flags.h"

class YAlphaMask;
class YBitmap;
class YFont;
struct YFrameDescription;

// What a style is asked for; the values are in ui/gui/names.h.
enum class YStdBitmap : int32_t;
enum class YStdColor : int32_t;
enum class YStdFont : int32_t;
enum class YStdIcon : int32_t;
enum class YStdMetric : int32_t;

inline constexpr YStdFont kYFontOfControl{-1};  // whichever font the control that is drawn has

// The state of the control that is drawn, by which the style chooses its colours.
struct YDrawState {
    bool enabled = false;
    bool focused = false;
    bool hot = false;  // under the mouse
    bool pressed = false;

    bool operator==(const YDrawState&) const = default;
};

struct YLineStyle {
    YColor color;
    YColorOp op = YColorOp::Alphablend;
    int width = 1;  // pixels; the software drawer knows only 1
};

enum class YGradientDirection { Horizontal = 1, Vertical = 2 };

// The one interface through which everything is drawn. The software drawer and the OpenGL drawer override the drawing
// operations, a style-bound drawer the requests to the style.
//
// A plain YDrawer is a window onto another one: it moves all places by its origin and hands every call on, so that a
// control draws in its own coordinates. Places inside a source bitmap or mask are never moved.
//
// A drawer owns nothing that it is given. Drawing throws nothing, and an empty rectangle draws nothing. GUI thread.
class YDrawer : public YObject {
public:
    YDrawer() = default;
    explicit YDrawer(YDrawer& inner, YPoint origin = {}, YSize size = {}) { Attach(inner, origin, size); }

    // A width or height of 0 reaches to the inner drawer's edge.
    void Attach(YDrawer& inner, YPoint origin = {}, YSize size = {});
    YPoint Origin() const { return origin_; }

    virtual int GetWidth() const;
    virtual int GetHeight() const;
    YRect Bounds() const { return YRect::Of({GetWidth(), GetHeight()}); }

    // Requests to the style, for the control that is drawn. They throw unless a style-bound drawer is reached.
    virtual const YAlphaMask* GetIcon(YStdIcon icon);  // null when the style has none
    virtual const YBitmap* GetBitmap(YStdBitmap bitmap);
    virtual YFont& GetFont(YStdFont font);
    virtual YColor GetColor(YStdColor color);
    virtual YColor AdaptColor(YColor color);
    virtual int GetMetric(YStdMetric metric);
    virtual int ScaleX(int size);  // by the style's zoom
    virtual int ScaleY(int size);
    virtual YDrawState GetState() const;
    virtual void SetState(YDrawState state);

    virtual YRect GetClipRectangle() const;
    virtual void SetClipRectangle(YRect clip);

    // clang-format off

    // Images. An opacity of 255 draws the pixels with their own alpha.
    virtual void BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op);
    virtual void PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op);  // tiled
    virtual void StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op);
    // Stretched along one axis, horizontally or vertically, and tiled along the other.
    virtual void StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op);
    virtual void StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op);
    virtual void AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op);

    // Text without a shadow. The innermost drawer gets the glyphs through AlphaMask, so none needs to override this.
    virtual void AlignedTextOut(YFont& font, YRect rect, const YString& text, YTextFlags flags, YColor color,
                                YColorOp op);

    // Lines; those with sub-pixel ends are smoothed. The first point after PolyLineEnd draws nothing.
    virtual void Line(YPoint from, YPoint to, YLineStyle style);
    virtual void LineF(YPointF from, YPointF to, YLineStyle style);
    virtual void PolyLinePoint(YPoint point, YLineStyle style);
    virtual void PolyLinePointF(YPointF point, YLineStyle style);
    virtual void PolyLineEnd();

    // Shapes. Outlines are one pixel wide.
    virtual void SetPixel(YPoint point, YColor color);  // not blended
    virtual void Rectangle(YRect rect, YColor color, YColorOp op);
    virtual void FillRectangle(YRect rect, YColor color, YColorOp op);
    virtual void FillRectangleGradient(YRect rect, YColor first, YColor second, YGradientDirection direction,
                                       YColorOp op);
    virtual void RoundRectangle(YRect rect, int radius, YColor color, YColorOp op);
    virtual void FillRoundRectangle(YRect rect, int radius, YColor color, YColorOp op);
    virtual void Circle(YPoint center, int radius, YColor color, YColorOp op);
    virtual void FillCircle(YPoint center, int radius, YColor color, YColorOp op);
    virtual void FillTriangle(YPoint a, YPoint b, YPoint c, YColor color, YColorOp op);

    // Lists of points, each moved by `origin`.
    virtual void PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint origin);
    virtual void PolyLineF(std::span<const YPointF> points, YLineStyle style, YPoint origin);
    virtual void FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op, YPoint origin);
    virtual void FillPolygonF(std::span<const YPointF> points, YColor color, YColorOp op, YPoint origin);

    // Curves whose x grows from point to point: the line, the area down or up to a baseline, the band between two.
    virtual void PaintHorizontalPolyLine(std::span<const YPointF> points, YLineStyle style, YPoint origin);
    virtual void PaintHorizontalGraph(std::span<const YPointF> points, int baseline, YColor color, YColorOp op,
                                      YPoint origin);
    virtual void PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower, YColor color,
                                      YColorOp op, YPoint origin);

    // clang-format on

    // All the rest is made of the operations above.

    // Text as controls draw it: blended, and over a shadow in the opposite colour when the font is large enough.
    void AlignedTextOut(YFont& font, YRect rect, const YString& text, YTextFlags flags, YColor color);
    uint8_t TextShadowAlpha() const { return text_shadow_alpha_; }
    void SetTextShadowAlpha(uint8_t alpha) { text_shadow_alpha_ = alpha; }

    void HorizontalLine(int x1, int y, int x2, YColor color, YColorOp op);
    void FillVerticalLine(int x, int y1, int y2, YColor color, YColorOp op);
    void PaintFrame(const YFrameDescription& frame);  // ui/graphics/frame_painter.h

    void BitBltCentered(YPoint center, const YBitmap& bitmap, uint8_t opacity);
    // Throws for a fill that is none of the enumeration's.
    void BlitWithFill(YRect dest, const YBitmap& bitmap, YRect source, YBitmapFill fill, uint8_t opacity, YColorOp op);
    // The corners, `border` in size, stay as they are; edges and centre adapt.
    void BlitNinePatch(YRect dest, const YBitmap& bitmap, YRect source, YSize border, YBitmapFill center_fill,
                       YBitmapFill top_bottom_fill, YBitmapFill left_right_fill, uint8_t opacity, YColorOp op);

private:
    YDrawer& Inner() const;
    YPoint ToInner(YPoint point) const;
    YPointF ToInner(YPointF point) const;
    YRect ToInner(const YRect& rect) const;

    YDrawer* inner_ = nullptr;
    YPoint origin_;
    YSize size_;
    uint8_t text_shadow_alpha_ = 0;
};

// Narrows a drawer's clip rectangle while it lives.
//
//     if (YClipScope clip{drawer, cell}) PaintCell(drawer, cell);
class YClipScope {
public:
    YClipScope(YDrawer& drawer, const YRect& rect);
    ~YClipScope();
    YClipScope(const YClipScope&) = delete;
    YClipScope& operator=(const YClipScope&) = delete;

    // False when nothing of the rectangle can be seen; the clip rectangle is then left as it was.
    explicit operator bool() const { return visible_; }

private:
    YDrawer& drawer_;
    YRect previous_;
    bool visible_;
};
