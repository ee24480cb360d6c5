#pragma once

#include "audio/plugin/parameters/parameter_info.h"
#include "base/streams/xml/store_limited.h"

// Saves or loads a description's value as an attribute, within its range. The value `omitted` isn't written, and a
// missing attribute means that value.
inline void YStoreDescription(const YStoreContext& context, const YString& name, YParameterInfo& info, double omitted) {
    if (info.type == YParameterType::Float) {
        return YStoreLimited(context, name, info.value, omitted, info.minimum, info.maximum);
    }
    auto number = static_cast<int32_t>(info.value);
    YStoreInteger(context, name, number, static_cast<int32_t>(omitted));
    if (!context.store) info.value = info.IsSwitch() ? number != 0 : info.ClampValue(number);
}

inline void YStoreDescription(const YStoreContext& context, const YString& name, YParameterInfo& info) {
    YStoreDescription(context, name, info, info.default_value);
}
