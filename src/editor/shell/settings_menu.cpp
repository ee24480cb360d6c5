#include "editor/shell/settings_menu.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "base/core/exception.h"
#include "editor/hosting/kept_size.h"
#include "editor/shell/benchmark.h"
#include "editor/shell/style_commands.h"
#include "ui/controls/menus/command_menu.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/dialogs/styles/style_configuration.h"
#include "ui/dialogs/styles/style_wizard.h"
#include "ui/gui/style_settings.h"

namespace {

// Both outlive a rebuild of the editor; the menu doesn't.
struct Commands {
    YKorvaneAudioEffectPlugin& plugin;
    YControl& editor;

    void Tell(const YString& text) const { YMessageDialogWindow::ShowInformation(YTranslate(text), &editor); }
    void Rebuild() const { plugin.EditorHost()->RecreateEditor(); }

    void SetDefaultSettings() const {
        if (!plugin.SetDefaultSettingsToCurrent()) throw YException(YTranslate("The settings could not be saved."));
        Tell("Default settings have successfuly been set.");
    }

    void SetDefaultSize() const {
        const YString edition = plugin.Description().GetConfigurationName();
        plugin.Configuration().SetDefaultSize(edition, YKeepSize(editor, editor.GetShownSize()));
        Tell("Default editor size has successfuly been set.");
    }

    void ResetSizeAndStyle() const {
        const YString question = YTranslate("Are you sure you want to reset the default editor size and style?");
        if (!YMessageDialogWindow::AskQuestion(question, &editor, false)) return;
        plugin.Configuration().ResetDefaultSize(plugin.Description().GetConfigurationName());
        YResetStyleSettings();
        plugin.EditorLayout().size = plugin.EditorLayout().easy_size = {};
        Rebuild();
    }

    void ConfigureStyle() const {
        if (YShowStyleConfiguration(&editor)) YSaveStyleSettings(YWindows::Get());
    }

    void RunStyleWizard() const {
        YStyleWizard::Run(YWindows::Get(), &editor);
        Rebuild();
    }

    void ApplyRandomStyle() const {
        YApplyStyleAtRandom();
        Rebuild();
    }

    void SetEditorMode(YEditorMode mode) const {
        YWindows::EditorMode = mode;
        Rebuild();
        YSaveStyleSettings(YWindows::Get());
    }

    void ToggleGPU() const {
        YWindows::GPUEnabled = !YWindows::GPUEnabled;
        YWindows::SaveGPUSettings();
        if (YWindows::GPUEnabled) return Tell("GPU acceleration has been enabled. Please restart your host.");
        Tell("GPU acceleration has been disabled. Please restart your host. Note that non-accelerated graphics will "
             "require much more CPU power and will probably look slightly different.");
    }

    void RunBenchmark() const { YRunBenchmark(plugin, editor); }
};

}  // namespace

std::unique_ptr<YControl> YMakeSettingsMenu(YKorvaneAudioEffectPlugin& plugin, YControl& editor,
                                            std::function<void()> show_settings_window) {
    const Commands commands{plugin, editor};
    auto menu = std::make_unique<YCommandMenu>(editor, YString("MixerModeMenu"));
    const auto add = [&](const YString& title, YStdIcon icon, void (Commands::*command)() const, const YString& help) {
        menu->AddCommand(YTranslate(title), YTranslate(help), icon, std::bind_front(command, commands));
    };

    menu->AddCommand(YTranslate("Settings"),
                     YTranslate("Displays plugin processing settings defining mostly audio quality and performance."),
                     YStdIcon::Settings, std::move(show_settings_window));
    menu->AddSeparator();
    add("Set default settings", YStdIcon::Presets, &Commands::SetDefaultSettings,
        "Sets current settings as defaults which will be used everytime the plugin is open.");
    add("Set default editor size", YStdIcon::Maximize, &Commands::SetDefaultSize,
        "Sets current size of the GUI as default for all new instances of this plugin.");
    add("Reset default editor size and style", YStdIcon::Reset, &Commands::ResetSizeAndStyle,
        "Reverts to original style and default size of the GUI.");
    menu->AddSeparator();
    add("Style", YStdIcon::Style, &Commands::ConfigureStyle,
        "Shows a style configuration, which defines appearance and size of the plugin.");
    add("Style wizard", YStdIcon::Style, &Commands::RunStyleWizard,
        "Shows the style wizard to redefine the default style settings for all plugins.");
    add("Random style", YStdIcon::Style, &Commands::ApplyRandomStyle,
        "Selects a random style with random editor mode.");
    menu->AddSeparator();
    for (const YEditorMode mode : {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons}) {
        menu->AddCommand(kYEditorModeNames.ToIdentifier(mode),
                         YTranslate("Changes the editor mode for all instances of the plugin."),
                         YCommandMenu::CheckIcon(mode == YWindows::EditorMode),
                         [commands, mode] { commands.SetEditorMode(mode); });
    }
    menu->AddSeparator();
    add("Enable GPU acceleration", YCommandMenu::CheckIcon(YWindows::GPUEnabled), &Commands::ToggleGPU,
        "Disable this if you experience problems with graphics.");
    add("CPU benchmark", YStdIcon::Clock, &Commands::RunBenchmark,
        "Calculates performance of the plugin with current settings.");
    return menu;
}
