#pragma once

#include "ui/graphics/geometry.h"

struct YStoreContext;

// A point of a graph that can be switched off.
struct YEnabledPoint : YPointF {
    bool enabled = true;

    void Store(const YStoreContext& context);  // as the attributes "X", "Y" and, unless it is, "Enabled"
};
