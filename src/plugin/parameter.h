#pragma once

#include <cmath>

#include "plugin/automation.h"
#include "plugin/effect_protocol.h"

// The host's view of one parameter of the effect. Reads and writes its description; keeps nothing itself.
class ParameterBase final : public YAutomationAdapter {
public:
    // `group_header` is the group that the parameter stands under.
    ParameterBase(YAudioEffectPlugin& effect, int32_t effect_index, YString group_header);

    void SetParameter(int32_t, double value, bool quiet) override;
    double GetParameter(int32_t) override { return info_.ToNormalised(info_.GetValue()); }
    YString GetParameterName(int32_t) override { return info_.name; }
    YString GetName(int32_t) override { return YJoinWithDash(info_.GetFullName(), group_header_); }
    YString GetParameterValueName(int32_t) override { return info_.GetValueText(info_.GetValue()); }
    YString GetParameterValueNameFrom01(int32_t, double value) override {
        return info_.GetValueText(info_.FromNormalised(value));
    }
    double ParseParameterValueName(int32_t, const YString& text) override {
        const double value = info_.ParseValueText(text);
        return info_.ToNormalised(std::isnan(value) ? info_.GetValue() : value);  // a text without a value changes none
    }
    YParameterKind GetParameterType(int32_t) override;
    double GetParameterDefaultValue(int32_t) override { return info_.ToNormalised(info_.default_value); }
    bool IsParameterInterpolated(int32_t) override { return info_.Has(kYParameterInterpolated); }
    void SetParameterInterpolation(int32_t, bool on) override;

private:
    YAudioEffectPlugin& effect_;
    YParameterInfo& info_;
    int32_t effect_index_;
    YString group_header_;
};
