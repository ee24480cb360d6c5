#include "ui/styles/textured/element.h"

#include <cmath>
#include <utility>

#include "base/core/boundary.h"
#include "ui/graphics/fitted_image.h"
#include "ui/gui/control/control.h"

namespace {

uint8_t Fade(uint8_t alpha, uint8_t opacity) { return kYBlack.WithAlpha(alpha).Faded(opacity).a; }

YRect FindFrame(YSize strip, double position) {
    if (strip.IsEmpty() || strip.height < strip.width) return YRect::Of(strip);
    const int last = strip.height / strip.width - 1;
    const int index = std::clamp(YPointF::Truncate(std::floor(last * position + 0.5)), 0, last);
    return YRect::At({0, index * strip.width}, {strip.width, strip.width});
}

YColor FarEndOfGradient(YColor color, int gradient) {
    if (gradient <= 0) return color;
    const int from = color.Brightness(), step = gradient & 255;
    color.SetBrightness(static_cast<uint8_t>(std::clamp(from >= 128 ? from - step : from + step, 0, 255)));
    return color;
}

}  // namespace

void YElementImage::Load() const {
    if (load_) bitmap_ = std::exchange(load_, nullptr)();
}

const YBitmap& YElementImage::Bitmap() const {
    YGuardBoundary([this] { Load(); });
    return bitmap_;
}

const YElementImage* YElement::FindImage(YSize room) const {
    for (const YElementImage& image : images) {
        if (room.Max(image.layout.minimal_size) == room && !image.Bitmap().Size().IsEmpty()) return &image;
    }
    return nullptr;
}

void YElement::Draw(YDrawer& drawer, const YRect& rect, uint8_t opacity, std::optional<double> frame) const {
    if (const YElementImage* image = FindImage(rect.Size())) {
        const YImageLayout& layout = image->layout;
        const YBitmap& bitmap = image->Bitmap();
        const YRect source = frame ? FindFrame(bitmap.Size(), *frame) : YRect::Of(bitmap.Size());
        drawer.BlitNinePatch(rect, bitmap, source, layout.corner, layout.center_fill, layout.top_bottom_fill,
                             layout.left_right_fill, Fade(alpha, opacity), op);
    }
    DrawShape(drawer, rect, opacity);
}

void YElement::DrawCentered(YDrawer& drawer, const YRect& rect, uint8_t opacity) const {
    if (const YElementImage* image = FindImage(rect.Size())) {
        const YBitmap& bitmap = image->Bitmap();
        YBlitBitmapFitted(drawer, rect, bitmap, YRect::Of(bitmap.Size()), ImageCenter, Fade(alpha, opacity), op);
    }
    DrawShape(drawer, rect, opacity);
}

void YElement::DrawShape(YDrawer& drawer, const YRect& rect, uint8_t opacity) const {
    if (color.a == 0 && rectangle_color.a == 0) return;
    // Copied, a translucent colour would wipe out the image below it.
    const auto op_for = [&](YColor paint) {
        return op == YColorOp::Copy && !images.empty() && paint.a < 255 ? YColorOp::Alphablend : op;
    };
    const YColor outline = rectangle_color.Faded(opacity), fill = color.Faded(opacity);
    drawer.PaintFrame({
        .rect = rect.Deflated(rectangle_border.width, rectangle_border.height).Moved(rectangle_offset),
        .border_op = op_for(outline),
        .fill_op = op_for(fill),
        .border_color = outline,
        .line_width = line_width,
        .corner_size = corner_size,
        .fill_color = fill,
        .fill_color2 = FarEndOfGradient(fill, gradient),
        .gradient_type = gradient_type,
        .corner_type = corner_type,
    });
}

bool YElement::ApplyInversion(YControl& control) const {
    if (inversion == YInversion::ByTheParent) {
        control.flags.inverted = control.Parent() && control.Parent()->flags.inverted;
        return true;
    }
    control.flags.inverted =
        inversion == YInversion::Automatic ? YSuitsBlackText(color) : inversion == YInversion::Inverted;
    return false;
}

const YElement& YElementSet::GetElement(YDrawState state) const {
    if (!state.enabled) return elements[kDisabled] ? *elements[kDisabled] : Normal();
    const std::pair<bool, State> by_precedence[] = {
        {state.pressed && state.hot, kClickedHot},
        {state.pressed, kClicked},
        {state.focused && state.hot, kFocusedHot},
        {state.focused, kFocused},
        {state.hot, kHot},
    };
    for (const auto& [applies, candidate] : by_precedence) {
        if (applies && elements[candidate]) return *elements[candidate];
    }
    return Normal();
}

uint8_t YElementSet::GetAlpha(YDrawState state) const {
    if (!state.enabled) return alphas[kDisabled];
    if (state.pressed) return alphas[state.hot ? kClickedHot : kClicked];
    if (state.focused) return alphas[state.hot ? kFocusedHot : kFocused];
    return alphas[state.hot ? kHot : kNormal];
}
