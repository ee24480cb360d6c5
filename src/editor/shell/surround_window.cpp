#include "editor/shell/surround_window.h"

#include "audio/plugin/audio_plugin.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/gui/layout/layouts.h"

namespace {

// clang-format off
constexpr struct {
    YString name, id;
    YString speakers[kYGroupSize];
} kLayouts[] = {
    {"5.1", "51", {"L", "R", "C", "LFe", "L surr", "R surr"}},
    {"6.1", "61", {"L", "R", "C", "LFe", "L surr", "R surr", "C surround"}},
    {"7.1", "71", {"L", "R", "C", "LFe", "L surr", "R surr", "L center", "R center"}},
};
// clang-format on

constexpr int kColumnWidth = 90;

}  // namespace

YSurroundSettingsWindow::YSurroundSettingsWindow(YControl& owner, YAudioPlugin& plugin)
    : YWindow(&owner, "SurroundSettings", YTranslate("Surround settings")) {
    flags.save_values = false;
    SetHelp(YTranslate(
        "<name>Surround settings</name> choose which channels are processed in the surround mode; the others pass "
        "unchanged but for AGC and limiter. The columns tell which speaker a channel feeds in the usual layouts."));
    YPanel& panel = Add<YPanel>("EnabledChannels", true);
    SetClientControl(&panel);
    panel.flags.use_parent_help = true;
    auto& grid = panel.AddLayout<YLayoutGrid>(2 + std::size(kLayouts));
    const auto add_text = [&](const YString& id, const YString& text, YStdFont text_font = YStdFont::Normal) {
        if (text.IsEmpty()) return grid.AdvanceCell();
        YStatic& cell = grid.Add(panel.Add<YStatic>(id, YLineOfText(text)));
        cell.font = text_font;
        cell.minimal_client_size.width = kColumnWidth;
    };

    grid.AdvanceCell();
    add_text("Number", "Channel", YStdFont::Bold);
    for (const auto& layout : kLayouts) add_text(layout.name, layout.name, YStdFont::Bold);

    const auto enabled = plugin.ProcessingSettings().surround_enabled;
    for (int32_t channel = 0; channel < kYGroupSize; ++channel) {
        const YString number = YString::FromInt(channel + 1);
        YCheckBox& box = grid.Add(panel.Add<YCheckBox>("check" + number));
        box.SetChecked(enabled[channel]);
        box.flags.use_parent_help = true;
        box.OnNotify.AddHandler(*this, [&plugin, &box, channel] {
            plugin.ChangeProcessing(
                [&](YProcessingSettings& settings) { settings.surround_enabled[channel] = box.IsChecked(); });
        });
        add_text("index" + number, number);
        for (const auto& layout : kLayouts) add_text(layout.id + number, layout.speakers[channel]);
    }
}
