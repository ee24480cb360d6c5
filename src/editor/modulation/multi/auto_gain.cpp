#include "editor/modulation/multi/auto_gain.h"

#include "adapter/effect_adapter.h"
#include "editor/panels/gain_listening.h"
#include "gui/windows.h"
#include "modulation/multi/multi_parameter.h"

void YFindBankGains(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, YMultiParameter& multi) {
    const int32_t banks = multi.GetOptions().BankCount;
    const YProcessingSettings before = plugin.ProcessingSettings();
    const auto same_project = [&plugin, loads = plugin.LoadCount()] { return plugin.LoadCount() == loads; };
    const YBusyCursor busy;
    YSwitchAGC(plugin, true, kYListeningWindow);
    multi.LoadBank(0);
    YListenToAGC(owner, banks, [&](int32_t bank) {
        if (!same_project()) return;
        YTakeOverCompensation(plugin);
        multi.SaveBank(bank);
        if (bank + 1 < banks) multi.LoadBank(bank + 1);
    });
    plugin.ChangeProcessing([&](YProcessingSettings& settings) {
        if (same_project()) settings.gain_compensation = before.gain_compensation;
        settings.gain_window = before.gain_window;  // no project has it
    });
}
