#include "plugin/parameter.h"

ParameterBase::ParameterBase(YAudioPlugin& plugin, YPlugin& effect, int32_t effect_index, YString group_header)
    : effect_(effect),
      info_(effect.Info().descriptions[effect_index]),
      effect_index_(effect_index),
      group_header_(std::move(group_header)) {
    plugin_ = &plugin;
    order_key_ = info_.order_key;
}

void ParameterBase::SetParameter(int32_t, double value, bool quiet) {
    const double new_value = info_.FromNormalised(value);
    if (quiet && info_.interpolating) {  // a step of a glide: the value itself is already where the glide leads
        info_.interpolated = new_value;
        return;
    }
    info_.SetValue(new_value);
    if (quiet) return;
    effect_.ParameterChanged(effect_index_);
    if (info_.Has(kYParameterFullUpdate)) effect_.Info().full_update_pending = true;
    NeedUpdateEditor();
}

void ParameterBase::SetParameterInterpolation(int32_t, bool on) {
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
