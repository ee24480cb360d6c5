#include "editor/panels/gain_listening.h"

#include "audio/adapter/effect_adapter.h"
#include "ui/controls/prompts/progress_window.h"

constexpr double kListeningWindow = YProcessingSettings::kLongestGainWindow;

void YSwitchAGCForListening(YAudioPlugin& plugin, bool on) {
    plugin.ChangeProcessing([on](YProcessingSettings& settings) {
        settings.gain_compensation = on;
        settings.gain_window = kListeningWindow;
    });
}

YBorrowedAGC::YBorrowedAGC(YAudioEffectPluginToAudioPluginAdapter& plugin)
    : plugin_(plugin), loads_(plugin.LoadCount()), usual_window_(plugin.ProcessingSettings().gain_window) {
    plugin_.ChangeProcessing([](YProcessingSettings& settings) {
        settings.gain_listening = true;
        settings.gain_window = kListeningWindow;
    });
}

YBorrowedAGC::~YBorrowedAGC() {
    plugin_.ChangeProcessing([this](YProcessingSettings& settings) {
        settings.gain_listening = false;
        settings.gain_window = usual_window_;
    });
}

bool YBorrowedAGC::HasSameSettings() const { return plugin_.LoadCount() == loads_; }

void YTakeOverCompensation(YAudioPlugin& plugin) {
    if (const double gain = plugin.CompensationGain(); gain > 0) plugin.SetOutputGain(gain);
}

bool YListenToAGC(YControl& owner, int32_t rounds, const std::function<void(int32_t round)>& after_round,
                  const YProgressWindow* batch) {
    constexpr int32_t kStepsPerRound = 40, kStepTime = 100;  // ms
    const int32_t steps = rounds * kStepsPerRound;
    const YWeak alive(&owner);
    YProgressWindow progress(YTranslate("Computing optimal output gain using AGC"), &owner, 0, steps, 0, true);
    int32_t step = 0;
    YTimer clock([&] {
        if (!alive || progress.IsCancelled() || (batch && batch->IsCancelled())) {
            return progress.EndModal(YModalValue::Cancel);
        }
        if (step == steps) return;  // a question over the window keeps it from returning
        if (++step % kStepsPerRound == 0 && after_round) after_round(step / kStepsPerRound - 1);
        if (step < steps) {
            progress.SetProgress(step);
        } else {
            progress.EndModal(YModalValue::Ok);
        }
    });
    clock.Start(kStepTime);
    return progress.ShowModal() == YModalValue::Ok;
}
