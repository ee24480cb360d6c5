#pragma once

#include "base/core/color.h"
#include "ui/graphics/color_op.h"

// The arithmetic of the colour operations. The colour's alpha has been scaled by its coverage or opacity already.

// For the operations that treat blue, green and red each by itself.
template <YColorOp kOp>
constexpr uint8_t YCombineChannel(int ground, int color, int alpha) {
    using enum YColorOp;
    const auto limited = [](int level) { return static_cast<uint8_t>(std::clamp(level, 0, 255)); };
    const auto towards = [&](int level) { return YMixChannel(ground, level, alpha); };
    const int light = (color + 1) * alpha >> 8, shade = (256 - color) * alpha >> 8;

    switch (kOp) {
        case Modulate: return towards((ground + 1) * color >> 8);
        case Invert: return towards(255 - ground);
        case Add: return limited(ground + light);
        case Subtract: return limited(ground - light);
        case Difference: return towards(limited(color - ground));
        case IncContrast: return towards(limited(127 + (17 * 255 - 16 * color) * (ground - 127) / 255));
        case DecContrast: return towards(limited(127 + color * (ground - 127) / 255));
        case LightenByContrast: return light < 255 ? limited(ground * 255 / (255 - light)) : 255;
        case DarkenByContrast: return shade < 255 ? limited((ground - shade) * 255 / (255 - shade)) : 0;
        case AddAndOverflow: return static_cast<uint8_t>(ground + color);
        default: return towards(color);
    }
}

template <YColorOp kOp>
YColor YCombine(YColor ground, YColor color) {
    using enum YColorOp;
    if constexpr (kOp == Copy) {
        return color;
    } else if constexpr (kOp == Overlay) {
        const auto alpha = static_cast<uint8_t>(std::min(ground.a + color.a, 255));
        return ground.a == 0 ? color : YCombine<Alphablend>(ground, color).WithAlpha(alpha);
    } else if constexpr (kOp == Color) {
        const YHSV own = ground.GetHSV(), wanted = color.GetHSV();
        color.SetHSV({wanted.hue, static_cast<uint8_t>((wanted.saturation + 1) * own.saturation >> 8), own.value});
        return YCombine<Alphablend>(ground, color);
    } else if constexpr (kOp == Lighten) {
        ground.SetBrightness(YCombineChannel<Add>(ground.Brightness(), color.Brightness(), color.a));
        return ground;
    } else if constexpr (kOp == Darken) {
        ground.SetBrightness(YCombineChannel<Subtract>(ground.Brightness(), 255 - color.Brightness(), color.a));
        return ground;
    } else {
        return {YCombineChannel<kOp>(ground.b, color.b, color.a), YCombineChannel<kOp>(ground.g, color.g, color.a),
                YCombineChannel<kOp>(ground.r, color.r, color.a), ground.a};
    }
}
