#include "audio/adapter/randomizer.h"

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"
#include "base/core/boundary.h"
#include "base/core/random.h"

void YRandomizer::Change(const std::function<void()>& work) {
    YGuardBoundary([&] {
        const YAudioPlugin::AutomationSuppressor suppressor(plugin_);
        plugin_.Reconfigure([&] {
            // A glide would go on over the random values.
            for (YMultiParameter& multi : plugin_.Modulation().MultiParameters()) multi.Arrive();
            work();
        });
    });
    plugin_.SendAllAutomationToHost();
}

void YRandomizer::RandomizeByModifiers(const Click& click) {
    const double amount = click.ctrl ? 0.1 : 1;
    if (click.easy_screen) {
        GenerateRandomSettingsForMultiParameters(amount);
    } else if (click.ctrl == click.alt) {
        GenerateRandomSettingsSmart(!click.ctrl);
    } else {
        GenerateRandomSettings(amount);
    }
}

void YRandomizer::GenerateRandomSettings(double amount) {
    Change([&] {
        plugin_.RandomizeParameters(amount);
        if (amount >= 1) plugin_.Modulation().RandomizeModulatorsAndArp();
    });
}

void YRandomizer::GenerateRandomSettingsSmart(bool with_full_pass) {
    // Not inside Change, for which the sound waits
    const auto presets = static_cast<uint32_t>(plugin_.Presets().GenerateRandomPreset());
    Change([&] {
        if (with_full_pass && (presets == 0 || YRandomGenerator::Next() % presets == 0)) plugin_.RandomizeParameters(1);
        plugin_.Effect().RandomizeSpecialItems();
        plugin_.Effect().RandomizeGroupPresets();
        plugin_.Modulation().RandomizeModulatorsAndArp();
    });
}

void YRandomizer::GenerateRandomSettingsForMultiParameters(double amount) {
    Change([&] {
        for (YMultiParameter& multi : plugin_.Modulation().MultiParameters()) {
            if (!multi.IsInUse()) continue;
            multi.ValueInfo.Randomize(amount, true);
            multi.Arrive();
        }
    });
}

void YRandomizer::RandomizeBank(YMultiParameter& multi, int32_t bank, const Click& click) {
    YXMLItem before;
    plugin_.StorePreset(before);
    const auto restore_modulation = plugin_.Modulation().Remember();
    YMultiParameterSettings own = multi.CopySettings();

    YGuardBoundary([&] {  // after a failure the bank is what it was
        RandomizeByModifiers(click);
        YMultiParameterSettings standing = own;  // a preset may have given it other targets
        standing.Position = standing.Value;      // else it would save the bank that it glides to
        multi.AssignSettings(std::move(standing));
        multi.SaveBank(bank);
        own.targets = multi.targets.CopyTargets();
    });

    plugin_.LoadPreset(before, kYLargestSettings);
    restore_modulation();
    multi.AssignSettings(std::move(own));
    multi.LoadBank(bank);
}
