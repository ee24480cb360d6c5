/*
 * Moves tables of floats and bytes between memory and a project's XML, in the direction that
 * context.store gives. The arrays use one attribute per entry, while the float table goes as one
 * binary block. Loading also limits the values, each kind in its own way.
 */
#include "base/dsp/generator/stored_tables.h"

#include <algorithm>

#include "base/core/exception.h"
#include "base/dsp/vector_block.h"
#include "base/streams/xml/store_values.h"

namespace {

YString EntryName(const YString& base, size_t index) { return base + YString::FromUInt(index); }

YString ReadEntry(const YXMLItem& item, const YString& name) {
    const YXMLItem* entry = item.FindSubItem(name);  // as older versions wrote it
    return entry ? entry->GetAttribute("value") : item.GetAttribute(name);
}

}  // namespace

void YStoreFloatArray(const YStoreContext& context, const YString& base, std::span<float> values, float low,
                      float high) {
    for (size_t i = 0; i < values.size(); ++i) {
        if (context.store) {
            context.item->SetAttributeFloat(EntryName(base, i), values[i]);
        } else {
            const double value = ReadEntry(*context.item, EntryName(base, i)).ToDouble();
            values[i] = static_cast<float>(std::clamp<double>(value, low, high));
        }
    }
}

void YStoreByteArray(const YStoreContext& context, const YString& base, std::span<uint8_t> values, uint8_t high) {
    for (size_t i = 0; i < values.size(); ++i) {
        if (context.store) {
            int32_t value = values[i];
            YStoreInteger(context, EntryName(base, i), value, 0);
        } else {
            const int64_t value = ReadEntry(*context.item, EntryName(base, i)).ToInteger();
            // Out of range becomes 0, not the nearest limit. The test is made before the cast:
            // with a high of 36, a stored 260 gives 0, whereas the cast alone would turn it into a
            // valid 4.
            values[i] = static_cast<uint8_t>(value >= 0 && value <= high ? value : 0);
        }
    }
}

void YStoreFloatTable(const YStoreContext& context, std::span<float> values, float low, float high) {
    const auto bytes = static_cast<int32_t>(values.size_bytes());
    if (context.store) return context.item->SetBinaryData(values.data(), bytes, true);
    try {
        context.item->GetBinaryData(values.data(), bytes, true, YXMLItem::Missing::Throw);
    } catch (const YException&) {  // the rest of the generator is still of use
    }
    // Also runs after a failed read, so the values that stayed are clamped as well.
    YVectorClamp(values.data(), static_cast<int32_t>(values.size()), low, high);
}
