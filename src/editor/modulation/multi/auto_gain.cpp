#include "editor/modulation/multi/auto_gain.h"

#include "controls/prompts/override_cursor.h"
#include "controls/prompts/progress_window.h"
#include "gui/windows.h"
#include "modulation/multi/multi_parameter.h"

namespace {

constexpr int32_t kStepTime = 100;  // ms
constexpr int32_t kStepsPerBank = 40;

}  // namespace

void YFindBankGains(YControl& owner, YAudioPlugin& plugin, YMultiParameter& multi) {
    const int32_t steps = multi.GetOptions().BankCount * kStepsPerBank;
    const bool was_compensated = plugin.ProcessingSettings().gain_compensation;
    const auto compensate = [&plugin](bool on) {
        plugin.ChangeProcessing([on](YProcessingSettings& settings) { settings.gain_compensation = on; });
    };
    const YWeak alive(&owner);
    const YBusyCursor busy;
    YProgressWindow progress(YTranslate("Computing optimal output gain using AGC"), &owner, 0, steps, 0, true);

    int32_t step = 0;
    YTimer timer([&] {
        if (!alive || progress.IsCancelled() || step == steps) return progress.EndModal(YModalValue::Ok);
        if (++step % kStepsPerBank == 0) {
            const int32_t done = step / kStepsPerBank;
            if (const double gain = plugin.CompensationGain(); gain > 0) plugin.AdjustOutputGain(gain);
            multi.SaveBank(done - 1);
            if (step < steps) multi.LoadBank(done);
        }
        progress.SetProgress(step);
    });

    compensate(true);
    multi.LoadBank(0);
    timer.Start(kStepTime);
    progress.ShowModal(&owner);
    timer.Stop();
    compensate(was_compensated);
}
