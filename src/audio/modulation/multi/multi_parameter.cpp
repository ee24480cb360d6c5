#include "audio/modulation/multi/multi_parameter.h"

#include <algorithm>
#include <cmath>

#include "audio/plugin/parameters/parameter.h"

namespace {

using Settings = YMultiParameterSettings;

constexpr double kRounding = 1e-10;  // a glide may end this far from its value
constexpr double kNoTime = 1e-20;
constexpr double kShortestSwitch = 1e-3;  // samples; a time of 0 would be a divisor

void DescribeTime(YParameterInfo& info, const YString& name, double longest, double default_value) {
    info.SetFloat(name, {}, {}, 0, longest, default_value, {}, &kYMillisecondsText);
    info.curve = YParameterCurve::Square;
    info.flags &= ~kYParameterRandomisable;
}

}  // namespace

class YMultiParameter::ValueParameter final : public ParameterBaseCustom {
public:
    explicit ValueParameter(YMultiParameter& owner) : ParameterBaseCustom(owner.ValueInfo, {}), owner_(owner) {}

    double GetParameterDefaultValue(int32_t) override { return owner_.default_value_; }
    YString GetParameterValueName(int32_t) override { return owner_.GetValueText(); }
    YString GetParameterValueNameFrom01(int32_t, double value) override { return owner_.FormatValue(value); }
    double ParseParameterValueName(int32_t, const YString& text) override {
        return owner_.ParseValue(text).value_or(owner_.GetValue());
    }

private:
    YMultiParameter& owner_;
};

YMultiParameter::YMultiParameter(YAudioPlugin& plugin, int32_t index)
    : targets(plugin, TargetList::Release::Leave), plugin_(plugin) {
    const YString group = "MultiParameter " + YString::FromInt(index + 1);
    ValueInfo.SetFloat(group, {}, {}, 0, 1, options_.DefaultValue);
    ValueInfo.flags &= ~kYParameterRandomisable;
    DescribeTime(SwitchTimeInfo, "Switch time", Settings::kLongestSwitchTime, Settings::kDefaultSwitchTime);
    DescribeTime(SpeedInfo, "Speed", Settings::kSlowestSpeed, Settings::kDefaultSpeed);

    auto& value = plugin.AddParameters(std::make_unique<ValueParameter>(*this));
    value.OnChanged.AddHandler<&YMultiParameter::ApplyValue>(*this);
    value.ForwardEditorUpdates(OnEditorUpdate);
    targets.CreateRangeParameters(group, {kYOrderMultiParameter, kYOrderMultiParameter, kYOrderMultiParameter}, false);
    targets.OnEditorUpdate.AddForwardTo(OnEditorUpdate);
    plugin.CreateCustomParameter(SwitchTimeInfo, group, kYOrderMultiParameter).ForwardEditorUpdates(OnEditorUpdate);
    plugin.CreateCustomParameter(SpeedInfo, group, kYOrderMultiParameterSpeed).ForwardEditorUpdates(OnEditorUpdate);
}

// --- movement ---

void YMultiParameter::Prepare(double sample_rate) {
    sample_rate_ = sample_rate;
    if (!awaits_first_block_) EndGlide();
}

void YMultiParameter::Arrive() {
    const YLockGuard lock(plugin_.ProcessingLock());
    PollSwitch();  // the next block would start what the host has asked for
    if (switch_direction_ != 0) {
        position_ = IsSwitchedOn();
        switch_direction_ = 0;
        ApplyValue();
    }
    EndGlide();
}

void YMultiParameter::EndGlide() {
    const YLockGuard lock(plugin_.ProcessingLock());
    if (options_.IsSwitch() || HasArrived()) return;  // the user may have moved the targets since
    position_ = GetValue();
    ApplyValue();
}

bool YMultiParameter::HasArrived() const { return std::fabs(position_ - GetValue()) < kRounding; }

bool YMultiParameter::IsMoving() {
    return (options_.IsSwitch() ? switch_direction_ != 0 : !HasArrived()) && !targets.IsLearning() && IsInUse();
}

void YMultiParameter::PollSwitch() {
    if (!options_.IsSwitch()) return;
    if (IsSwitchedOn() != (GetValue() >= 0.5)) {
        StartSwitch();
    } else if (switch_direction_ == 0) {
        HeadForValue();
    }
}

bool YMultiParameter::IsSwitchedOn() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    const bool heading_on = switch_direction_ != 0 ? switch_direction_ > 0 : position_ >= 0.5;
    return options_.Mode == YMultiParameterMode::Switch && heading_on;
}

// Starts a movement or turns it round; a trigger only ever starts upwards.
bool YMultiParameter::StartSwitch() {
    if (!options_.IsSwitch()) return false;
    const bool rising = switch_direction_ != 0 ? switch_direction_ < 0 : position_ < 0.5;
    const bool trigger = options_.Mode == YMultiParameterMode::Trigger;
    switch_direction_ = rising || trigger ? 1 : -1;
    const bool on = rising && !trigger;
    ValueInfo.value = on;
    ValueInfo.parameter->NeedUpdateEditor();
    return on;
}

void YMultiParameter::RunSwitch(int32_t samples) {
    const double position =
        position_ + switch_direction_ * samples / std::max(SwitchTimeInfo.value * sample_rate_, kShortestSwitch);
    if (position < 0) switch_direction_ = 0;
    if (position > 1) switch_direction_ = options_.Mode == YMultiParameterMode::Trigger ? -1 : 0;
    position_ = std::clamp(position, 0.0, 1.0);
}

void YMultiParameter::HeadForValue() {
    switch_direction_ = 0;
    if (!options_.IsSwitch() || (HasArrived() && IsInUse())) return;
    const double end = options_.EndPosition(GetValue());
    if (end != position_) switch_direction_ = end > position_ ? 1 : -1;
}

void YMultiParameter::Advance(int32_t samples) {
    awaits_first_block_ = false;
    if (targets.IsLearning()) return;
    PollSwitch();  // a controller may have moved the value since the block began
    if (switch_direction_ != 0) {
        RunSwitch(samples);
    } else if (!options_.IsSwitch() && !HasArrived()) {
        const double step = samples / std::max(SpeedInfo.value * sample_rate_, 1.0);
        position_ += std::clamp(GetValue() - position_, -step, step);
        ValueInfo.parameter->NeedUpdateEditor();
    } else {
        return;
    }
    ApplyValue();
}

void YMultiParameter::ApplyValue() {
    const YLockGuard lock(plugin_.ProcessingLock());
    if (targets.IsLearning() || applying_) return;
    applying_ = true;
    if (!options_.IsSwitch() && (HasArrived() || SpeedInfo.value < kNoTime)) position_ = GetValue();
    if (options_.Mode == YMultiParameterMode::Banks) {
        for (const YMultiParameterTarget& target : targets.Playing()) {
            if (!target.ParameterEnabled) continue;
            plugin_.DriveParameter(target.ParameterIndex, target.ReadBanks(position_, options_.BankCount));
        }
    } else {
        targets.Drive(position_);
    }
    applying_ = false;
}

void YMultiParameter::SetValue(double value) {
    ValueInfo.parameter->SetParameter(0, value, false);
    ValueInfo.parameter->SendAllAutomation();
}

bool YMultiParameter::ToggleSwitch() {
    const bool on = [this] {
        const YLockGuard lock(plugin_.ProcessingLock());
        return StartSwitch();
    }();
    ValueInfo.parameter->SendAllAutomation();
    return on;
}

// --- settings ---

YMultiParameterOptions YMultiParameter::GetOptions() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return options_;
}

void YMultiParameter::SetOptions(YMultiParameterOptions options) {
    options.BankCount = std::clamp(options.BankCount, options.kMinBanks, YMultiParameterTarget::kMaxBanks);
    const YLockGuard lock(plugin_.ProcessingLock());
    const bool changes_mode = options.Mode != options_.Mode;
    std::swap(options_, options);
    if (changes_mode) {
        const bool would_start = options_.Mode == YMultiParameterMode::Trigger && GetValue() >= 0.5;
        if (would_start) ValueInfo.value = 0;
        HeadForValue();
    }
    default_value_ = options_.DefaultValue;
    OnEditorUpdate.PostOnce({});
}

YMultiParameterSettings YMultiParameter::CopySettings() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return {options_, GetValue(), position_, SpeedInfo.value, SwitchTimeInfo.value, targets.CopyTargets()};
}

void YMultiParameter::AssignSettings(YMultiParameterSettings settings) {
    const YLockGuard lock(plugin_.ProcessingLock());
    SetOptions(std::move(settings.options));
    ValueInfo.value = settings.Value;
    SpeedInfo.value = settings.Speed;
    SwitchTimeInfo.value = settings.SwitchTime;
    targets.Assign(std::move(settings.targets));
    position_ = settings.Position;
    awaits_first_block_ = !options_.IsSwitch() && !HasArrived();
    HeadForValue();
}

void YMultiParameter::ResetSettings() {
    const YLockGuard lock(plugin_.ProcessingLock());
    targets.Reset();
    Settings settings;
    settings.targets = targets.CopyTargets();
    AssignSettings(std::move(settings));
}

void YMultiParameter::StoreSettings(const YStoreContext& context) {
    Settings settings = CopySettings();
    settings.Store(context, plugin_);
    if (!context.store) AssignSettings(std::move(settings));
}

void YMultiParameter::LoadPreset(YXMLItem& preset) {
    Settings settings = CopySettings();
    settings.Store(YStoreContext::Loading(*preset.GetOrAddSubItem("Data")), plugin_);
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        if (!settings.options.IsSwitch()) settings.Position = position_;
        AssignSettings(std::move(settings));
    }
    plugin_.ReportValuesChanged();
}

YPresetOwner YMultiParameter::MakePresetOwner() {
    YPresetOwner owner = YPresetOwner::Of(*this);
    owner.current = &options_.current_preset;
    owner.current_lock = &plugin_.ProcessingLock();
    return owner;
}
