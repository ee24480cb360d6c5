#pragma once

#include <cstdint>

#include "base/core/color.h"
#include "base/core/text/name_index.h"
#include "base/streams/xml/storable.h"

// One setting as an attribute, both ways: the same line writes it into a project and reads it back.
//
// A value that equals `omitted` has no attribute, and is what a missing attribute means.
void YStoreNumber(const YStoreContext& context, const YString& name, double& value, double omitted);
void YStoreInteger(const YStoreContext& context, const YString& name, int32_t& value, int32_t omitted);
void YStoreFlag(const YStoreContext& context, const YString& name, bool& value, bool omitted);

// Always written; a missing attribute leaves the value.
void YStoreAlways(const YStoreContext& context, const YString& name, double& value);
void YStoreAlways(const YStoreContext& context, const YString& name, int32_t& value);
void YStoreAlways(const YStoreContext& context, const YString& name, bool& value);
void YStoreColor(const YStoreContext& context, const YString& name, YColor& value);

// An enumeration by the name of its value, always written. An unknown name is the first value.
template <typename Enum, size_t N>
void YStoreName(const YStoreContext& context, const YString& name, Enum& value, const YEnumNameIndex<N>& names) {
    if (context.store) {
        context.item->SetAttribute(name, names.ToName(static_cast<int>(value)));
    } else if (context.item->HasAttribute(name)) {
        value = static_cast<Enum>(names.Parse(context.item->GetCachedAttribute()));
    }
}
