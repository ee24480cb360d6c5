#include "ui/controls/basic/panel.h"

YPanel::YPanel(YControl* parent, const YString& id, bool background) : YControl(parent, id) {
    flags.tab_stop = false;
    flags.passive = true;
    flags.use_parent_help = flags.documented = !background;
    SetControlType(background ? YControlType::Panel : YControlType::Empty);
    ApplyStyleDefaultSizes();
}

YSpacer::YSpacer(YControl* parent, const YString& id, YSize size) : YControl(parent, id) {
    flags.tab_stop = false;
    minimal_client_size = size;
    layout_ratio = {0, 0};
    SetControlType(YControlType::Empty);
}
