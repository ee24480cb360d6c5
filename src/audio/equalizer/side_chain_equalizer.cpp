/*
 * Shapes the signal in front of a level detector with the bands, then with the cuts. Each of the
 * two sets has its own fader, so a switch in one fades without the other. Prepare sets the sample
 * rate and sizes both faders before the first block; StoreSideChain saves or loads the settings
 * and rebuilds the design after loading.
 */
#include "audio/equalizer/side_chain_equalizer.h"

#include "base/streams/xml/store_limited.h"

namespace {

constexpr YEnumNameIndex kLowCutNames("HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96",
                                      "HP 108", "HP 120");
constexpr YEnumNameIndex kHighCutNames("LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96",
                                       "LP 108", "LP 120");

}  // namespace

YSideChainEqualizer::YSideChainEqualizer() : YEqualizerBase({.band_count = 6, .q_scale = {20}}) {}

void YSideChainEqualizer::Prepare(double sample_rate, int32_t channels) {
    const YLockGuard lock(DesignLock());
    response_.sample_rate = sample_rate;
    runner_.switch_times = cut_runner_.switch_times = YSectionFader::SwitchTimes::At(sample_rate);
    runner_.Prepare(channels, response_.bands.Capacity());
    cut_runner_.Prepare(channels, response_.cuts.Capacity());
    // Comes last, since the design depends on the new sample rate.
    Rebuild();
}

void YSideChainEqualizer::ProcessSideChain(const float* const* inputs, float* const* outputs, int32_t count) {
    DesignChanges();
    runner_.Follow(HeardSections(), inputs, outputs, count);
    // Works in place on what the bands have left in `outputs`, so this call has to come second.
    cut_runner_.Follow(response_.cuts, outputs, outputs, count);
}

void YSideChainEqualizer::StoreSideChain(const YStoreContext& context) {
    const YLockGuard lock(DesignLock());
    if (!context.store) {  // only the bands that are stored come on
        InitBands();
        for (BandPoint& band : Bands()) band.Enabled = false;
    }
    StoreBands(YSubContext(context, "Graph"));
    // Loading settings without this item leaves the areas as they are.
    if (context.store || context.item->HasSubItem("Areas")) areas.Store(YSubContext(context, "Areas"));
    YStoreFlag(context, "AutoListenEnabled", listening.AutoListenEnabled, false);
    StoreCuts(context);
    if (!context.store) Rebuild();
}

// Only those that its owner has given it.
void YSideChainEqualizer::StoreCuts(const YStoreContext& context) {
    constexpr double kLow = BandPoint::kMinX, kHigh = BandPoint::kMaxX;
    // Without a frequency to point to, the slope is left out too.
    if (LowCut) {
        YStoreLimited(context, "HighPassF", *LowCut, kLow, kLow, kHigh);
        YStoreName(context, "HighPassType", LowCutSlope, kLowCutNames);
    }
    if (HighCut) {
        YStoreLimited(context, "LowPassF", *HighCut, kHigh, kLow, kHigh);
        YStoreName(context, "LowPassType", HighCutSlope, kHighCutNames);
    }
}
