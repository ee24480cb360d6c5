#include "editor/shell/initialize_windows.h"

#include "editor/shell/style_commands.h"
#include "editor/shell/xml_vocabulary.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/dialogs/help/help_window.h"
#include "ui/dialogs/help/pdf_manual.h"
#include "ui/gui/documentation/manual.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// Shows its failures over the control.
auto Command(void (*work)(YControl&)) {
    return [work](YControl& control) { YRunCommand(control, [&] { work(control); }); };
}

}  // namespace

YWindowsServices YMakeWindowsServices() {
    return {
        .make_style = YCreateStyle,
        .ask_question = [](YControl& owner,
                           const YContent& question) { return YMessageDialogWindow::AskQuestion(question, &owner); },
        .show_help = YOpenHelpWindow,
        .make_manual = Command(YGenerateDocumentation),
        .save_screenshot = Command(YSaveScreenshot),
        .elements = YXmlVocabulary(),
    };
}

void YInitializeWindows(bool offer_style_wizard) {
    if (YWindows::Instance()) return;
    YWindows::CloseOnDeactivate = true;
    YWindows::OfferStyleWizard = offer_style_wizard;
    YWindows::CreateInstance(YMakeWindowsServices(), &YDefaultStyleSettings());
}
