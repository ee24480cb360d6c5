// Bitmaps and masks, as rectangles with a texture.

#include "base/core/boundary.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/pixel_range.h"
#include "ui/windowing/opengl/drawer_opengl.h"
#include "ui/windowing/opengl/gl_functions.h"
#include "ui/windowing/opengl/gl_texture.h"

namespace {

// One direction of a blit: which place of the texture lies on which place of the frame.
struct Axis {
    // From one edge to the other of what a single rectangle can draw.
    struct Piece {
        double place[2], in_texture[2];
    };

    bool tiled;
    YPixelRange destination, visible;
    YPixelRange source;  // in the texture's pixels
    int texture_side;

    template <typename Use>
    void ForEachPiece(Use use) const {
        if (!tiled) {
            // The centres of the first and last pixels meet, so that nothing beside the source is pulled in.
            const double destination_steps = 1.0 * destination.last - destination.first;
            const double step = (source.last - source.first) / std::max(destination_steps, 1.0);
            return use(PieceOf(visible, source.first + step * (1.0 * visible.first - destination.first), step));
        }
        // The card repeats only a texture that the source fills; a padded one is laid tile by tile.
        const int period = source.Length();
        const bool card_repeats = period == texture_side;
        int phase = static_cast<int>((int64_t{visible.first} - destination.first) % period);
        int first = visible.first;
        while (first <= visible.last) {
            const int last = card_repeats ? visible.last : std::min(first + period - phase - 1, visible.last);
            use(PieceOf({first, last}, source.first + phase, 1));
            first = last + 1;
            phase = 0;
        }
    }

    Piece PieceOf(YPixelRange pixels, double first_source_pixel, double step) const {
        const double begin = first_source_pixel + 0.5 - step / 2;
        return {{pixels.first - 0.5, pixels.last + 0.5},
                {begin / texture_side, (begin + step * pixels.Length()) / texture_side}};
    }
};

template <typename AddVertex>
void LayRectangles(const Axis& across, const Axis& down, AddVertex add) {
    down.ForEachPiece([&](const Axis::Piece& y) {
        across.ForEachPiece([&](const Axis::Piece& x) {
            for (const YPoint corner : {YPoint{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
                add({x.place[corner.x], y.place[corner.y]}, {x.in_texture[corner.x], y.in_texture[corner.y]});
            }
        });
    });
}

}  // namespace

void YDrawerOpenGL::BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op) {
    if (YClipBlit(clip_, dest, bitmap.Size(), source)) return;
    Fill(dest, bitmap, YRect::At(source, dest.Size()), YBitmapFill::Stretch, opacity, op);
}

void YDrawerOpenGL::PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Fill(dest, bitmap, source, YBitmapFill::Pattern, opacity, op);
}

void YDrawerOpenGL::StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Fill(dest, bitmap, source, YBitmapFill::Stretch, opacity, op);
}

void YDrawerOpenGL::StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Fill(dest, bitmap, source, YBitmapFill::VPattern, opacity, op);
}

void YDrawerOpenGL::StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Fill(dest, bitmap, source, YBitmapFill::HPattern, opacity, op);
}

void YDrawerOpenGL::AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op) {
    if (YClipBlit(clip_, dest, mask.Size(), source)) return;
    const bool spares_uncovered = op == YColorOp::Copy && mask.Spans();
    if (spares_uncovered) YGl().Enable(GL_ALPHA_TEST);
    YGuardBoundary([&] {
        if (const YOpenGLTexture* texture = YOpenGLTexture::GetMask(device_, mask)) {
            DrawTexture(dest, *texture, YRect::At(source, dest.Size()), YBitmapFill::Stretch, color, op);
        }
    });
    if (spares_uncovered) YGl().Disable(GL_ALPHA_TEST);
}

void YDrawerOpenGL::Fill(const YRect& dest, const YBitmap& bitmap, YRect source, YBitmapFill fill, uint8_t opacity,
                         YColorOp op) {
    source = source.Intersected(bitmap.Bounds());
    if (source.IsEmpty() || !dest.Intersects(clip_)) return;
    YGuardBoundary([&] {
        if (const YOpenGLTexture* texture =
                YOpenGLTexture::Get(device_, bitmap, source, fill != YBitmapFill::Stretch)) {
            DrawTexture(dest, *texture, source, fill, kYWhite.WithAlpha(opacity), op);
        }
    });
}

void YDrawerOpenGL::DrawTexture(const YRect& dest, const YOpenGLTexture& texture, YRect source, YBitmapFill fill,
                                YColor color, YColorOp op) {
    const YRect visible = dest.Intersected(clip_);
    source = source.Moved(-texture.Source().TopLeft());
    const Axis across{fill == YBitmapFill::Pattern || fill == YBitmapFill::HPattern, YColumnsOf(dest),
                      YColumnsOf(visible), YColumnsOf(source), texture.Size().width};
    const Axis down{fill == YBitmapFill::Pattern || fill == YBitmapFill::VPattern, YRowsOf(dest), YRowsOf(visible),
                    YRowsOf(source), texture.Size().height};
    LayRectangles(across, down, [&](YPointF place, YPointF in_texture) { Add(place, color, in_texture); });
    Draw(GL_QUADS, op, &texture);
}
