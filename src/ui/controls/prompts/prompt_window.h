#pragma once

#include "ui/gui/control/control.h"

// The window of a box or a prompt: a quarter of the screen wide, or what its contents need.
class YPromptWindow : public YControl {
protected:
    YPromptWindow(YControl* parent, const YString& id, const YString& title);
};
