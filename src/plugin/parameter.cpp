/*
 * Carries normalised values from the host into the effect's description of a parameter. A change
 * that isn't quiet is also announced to the effect, while a quiet one is only stored.
 */
#include "plugin/parameter.h"

// info_ refers to an element of the effect's descriptions, so that element must stay in place
// while the adapter lives.
ParameterBase::ParameterBase(YAudioEffectPlugin& effect, int32_t effect_index, YString group_header)
    : YAutomationAdapter(1, effect.Info().descriptions[effect_index].order_key),
      effect_(effect),
      info_(effect.Info().descriptions[effect_index]),
      effect_index_(effect_index),
      group_header_(std::move(group_header)) {}

void ParameterBase::SetParameter(int32_t, double value, bool quiet) {
    const double new_value = info_.FromNormalised(value);
    if (quiet && info_.interpolating) {
        info_.interpolated = new_value;
        return;
    }
    info_.SetValue(new_value);
    if (quiet) return;
    effect_.ParameterChanged(effect_index_);
    if (info_.Has(kYParameterFullUpdate)) effect_.Info().full_update_pending = true;
}

void ParameterBase::SetParameterInterpolation(int32_t, bool on) {
    // The glide begins at the stored value, so nothing jumps before the first quiet value arrives.
    info_.interpolated = info_.value.Get();
    info_.interpolating = on;
}

YParameterKind ParameterBase::GetParameterType(int32_t) {
    switch (info_.type) {
        case YParameterType::Int:
            return YParameterKind::Integer;
        case YParameterType::Enum:
            return YParameterKind::Enumeration;
        case YParameterType::Bool:
        case YParameterType::Group:
            return YParameterKind::OnOff;
        default:
            return YParameterKind::Continuous;
    }
}
