#pragma once

#include "base/streams/xml/xml_item.h"

struct YRandomPreset {
    bool has_settings = false;  // false when there are fewer than two presets, or all are damaged
    bool allows_post_processing = true;
    int32_t variety = 0;  // the size of the pool, squared for the multi randomizer
};

// Crosses a few presets of a document into new settings. The document itself steers that: the pool is the folder
// "Randomizer" or "Randomizer Multi", or one of its folders, else all of it; "Merge" and "Iterations" there tell how
// many are crossed; the attribute `weight` makes a folder or a preset more or less likely. Damaged presets are passed
// over.
YRandomPreset YBreedRandomPreset(const YXMLItem& root, const YString& weight, YXMLItem& settings);
