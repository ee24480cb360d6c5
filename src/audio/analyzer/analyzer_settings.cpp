/*
 * Holds the defaults of the analyzer's settings and carries them to and from XML. One Store serves
 * both directions and context.store tells which, so a step for loading alone has to test it.
 * Values pass through here without being held to a range. The order matters in Store: attributes
 * of older projects are read after the newer ones and replace them, and a flag comes before
 * whatever depends on it.
 */
#include "audio/analyzer/analyzer_settings.h"

#include "audio/analyzer/stored_spectrum.h"
#include "base/streams/xml/store_limited.h"

namespace {

// A name that isn't known, or none, means the mix.
void StoreChannelMode(const YStoreContext& context, YSpectralAnalyzerChannelMode& mode) {
    const YString name = "AnalyzerChannelMode";
    YStoreName(context, name, mode, kYAnalyzerChannelModeNames);
    // The rest is for loading. It looks at the text itself, so settings that are loaded over
    // earlier ones can't keep the earlier mode when the attribute is absent or unknown.
    if (context.store) return;
    const YString text = context.item->GetAttribute(name);
    if (text.IsEmpty() || kYAnalyzerChannelModeNames.Find(text) < 0) mode = YSpectralAnalyzerChannelMode::Mix;
}

// Older projects store the size itself, newer ones its power of two.
void LoadOldSize(const YStoreContext& context, const YString& name, int32_t& power) {
    // Without the old attribute, the power that was read just before stays as it is.
    if (context.store || !context.item->HasAttribute(name)) return;
    int32_t size = 0;
    YStoreAlways(context, name, size);
    // Counts the halvings down to 1: 4096 gives 12, and 1000, which is no power of two, gives 9. A
    // size of 1 or less gives 0, which the analyzer raises to its smallest frame.
    for (power = 0; size > 1; size /= 2) ++power;
}

}  // namespace

YAnalyzerSettings::YAnalyzerSettings() : Prefiltering(kYLog20Hz, kYLog20kHz, -80, 20) {
    Prefiltering.AddBoundaryPoints(0, 0);
    // The index is a ProcessorKind, so only the average is on at first. Members that a style
    // doesn't name keep their defaults, Thick among them.
    Processors[0] = {true, {.Fill = true, .Peaks = true, .ShowColorValues = true, .Color = YColor::FromRGB(0, 0, 172)}};
    Processors[1].style = {.OverrideColor = true, .Color = YColor::FromRGB(0, 172, 0)};
    Processors[2].style = {.OverrideColor = true, .Color = YColor::FromRGB(172, 0, 0)};
    Processors[3].style = {.OverrideColor = true, .Color = YColor::FromRGB(172, 0, 172)};
    comparison_style = {.OverrideColor = true, .Color = YColor::FromRGB(172, 0, 0)};
    Sonogram.Colors = {YColor::FromRGB(0, 0, 0, 0), YColor::FromRGB(0, 0, 0, 128), YColor::FromRGB(0, 0, 255),
                       YColor::FromRGB(0, 255, 0), YColor::FromRGB(255, 0, 0)};
}

// Starts from the defaults instead of a copy, so a setting added later stays out of these analyses
// unless it is copied here.
YAnalyzerSettings YAnalyzerSettings::ForRecordings(double sample_rate) const {
    YAnalyzerSettings settings;
    settings.Enabled = false;  // it has no curves of its own
    settings.AnalyzerChannelMode = AnalyzerChannelMode;
    settings.Freeze = Freeze;
    // 4096 points at 48 kHz and 8192 at 96 kHz both last 85 ms.
    settings.FFTSizePow = sample_rate > 60000 ? 13 : 12;  // a tenth of a second at every usual rate
    return settings;
}

void YCurveStyle::Store(const YStoreContext& context) {
    YStoreFlag(context, "Fill", Fill, false);
    YStoreFlag(context, "Thick", Thick, true);
    YStoreFlag(context, "Peaks", Peaks, false);
    YStoreFlag(context, "ShowColorValues", ShowColorValues, false);
    YStoreFlag(context, "ShowColorValuesFill", ShowColorValuesFill, false);
    YStoreFlag(context, "OverrideColor", OverrideColor, false);
    // Depends on the flag read just above. While it is off the colour isn't saved, and loading
    // leaves Color as it was.
    if (OverrideColor) YStoreColor(context, "Color", Color);
}

void YAnalyzerSettings::Store(const YStoreContext& context) {
    YStoreAlways(context, "Enabled", Enabled);
    YStoreAlways(context, "Source", Source);
    YStoreNumber(context, "Slope", Slope, 3);
    YStoreNumber(context, "Gain", Gain, 0);
    YStoreNumber(context, "Deharmonize", Deharmonize, 0);
    YStoreNumber(context, "Decay", Decay, 0);
    StoreChannelMode(context, AnalyzerChannelMode);
    YStoreFlag(context, "Normalize", Normalize, true);
    YStoreFlag(context, "Freeze", Freeze, false);
    YStoreFlag(context, "SuperResolution", SuperResolution, false);
    YStoreInteger(context, "ViewType", ViewType, 0);
    YStoreNumber(context, "Alpha", Alpha, 1);
    YStoreNumber(context, "AverageLength", AverageLength, 0.1);
    YStoreNumber(context, "Smoothness", Smoothness, 0.01);
    YStoreNumber(context, "TimeResolution", TimeResolution, 0);
    YStoreNumber(context, "PeakDetection", PeakDetection, 0);
    YStoreNumber(context, "PeakDetectionThreshold", PeakDetectionThreshold, -40);
    YStoreFlag(context, "MaximizedSmoothing", MaximizedSmoothing, false);
    YStoreAlways(context, "EnableWhenHidden", EnableWhenHidden);
    YStoreInteger(context, "ResolutiondB", ResolutiondB, -60);
    YStoreInteger(context, "FFTSizePow", FFTSizePow, 12);
    // Has to follow FFTSizePow, since the size of an older project takes its place.
    LoadOldSize(context, "FFTSize", FFTSizePow);
    YStoreInteger(context, "OverlapPow", OverlapPow, 2);
    LoadOldSize(context, "Overlap", OverlapPow);
    // Set before the name is read, so a window from earlier settings doesn't survive a project
    // that names none.
    if (!context.store) WindowType = YSignalWindowShape::Hann;
    YStoreName(context, "WindowType", WindowType, kYSignalWindowNames);

    const auto prefiltering = YSubContext(context, "Prefiltering");
    Prefiltering.Store(prefiltering);
    YStoreNumber(prefiltering, "Depth", Depth, 1);
    for (int32_t i = 0; i < kProcessorKinds; ++i) {
        // The number in the element's name is the ProcessorKind, so reordering that enum would
        // give stored curves to other processors.
        const auto processor = YSubContext(context, "Processor" + YString::FromInt(i));
        YStoreAlways(processor, "Enabled", Processors[i].Enabled);
        Processors[i].style.Store(processor);
    }
    YStoreFlag(context, "ComparisonEnable", ComparisonEnable, false);
    if (!context.store) YStoreAlways(context, "ShowComparison", ComparisonEnable);  // as it was once called
    // When loading, this needs the flag from both names above. If it is off, the comparison in
    // memory stays untouched.
    if (ComparisonEnable) StoreComparison(context);
    const auto sonogram = YSubContext(context, "Sonogram");
    YStoreAlways(sonogram, "Enabled", Sonogram.Enabled);
    YStoreNumber(sonogram, "Alpha", Sonogram.Alpha, 0.5);
    // The colours have an element beside "Sonogram", not inside it.
    Sonogram.Colors.StoreSettings(YSubContext(context, "Colors"));
}

void YAnalyzerSettings::StoreComparison(const YStoreContext& context) {
    const auto stored = YSubContext(context, "Comparison");
    YStoreSpectrum(comparison, stored);
    comparison_style.Store(stored);
}
