#include "ui/controls/prompts/run_command.h"

#include <exception>
#include <new>

#include "base/core/exception.h"
#include "ui/controls/prompts/message_dialog.h"

void YRunCommand(YControl& parent, const std::function<void()>& command) {
    const YWeak owner(&parent);
    std::optional<YString> failure;
    try {
        command();
    } catch (const YException& exception) {
        failure = exception.Message();
    } catch (const std::bad_alloc&) {
        failure = YTranslate("Out of memory.");
    } catch (const std::exception& exception) {
        failure = YString::FromUTF8(exception.what());
    }
    if (failure && owner) YMessageDialogWindow::ShowError(*failure, owner);
}
