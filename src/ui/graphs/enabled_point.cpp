#include "ui/graphs/enabled_point.h"

#include "base/streams/xml/store_values.h"

void YEnabledPoint::Store(const YStoreContext& context) {
    YStoreAlways(context, "X", x);
    YStoreAlways(context, "Y", y);
    YStoreFlag(context, "Enabled", enabled, true);
}
