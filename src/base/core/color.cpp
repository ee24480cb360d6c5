/*
 * Converts colours between text, channels and hue, saturation and value, and changes their
 * brightness. Both SetHSV functions find the sixth of the hue circle and the place within it, and
 * leave the order of the channels to SetSector. The brightness functions work through
 * SetBrightness, or through GetHSV and back. Opacity stays as it is in all of these changes.
 */
#include "base/core/color.h"

#include <cmath>

namespace {

// In each sixth of the hue circle one channel is high, one low, and the third rises or falls between them.
void SetSector(YColor& color, int sector, uint8_t high, uint8_t low, uint8_t rising, uint8_t falling) {
    const uint8_t sectors[6][3] = {{high, rising, low},  {falling, high, low}, {low, high, rising},
                                   {low, falling, high}, {rising, low, high},  {high, low, falling}};
    color = YColor::FromRGB(sectors[sector][0], sectors[sector][1], sectors[sector][2], color.a);
}

// A NaN fails the comparison and gives 0, so the cast sees only 0 to 255.
uint8_t ToChannel(double level) { return level > 0 ? static_cast<uint8_t>(std::min(level, 255.0)) : 0; }

}  // namespace

YColor YColor::FromText(const YString& text) {
    const auto number = static_cast<uint32_t>(text.ToInteger(16));
    // Moves the opacity from the lowest byte to the highest: 11223344 becomes 44112233.
    return text.Length() == 8 ? FromARGB(number >> 8 | number << 24) : FromARGB(number).WithAlpha(255);
}

YString YColor::ToText() const { return YString::FromUInt(ToARGB() << 8 | a, 16, 8, u'0'); }

YHSV YColor::GetHSV() const {
    const uint8_t value = Brightness();
    const int spread = value - std::min({b, g, r});
    // Grey has no hue, and the divisions below need a spread above zero.
    if (spread == 0) return {0, 0, value};
    const auto turn = [&](int difference) { return difference * 255 / (6 * spread); };
    int hue = turn(r - g) + 170;
    if (r == value) {
        hue = turn(g - b);
    } else if (g == value) {
        hue = turn(b - r) + 85;
    }
    // The cast wraps a negative hue round the circle: red and blue at 255 without green give -42,
    // stored as 214.
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(spread * 255 / value), value};
}

void YColor::SetHSV(YHSV hsv) {
    if (hsv.saturation == 0) {
        *this = Grey(hsv.value, a);
        return;
    }
    const int sector = hsv.hue * 6 / 256, within = hsv.hue * 6 % 256;
    const auto lowered = [&](int by) { return static_cast<uint8_t>((hsv.value + 1) * (255 - by) >> 8); };
    const auto share = [&](int weight) { return (hsv.saturation + 1) * weight >> 8; };
    // Hue 85 at full saturation and value is sector 1, 254 within, which gives red 1, green 255,
    // blue 0.
    SetSector(*this, sector, hsv.value, lowered(hsv.saturation), lowered(share(255 - within)), lowered(share(within)));
}

void YColor::SetHSV(float hue, float saturation, float value) {
    if (saturation == 0) {
        *this = Grey(ToChannel(value * 255), a);
        return;
    }
    const float sixths = hue * 6;
    // Written as a negation so that NaN is refused too; what passes gives a sector from 0 to 5.
    if (!(sixths > -1 && sixths < 6)) return;
    const int sector = static_cast<int>(sixths);
    const float within = sixths - static_cast<float>(sector);
    const auto lowered = [&](float by) { return ToChannel(static_cast<double>((1 - by) * value * 255) + 0.5); };
    SetSector(*this, sector, lowered(0), lowered(saturation), lowered((1 - within) * saturation),
              lowered(within * saturation));
}

void YColor::SetBrightness(uint8_t brightness) {
    const int old = Brightness();
    // No channel exceeds the old brightness, so no result exceeds the new one: 200, 100, 50 set to
    // 100 become 100, 50, 25.
    for (uint8_t* channel : {&b, &g, &r}) {
        *channel = old ? static_cast<uint8_t>(*channel * brightness / old) : brightness;
    }
}

void YColor::ShiftBrightnessToContrast(uint8_t amount) {
    YHSV hsv = GetHSV();
    hsv.value = static_cast<uint8_t>(std::clamp(hsv.value + (hsv.value > 127 ? -amount : amount), 0, 255));
    SetHSV(hsv);
}

void YColor::ToContrastColor() { SetBrightness(Brightness() < 128 ? 255 : 0); }

// Full brightness turns black and loses its hue, so inverting red twice gives white.
void YColor::InvertBrightness() { SetBrightness(static_cast<uint8_t>(255 - Brightness())); }
