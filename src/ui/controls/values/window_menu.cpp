#include "ui/controls/values/window_menu.h"

#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

YWindowMenu::YWindowMenu(const YString& id) : YControl(nullptr, id) {
    SetControlType(YControlType::Menu);
    InitializeWindow(nullptr, {}, false);
    SetCaptionType(YCaptionType::None);
    SetCaptionButtonFlags(kYCloseButton);
    flags.move_to_screen_center = flags.auto_save_state = false;
    flags.takes_mouse_without_focus = flags.close_on_deactivate = true;
}

void YWindowMenu::MoveToPointer() {
    RecomputeAllSizes();
    MoveWindow(YWindows::Get().WindowSystem().GetCursorPos());
}
