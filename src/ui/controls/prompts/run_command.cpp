#include "ui/controls/prompts/run_command.h"

#include "base/core/exception.h"
#include "ui/controls/prompts/message_dialog.h"

void YRunCommand(YControl& parent, const std::function<void()>& command) {
    const YWeak owner(&parent);
    std::optional<YString> failure;
    try {
        command();
    } catch (const YException& exception) {
        failure = exception.Message();
    }
    if (failure && owner) YMessageDialogWindow::ShowError(*failure, owner);
}
