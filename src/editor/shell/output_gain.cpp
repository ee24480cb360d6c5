#include "editor/shell/output_gain.h"

#include <optional>

#include "audio/adapter/effect_adapter.h"
#include "audio/plugin/processing/offline_runs.h"
#include "base/core/exception.h"
#include "editor/panels/gain_listening.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/dialogs/presets/preset_prompts.h"
#include "ui/gui/windows.h"

namespace {

bool IsInstrument(const YAudioPlugin& plugin) { return plugin.Description().input_names.IsEmpty(); }

void LevelInstrument(YAudioPlugin& plugin) {
    constexpr double kWantedLevel = 0.2, kSilence = 0.0001;
    const YBusyCursor cursor;
    if (const double level = YMeasureInstrumentLevel(plugin); level > kSilence) {
        plugin.SetOutputGain(plugin.GetOutputGain() * kWantedLevel / level);
    }
}

}  // namespace

void YComputeOptimalOutputGain(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor) {
    if (IsInstrument(plugin)) return LevelInstrument(plugin);
    if (plugin.ProcessingSettings().gain_compensation && YTakeOverCompensation(plugin)) return;

    bool was_silent = false;
    const auto take_over = [&](int32_t) { was_silent = !YTakeOverCompensation(plugin); };
    if (YListenToAGC(editor, plugin, 1, take_over) && was_silent) {
        YMessageDialogWindow::ShowInformation(YTranslate("Nothing was heard."), &editor);
    }
}

void YComputeGainOfAllPresets(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor) {
    plugin.ChangeProcessing(
        [on = !IsInstrument(plugin)](YProcessingSettings& settings) { settings.gain_compensation = on; });
    YPresetManager& presets = plugin.Presets();
    const int32_t count = presets.GetPresetCount();
    YProgressWindow progress(YTranslate("Processing presets"), &editor, 0, count, 0, true);
    progress.Show();
    for (int32_t index = 0; index < count; ++index) {
        if (!presets.LoadPresetByIndex(index)) continue;
        bool was_heard = IsInstrument(plugin);
        std::optional<YString> damage;
        // Stored at once: while another instance shows a dialog, the user may turn on here before YListenToAGC returns.
        const auto take_over = [&](int32_t) {
            was_heard = YTakeOverCompensation(plugin);
            if (was_heard) damage = presets.ReplaceCurrentPreset(plugin.OutputGainKey());
        };
        if (IsInstrument(plugin)) {
            LevelInstrument(plugin);
        } else if (!YListenToAGC(editor, plugin, 1, take_over, &progress)) {
            throw YException(YTranslate("Processing has been cancelled."));
        }
        if (was_heard) {  // else the host may have loaded other settings
            // If it couldn't be stored, this says why.
            if (!damage) damage = presets.ReplaceCurrentPreset(plugin.OutputGainKey());
            YReportDamagedPresets(*damage, &editor);
        }
        progress.SetProgress(index + 1);
    }
}
