#include "audio/formats/shell/preset_morph.h"

#include <algorithm>
#include <cmath>

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/modulation/modulation.h"

namespace {

// A blend doesn't change which parameters a multiparameter drives. So its ranges mix only with those of a corner where it
// drives the same ones; any other corner takes over the live ranges, which then stay.
void KeepRanges(std::deque<YMultiParameter>& corner, const std::deque<YMultiParameter>& live) {
    constexpr auto kParameter = &YMultiParameterTarget::ParameterName;
    for (size_t i = 0; i < live.size(); ++i) {
        const std::vector<YMultiParameterTarget> targets = live[i].targets.CopyTargets();
        const bool same = std::ranges::equal(corner[i].targets.CopyTargets(), targets, {}, kParameter, kParameter);
        if (!same) corner[i].targets.Assign(targets);
    }
}

// Nor does a blend switch off what is played from MIDI, or change its range.
template <typename Controllers>
void KeepControllersInUse(Controllers& corner, Controllers& live) {
    for (size_t i = 0; i < live.size(); ++i) {
        if (!live[i].IsInUse()) continue;
        const auto kept = live[i].Descriptions(), replaced = corner[i].Descriptions();
        for (size_t j = 0; j < kept.size(); ++j) replaced[j]->value = kept[j]->value;
    }
}

}  // namespace

YPresetMorph::YPresetMorph(YKorvaneAudioEffectPlugin& plugin)
    : plugin_(plugin), values_(static_cast<size_t>(plugin.GetTotalParameterCount())) {
    if (const int32_t slot = plugin.CurrentSlot(); slot < kCorners) position_ = CornerOf(slot);
    const auto twin = plugin.MakeTwin();
    YMIDIControl &midi = plugin.Modulation().MIDI(), &twin_midi = twin->Modulation().MIDI();
    for (int32_t slot = 0; slot < kCorners; ++slot) {
        twin->SelectSlot(slot);
        std::ranges::for_each(twin->Modulation().MultiParameters(), &YMultiParameter::Arrive);
        KeepRanges(twin->Modulation().MultiParameters(), plugin.Modulation().MultiParameters());
        KeepControllersInUse(twin_midi.controllers, midi.controllers);
        KeepControllersInUse(twin_midi.note_controllers, midi.note_controllers);
        for (int32_t index = 0; auto& corners : values_) corners[slot] = twin->GetParameter(index++);
    }
    plugin.BeginTrial();
}

void YPresetMorph::MoveTo(Place place) {
    constexpr double kMinChange = 1e-5;
    if (!plugin_.IsTrial()) plugin_.BeginTrial();  // the host has selected another slot
    position_ = {std::clamp(place.x, 0.0, 1.0), std::clamp(place.y, 0.0, 1.0)};
    std::vector<int32_t> changed;
    changed.reserve(values_.size());
    std::deque<YMultiParameter>& multi_parameters = plugin_.Modulation().MultiParameters();
    plugin_.Reconfigure([&] {
        std::ranges::for_each(multi_parameters, &YMultiParameter::Hold);
        for (int32_t index = 0; index < std::ssize(values_); ++index) {
            const auto [a, b, c, d] = values_[index];
            const double value = std::lerp(std::lerp(a, c, position_.y), std::lerp(b, d, position_.y), position_.x);
            if (std::fabs(value - plugin_.GetParameter(index)) <= kMinChange) continue;
            plugin_.DriveParameter(index, value);
            changed.push_back(index);
        }
        std::ranges::for_each(multi_parameters, &YMultiParameter::Settle);
    });
    for (const int32_t index : changed) plugin_.SendAutomationToHost(index, plugin_.GetParameter(index));
}
