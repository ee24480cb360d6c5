#pragma once

#include "ui/gui/control/control.h"

// Holds other controls. Collapsing or expanding it posts OnNotify.
class YPanel : public YControl {
public:
    explicit YPanel(YControl* parent, const YString& id = {}, bool background = false);

    void OnCollapsedChanged() override { PostNotify(); }
};
using YContainer = YPanel;

// Keeps room free in a layout.
class YSpacer : public YControl {
public:
    explicit YSpacer(YControl* parent, const YString& id = {}, YSize size = {});
};
