/*
 * Saves and loads the panel, time graph and meter settings through the same functions, with the
 * context telling the direction. Panel settings are attributes of the given element, while graphs
 * and meters each get a child element named after them. Loaded numbers are limited here, because a
 * document can contain anything. An absent child element leaves the settings as they are.
 */
#include "base/dsp/meters/meter_settings.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/meters/meter_source.h"
#include "base/streams/xml/store_values.h"

namespace YMeters {
namespace {

// Null when a loaded document lacks it.
YXMLItem* FindElement(const YStoreContext& meters, YString element, const YString& name) {
    // Only ASCII letters and digits go into the element name, so "Peak (L+R)" with the prefix "T"
    // becomes "TPeakLR". Names that differ in nothing but other characters share one element.
    for (int i = 0; i < name.Length(); ++i) {
        const char16_t c = name[i];
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z')) element += YString(c);
    }
    return meters.store ? meters.item->GetOrAddSubItem(element) : meters.item->FindSubItem(element);
}

double Limit(double number, double lowest, double highest, double fallback) {
    // NaN has to be caught before the clamp, which would let it through.
    return std::isfinite(number) ? std::clamp(number, lowest, highest) : fallback;
}

}  // namespace

void YPanelSettings::Store(const YStoreContext& context) {
    constexpr YPanelSettings kDefault;
    YStoreNumber(context, "SecondsPerPixel", seconds_per_pixel, kDefault.seconds_per_pixel);
    seconds_per_pixel = Limit(seconds_per_pixel, kMinSecondsPerPixel, kMaxSecondsPerPixel, kDefault.seconds_per_pixel);
    if (time_graph_mode_available) YStoreFlag(context, "Mode", time_graph_mode, kDefault.time_graph_mode);
    YStoreFlag(context, "Enabled", enabled, kDefault.enabled);
    if (static_mode_available) YStoreFlag(context, "TimeGraphStatic", static_mode, kDefault.static_mode);
    YStoreFlag(context, "ProcessHiddenGraphs", process_hidden_graphs, kDefault.process_hidden_graphs);
    YStoreName(context, "Axis1", left_axis, kYLevelAxisTypeNames);
    YStoreName(context, "Axis2", right_axis, kYLevelAxisTypeNames);
}

int YPanelSettings::SamplesPerPixel(double sample_rate) const {
    // At 48000 Hz and 0.005 s this is 240. The shortest time at 8000 Hz is 0.16 samples and would
    // round to 0, hence the lower limit of 1.
    return std::max(1, static_cast<int>(std::lround(sample_rate * seconds_per_pixel)));
}

void YTimeGraphSettings::Store(const YStoreContext& meters, const YString& graph_name) {
    constexpr YTimeGraphSettings kDefault;
    YXMLItem* item = FindElement(meters, "T", graph_name);
    if (!item) return;
    const YStoreContext context{meters.store, item};
    YStoreFlag(context, "Visible", visible, kDefault.visible);
    if (!context.store) {
        // GetCachedAttribute refers to the attribute that HasAttribute has just found, so nothing
        // may come between the two calls.
        const double stored = item->HasAttribute("Alpha") ? item->GetCachedAttribute().ToDouble() : kDefault.opacity;
        opacity = static_cast<float>(Limit(stored, 0, 1, kDefault.opacity));
    } else if (opacity == kDefault.opacity) {
        // The default is stored as a missing attribute, and an old one has to go, or the next load
        // would bring the former opacity back. The exact comparison works because loading a
        // missing attribute yields the very same float.
        item->RemoveAttribute("Alpha");
    } else {
        item->SetAttributeFloat("Alpha", opacity);
    }
    YStoreColor(context, "Color", color);
}

void YStoreMeter(const YStoreContext& meters, const YString& meter_name, YSource& source) {
    YXMLItem* item = FindElement(meters, "M", meter_name);
    // The source's settings have an element of their own inside the meter's. It is added even when
    // loading, so that StoreSettings has an item to read from.
    if (item && source.HasSettings()) source.StoreSettings({meters.store, item->GetOrAddSubItem("Source")});
}

}  // namespace YMeters
