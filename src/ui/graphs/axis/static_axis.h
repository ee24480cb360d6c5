#pragma once

#include "ui/graphs/axis/axis_renderer.h"
#include "ui/gui/control/control.h"

// A fixed scale beside a meter. It lies when it is wider than high, else it stands.
class YStaticAxis : public YControl {
public:
    YStaticAxis(YControl* parent, const YString& id, const YAxisRenderer* renderer);

    const YAxisRenderer* renderer;  // not owned; may be null
    YAxisOptions options;

    void Paint(YDrawer& drawer) override;
};
