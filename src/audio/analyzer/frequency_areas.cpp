/*
 * Stores the marked frequency areas as a list of "Item" elements, with the display options beside
 * them. Area::Store brings numbers into range in both directions, so saving can also change the
 * area in memory. Loading replaces the whole list.
 */
#include "audio/analyzer/frequency_areas.h"

#include <algorithm>

#include "audio/analyzer/spectrum.h"
#include "base/streams/xml/store_limited.h"

// With more of them the editor would hardly react.
constexpr size_t kMaxAreas = 500;

// A stored area is outside input: it is held to the frequencies and rows that the graph can show.
void YFrequencyAreas::Area::Store(const YStoreContext& context) {
    const auto store_frequency = [&](const YString& name, double& frequency) {
        // Preset for an edge that isn't stored: 2 is the logarithm of 100 Hz.
        if (!context.store) frequency = 2;
        YStoreAlways(YSubContext(context, name), "value", frequency);
        frequency = std::clamp(frequency, kYLog20Hz, kYLog20kHz);
    };
    store_frequency("Min", minimum);
    store_frequency("Max", maximum);
    if (!context.store) {
        color = {};
        state = 1;
    }
    YStoreColor(context, "Color", color);
    YStoreAlways(context, "Enabled", state);
    // Keeps the two lowest bits: 7 becomes 3, and 4 becomes 0, which isn't drawn.
    state &= 3;
    YStoreAlways(context, "Row", row);
    YStoreAlways(context, "Height", height);
    row = std::clamp(row, 0, 16);
    height = std::clamp(height, 1, 16);
    if (context.store) {
        context.item->SetAttribute("Name", name);
    } else {
        // A new area is still called "Undefined" here, which serves as the default.
        name = context.item->GetAttributeWithDefault("Name", name);
    }
}

void YFrequencyAreas::Store(const YStoreContext& context) {
    if (context.store) {
        // Otherwise saving twice into one element would double the list.
        context.item->RemoveSubItems("Item");
        for (Area& area : areas) area.Store(YStoreContext::Saving(*context.item->AddSubItem("Item")));
    } else {
        areas.clear();
        YXMLItemIterator items(*context.item, "Item");
        // Items beyond the limit are ignored, and the first 500 are kept.
        while (areas.size() < kMaxAreas) {
            YXMLItem* item = items.Next();
            if (!item) break;
            areas.emplace_back().Store(YStoreContext::Loading(*item));
        }
    }
    YStoreInteger(context, "RowHeight", RowHeight, 20);
    YStoreFlag(context, "FromTop", FromTop, false);
    YStoreFlag(context, "InvertRows", InvertRows, false);
    YStoreFlag(context, "MaximizeRows", MaximizeRows, false);
    YStoreNumber(context, "Alpha", Alpha, 0.5);
}
