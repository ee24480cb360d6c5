/*
 * Sets up an equalizer's bands and moves them to and from XML. Neither path designs filters, so
 * the caller has to follow a change with Rebuild.
 */
#include "equalizer/equalizer_base.h"

using YAudioFilters::FilterType;

YEqualizerBase::YEqualizerBase(int32_t band_count, const YBandQScale& scale)
    : bands_(static_cast<size_t>(band_count)), scale_(scale) {
    InitBands();
}

void YEqualizerBase::InitBands() {
    const auto count = static_cast<int32_t>(bands_.size());
    for (int32_t i = 0; i < count; ++i) {
        BandPoint& band = bands_[i] = {};
        // Even spacing that leaves both ends free: three bands sit at 1/4, 1/2 and 3/4 of the
        // range.
        band.X = BandPoint::kMinX + (BandPoint::kMaxX - BandPoint::kMinX) * (i + 1) / (count + 1);
        band.q = scale_.Default();
        band.Enabled = i == count / 2;
    }
    // Needs at least one band; a single one ends up as the high shelf.
    bands_.front().type = FilterType::LowShelf;
    bands_.back().type = FilterType::HighShelf;
}

void YEqualizerBase::StoreBands(const YStoreContext& context) {
    std::vector<BandPoint> bands;
    {
        // The XML work is done on a copy, so the lock is held only while copying.
        const YLockGuard lock(DesignLock());
        bands = bands_;
    }
    const YString name = "point";
    if (context.store) {
        context.item->RemoveSubItems(name);
        for (BandPoint& band : bands) band.Store({true, context.item->AddSubItem(name)}, scale_);
        return;
    }
    YXMLItemIterator points(*context.item, name);
    for (BandPoint& band : bands) {
        YXMLItem* point = points.Next();
        if (!point) break;
        band.Store({false, point}, scale_);
    }
    const YLockGuard lock(DesignLock());
    bands_ = bands;
}
