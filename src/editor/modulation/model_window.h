#pragma once

#include "editor/panels/model_controls.h"

// It shows a project's settings, so its state file keeps only its place and size.
class YModelWindow : public YWindow {
protected:
    YModelWindow(YControl& owner, const YString& id, const YString& caption, const YString& help)
        : YWindow(&owner.Window(), id, caption) {
        flags.save_sub_control_state = flags.save_values = false;
        SetHelp(YControlText{id, caption, help}.Help());
    }
};
