#pragma once

#include <span>
#include <vector>

#include "base/core/color.h"
#include "ui/graphics/base_bitmap.h"

class YAlphaMask;
class YStream;

// An image of 32-bit pixels, not premultiplied, row after row from the top without gaps: a window's back buffer, a
// skin's picture, an icon. A value: it can be copied and moved. To draw into it, see YDrawerToYBitmap.
class YBitmap : public YBaseBitmap {
public:
    YBitmap() = default;
    explicit YBitmap(YSize size, YColor color = kYWhite);

    // Both keep the pixels when the size stays.
    void SetSize(YSize size);  // opaque white
    // For what goes to the screen, transparent black. Images are blended into such a bitmap with exact rounding, so
    // that their transparent parts leave no trace.
    void SetSizeWithSystemBitmap(YSize size);
    bool HasSystemBitmap() const { return system_; }
    void Free() { *this = {}; }

    std::span<const YColor> Pixels() const { return pixels_; }
    const YColor* Row(int y) const { return pixels_.data() + RowStart(y); }
    YColor Pixel(YPoint at) const { return Row(at.y)[at.x]; }
    // These mark the bitmap as modified.
    std::span<YColor> EditPixels() { return {EditRow(0), pixels_.size()}; }
    YColor* EditRow(int y) {
        MarkModified();
        return pixels_.data() + RowStart(y);
    }

    // All four bytes are replaced. The rectangles are cut to the clip.
    void Fill(YColor color);
    void FillRect(const YRect& rect, YColor color);
    void CopyRect(YRect destination, const YBitmap& source, YPoint from);

    void ExtractAlpha(YAlphaMask& mask) const;

    // Gives every pixel the colour's hue, as far as the colour's alpha says. Its saturation scales that of the pixels
    // or replaces it; its brightness, if used, darkens below 128 and lightens above.
    void Colorize(YColor color, bool with_saturation, bool with_brightness);
    void ChangeContrastBrightness(int contrast, int brightness);  // within the clip; 255 and 0 change nothing
    void AdjustSaturation(int add, float multiply);
    void InvertBrightness();
    void InvertColors();
    void SetOpaque();
    void Blur(float amount);  // 0 to 1; the outermost pixels stay

    void FlipVertical();
    void RotateClockwiseInto(YBitmap& target) const;
    void RotateCounterClockwiseInto(YBitmap& target) const;

    YColor SampleBilinear(float x, float y) const;  // not of an empty bitmap
    void ResampleInto(YBitmap& target, YSize size) const;
    void Resize(YSize size);

    // Image files. Broken and oversized ones throw, and leave the bitmap empty or partly filled.
    void LoadPNG(YStream& stream);
    void LoadPNGFile(const YString& path);
    void LoadJPEG(YStream& stream);
    void LoadTGA(YStream& stream);  // a resource's comes from YResources::Entry::OpenStream
    void SavePNG(YStream& stream) const;
    void SavePNGFile(const YString& path) const;

private:
    std::vector<YColor> pixels_;
    bool system_ = false;
};

// What YBitmap::Colorize makes of one pixel.
YColor YColorize(YColor pixel, YColor color, bool with_saturation, bool with_brightness);
