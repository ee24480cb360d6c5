#include "ui/graphics/raster/pixel_rows.h"

#include <emmintrin.h>

#include <array>
#include <bit>
#include <functional>
#include <utility>

#include "ui/graphics/raster/pixel_quad.h"
#include "ui/graphics/raster/pixel_rules.h"

namespace {

template <YColorOp kOp>
struct PlainRows {
    static void Pixel(YColor& target, YColor color, uint8_t coverage) {
        target = YCombine<kOp>(target, color.Faded(coverage));
    }
    static void Solid(YColor* target, int count, YColor color) {
        for (int i = 0; i < count; ++i) target[i] = YCombine<kOp>(target[i], color);
    }
    static void Masked(YColor* target, int count, YColor color, const uint8_t* coverage) {
        for (int i = 0; i < count; ++i) Pixel(target[i], color, coverage[i]);
    }
    static void Source(YColor* target, int count, const YColor* source, uint8_t opacity) {
        for (int i = 0; i < count; ++i) Pixel(target[i], source[i], opacity);
    }
};

template <YColorOp kOp>
struct Rows : PlainRows<kOp> {};

YPixelQuad Repeat(YColor color) { return YPixelQuad(YQuadWords{} + std::bit_cast<uint32_t>(color)); }

// Four coverage bytes, each in both lanes of its pixel.
YPixelQuad LoadCoverage(const uint8_t* coverage) {
    const __m128i lanes = _mm_unpacklo_epi8(_mm_loadu_si32(coverage), _mm_setzero_si128());
    return YPixelQuad(_mm_unpacklo_epi16(lanes, lanes));
}

// The ground keeps its alpha: that channel has the weights 256 and 0.
YPixelQuad Blend(YPixelQuad ground, YPixelQuad color, YPixelQuad alpha) {
    constexpr YPixelQuad kGreen = {255, 0, 255, 0, 255, 0, 255, 0}, kKeepAlpha = {0, 256, 0, 256, 0, 256, 0, 256};
    const YPixelQuad rest = alpha ^ 255;
    const YPixelQuad low = (ground & 255) * rest + (color & 255) * alpha;
    const YPixelQuad high = (ground >> 8) * ((rest & kGreen) | kKeepAlpha) + (color >> 8 & kGreen) * alpha;
    return low >> 8 | (high & 0xFF00);
}

YPixelQuad BlendExactly(YPixelQuad ground, YPixelQuad color, YPixelQuad alpha) {
    constexpr YPixelQuad kGreen = {255, 0, 255, 0, 255, 0, 255, 0};
    const auto mix = [](YPixelQuad from, YPixelQuad to, YPixelQuad weight) {
        const YPixelQuad sum = from * (weight ^ 255) + to * weight + 128;
        return YPixelQuad(_mm_mulhi_epu16(__m128i(sum), _mm_set1_epi16(257)));  // divides by 255
    };
    return mix(ground & 255, color & 255, alpha) | mix(ground >> 8, color >> 8, alpha & kGreen) << 8;
}

// The whole quads of a row of source pixels; returns how many pixels that were.
template <auto kBlend>
int BlendQuads(YColor* target, int count, const YColor* source, uint8_t opacity) {
    const auto blend_all = [&](auto faded) {
        for (int i = 0; i + 4 <= count; i += 4) {
            const YPixelQuad colors = YLoadQuad(source + i), high = colors >> 8;
            const YPixelQuad alphas = __builtin_shufflevector(high, high, 1, 1, 3, 3, 5, 5, 7, 7);
            YStoreQuad(target + i, kBlend(YLoadQuad(target + i), colors, faded(alphas)));
        }
    };
    if (opacity == 255) {
        blend_all(std::identity());
    } else {
        blend_all([share = YFillLanes(opacity)](YPixelQuad alphas) { return (alphas + 1) * share >> 8; });
    }
    return count / 4 * 4;
}

// Nearly everything on the screen is drawn with this one. Four pixels at once, with the bits of the plain rows.
template <>
struct Rows<YColorOp::Alphablend> : PlainRows<YColorOp::Alphablend> {
    static void Solid(YColor* target, int count, YColor color) {
        const YPixelQuad colors = Repeat(color), alpha = YFillLanes(color.a);
        for (; count >= 4; count -= 4, target += 4) YStoreQuad(target, Blend(YLoadQuad(target), colors, alpha));
        PlainRows::Solid(target, count, color);
    }
    static void Masked(YColor* target, int count, YColor color, const uint8_t* coverage) {
        const YPixelQuad colors = Repeat(color), scale = YFillLanes(color.a + 1);
        for (; count >= 4; count -= 4, target += 4, coverage += 4) {
            YStoreQuad(target, Blend(YLoadQuad(target), colors, LoadCoverage(coverage) * scale >> 8));
        }
        PlainRows::Masked(target, count, color, coverage);
    }
    static void Source(YColor* target, int count, const YColor* source, uint8_t opacity) {
        const int done = BlendQuads<Blend>(target, count, source, opacity);
        PlainRows::Source(target + done, count - done, source + done, opacity);
    }
};

template <YColorOp kOp>
constexpr YPixelRows kRowsOf = {Rows<kOp>::Pixel, Rows<kOp>::Solid, Rows<kOp>::Masked, Rows<kOp>::Source};

// From Alphablend on.
constexpr auto kTable = []<int... kIndex>(std::integer_sequence<int, kIndex...>) {
    return std::array{kRowsOf<static_cast<YColorOp>(kIndex + 1)>...};
}
(std::make_integer_sequence<int, kYColorOpCount - 1>());

}  // namespace

const YPixelRows* YGetPixelRows(YColorOp op) {
    const size_t index = static_cast<size_t>(op) - 1;
    return index < kTable.size() ? &kTable[index] : nullptr;
}

void YBlendRowExactly(YColor* target, int count, const YColor* source, uint8_t opacity) {
    for (int i = BlendQuads<BlendExactly>(target, count, source, opacity); i < count; ++i) {
        const YPixelQuad alpha = YFillLanes(source[i].Faded(opacity).a);
        target[i] = YColor::FromARGB(YQuadWords(BlendExactly(Repeat(target[i]), Repeat(source[i]), alpha))[0]);
    }
}
