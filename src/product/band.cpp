/*
 * Moves a band between memory and its XML item, and keeps its values in range. BandPoint::Store
 * either writes the item or reads it and then calls Clamp, so that whatever the XML held ends up
 * within limits. Values at their default are left out of the XML, so the fallbacks in LoadBand
 * must match the defaults tested in StoreBand, or saved bands would come back changed. The band's
 * q runs from 0 to 1 in memory, but is stored as the filter's Q through the given scale.
 */
#include "product/band.h"

#include <algorithm>

using YAudioFilters::FilterType;

namespace {

// Needed ahead of std::clamp, which hands NaN back unchanged because its comparisons with NaN are
// false.
double FiniteOr(double value, double fallback) { return std::isfinite(value) ? value : fallback; }

// Values equal to their default have no attribute.
void SetUnless(bool is_default, YXMLItem& item, const YString& name, const YString& text) {
    // Removal matters when an item is written again: an old "0" would otherwise outlive the return
    // to the default.
    if (is_default)
        item.RemoveAttribute(name);
    else
        item.SetAttribute(name, text);
}

int32_t ReadInt(const YXMLItem& item, const YString& name, int32_t fallback) {
    const int32_t index = item.FindAttributeIndex(name);
    return index < 0 ? fallback : static_cast<int32_t>(item.Attributes()[index].value.ToInteger());
}

double ReadDouble(const YXMLItem& item, const YString& name, double fallback) {
    const int32_t index = item.FindAttributeIndex(name);
    return index < 0 ? fallback : item.Attributes()[index].value.ToDouble();
}

// Accepts two layouts: a sub-item with a "value" attribute, which wins, or an attribute of the
// harmonics item itself, which is what StoreBand writes. With neither, the harmonic is on.
bool IsHarmonicOn(const YXMLItem& harmonics, const YString& name) {
    if (const YXMLItem* item = harmonics.FindSubItem(name); item && item->FindAttributeIndex("value") >= 0) {
        return ReadInt(*item, "value", 1) != 0;
    }
    return ReadInt(harmonics, name, 1) != 0;
}

void StoreBand(const BandPoint& band, YXMLItem& item, const YBandQScale& scale) {
    item.SetAttributeDouble("X", band.X);
    item.SetAttributeDouble("Y", band.Y);
    SetUnless(band.Enabled, item, "Enabled", "0");
    item.SetAttribute("q", YString::FromDouble(scale.ToFilterQ(band.q), 6));
    item.SetAttribute("type", GetFilterTypeName(band.type));
    SetUnless(band.Order == 0, item, "Order", YString::FromInt(band.Order));
    SetUnless(band.HarmonicsDepth == 0, item, "Harmonics.Depth", YString::FromDouble(band.HarmonicsDepth, 12));
    SetUnless(band.HarmonicsMaxCount == BandPoint::kMaxHarmonics, item, "Harmonics.MaxCount",
              YString::FromInt(band.HarmonicsMaxCount));
    SetUnless(band.HarmonicsSemitones == 12, item, "Harmonics.Semitones",
              YString::FromDouble(band.HarmonicsSemitones, 12));
    SetUnless(!band.HarmonicsLinear, item, "Harmonics.Linear", "1");
    SetUnless(band.L, item, "L", "0");
    SetUnless(band.R, item, "R", "0");
    // The sub-item is made even when all harmonics are on and it gets no attributes.
    YXMLItem* harmonics = item.GetOrAddSubItem("Harmonics");
    for (int32_t i = 0; i < BandPoint::kMaxHarmonics; ++i) {
        SetUnless(band.HarmonicsOn[i], *harmonics, "Item" + YString::FromInt(i), "0");
    }
}

void LoadBand(BandPoint& band, const YXMLItem& item, const YBandQScale& scale) {
    // X, Y and the type keep the band's present value when absent; the other attributes fall back
    // to fixed defaults.
    band.X = ReadDouble(item, "X", band.X);
    band.Y = ReadDouble(item, "Y", band.Y);
    band.Enabled = ReadInt(item, "Enabled", 1) != 0;
    band.q = scale.FromFilterQ(ReadDouble(item, "q", 0));
    if (item.FindAttributeIndex("type") >= 0) band.type = YAudioFilters::ParseFilterTypeName(item.GetAttribute("type"));
    band.Order = ReadInt(item, "Order", 0);
    band.HarmonicsDepth = ReadDouble(item, "Harmonics.Depth", 0);
    band.HarmonicsMaxCount = ReadInt(item, "Harmonics.MaxCount", BandPoint::kMaxHarmonics);
    band.HarmonicsSemitones = ReadDouble(item, "Harmonics.Semitones", 12);
    band.HarmonicsLinear = ReadInt(item, "Harmonics.Linear", 0) != 0;
    band.L = ReadInt(item, "L", 1) != 0;
    band.R = ReadInt(item, "R", 1) != 0;
    // Without this sub-item the band keeps the harmonic switches it had.
    if (const YXMLItem* harmonics = item.FindSubItem("Harmonics")) {
        for (int32_t i = 0; i < BandPoint::kMaxHarmonics; ++i) {
            band.HarmonicsOn[i] = IsHarmonicOn(*harmonics, "Item" + YString::FromInt(i));
        }
    }
}

}  // namespace

double YBandQScale::FromFilterQ(double filter_q) const {
    const double q = std::clamp(FiniteOr(filter_q, std::numbers::sqrt2 / 2), kMinimum, maximum);
    // Runs backwards: the maximum filter Q gives 0 and kMinimum gives 1. The fourth power crowds
    // the low end: a filter Q halfway between them gives 0.5^4 = 0.0625.
    return std::pow((maximum - q) / (maximum - kMinimum), 4);
}

void BandPoint::Store(const YStoreContext& context, const YBandQScale& scale) {
    if (context.store) {
        StoreBand(*this, *context.item, scale);
    } else {
        LoadBand(*this, *context.item, scale);
        Clamp();
    }
}

void BandPoint::Clamp() {
    X = std::clamp(FiniteOr(X, 3), kMinX, kMaxX);
    Y = std::clamp(FiniteOr(Y, 0), -kMaxGain, kMaxGain);
    q = std::clamp(FiniteOr(q, kProductQScale.Default()), 0.0, 1.0);
    // Clamped as an integer, so that a number outside the enumeration ends at the first or last
    // band filter type.
    type = static_cast<FilterType>(std::clamp(static_cast<int32_t>(type), 0, YAudioFilters::kBandFilterTypes - 1));
    Order = std::clamp(Order, 0, kMaxOrder);
    HarmonicsDepth = std::clamp(FiniteOr(HarmonicsDepth, 0), -1.0, 1.0);
    HarmonicsMaxCount = std::clamp(HarmonicsMaxCount, 0, kMaxHarmonics);
    HarmonicsSemitones = std::clamp(FiniteOr(HarmonicsSemitones, 12), 1.0, 48.0);
}
