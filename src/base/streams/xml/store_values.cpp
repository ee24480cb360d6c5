/*
 * Carries single settings between variables and an item's attributes, in the direction that
 * context.store gives. Reading needs HasAttribute directly before GetCachedAttribute, because the
 * first remembers what the second returns. The functions with an omitted value settle that case
 * themselves and leave the rest to YStoreAlways.
 */
#include "base/streams/xml/store_values.h"

#include <algorithm>
#include <cmath>

namespace {

int32_t ToInt32(const YString& text) {
    // Limited before the cast: 3000000000 becomes 2147483647 instead of a negative number.
    return static_cast<int32_t>(std::clamp<int64_t>(text.ToInteger(), INT32_MIN, INT32_MAX));
}

}  // namespace

void YStoreAlways(const YStoreContext& context, const YString& name, double& value) {
    if (context.store) {
        context.item->SetAttributeDouble(name, value);
    } else if (context.item->HasAttribute(name)) {
        value = context.item->GetCachedAttribute().ToDouble();
    }
}

void YStoreAlways(const YStoreContext& context, const YString& name, int32_t& value) {
    if (context.store) {
        context.item->SetAttributeInt(name, value);
    } else if (context.item->HasAttribute(name)) {
        value = ToInt32(context.item->GetCachedAttribute());
    }
}

void YStoreAlways(const YStoreContext& context, const YString& name, bool& value) {
    int32_t number = value;
    YStoreAlways(context, name, number);
    if (!context.store) value = number != 0;
}

void YStoreColor(const YStoreContext& context, const YString& name, YColor& value) {
    if (context.store) {
        context.item->SetAttribute(name, value.ToText());
    } else if (context.item->HasAttribute(name)) {
        value = YColor::FromText(context.item->GetCachedAttribute());
    }
}

void YStoreNumber(const YStoreContext& context, const YString& name, double& value, double omitted) {
    constexpr double kSame = 1e-20;
    // Must come before the lookup, since YStoreAlways leaves the value alone when the attribute is
    // missing.
    if (!context.store) value = omitted;
    // The tolerance is absolute: with 0 omitted, 1e-21 is dropped too, but doubles near 1 lie
    // about 1e-16 apart, so there only the equal one is.
    if (context.store && std::fabs(value - omitted) < kSame) {
        // An attribute left from an earlier save would otherwise be read back.
        context.item->RemoveAttribute(name);
    } else {
        YStoreAlways(context, name, value);
    }
}

void YStoreInteger(const YStoreContext& context, const YString& name, int32_t& value, int32_t omitted) {
    if (!context.store) value = omitted;
    if (context.store && value == omitted) {
        context.item->RemoveAttribute(name);
    } else {
        YStoreAlways(context, name, value);
    }
}

void YStoreFlag(const YStoreContext& context, const YString& name, bool& value, bool omitted) {
    int32_t number = value;
    YStoreInteger(context, name, number, omitted);
    if (!context.store) value = number != 0;
}
