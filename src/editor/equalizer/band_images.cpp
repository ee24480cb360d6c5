#include "editor/equalizer/band_images.h"

#include "core/boundary.h"
#include "gui/style.h"
#include "streams/built_in_resources.h"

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

// For another zoom it is reduced from a large copy, and so stays sharp.
YBitmap Load(const YString& name, const YStyle& style) {
    return YGuardBoundary(YBitmap(), [&] {
        YBitmap image = LoadImage(YBuiltInResources(), name);
        const YSize zoomed{style.ScaleX(image.Size().width), style.ScaleY(image.Size().height)};
        if (zoomed == image.Size()) return image;
        image = LoadImage(YBuiltInLargeImages(), name);
        image.Resize(zoomed + zoomed);  // in two steps, as one would skip pixels
        image.Resize(zoomed);
        return image;
    });
}

}  // namespace

YBandImages::YBandImages(int32_t band_count, const YStyle& style) {
    for (int32_t band = 0; band < band_count; ++band) {
        handles_.push_back(Load("eqpoint" + YString::FromInt(band + 1), style));
        handles_.back().Colorize(ColorOf(band), true, false);
    }
    for (const YString& name : kIconsOfTypes) icons_.push_back(Load(name, style));
}

YColor YBandImages::ColorOf(int32_t band) { return kPalette[band % std::ssize(kPalette)]; }
