#include "audio/modulation/midi/controllers.h"

#include <cmath>

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/parameters/stored_description.h"

namespace {

YString Numbered(const YString& name, int32_t index) { return name + " " + YString::FromInt(index + 1) + " "; }

}  // namespace

YControllerBase::YControllerBase(YAudioPlugin& plugin, const YString& prefix) : plugin_(plugin) {
    DescribeSwitch(Enabled, prefix + "Enabled");
    Describe(Value, prefix + "Value", 0);
    Describe(MaxValue, prefix + "MaxValue", 1);
}

void YControllerBase::Describe(YParameterInfo& info, const YString& name, double default_value) {
    info.SetFloat(name, {}, {}, 0, 1, default_value, {}, &kYPercentText);
    info.flags &= ~kYParameterRandomisable;
}

void YControllerBase::DescribeSwitch(YParameterInfo& info, const YString& name) {
    info.SetBool(name, {}, {});
    info.flags &= ~kYParameterRandomisable;
}

YString YControllerBase::GetParameterName() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return parameter_name_;
}

void YControllerBase::SetParameterName(YString name) {
    const int32_t index = plugin_.FindParameterByName(YString(name), &name);
    const YLockGuard lock(plugin_.ProcessingLock());
    std::swap(parameter_name_, name);
    parameter_index_ = index;
}

void YControllerBase::StoreCommonSettings(const YStoreContext& context, double missing_max_value) {
    YStoreDescription(context, "Enabled", Enabled);
    if (context.store) {
        context.item->SetAttribute("ParameterName", GetParameterName());
    } else {
        SetParameterName(context.item->GetAttribute("ParameterName"));
    }
    YStoreDescription(context, "Value", Value);
    YStoreDescription(context, "MaxValue", MaxValue, missing_max_value);
    YStoreLimited(context, "Channel", Channel, 0, 0, 16);
}

// --- controllers ---

YMIDIController::YMIDIController(YAudioPlugin& plugin, int32_t index)
    : YControllerBase(plugin, Numbered("Controller", index)) {
    Describe(Range, Numbered("Controller", index) + "Range", 1);
    DescribeSwitch(Invert, Numbered("Controller", index) + "Invert");
}

double YMIDIController::ComputeValue(double received) const {
    return GetRange().MapToTarget(2 * received - 1, Invert.value != 0);
}

void YMIDIController::Assign(const YString& parameter_name) {
    SetParameterName(parameter_name);
    Value.value = Invert.value = 0;
    MaxValue.value = 1;
    RangeMode = YRangeMode::Interval;
    Channel = 0;
    Controller = 1;
}

// What a missing "MaxValue" and "FullRange" mean differs from a new controller's values; projects rely on it.
void YMIDIController::StoreSettings(const YStoreContext& context) {
    StoreCommonSettings(context, 0);
    YStoreDescription(context, "Range", Range);
    YStoreLimited(context, "Controller", Controller, 1, 0, kYNoteOnVelocity);
    YRangeMode mode = RangeMode;
    YStoreRangeMode(context, mode, YRangeMode::UpOnly);
    if (!context.store) RangeMode = mode;
    YStoreDescription(context, "Invert", Invert);
}

// --- note controllers ---

YNoteController::YNoteController(YAudioPlugin& plugin, int32_t index)
    : YControllerBase(plugin, Numbered("Note controller", index)) {}

double YNoteController::ComputeTrackedValue(int32_t note, double bend) const {
    const double frequency = 440 * std::exp2((note + bend - 57) / 12);  // an octave above the usual tuning
    const double part =
        Mode == YNoteControllerMode::Logarithmic ? std::log10(frequency / 20) / 3 : (frequency - 20) / 19980;
    return Value.value + (MaxValue.value - Value.value) * part;
}

std::optional<double> YNoteController::ComputeSwitchedValue(int32_t note, bool on, double present) const {
    using M = YNoteControllerMode;
    const YNoteControllerMode mode = Mode;
    const bool all_octaves = mode == M::OnOffAllOctaves || mode == M::SwitchAllOctaves;
    const bool follows_key = mode == M::OnOff || mode == M::OnOffAllOctaves;
    const bool is_its_note = all_octaves ? note % 12 == Note % 12 : note == Note;
    if (!is_its_note || (!on && !follows_key)) return std::nullopt;
    const bool high = follows_key ? on : present < 0.5;
    return double{(high ? MaxValue : Value).value};
}

void YNoteController::StoreSettings(const YStoreContext& context) {
    StoreCommonSettings(context, 1);
    YStoreName(context, "Mode", Mode, kYNoteControllerModeNames, YNoteControllerMode::Logarithmic);
    if (!context.store && context.item->HasAttribute("Logarithmic")) {  // from before there were modes
        const bool logarithmic = context.item->GetCachedAttribute().ToInteger() != 0;
        Mode = logarithmic ? YNoteControllerMode::Logarithmic : YNoteControllerMode::Linear;
    }
    YStoreLimited(context, "Note", Note, 48, 0, 127);
}
