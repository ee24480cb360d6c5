/*
 * Shows a control's help in a modal box and, if the user asks for the browser there, writes the
 * control's manual pages and opens them.
 */
#include "ui/dialogs/help/help_window.h"

#include "base/streams/files/programs.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/gui/documentation/help_text.h"
#include "ui/gui/documentation/manual.h"

void YOpenHelpWindow(YHelpReason reason, YControl& subject) {
    const YControlHelp help(reason == YHelpReason::Key ? YFindHelpSubject(subject) : subject);
    const YWeak<YControl> control(help.control);
    YControl* window = &control->Window();
    if (help.markup.IsEmpty()) {
        if (reason == YHelpReason::Button) {
            YMessageDialogWindow::ShowHelp(YTranslate("Sorry, no help is defined for this control."), window);
        }
        return;
    }
    // The control may be deleted while the box is open, so the weak reference is tested again
    // before the manual is made from it.
    if (YMessageDialogWindow::ShowHelpWithBrowserButton(YContent::FromSTML(help.markup), window) && control) {
        YRunCommand(*control, [&] { YFile::Execute(YWriteDocumentationPages(*control)); });
    }
}
