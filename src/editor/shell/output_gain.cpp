#include "editor/shell/output_gain.h"

#include "adapter/effect_adapter.h"
#include "controls/prompts/progress_window.h"
#include "core/exception.h"
#include "dialogs/presets/preset_prompts.h"
#include "gui/windows.h"
#include "plugin/offline_runs.h"

namespace {

bool IsInstrument(const YAudioPlugin& plugin) { return plugin.Description().input_names.IsEmpty(); }

void SwitchAGC(YAudioPlugin& plugin, bool on) {
    plugin.ChangeProcessing([on](YProcessingSettings& settings) { settings.gain_compensation = on; });
}

// Gives the AGC its time. False when the user cancels this window, or the one of the batch.
bool Listen(YControl& editor, const YProgressWindow* batch = nullptr) {
    constexpr int32_t kSteps = 40, kStepTime = 100;  // ms
    YProgressWindow progress(YTranslate("Computing optimal output gain using AGC"), &editor, 0, kSteps, 0, true);
    int32_t step = 0;
    YTimer clock([&] {
        if (progress.IsCancelled() || (batch && batch->IsCancelled())) return progress.EndModal(YModalValue::Cancel);
        ++step < kSteps ? progress.SetProgress(step) : progress.EndModal(YModalValue::Ok);
    });
    clock.Start(kStepTime);
    return progress.ShowModal() == YModalValue::Ok;
}

void TakeOverCompensation(YAudioPlugin& plugin) {
    if (const double gain = plugin.CompensationGain(); gain > 0) plugin.AdjustOutputGain(gain);
}

void LevelInstrument(YAudioPlugin& plugin) {
    constexpr double kWantedLevel = 0.2, kSilence = 0.0001;
    const YBusyCursor cursor;
    if (const double level = YMeasureInstrumentLevel(plugin); level > kSilence) {
        plugin.AdjustOutputGain(kWantedLevel / level);
    }
}

}  // namespace

void YComputeOptimalOutputGain(YAudioPlugin& plugin, YControl& editor) {
    if (IsInstrument(plugin)) return LevelInstrument(plugin);
    if (plugin.ProcessingSettings().gain_compensation) return TakeOverCompensation(plugin);

    struct TemporaryAGC {
        YAudioPlugin& plugin;
        ~TemporaryAGC() { SwitchAGC(plugin, false); }
    } const agc{plugin};
    SwitchAGC(plugin, true);
    if (Listen(editor)) TakeOverCompensation(plugin);
}

void YComputeGainOfAllPresets(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor) {
    plugin.ChangeProcessing([&](YProcessingSettings& settings) {
        settings.gain_compensation = !IsInstrument(plugin);
        settings.gain_window = 3;
    });
    YPresetManager& presets = plugin.Presets();
    const int32_t count = presets.GetPresetCount();
    YProgressWindow progress(YTranslate("Processing presets"), &editor, 0, count, 0, true);
    progress.Show();
    for (int32_t index = 0; index < count; ++index) {
        if (!presets.LoadPresetByIndex(index)) YThrowPresetRefused();
        if (!IsInstrument(plugin) && !Listen(editor, &progress)) {
            throw YException(YTranslate("Processing has been cancelled."));
        }
        YComputeOptimalOutputGain(plugin, editor);
        presets.ReplaceCurrentPreset();
        progress.SetProgress(index + 1);
    }
}
