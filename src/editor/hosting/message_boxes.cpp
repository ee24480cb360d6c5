#include "editor/hosting/message_boxes.h"

#include "base/core/boundary.h"
#include "base/core/message_box.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

void (*without_windows)(const YString&) = nullptr;

// One at a time: a box whose own window is refused would else report that for ever.
void ShowAsDialog(const YString& text) {
    static bool showing = false;
    YWindows* windows = YWindows::Instance();
    if (showing || !windows || !windows->HasStyle() || !windows->WindowSystem().CanRunModal()) {
        return without_windows(text);
    }
    showing = true;
    YGuardBoundary([&] { YMessageDialogWindow::ShowError(text, nullptr); });
    YGuiThread::Post([] { showing = false; });  // behind what it has posted itself
}

void PostDialog(const YString& text) {
    YGuiThread::Post([text] { ShowAsDialog(text); });
}

}  // namespace

void YShowMessageBoxesAsDialogs() {
    if (!without_windows) without_windows = YMessageBoxHook.exchange(PostDialog);
}
