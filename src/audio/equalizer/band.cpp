/*
 * Saves and loads equalizer bands and keeps their values in range. One function serves both
 * directions, and the context tells which. A loaded band ends in Clamp, which replaces numbers
 * that aren't finite before it limits them. Width takes a detour: it is stored as a filter's Q but
 * held as a position on the scale, so both directions need the scale of the same equalizer.
 */
#include "audio/equalizer/band.h"

#include <algorithm>

#include "base/streams/xml/store_values.h"

using YAudioFilters::FilterType;

namespace {

// std::clamp lets a NaN through, so this has to come before it.
double FiniteOr(double value, double fallback) { return std::isfinite(value) ? value : fallback; }

}  // namespace

double YBandQScale::FromFilterQ(double filter_q) const {
    const double q = std::clamp(FiniteOr(filter_q, std::numbers::sqrt2 / 2), kMinimum, maximum);
    // The inverse of ToFilterQ: with a maximum of 10, Q 0.7071 gives (9.2929 / 9.95)^4, about
    // 0.76.
    return std::pow((maximum - q) / (maximum - kMinimum), 4);
}

void BandPoint::Store(const YStoreContext& context, const YBandQScale& scale) {
    YStoreAlways(context, "X", X);
    YStoreAlways(context, "Y", Y);
    YStoreFlag(context, "Enabled", Enabled, true);
    if (context.store) {
        context.item->SetAttribute("q", YString::FromDouble(scale.ToFilterQ(q), 6));
    } else {
        q = scale.FromFilterQ(context.item->GetAttribute("q").ToDouble());
    }
    if (context.store) {
        context.item->SetAttribute("type", GetFilterTypeName(type));
    } else if (context.item->HasAttribute("type")) {
        // An element without a type leaves the band's own.
        type = YAudioFilters::ParseFilterTypeName(context.item->GetCachedAttribute());
    }
    YStoreInteger(context, "Order", Order, 0);
    YStoreNumber(context, "Harmonics.Depth", HarmonicsDepth, 0);
    YStoreInteger(context, "Harmonics.MaxCount", HarmonicsMaxCount, kMaxHarmonics);
    YStoreNumber(context, "Harmonics.Semitones", HarmonicsSemitones, 12);
    YStoreFlag(context, "Harmonics.Linear", HarmonicsLinear, false);
    YStoreFlag(context, "L", L, true);
    YStoreFlag(context, "R", R, true);
    StoreHarmonicSwitches(context);
    if (!context.store) Clamp(scale);
}

void BandPoint::StoreHarmonicSwitches(const YStoreContext& context) {
    YXMLItem* harmonics =
        context.store ? context.item->GetOrAddSubItem("Harmonics") : context.item->FindSubItem("Harmonics");
    // Loading an element without harmonics leaves the switches as they are.
    if (!harmonics) return;
    for (int32_t i = 0; i < kMaxHarmonics; ++i) {
        const YString name = "Item" + YString::FromInt(i);
        // When loading, a subitem with a value takes precedence over the flag; saving writes just
        // flags.
        YXMLItem* item = context.store ? nullptr : harmonics->FindSubItem(name);  // as some versions wrote it
        if (item && item->HasAttribute("value")) {
            HarmonicsOn[i] = item->GetCachedAttribute().ToInteger() != 0;
        } else {
            YStoreFlag({context.store, harmonics}, name, HarmonicsOn[i], true);
        }
    }
}

void BandPoint::Clamp(const YBandQScale& scale) {
    X = std::clamp(FiniteOr(X, 3), kMinX, kMaxX);
    Y = std::clamp(FiniteOr(Y, 0), -kMaxGain, kMaxGain);
    q = std::clamp(FiniteOr(q, scale.Default()), 0.0, 1.0);
    // Clamped as an integer, so that a number outside the enumeration goes to the nearest type.
    type = static_cast<FilterType>(std::clamp(static_cast<int32_t>(type), 0, YAudioFilters::kBandFilterTypes - 1));
    Order = std::clamp(Order, 0, kMaxOrder);
    HarmonicsDepth = std::clamp(FiniteOr(HarmonicsDepth, 0), -1.0, 1.0);
    HarmonicsMaxCount = std::clamp(HarmonicsMaxCount, 0, kMaxHarmonics);
    HarmonicsSemitones = std::clamp(FiniteOr(HarmonicsSemitones, 12), kMinSemitones, kMaxSemitones);
}

void YStoreBands(const YStoreContext& context, std::span<BandPoint> bands, const YBandQScale& scale) {
    const YString name = "point";
    if (context.store) {
        // Old points go first, or each save would append another set.
        context.item->RemoveSubItems(name);
        for (BandPoint& band : bands) band.Store(YStoreContext::Saving(*context.item->AddSubItem(name)), scale);
        return;
    }
    YXMLItemIterator points(*context.item, name);
    // Elements and bands are matched by position; surplus elements are ignored.
    for (BandPoint& band : bands) {
        YXMLItem* point = points.Next();
        if (!point) break;
        band.Store(YStoreContext::Loading(*point), scale);
    }
}
