#include "editor/shell/channel_mode_menu.h"

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/configuration.h"
#include "editor/shell/surround_window.h"
#include "ui/controls/menus/command_menu.h"
#include "ui/controls/prompts/message_dialog.h"

namespace {

// By YChannelMode.
// clang-format off
constexpr struct {
    YString short_name, name, help;
    YStdIcon icon;
} kModes[] = {
    {"L+R",    "Left + Right",       "Default setting for stereo (or mono) processing.",    YStdIcon::Sound},
    {"L",      "Left",               "Processes the left channel only.",                    YStdIcon::LeftThin},
    {"R",      "Right",              "Processes the right channel only.",                   YStdIcon::RightThin},
    {"M",      "Mid",                "Processes mid content.",                              kYNoIcon},
    {"S",      "Side",               "Processes side content.",                             kYNoIcon},
    {"M+S",    "Mid + Side",         "Processes mid & side contents separately.",           kYNoIcon},
    {"L+R-",   "Left + Right (neg)", "Processes both channels, but inverts the right one.", YStdIcon::InvertPhase},
    {"L (R0)", "Left & zero Right",  "Processes the left channel, silences right channel.", YStdIcon::Mute},
    {"R (L0)", "Right & zero Left",  "Processes the right channel, silences left channel.", YStdIcon::Mute},
    {"M (S0)", "Mid & zero Side",    "Processes the mid channel, silences side channel.",   YStdIcon::Mute},
    {"S (M0)", "Side & zero Mid",    "Processes the side channel, silences mid channel.",   YStdIcon::Mute},
    {"7.1",    "Surround",           "Surround processing of up to 8 channels.",            YStdIcon::Morphing},
};
// clang-format on

constexpr YString kActivated =
    "<b>Surround support has just been activated.</b><p><p>Please restart your host. It may also be necessary to let "
    "it rescan your plugins. From now on the plugins will provide maximally 8 inputs and 8 outputs if available. If "
    "the plugin or host starts malfunctioning, it is possible that your host is not capable of correct surround "
    "processing and you may need to disable the surround.";
constexpr YString kDeactivated =
    "<b>Surround support has just been deactivated.</b><p><p>Please restart your host. It may also be necessary to let "
    "it rescan your plugins. From now on the plugins will provide maximally 2 inputs and 2 outputs.";

void ToggleSurround(YControl& editor) {
    const YPluginConfiguration configuration;
    const bool on = !configuration.GetSurround();
    configuration.SetSurround(on);
    YMessageDialogWindow::ShowInformation(YContent::FromSTML(YTranslate(on ? kActivated : kDeactivated)), &editor);
}

}  // namespace

YString YGetShortName(YChannelMode mode) { return kModes[static_cast<size_t>(mode)].short_name; }

std::unique_ptr<YControl> YMakeChannelModeMenu(YAudioPlugin& plugin, YControl& editor) {
    const bool surround = YPluginConfiguration().GetSurround();
    auto menu = std::make_unique<YCommandMenu>(editor, YString("ChannelModeMenu"));
    for (int32_t index = 0; const auto& row : kModes) {
        const YChannelMode mode{index++};
        YMenuItem& item = menu->AddCommand(row.name, row.help, row.icon, [&plugin, mode] {
            plugin.ChangeProcessing([mode](YProcessingSettings& settings) { settings.channel_mode = mode; });
        });
        item.features.enabled = surround || mode != YChannelMode::Surround;
    }
    // Surround stays the mode when its support is switched off, but can't be chosen then.
    const auto current = static_cast<int32_t>(plugin.ProcessingSettings().channel_mode);
    if (menu->GetItem(current).features.enabled) menu->SetSelected(current);
    menu->AddSeparator();
    if (surround) {
        menu->AddCommand("Surround settings", "Displays additional settings for the surround mode.", YStdIcon::Settings,
                         [&] { YSurroundSettingsWindow(editor, plugin).ShowModal(); });
    }
    menu->AddCommand("Activate surround", "Enables or disables global support for surround.",
                     YCommandMenu::CheckIcon(surround), [&editor] { ToggleSurround(editor); });
    return menu;
}
