#include "editor/shell/output_gain.h"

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
    if (plugin.ProcessingSettings().gain_compensation && plugin.CompensationGain() > 0) {
        return YTakeOverCompensation(plugin);
    }

    {  // the AGC is heard, so it ends before the box opens
        const YBorrowedAGC agc(plugin);
        if (!YListenToAGC(editor) || !agc.HasSameSettings()) return;
        if (plugin.CompensationGain() > 0) return YTakeOverCompensation(plugin);
    }
    YMessageDialogWindow::ShowInformation(YTranslate("Nothing was heard."), &editor);
}

void YComputeGainOfAllPresets(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor) {
    YSwitchAGCForListening(plugin, !IsInstrument(plugin));
    YPresetManager& presets = plugin.Presets();
    const int32_t count = presets.GetPresetCount();
    YProgressWindow progress(YTranslate("Processing presets"), &editor, 0, count, 0, true);
    progress.Show();
    for (int32_t index = 0; index < count; ++index) {
        if (!presets.LoadPresetByIndex(index)) continue;
        plugin.ListenAnew();
        if (IsInstrument(plugin)) {
            LevelInstrument(plugin);
        } else if (YListenToAGC(editor, 1, {}, &progress)) {
            YTakeOverCompensation(plugin);
        } else {
            throw YException(YTranslate("Processing has been cancelled."));
        }
        YReportDamagedPresets(presets.ReplaceCurrentPreset(), &editor);
        progress.SetProgress(index + 1);
    }
}
