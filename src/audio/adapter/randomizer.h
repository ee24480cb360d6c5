#pragma once

#include <cstdint>
#include <functional>

class YAudioEffectPluginToAudioPluginAdapter;
class YMultiParameter;

// The user's commands that give a plug-in random settings. The host is told afterwards. Never with a lock held.
class YRandomizer {
public:
    // How the command was given.
    struct Click {
        bool ctrl = false;         // only a little
        bool alt = false;          // without the presets
        bool easy_screen = false;  // the user sees the multiparameters of an active preset, and nothing else
    };

    explicit YRandomizer(YAudioEffectPluginToAudioPluginAdapter& plugin) : plugin_(plugin) {}

    void RandomizeByModifiers(const Click& click);
    // Fills one bank with its targets' random values and goes to it; all other settings stay.
    void RandomizeBank(YMultiParameter& multi, int32_t bank, const Click& click);

    // An amount moves values by up to this part of their range; 1 ignores the old ones.
    void GenerateRandomSettings(double amount);
    void GenerateRandomSettingsForMultiParameters(double amount);
    // Mixes presets at random. With the full pass all parameters get random values instead: now and then, and always
    // where there are no presets.
    void GenerateRandomSettingsSmart(bool with_full_pass);

private:
    void Change(const std::function<void()>& work);

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
};
