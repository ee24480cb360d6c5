#pragma once

#include <algorithm>
#include <type_traits>

#include "base/core/threads/shared.h"
#include "base/streams/xml/store_values.h"

// The operations of store_values.h for settings that become lengths, indices or divisors, and for those that another
// thread reads: what is loaded is brought into its range, and saving writes nothing to the setting.

// A double or an int32_t, plain or shared. A missing attribute means `omitted`.
template <typename Field, typename T>
void YStoreLimited(const YStoreContext& context, const YString& name, Field& field, T omitted,
                   std::type_identity_t<T> low, std::type_identity_t<T> high) {
    T value = field;
    if constexpr (std::is_floating_point_v<T>) {
        YStoreNumber(context, name, value, omitted);
    } else {
        YStoreInteger(context, name, value, omitted);
    }
    if (!context.store) field = std::clamp(value, low, high);
}

// Always written; a missing attribute leaves the value.
template <typename Field, typename T>
void YStoreAlwaysLimited(const YStoreContext& context, const YString& name, Field& field, T low, T high) {
    T value = field;
    YStoreAlways(context, name, value);
    if (!context.store) field = std::clamp(value, low, high);
}

inline void YStoreFlag(const YStoreContext& context, const YString& name, YShared<bool>& field, bool omitted) {
    bool value = field;
    YStoreFlag(context, name, value, omitted);
    if (!context.store) field = value;
}

// An enumeration, plain or shared, by the name of its value; always written.
template <typename Field, typename Enum, size_t N>
void YStoreName(const YStoreContext& context, const YString& name, Field& field, const YEnumNameIndex<N>& names,
                Enum missing) {
    Enum value = context.store ? static_cast<Enum>(field) : missing;
    YStoreName(context, name, value, names);
    if (!context.store) field = value;
}

// The same for the enumerations in which an empty or unknown name stands for `unknown`. A missing attribute leaves
// the value.
template <typename Enum, size_t N>
void YStoreKnownName(const YStoreContext& context, const YString& name, Enum& value, const YEnumNameIndex<N>& names,
                     Enum unknown) {
    YStoreName(context, name, value, names);
    if (context.store || !context.item->HasAttribute(name)) return;
    const YString& text = context.item->GetCachedAttribute();
    if (text.IsEmpty() || names.Find(text) < 0) value = unknown;
}

// Always written; a missing attribute leaves the text.
inline void YStoreAlways(const YStoreContext& context, const YString& name, YString& text) {
    if (context.store) {
        context.item->SetAttribute(name, text);
    } else {
        text = context.item->GetAttributeWithDefault(name, text);
    }
}

// An empty text has no attribute.
inline void YStoreText(const YStoreContext& context, const YString& name, YString& text) {
    if (!context.store) {
        text = context.item->GetAttribute(name);
    } else if (text.IsEmpty()) {
        context.item->RemoveAttribute(name);
    } else {
        context.item->SetAttribute(name, text);
    }
}

// The same direction in the subitem of that name, which is added when it is missing.
inline YStoreContext YSubContext(const YStoreContext& context, const YString& name) {
    return {context.store, context.item->GetOrAddSubItem(name)};
}
