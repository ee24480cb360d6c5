// The frame, the clip, and the one place that hands vertices to the card.

#include "ui/windowing/opengl/drawer_opengl.h"

#include <utility>

#include "ui/windowing/opengl/gl_functions.h"
#include "ui/windowing/opengl/gl_texture.h"

namespace {

struct BlendFactors {
    GLenum source, destination;
};

BlendFactors FactorsOf(YColorOp op) {
    switch (op) {
        case YColorOp::Modulate: return {GL_ZERO, GL_SRC_COLOR};
        case YColorOp::Copy: return {GL_ONE, GL_ZERO};
        case YColorOp::Invert: return {GL_ONE_MINUS_DST_COLOR, GL_ZERO};
        case YColorOp::Add: return {GL_SRC_ALPHA, GL_ONE};
        case YColorOp::Subtract: return {GL_ZERO, GL_ONE_MINUS_SRC_COLOR};
        default: return {GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA};
    }
}

// What is not a number lies at the low end, as for the software drawer.
double WithinReach(double coordinate) {
    constexpr double kReach = 16383;
    return coordinate > -kReach ? std::min(coordinate, kReach) : -kReach;
}

}  // namespace

// y grows downwards and whole numbers are pixel centres. Without a bound texture a vertex has just its colour.
void YDrawerOpenGL::SetUp(int target_height) {
    const YGlFunctions& gl = YGl();
    target_height_ = target_height;
    clip_pending_ = true;
    gl.Viewport(0, target_height - size_.height, size_.width, size_.height);
    gl.MatrixMode(GL_PROJECTION);
    gl.LoadIdentity();
    gl.Ortho(-0.5, size_.width - 0.5, size_.height - 0.5, -0.5, -1, 1);
    for (const GLenum feature : {GL_SCISSOR_TEST, GL_BLEND, GL_LINE_SMOOTH, GL_TEXTURE_2D}) gl.Enable(feature);
    gl.Disable(GL_DITHER);
    gl.AlphaFunc(GL_GREATER, 0);
    gl.Hint(GL_LINE_SMOOTH_HINT, GL_NICEST);
    for (const GLenum array : {GL_VERTEX_ARRAY, GL_TEXTURE_COORD_ARRAY, GL_COLOR_ARRAY}) gl.EnableClientState(array);
}

void YDrawerOpenGL::CopyFrame(const YOpenGLTexture& frame) {
    const double width = size_.width, height = size_.height;
    SetClipRectangle(Bounds());
    for (const YPointF corner : {YPointF{0, 0}, {width, 0}, {width, height}, {0, height}}) {
        const YPointF upside_down{corner.x / frame.Size().width, (height - corner.y) / frame.Size().height};
        Add(corner - YPointF{0.5, 0.5}, kYWhite, upside_down);
    }
    Draw(GL_QUADS, YColorOp::Copy, &frame);
}

void YDrawerOpenGL::SetClipRectangle(YRect clip) {
    clip = clip.Intersected(Bounds());
    if (clip.IsEmpty()) clip = {};
    if (clip == clip_) return;
    clip_ = clip;
    clip_pending_ = true;
}

void YDrawerOpenGL::ApplyClip() {
    if (!clip_pending_) return;
    clip_pending_ = false;
    YGl().Scissor(clip_.left, target_height_ - 1 - clip_.bottom, clip_.Width(), clip_.Height());
}

void YDrawerOpenGL::Add(YPointF place, YColor color, YPointF in_texture) {
    vertices_.push_back({static_cast<float>(place.x), static_cast<float>(place.y), static_cast<float>(in_texture.x),
                         static_cast<float>(in_texture.y), color.r, color.g, color.b, color.a});
}

void YDrawerOpenGL::AddCorner(YPointF place, YColor color) { Add({WithinReach(place.x), WithinReach(place.y)}, color); }

void YDrawerOpenGL::Draw(uint32_t primitive, YColorOp op, const YOpenGLTexture* texture) {
    if (vertices_.empty()) return;
    const YGlFunctions& gl = YGl();
    const BlendFactors factors = FactorsOf(op);
    ApplyClip();
    gl.BlendFunc(factors.source, factors.destination);
    gl.BindTexture(GL_TEXTURE_2D, texture ? texture->Name() : 0);
    gl.VertexPointer(2, GL_FLOAT, sizeof(Vertex), &vertices_[0].x);
    gl.TexCoordPointer(2, GL_FLOAT, sizeof(Vertex), &vertices_[0].s);
    gl.ColorPointer(4, GL_UNSIGNED_BYTE, sizeof(Vertex), &vertices_[0].r);
    gl.DrawArrays(primitive, 0, static_cast<GLsizei>(vertices_.size()));
    vertices_.clear();
}

void YDrawerOpenGL::DrawLines(uint32_t primitive, YLineStyle style) {
    YGl().LineWidth(static_cast<float>(std::max(style.width, 1)));
    Draw(primitive, style.op);
}
