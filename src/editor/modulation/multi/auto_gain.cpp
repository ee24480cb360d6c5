#include "editor/modulation/multi/auto_gain.h"

#include "editor/panels/gain_listening.h"
#include "gui/windows.h"
#include "modulation/multi/multi_parameter.h"

void YFindBankGains(YControl& owner, YAudioPlugin& plugin, YMultiParameter& multi) {
    const int32_t banks = multi.GetOptions().BankCount;
    const bool was_on = plugin.ProcessingSettings().gain_compensation;
    const YBusyCursor busy;
    YSwitchAGC(plugin, true);
    multi.LoadBank(0);
    YListenToAGC(owner, banks, [&](int32_t bank) {
        YTakeOverCompensation(plugin);
        multi.SaveBank(bank);
        if (bank + 1 < banks) multi.LoadBank(bank + 1);
    });
    YSwitchAGC(plugin, was_on);
}
