#include "audio/modulation/multi/multi_parameter.h"

#include <algorithm>
#include <cmath>

#include "audio/plugin/parameters/parameter.h"

namespace {

using Settings = YMultiParameterSettings;

constexpr double kNoTime = 1e-20;
constexpr double kShortestWay = 1e-3;  // samples; a time of 0 would be a divisor

void DescribeTime(YParameterInfo& info, const YString& name, double longest, double default_value) {
    info.SetFloat(name, {}, {}, 0, longest, default_value, {}, &kYMillisecondsText);
    info.curve = YParameterCurve::Square;
    info.flags &= ~kYParameterRandomisable;
}

}  // namespace

class YMultiParameter::ValueParameter final : public ParameterBaseCustom {
public:
    explicit ValueParameter(YMultiParameter& owner) : ParameterBaseCustom(owner.ValueInfo, {}), owner_(owner) {}

    // One that is among its own targets doesn't drive itself: it would never leave the place where they are.
    void SetParameter(int32_t index, double value, bool quiet) override {
        const YLockGuard lock(owner_.plugin_.ProcessingLock());
        if (!owner_.applying_) ParameterBaseCustom::SetParameter(index, value, quiet);
    }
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
    if (!options_.IsSwitch() && !awaits_first_block_) Arrive();
}

void YMultiParameter::Arrive() {
    const YLockGuard lock(plugin_.ProcessingLock());
    PollSwitch();               // the next block would start what the host has asked for
    if (!IsOnItsWay()) return;  // the user may have moved the targets since
    rising_ = false;
    position_ = goal_;
    ApplyValue();
}

bool YMultiParameter::IsMoving() { return IsOnItsWay() && !targets.IsLearning() && IsInUse(); }

void YMultiParameter::Place() {
    if (!targets.IsAssigned()) {
        position_.reset();
        rising_ = false;
    } else if (!position_) {
        position_ = goal_ = options_.EndPosition(goal_);
    }
}

void YMultiParameter::PollSwitch() {
    const double value = GetValue();
    const bool on = value >= 0.5;
    const bool is_news = value != goal_;  // a switch may rest at it, where another mode has left the targets
    switch (options_.Mode) {
        case YMultiParameterMode::Switch:
            if (is_news && goal_ != on) StartSwitch(on);
            break;
        case YMultiParameterMode::Trigger:
            if (on) StartSwitch(on);
            break;
        default:
            if (!is_news) break;
            Place();
            goal_ = value;
    }
}

bool YMultiParameter::IsSwitchedOn() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return options_.Mode == YMultiParameterMode::Switch && goal_ >= 0.5;
}

void YMultiParameter::StartSwitch(bool on) {
    Place();
    const bool trigger = options_.Mode == YMultiParameterMode::Trigger;
    rising_ = trigger && position_;
    goal_ = on && !trigger;
    ValueInfo.value = goal_;
    ValueInfo.parameter->NeedUpdateEditor();
}

void YMultiParameter::Advance(int32_t samples) {
    awaits_first_block_ = false;
    PollSwitch();  // a controller may have moved the value since the block began
    if (!IsMoving()) return;
    const double seconds = options_.IsSwitch() ? SwitchTimeInfo.value : SpeedInfo.value;
    const double step = samples / std::max(seconds * sample_rate_, kShortestWay);
    const double next = rising_ ? 1 : goal_;
    position_ = std::clamp(next, *position_ - step, *position_ + step);
    if (position_ == next) rising_ = false;
    if (!options_.IsSwitch()) ValueInfo.parameter->NeedUpdateEditor();
    ApplyValue();
}

void YMultiParameter::ApplyValue() {
    const YLockGuard lock(plugin_.ProcessingLock());
    if (targets.IsLearning() || held_) return;
    applying_ = true;
    Place();
    if (!options_.IsSwitch()) {
        goal_ = GetValue();
        if (position_ && SpeedInfo.value < kNoTime) position_ = goal_;
    }
    const double position = position_.value_or(goal_);
    if (options_.Mode == YMultiParameterMode::Banks) {
        for (const YMultiParameterTarget& target : targets.Playing()) {
            if (!target.ParameterEnabled) continue;
            plugin_.DriveParameter(target.ParameterIndex, target.ReadBanks(position, options_.BankCount));
        }
    } else {
        targets.Drive(position);
    }
    applying_ = false;
}

void YMultiParameter::Settle() {
    held_ = rising_ = false;
    if (options_.Mode != YMultiParameterMode::Trigger) {
        goal_ = GetValue();
    } else if (GetValue() >= 0.5) {
        ValueInfo.value = 0;  // nobody has pressed it
    }
    if (position_) position_ = goal_;
}

void YMultiParameter::SetValue(double value) {
    ValueInfo.parameter->SetParameter(0, value, false);
    ValueInfo.parameter->SendAllAutomation();
}

bool YMultiParameter::ToggleSwitch() {
    const bool on = [this] {
        const YLockGuard lock(plugin_.ProcessingLock());
        if (options_.IsSwitch()) StartSwitch(!IsSwitchedOn());
        return IsSwitchedOn();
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
    PollSwitch();
    const bool changes_mode = options.Mode != options_.Mode;
    std::swap(options_, options);
    if (changes_mode) {
        rising_ = false;
        ValueInfo.value = options_.Mode == YMultiParameterMode::Trigger ? 0 : goal_;
        const bool has_banks = std::ranges::any_of(targets.Playing(), &YMultiParameterTarget::HasBanks);
        if (options_.Mode == YMultiParameterMode::Banks && !has_banks) {
            for (YMultiParameterTarget& target : targets.Playing()) target.FillNewBanks(plugin_);
        }
    }
    default_value_ = options_.DefaultValue;
    OnEditorUpdate.PostOnce({});
}

YMultiParameterSettings YMultiParameter::CopySettings() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    const bool just_learned = IsInUse() && !position_;
    const double goal = just_learned ? options_.EndPosition(goal_) : goal_;
    return {.options = options_,
            .Value = rising_ ? 1 : GetValue(),
            .Goal = goal,
            .Position = position_.value_or(goal),
            .Speed = SpeedInfo.value,
            .SwitchTime = SwitchTimeInfo.value,
            .targets = targets.CopyLearned()};
}

void YMultiParameter::AssignSettings(YMultiParameterSettings settings) {
    const YLockGuard lock(plugin_.ProcessingLock());
    SetOptions(std::move(settings.options));
    ValueInfo.value = settings.Value;
    SpeedInfo.value = settings.Speed;
    SwitchTimeInfo.value = settings.SwitchTime;
    targets.Assign(std::move(settings.targets));
    position_ = settings.Position;
    goal_ = settings.Goal;
    rising_ = false;
    Place();
    PollSwitch();
    awaits_first_block_ = IsOnItsWay();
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
        Place();
        const double position = position_.value_or(goal_);
        AssignSettings(std::move(settings));
        position_ = position;
        ApplyValue();
    }
    plugin_.ReportValuesChanged();
}

YPresetOwner YMultiParameter::MakePresetOwner() {
    YPresetOwner owner = YPresetOwner::Of(*this);
    owner.current = &options_.current_preset;
    owner.current_lock = &plugin_.ProcessingLock();
    return owner;
}
