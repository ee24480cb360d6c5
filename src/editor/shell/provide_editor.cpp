#include "editor/shell/provide_editor.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/formats/shell/platform_report.h"
#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/core/threads/gui_thread.h"
#include "base/streams/network/maker_server.h"
#include "base/values/frequency.h"
#include "editor/hosting/editor_hosting.h"
#include "editor/panels/frequency_piano.h"
#include "editor/shell/documentation_timer.h"
#include "editor/shell/initialize_windows.h"
#include "editor/shell/shell_editor.h"
#include "editor/shell/style_commands.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/gui/style_settings.h"

namespace {

using DocumentationTimer = YGenerateScreenshotsDocumentationTimer;

constexpr YString kConsentQuestion =
    "<b>Are you willing to allow anonymous platform reporting? It will help us maximize compatibility with your "
    "operating system and host.</b><p><p>If you click yes, our plugins will send information about which system and "
    "host you are using. We can use these information to find out, which platforms are used the most and maximize "
    "testing and support there. It is completely anonymous and requires only minimal internet connection.";

bool HasConsent(YControl& editor) {
    const YPluginConfiguration configuration;
    if (const std::optional<bool> known = configuration.GetPlatformReportConsent()) return *known;
    const bool given = YMessageDialogWindow::AskQuestion(YContent::FromSTML(YTranslate(kConsentQuestion)), &editor);
    if (!YGuiThread::IsUnwinding()) configuration.SetPlatformReportConsent(given);  // else nobody has answered
    return given;
}

void ReportPlatform(YKorvaneAudioEffectPlugin& plugin, YControl& editor) {
    if (!YMakerServer::Get().Exists() || !HasConsent(editor)) return;
    YXMLItem style;
    YBuildStyleSettings(YWindows::Get(), style);
    const YPlatformReport report{.product = plugin.kShortName,
                                 .host = plugin.HostSetup().host_name,
                                 .format = plugin.HostSetup().GetFormatIndex(),
                                 .editor_mode = static_cast<int32_t>(YWindows::EditorMode),
                                 .style = style.GetAttribute("Style")};
    report.SubmitInBackground();
}

std::shared_ptr<DocumentationTimer> MakeDocumentationTimer(YKorvaneAudioEffectPlugin& plugin) {
    YActivePresets& presets = plugin.ActivePresets();
    return std::make_shared<DocumentationTimer>(DocumentationTimer::Plugin{
        .has_easy_screen = [&presets] { return presets.Exist(); },
        .get_edit_mode = [&presets] { return int32_t{presets.edit_screen}; },
        .set_edit_mode = [&presets](int32_t mode) { presets.edit_screen = mode != 0; },
        .recreate_editor = [&plugin] { plugin.EditorHost()->RecreateEditor(); },
    });
}

}  // namespace

void YProvideEditor(YKorvaneAudioEffectPlugin& plugin) {
    const auto initialize_windows = [&plugin] {
        const bool offer_style_wizard = YCompareNoCase(plugin.HostSetup().format_name, "AAX") != 0;
        YAddPianoToDialog = YAddFrequencyPiano;
        YInitializeWindows(offer_style_wizard);
    };
    const auto build = [&plugin, documentation = MakeDocumentationTimer(plugin)](YControl& window) {
        const YPluginConfiguration configuration;
        configuration.LoadMakerServer();
        plugin.Presets().online_exchange = configuration.GetOnlinePresetExchange();
        auto editor = std::make_unique<YShellEditor>(plugin, window);
        YGuardBoundary([&] { documentation->Prepare(window); });
        return editor;
    };
    const auto opened = [&plugin](YControl& window) {
        if (YOfferStyleWizard(window)) plugin.EditorHost()->RecreateEditor();
        YGuardBoundary([&] { ReportPlatform(plugin, window); });
    };
    plugin.SetEditorHost(
        std::make_unique<YEditorHosting>(plugin, YEditorHosting::Recipe{initialize_windows, build, opened}));
}
