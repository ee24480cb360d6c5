#include "ui/graphs/axis/static_axis.h"

YStaticAxis::YStaticAxis(YControl* parent, const YString& id, const YAxisRenderer* renderer)
    : YControl(parent, id), renderer(renderer) {
    SetControlType(YControlType::Static);
    font = YStdFont::Small;
    minimal_client_size = {12, 12};
    flags.tab_stop = flags.upper_case_text = false;
    flags.passive = true;
    ApplyStyleDefaultSizes();
}

void YStaticAxis::Paint(YDrawer& drawer) {
    const YRect& rect = GetContentRect();
    const auto direction = rect.Width() > rect.Height() ? YDirection::Horizontal : YDirection::Vertical;
    if (renderer) renderer->PaintAxis(drawer, rect, direction, options);
}
