#include "audio/modulation/midi/preset_steps.h"

#include "audio/modulation/midi/controllers.h"
#include "audio/plugin/audio_plugin.h"
#include "base/streams/xml/store_limited.h"

namespace {

constexpr double kLow = 1.0 / 3, kHigh = 2.0 / 3;

}  // namespace

YPresetSteps::YPresetSteps(YAudioPlugin& plugin) : plugin_(plugin) {
    for (Trigger& trigger : triggers_) {
        const YString name = trigger.step < 0 ? YString("Preset trigger - previous") : YString("Preset trigger - next");
        trigger.info.SetFloat(name, {}, {}, 0, 1, 0, {}, &kYPercentText);
        trigger.info.flags &= ~kYParameterRandomisable;
        plugin.CreateCustomParameter(trigger.info, {}, kYOrderMIDI);
    }
    steps_wait_.AddHandler(*this, [this] {
        plugin_.DoExpectedLoad([this] {
            if (const int32_t steps = waiting_steps_.exchange(0)) OnPresetTrigger.Raise({.item = steps});
        });
    });
}

void YPresetSteps::PollTriggers(int32_t samples) {
    for (Trigger& trigger : triggers_) {
        const bool was_high = std::exchange(trigger.high, trigger.info.value >= kHigh);
        if (trigger.high && !was_high && !IsResting()) PostPresetTrigger(trigger.step);
    }
    if (IsResting()) rest_ -= samples / plugin_.sample_rate;
}

bool YPresetSteps::Hears(int32_t channel, int32_t number) const {
    return Enabled && YIsOnChannel(Channel, channel) && Controller == number;
}

void YPresetSteps::ApplyPresetStepController(int32_t channel, int32_t number, double value) {
    if (!Hears(channel, number)) return;
    const double last = std::exchange(last_value_, value);
    if (IsResting()) return;
    if (last >= kLow && value < kLow) PostPresetTrigger(-1);
    if (last < kHigh && value >= kHigh) PostPresetTrigger(1);
}

void YPresetSteps::ApplyNote(int32_t channel, int32_t source) {
    if (Hears(channel, source)) PostPresetTrigger(1);
}

void YPresetSteps::PostPresetTrigger(int32_t step) {
    constexpr int32_t kMaxSteps = 16;  // between two ticks; more is a flood, not a player
    if (std::abs(waiting_steps_ + step) <= kMaxSteps) waiting_steps_ += step;
    plugin_.ExpectLoad();
    steps_wait_.PostOnce({});
}

void YPresetSteps::StoreController(const YStoreContext& context) {
    YStoreFlag(context, "Enabled", Enabled, false);
    YStoreLimited(context, "Controller", Controller, 0, 0, kYNoteOnVelocity);
    YStoreLimited(context, "Channel", Channel, 0, 0, 16);
    if (context.store) return;
    waiting_steps_ = 0;  // meant for what was there before
    rest_ = kRestAfterLoad;
}
