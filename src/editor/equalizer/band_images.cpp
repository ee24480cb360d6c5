#include "editor/equalizer/band_images.h"

#include "base/core/boundary.h"
#include "base/streams/built_in_resources.h"
#include "ui/gui/style.h"

namespace {

constexpr YColor kPalette[] = {
    YColor::FromRGB(120, 73, 73), YColor::FromRGB(60, 54, 36),   YColor::FromRGB(97, 120, 73),
    YColor::FromRGB(36, 60, 42),  YColor::FromRGB(73, 120, 120), YColor::FromRGB(36, 43, 60),
    YColor::FromRGB(95, 73, 120), YColor::FromRGB(60, 36, 55),
};

constexpr YString kIconsOfTypes[YAudioFilters::kBandFilterTypes] = {
    "peak", "lowshelf", "highshelf", "lowpass", "highpass", "lowpass", "highpass", "bandpass", "notch",
};

YBitmap LoadImage(const YResources& package, const YString& name) {
    YMemoryStream stream = package.GetResource("eq" + name).OpenStream();
    YBitmap image;
    image.LoadTGA(stream);
    return image;
}

// Each pixel is the mean of a block, weighted by opacity. Resize alone would skip pixels and flatten the rims.
YBitmap Reduced(YBitmap image, YSize size) {
    constexpr int kSide = 4;
    image.Resize({kSide * size.width, kSide * size.height});
    YBitmap reduced(size, kYTransparent);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            int r = 0, g = 0, b = 0, a = 0;
            for (int i = 0; i < kSide * kSide; ++i) {
                const YColor pixel = image.Pixel({kSide * x + i % kSide, kSide * y + i / kSide});
                r += pixel.r * pixel.a;
                g += pixel.g * pixel.a;
                b += pixel.b * pixel.a;
                a += pixel.a;
            }
            if (a > 0) {
                reduced.EditRow(y)[x] =
                    YColor::FromRGB(uint8_t(r / a), uint8_t(g / a), uint8_t(b / a), uint8_t(a / (kSide * kSide)));
            }
        }
    }
    return reduced;
}

// For another zoom it is reduced from a large copy, and so stays sharp.
YBitmap LoadZoomed(const YString& name, const YStyle& style) {
    return YGuardBoundary(YBitmap(), [&] {
        YBitmap image = LoadImage(YBuiltInResources(), name);
        const YSize zoomed{style.ScaleX(image.Size().width), style.ScaleY(image.Size().height)};
        return zoomed == image.Size() ? image : Reduced(LoadImage(YBuiltInLargeImages(), name), zoomed);
    });
}

}  // namespace

YBandImages::YBandImages(int32_t band_count, const YStyle& style)
    : handles_(static_cast<size_t>(band_count)), icons_(std::size(kIconsOfTypes)) {
    Load(style);
}

void YBandImages::Load(const YStyle& style) {
    for (int32_t band = 0; band < std::ssize(handles_); ++band) {
        handles_[band] = LoadZoomed("eqpoint" + YString::FromInt(band + 1), style);
        handles_[band].Colorize(ColorOf(band), true, false);
    }
    for (size_t type = 0; type < icons_.size(); ++type) icons_[type] = LoadZoomed(kIconsOfTypes[type], style);
}

YColor YBandImages::ColorOf(int32_t band) { return kPalette[band % std::ssize(kPalette)]; }
