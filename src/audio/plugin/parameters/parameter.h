#pragma once

#include <cmath>

#include "audio/plugin/effect/effect_protocol.h"
#include "audio/plugin/parameters/automation.h"
#include "base/core/events/event.h"

// The host's view of one described parameter. Reads and writes the description, which stays its owner's; keeps no value
// itself.
class ParameterMainBase : public YAutomationAdapter {
public:
    void SetParameter(int32_t, double value, bool quiet) override;
    double GetParameter(int32_t) override { return info_.ToNormalised(info_.GetValue()); }
    YString GetParameterName(int32_t) override { return info_.name; }
    YString GetName(int32_t) override { return group_; }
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
    bool IsRandomizable() override { return info_.Has(kYParameterRandomisable); }

protected:
    // The host sees the parameter in the group "identifier - full name - group header", without those that are empty.
    ParameterMainBase(YParameterInfo& info, const YString& identifier, const YString& group_header)
        : YAutomationAdapter(1, info.order_key),
          info_(info),
          group_(YJoinWithDash(YJoinWithDash(identifier, info.GetFullName()), group_header)) {
        info.parameter = this;
    }

    virtual void OnSet(bool quiet) = 0;  // a new value is there

    YParameterInfo& info_;

private:
    YString group_;
};

// A parameter of the effect, which is told when it changes.
class ParameterBase final : public ParameterMainBase {
public:
    // `group_header` is the group that the parameter stands under.
    ParameterBase(YAudioEffectPlugin& effect, int32_t effect_index, const YString& group_header)
        : ParameterMainBase(effect.Info().Description(effect_index), {}, group_header),
          effect_(effect),
          effect_index_(effect_index) {}

    void Randomize(double amount) override { info_.Randomize(amount); }
    void UpdateEditor() override;

private:
    void OnSet(bool quiet) override;

    YAudioEffectPlugin& effect_;
    int32_t effect_index_;
};

// A parameter that the plug-in itself offers beside those of its effect.
class ParameterBaseCustom : public ParameterMainBase, public YEventTarget {
public:
    ParameterBaseCustom(YParameterInfo& info, const YString& identifier) : ParameterMainBase(info, identifier, {}) {}

    void SetParameter(int32_t index, double value, bool quiet) override;  // within its range, whatever the host sends

    YEvent<YOnNotifyParams> OnChanged;       // with each value, quiet ones too, on the thread that sets it
    YEvent<YOnNotifyParams> OnEditorUpdate;  // for controls that show it: after other values, at a tick

    // Posts this event instead of OnEditorUpdate, so that many parameters can share one. It must outlive the parameter.
    void ForwardEditorUpdates(YEvent<YOnNotifyParams>& event) { editor_update_ = &event; }
    void UpdateEditor() override { editor_update_->PostOnce({.sender = this}); }

private:
    void OnSet(bool quiet) override;

    YEvent<YOnNotifyParams>* editor_update_ = &OnEditorUpdate;
};
