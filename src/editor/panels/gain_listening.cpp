#include "editor/panels/gain_listening.h"

#include <optional>

#include "audio/adapter/effect_adapter.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/progress_window.h"

YBorrowedAGC::YBorrowedAGC(YAudioEffectPluginToAudioPluginAdapter& plugin)
    : plugin_(plugin), loads_(plugin.LoadCount()) {
    plugin.ListenForGain(true);
}

YBorrowedAGC::~YBorrowedAGC() { plugin_.ListenForGain(false); }

bool YBorrowedAGC::HasSameSettings() const { return plugin_.LoadCount() == loads_; }

bool YCanListen(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& owner) {
    const YString obstacle = plugin.Effect().WhyNotHeard();
    if (obstacle.IsEmpty()) return true;
    YMessageDialogWindow::ShowInformation(obstacle, &owner);
    return false;
}

bool YTakeOverCompensation(YAudioPlugin& plugin) {
    const double gain = plugin.CompensationGain();
    return gain > 0 && plugin.SetOutputGain(gain);
}

bool YListenToAGC(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, int32_t rounds,
                  const std::function<void(int32_t round)>& after_round, const YProgressWindow* batch) {
    constexpr int32_t kStepsPerRound = 40, kStepTime = 100;  // ms
    const int32_t steps = rounds * kStepsPerRound;
    const YWeak alive(&owner);
    YProgressWindow progress(YTranslate("Computing optimal output gain using AGC"), &owner, 0, steps, 0, true);
    std::optional<YBorrowedAGC> agc(std::in_place, plugin);
    int32_t step = 0;
    // All that is heard or set happens here and not after ShowModal, which returns only once every dialog that came
    // later has closed, another instance's too.
    YTimer clock([&] {
        if (!agc || progress.IsAsking()) return;
        const bool cancelled = !alive || progress.IsCancelled() || (batch && batch->IsCancelled());
        if (!cancelled) {
            const bool ends_round = ++step % kStepsPerRound == 0;
            if (ends_round && agc->HasSameSettings()) after_round(step / kStepsPerRound - 1);
            if (step < steps) return progress.SetProgress(step);
        }
        agc.reset();
        progress.EndModal(cancelled ? YModalValue::Cancel : YModalValue::Ok);
    });
    clock.Start(kStepTime);
    return progress.ShowModal() == YModalValue::Ok;
}
