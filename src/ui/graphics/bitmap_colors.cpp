/*
 * Changes the colours of an image in place. Colorize and ChangeContrastBrightness hand Recolor a
 * function of a single colour, and it puts each pixel's alpha back. The other colour changes visit
 * the pixels directly, and Blur also reads their neighbours, so its result depends on the order of
 * the scan.
 */
#include "ui/graphics/bitmap.h"

namespace {

// A brightness near 128 keeps the value; towards 0 it pulls it to black, towards 255 to white.
uint8_t MapBrightness(int value, int brightness) {
    // A value of 100 stays 100 at a brightness of 128, becomes 50 at 64, 0 at 0 and 255 at 255.
    return static_cast<uint8_t>(brightness >= 128 ? 255 - ((511 - 2 * brightness) * (256 - value) >> 8)
                                                  : (value + 1) * (2 * brightness + 1) >> 8);
}

// Drawn images have long runs of one colour, for which `change` is asked once. Alpha stays.
template <typename Change>
void Recolor(std::span<YColor> pixels, Change change) {
    YColor from = kYBlack, to = change(from);
    for (YColor& pixel : pixels) {
        // Compared without alpha, so a run that differs only in transparency still counts as one
        // colour. `change` must therefore depend on nothing but the colour.
        if (pixel.WithAlpha(255) != from) {
            from = pixel.WithAlpha(255);
            to = change(from);
        }
        pixel = to.WithAlpha(pixel.a);
    }
}

}  // namespace

YColor YColorize(YColor pixel, YColor color, bool with_saturation, bool with_brightness) {
    const YHSV own = pixel.GetHSV(), wanted = color.GetHSV();
    // The product is scaled back to a byte: 127 and 200 give 128 * 200 >> 8 = 100 with brightness,
    // and 201 * 127 >> 8 = 99 without.
    const int scaled =
        with_brightness ? (own.saturation + 1) * wanted.saturation >> 8 : (wanted.saturation + 1) * own.saturation >> 8;
    YColor tinted;
    tinted.SetHSV({wanted.hue, with_saturation ? wanted.saturation : static_cast<uint8_t>(scaled),
                   with_brightness ? MapBrightness(own.value, wanted.value) : own.value});
    return YMixColors(pixel, tinted, color.a).WithAlpha(pixel.a);
}

void YBitmap::Colorize(YColor color, bool with_saturation, bool with_brightness) {
    Recolor(EditPixels(), [=](YColor pixel) { return YColorize(pixel, color, with_saturation, with_brightness); });
}

void YBitmap::ChangeContrastBrightness(int contrast, int brightness) {
    const auto change = [=](int64_t channel) {
        // Contrast spreads the channels around 127: at 510 a channel of 200 becomes 73 * 2 + 127 =
        // 273 and is cut to 255, and at 0 all become 127 before the brightness is added.
        return static_cast<uint8_t>(std::clamp<int64_t>((channel - 127) * contrast / 255 + 127 + brightness, 0, 255));
    };
    const YRect clip = Clip();
    if (clip.IsEmpty()) return;
    for (int y = clip.top; y <= clip.bottom; ++y) {
        Recolor({EditRow(y) + clip.left, EditRow(y) + clip.right + 1}, [&](YColor pixel) {
            return YColor{change(pixel.b), change(pixel.g), change(pixel.r)};
        });
    }
}

void YBitmap::AdjustSaturation(int add, float multiply) {
    for (YColor& pixel : EditPixels()) {
        YHSV hsv = pixel.GetHSV();
        // Multiplied first, then added to: 100 with 1.5 and 10 gives 160.
        const int64_t saturation = int64_t{YPointF::Truncate(hsv.saturation * multiply)} + add;
        hsv.saturation = static_cast<uint8_t>(std::clamp<int64_t>(saturation, 0, 255));
        pixel.SetHSV(hsv);
    }
}

void YBitmap::InvertBrightness() {
    for (YColor& pixel : EditPixels()) pixel.InvertBrightness();
}

void YBitmap::InvertColors() {
    // The mask spares the top byte, which holds alpha.
    for (YColor& pixel : EditPixels()) pixel = YColor::FromARGB(pixel.ToARGB() ^ 0x00FFFFFF);
}

void YBitmap::SetOpaque() {
    for (YColor& pixel : EditPixels()) pixel.a = 255;
}

// In place: the neighbours above and to the left are soft already.
void YBitmap::Blur(float amount) {
    const auto weight = static_cast<uint8_t>(YPointF::Truncate(amount * 255));
    // The outermost pixels lack a neighbour, so the scan leaves them out, and an image under 3
    // pixels wide or high stays unchanged.
    for (int y = 1; y < Height() - 1; ++y) {
        YColor* row = EditRow(y);
        for (int x = 1; x < Width() - 1; ++x) {
            for (const auto channel : {&YColor::b, &YColor::g, &YColor::r, &YColor::a}) {
                const int around =
                    Row(y - 1)[x].*channel + Row(y + 1)[x].*channel + row[x - 1].*channel + row[x + 1].*channel;
                row[x].*channel = YMixChannel(row[x].*channel, around >> 2, weight);
            }
        }
    }
}
