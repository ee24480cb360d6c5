#include "editor/shell/settings_window.h"

#include "audio/adapter/effect_adapter.h"
#include "base/core/text/format.h"
#include "base/streams/files/documentation.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/dialogs/presets/preset_prompts.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

namespace {

// The longest piece of a block, in samples, while parameters move.
// clang-format off
constexpr struct {
    YString name;
    int32_t block_size;
} kProtections[] = {
    {"Minimal protection",   2048},
    {"Normal protection",     256},
    {"High protection",        32},
    {"Very high protection",    8},
    {"Extreme protection",      1},
};
// clang-format on

// In a row of its own.
void AddSwitch(YControl& panel, const YString& id, const YString& label, const YString& topic, bool on,
               std::function<void(bool)> change) {
    YCheckBox& box = panel.AddLayout<YLayoutTop>().Add(panel.Add<YCheckBox>(id, YLineOfText(label)));
    box.SetChecked(on);
    box.SetHelp(YLoadDocumentation(topic));
    box.OnNotify.AddHandler(box,
                            [&box, change = std::move(change)] { YRunCommand(box, [&] { change(box.IsChecked()); }); });
}

}  // namespace

YSettingsWindow::YSettingsWindow(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin)
    : YWindow(&owner, "PluginSettings", YTranslate("Settings")), plugin_(plugin) {
    flags.save_values = false;
    SetHelp(YTranslate(
        "<name>Plugin settings window</name> offers more advanced settings and is available via the settings menu."));
    auto& column = AddLayout<YLayoutVertical>();
    AddGeneral(column.Add(Add<YContainer>("general")));
    AddProtection(column.Add(Add<YPanel>("Modulator", true)));
    for (YControl* panel : column.Controls()) panel->layout_ratio.height = 0;
}

void YSettingsWindow::AddGeneral(YControl& panel) {
    AddSwitch(panel, "enableonlinepresetexchange", "Enable online preset exchange", "F_OnlinePresetExchange",
              plugin_.Presets().online_exchange, [this](bool on) {
                  plugin_.Presets().online_exchange = on;
                  YPluginConfiguration().SetOnlinePresetExchange(on);
              });
    YButton& now = panel.LastLayout()->Add(panel.Add<YButton>("onlinepresetexchangenow", YLineOfText("Exchange now!")));
    now.layout_ratio.width = 0;
    now.SetHelp(YTranslate("<name>Exchange now button</name> exchanges presets at once, also while the weekly exchange "
                           "is off: it fetches those of other users and <b>sends the ones that you have saved</b>."));
    now.OnButtonClick.AddHandler(*this, [this] { YRunCommand(*this, [this] { ExchangePresetsNow(); }); });

    AddSwitch(panel, "showconfirmations", "Show confirmations for destructive actions", "F_ShowConfirmation",
              YPluginConfiguration().GetConfirmationEnabled(),
              [](bool on) { YPluginConfiguration().SetConfirmationEnabled(on); });
    AddSwitch(panel, "hqupsampling", "High-quality upsampling", "F_HQUpsampling",
              plugin_.ProcessingSettings().high_quality_upsampling, [this](bool on) {
                  plugin_.ChangeProcessing([on](YProcessingSettings& to) { to.high_quality_upsampling = on; });
              });
    AddSwitch(panel, "TabletMode", "Tablet mode", "F_TabletMode", YWindows::TabletMode, [](bool on) {
        YWindows::TabletMode = on;
        YPluginConfiguration().SaveTabletMode(on);
    });
}

void YSettingsWindow::AddProtection(YControl& panel) {
    panel.SetCaption(YTranslate("Automation & modulator protection"), YCaptionType::Small);
    panel.SetHelp(YLoadDocumentation("F_AutomationModulatorProtection"));
    auto& grid = panel.AddLayout<YLayoutGrid>(1);
    const int32_t present = plugin_.ProcessingSettings().gliding_block_size;
    for (const auto& level : kProtections) {
        YCheckBox& box = grid.Add(panel.Add<YCheckBox>(level.name, YLineOfText(level.name)));
        box.flags.use_parent_help = true;
        protection_.Add(box);
        if (level.block_size == present) protection_.Select(box);
        box.OnNotify.AddHandler(*this, [this, &box, &level] {
            if (box.IsChecked()) plugin_.SetGlidingBlockSize(level.block_size);
        });
    }
}

void YSettingsWindow::ExchangePresetsNow() {
    const YWeak<YControl> window(this);
    YPluginConfiguration().LoadMakerServer();
    const int32_t added = YRunPresetExchange(plugin_.Presets().Name(), this);
    if (!window) return;
    YMessageDialogWindow::ShowInformation(
        added > 0 ? YFormat(YTranslate("{0} presets have been added."), added)
                  : YTranslate("There are no new presets available. Note that presets are managed by our "
                               "administrators and this is done usually once a week."),
        window);
}
