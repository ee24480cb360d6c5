#pragma once

#include <vector>

#include "audio/modulation/multi/multi_parameter_target.h"
#include "base/presets/preset_info.h"

// What of a multiparameter the host doesn't automate.
struct YMultiParameterOptions {
    static constexpr int32_t kMinBanks = 2;

    bool IsSwitch() const { return Mode == YMultiParameterMode::Switch || Mode == YMultiParameterMode::Trigger; }
    double EndPosition(double value) const;  // where a value leads the targets

    YMultiParameterMode Mode = YMultiParameterMode::Normal;
    YMultiParameterValueMode ValueMode = YMultiParameterValueMode::Percents;
    int32_t BankCount = 4;
    double DefaultValue = 0.5;
    bool Enabled = false;  // only stored

    YString Name;
    YPresetInfo current_preset;
    // Of its control on the easy screen
    YString Group, Information;
    bool GUISize = true;  // a big one
    bool GUISameRow = false;
};

// All that a project keeps of a multiparameter; a plain value.
struct YMultiParameterSettings {
    static constexpr double kDefaultSpeed = 0.2, kSlowestSpeed = 10;
    static constexpr double kDefaultSwitchTime = 1, kLongestSwitchTime = 60;

    void Store(const YStoreContext& context, YAudioPlugin& plugin);  // both ways; throws for damaged banks

    YMultiParameterOptions options;
    double Value = 0.5;
    double Goal = 0.5;             // where the targets come to rest: another mode may have left them in between
    double Position = 0.5;         // that they have reached on their way there
    double Speed = kDefaultSpeed;  // seconds for a glide from 0 to 1
    double SwitchTime = kDefaultSwitchTime;  // the same for a switch
    std::vector<YMultiParameterTarget> targets;
};
