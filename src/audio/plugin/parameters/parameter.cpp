/*
 * Turns the host's normalised values into values of a description and passes the news on. A set is
 * converted and stored as the value or the gliding value, and then OnSet tells the effect or
 * raises events, depending on the subclass.
 */
#include "audio/plugin/parameters/parameter.h"

void ParameterMainBase::SetParameter(int32_t, double value, bool quiet) {
    const double new_value = info_.FromNormalised(value);
    // During a glide a quiet set leaves the value alone, so GetParameter still reports the target.
    if (quiet && info_.interpolating) {
        info_.interpolated = new_value;
    } else {
        info_.SetValue(new_value);
    }
    OnSet(quiet);
}

void ParameterMainBase::SetParameterInterpolation(int32_t, bool on) {
    // Copied before the flag goes up, so that the effect never reads an old gliding value.
    info_.interpolated = info_.value.Get();
    info_.interpolating = on;
}

YParameterKind ParameterMainBase::GetParameterType(int32_t) {
    switch (info_.type) {
        case YParameterType::Int: return YParameterKind::Integer;
        case YParameterType::Enum: return YParameterKind::Enumeration;
        case YParameterType::Bool:
        case YParameterType::Group: return YParameterKind::OnOff;
        default: return YParameterKind::Continuous;
    }
}

void ParameterBase::OnSet(bool quiet) {
    if (quiet) return;
    effect_.ParameterChanged(effect_index_);
    if (info_.Has(kYParameterFullUpdate)) effect_.Info().full_update_pending = true;
    NeedUpdateEditor();
}

void ParameterBase::UpdateEditor() {
    if (const auto& update = effect_.Info().update_editor) update(effect_index_);
}

void ParameterBaseCustom::SetParameter(int32_t index, double value, bool quiet) {
    // NaN fails the comparison and becomes 0.
    ParameterMainBase::SetParameter(index, value > 0 ? std::min(value, 1.0) : 0, quiet);
}

void ParameterBaseCustom::OnSet(bool quiet) {
    if (!quiet) NeedUpdateEditor();
    OnChanged.Raise({.sender = this});
}
