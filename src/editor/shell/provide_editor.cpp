#include "editor/shell/provide_editor.h"

#include "controls/prompts/message_dialog.h"
#include "editor/adapter/adapter_editor.h"
#include "editor/hosting/editor_hosting.h"
#include "editor/panels/frequency_piano.h"
#include "formats/shell/korvane_plugin.h"
#include "gui/windows.h"
#include "styles/textured/textured_style.h"
#include "values/frequency.h"

namespace {

void InitializeWindows() {
    YWindows::CloseOnDeactivate = true;
    YAddPianoToDialog = YAddFrequencyPiano;
    YWindows::CreateInstance({
        .make_style = YCreateStyle,
        .ask_question = [](YControl& owner,
                           const YContent& question) { return YMessageDialogWindow::AskQuestion(question, &owner); },
    });
}

}  // namespace

void YProvideEditor(YKorvaneAudioEffectPlugin& plugin) {
    const auto build = [&plugin](YControl& window) { return std::make_unique<YAdapterEditor>(plugin, window); };
    plugin.SetEditorHost(std::make_unique<YEditorHosting>(plugin, YEditorHosting::Recipe{InitializeWindows, build}));
}
