#pragma once

#include "ui/gui/control/control.h"

// A window that comes and goes like a menu, but holds any controls.
class YWindowMenu : public YControl {
public:
    explicit YWindowMenu(const YString& id);

    void MoveToPointer();  // once it is filled
};
