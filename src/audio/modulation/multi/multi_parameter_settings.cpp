#include "audio/modulation/multi/multi_parameter_settings.h"

#include <algorithm>

#include "audio/modulation/targets/target_list.h"
#include "base/streams/xml/store_limited.h"

double YMultiParameterOptions::EndPosition(double value) const {
    if (Mode == YMultiParameterMode::Trigger) return 0;
    if (Mode == YMultiParameterMode::Switch) return value >= 0.5;
    return value;
}

void YMultiParameterSettings::Store(const YStoreContext& context, YAudioPlugin& plugin) {
    YStoreText(context, "Name", options.Name);
    YStoreFlag(context, "Enabled", options.Enabled, false);
    YStoreText(context, "Group", options.Group);
    YStoreText(context, "Information", options.Information);
    YStoreFlag(context, "GUISize", options.GUISize, true);
    YStoreFlag(context, "GUISameRow", options.GUISameRow, false);
    YStoreName(context, "Mode", options.Mode, kYMultiParameterModeNames, YMultiParameterMode::Normal);
    YStoreName(context, "ValueMode", options.ValueMode, kYMultiParameterValueModeNames,
               YMultiParameterValueMode::Percents);
    YStoreLimited(context, "SwitchTime", SwitchTime, kDefaultSwitchTime, 0, kLongestSwitchTime);
    YStoreLimited(context, "Speed", Speed, kDefaultSpeed, 0, kSlowestSpeed);
    YStoreAlwaysLimited(context, "Value", Value, 0.0, 1.0);
    const double end = options.EndPosition(Value);
    YStoreLimited(context, "Position", Position, end, 0, 1);
    // A switch or trigger that stands at its value rests there: older projects have no goal.
    YStoreLimited(context, "Goal", Goal, Position == Value ? Value : end, 0, 1);
    YStoreLimited(context, "DefaultValue", options.DefaultValue, 0.5, 0, 1);
    options.current_preset.Store(context);
    YStoreLimited(context, "BankCount", options.BankCount, 4, options.kMinBanks, YMultiParameterTarget::kMaxBanks);
    // What is the same in all banks belongs to them too.
    const bool has_banks = context.store && std::ranges::any_of(targets, &YMultiParameterTarget::HasBanks);
    const YMultiParameterMode mode = has_banks ? YMultiParameterMode::Banks : options.Mode;
    YParameterToEditContainer<YMultiParameterTarget>::StoreTargets(
        context, targets, [&](YMultiParameterTarget& target, const YStoreContext& its) {
            target.StoreSettings(its, plugin, mode, options.BankCount);
        });
}
