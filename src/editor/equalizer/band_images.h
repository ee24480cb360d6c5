#pragma once

#include <vector>

#include "base/dsp/filters/filter.h"
#include "ui/graphics/bitmap.h"

class YStyle;

// The handles of an equalizer's bands and the icons of the filter types, at the style's zoom. One that can't be loaded
// is empty.
class YBandImages {
public:
    YBandImages(int32_t band_count, const YStyle& style);
    void Load(const YStyle& style);  // anew, into the same bitmaps

    static YColor ColorOf(int32_t band);  // only its hue and saturation count
    const YBitmap& Handle(int32_t band) const { return handles_[band]; }
    const YBitmap& Icon(YAudioFilters::FilterType type) const { return icons_[static_cast<size_t>(type)]; }

private:
    std::vector<YBitmap> handles_, icons_;
};
