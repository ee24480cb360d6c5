#include "audio/modulation/targets/lfo_target.h"

#include "audio/plugin/audio_plugin.h"
#include "base/streams/xml/store_limited.h"

YLFOTarget::YLFOTarget() {
    Shape.AddBoundaryPoints(0, 1);
    ShapeCurve.Build(Shape);
}

double YLFOTarget::Map(double position, const YTargetRange& range) {
    return range.MapToTarget(2 * (ShapeEnabled ? ShapeCurve.GetValue(position) : position) - 1, Invert);
}

void YLFOTarget::SetParameter(int32_t index, YAudioPlugin& plugin) {
    ParameterIndex = index;
    ParameterName = plugin.GetParameterID(index);
    ValueBackup = plugin.GetParameter(index);
}

void YLFOTarget::SwitchTo(bool on) {
    ParameterEnabled = on;
    if (on) EnsureMovement();
}

bool YLFOTarget::ChooseRandomParameter(YAudioPlugin& plugin) {
    const int32_t index = plugin.PickRandomParameter(
        {"LFO", "MultiParameter", "Shape", "Synchronization", "MIDI controllers", "MIDI note controllers"});
    if (index >= 0) SetParameter(index, plugin);
    ParameterEnabled = true;
    return index >= 0;
}

bool YLFOTarget::ResolveParameterByName(YAudioPlugin& plugin) {
    ParameterIndex = plugin.FindParameterByName(ParameterName);
    if (ParameterIndex >= 0 && plugin.IsParameterAutomatable(ParameterIndex)) return true;
    SetParameter(0, plugin);
    return false;
}

void YLFOTarget::ExtendObservedRange(double value) {
    if (ObservedMin < 0) ObservedMin = ObservedMax = value;
    ObservedMin = std::min(ObservedMin, value);
    ObservedMax = std::max(ObservedMax, value);
}

void YLFOTarget::TakeObservedRange() {
    static_cast<YTargetRange&>(*this) = {ObservedMin, ObservedMax, ObservedMax - ObservedMin, YRangeMode::Interval};
}

// Some of what a missing attribute means differs from a new target's value; projects rely on it.
void YLFOTarget::StoreSettings(const YStoreContext& context, YAudioPlugin& plugin) {
    YStoreFlag(context, "ParameterEnabled", ParameterEnabled, true);
    if (!context.store) ParameterName = {};
    YStoreAlways(context, "ParameterName", ParameterName);
    if (!context.store) ParameterIndex = plugin.FindParameterByName(ParameterName);
    YStoreLimited(context, "Value", Value, 0.5, 0, 1);
    YStoreLimited(context, "MaxValue", MaxValue, 1.0, 0, 1);
    YStoreLimited(context, "Range", Range, 1.0, 0, 1);
    YStoreRangeMode(context, RangeMode, YRangeMode::UpAndDown);
    YStoreFlag(context, "Invert", Invert, false);
    YStoreFlag(context, "UseFirstRange", UseFirstRange, false);

    if (!context.store && !context.item->HasSubItem("Shape")) return;  // from before there were shapes
    YStoreFlag(context, "ShapeEnabled", ShapeEnabled, false);
    Shape.Store(YSubContext(context, "Shape"));
    if (!context.store) ShapeCurve.Build(Shape);
}

void YLFOTarget::StoreSettingsWithBackup(const YStoreContext& context, YAudioPlugin& plugin) {
    StoreSettings(context, plugin);
    YStoreLimited(context, "ValueBackup", ValueBackup, -1.0, -1, 1);
}
