#include "editor/modulation/multi/auto_gain.h"

#include <algorithm>

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/multi/multi_parameter.h"
#include "editor/panels/gain_listening.h"
#include "ui/gui/windows.h"

// Else they would lose what is found for them.
static void EnsureBanksKeepTheGain(YAudioEffectPluginToAudioPluginAdapter& plugin,
                                   YMultiParameter::TargetList& targets) {
    const int32_t gain = plugin.OutputGainIndex();
    const auto present = targets.CopyTargets();
    const auto found = std::ranges::find(present, gain, &YMultiParameterTarget::ParameterIndex);
    const auto index = static_cast<int32_t>(found - present.begin());
    if (found == present.end()) targets.AddTarget(index, gain);
    targets.Edit(index, [](YMultiParameterTarget& target) { target.ParameterEnabled = true; });
}

void YFindBankGains(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, YMultiParameter& multi) {
    if (!YCanListen(plugin, owner)) return;
    EnsureBanksKeepTheGain(plugin, multi.targets);
    const int32_t banks = multi.GetOptions().BankCount;
    const YBusyCursor busy;
    const auto play = [&](int32_t bank) {
        multi.LoadBank(bank);
        plugin.Reconfigure([&] { multi.Arrive(); });  // else a slow glide would be heard first
        plugin.ListenAnew();
    };
    play(0);
    YListenToAGC(owner, plugin, banks, [&](int32_t bank) {
        YTakeOverCompensation(plugin);
        multi.SaveBank(bank);
        if (bank + 1 < banks) play(bank + 1);
    });
}
