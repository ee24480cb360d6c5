#pragma once

#include <array>
#include <atomic>

#include "audio/plugin/parameters/parameter_info.h"
#include "base/core/events/event.h"
#include "base/streams/xml/storable.h"

class YAudioPlugin;

// Lets the host's automation and one MIDI controller ask for the previous or the next preset. The audio thread only
// counts the steps; the tick tells whoever keeps the presets.
class YPresetSteps : public YEventTarget {
public:
    explicit YPresetSteps(YAudioPlugin& plugin);  // adds the two triggers to the host's list
    ~YPresetSteps() override { StopEvents(); }

    // --- the audio thread ---
    void PollTriggers(int32_t samples);  // once a block, at the processing rate
    // A value that enters the lowest third steps back, one that enters the highest third forwards.
    void ApplyPresetStepController(int32_t channel, int32_t number, double value);
    void ApplyNote(int32_t channel, int32_t source);  // only ever forwards

    // Both ways. It is part of projects alone: a preset's load lets the player step on at once.
    void StoreController(const YStoreContext& context);

    YShared<bool> Enabled = false;
    YShared<int32_t> Controller = 0;  // its number, or a YControllerSource
    YShared<int32_t> Channel = 0;     // 1 to 16; 0: all

    YEvent<YOnItemParams<int32_t>> OnPresetTrigger;  // on the tick: go on by so many presets; below 0 back

private:
    struct Trigger {
        YParameterInfo info;
        int32_t step;
        bool high = false;
    };

    bool IsResting() const { return rest_ > 0; }
    bool Hears(int32_t channel, int32_t number) const;
    void PostPresetTrigger(int32_t step);

    YAudioPlugin& plugin_;
    std::array<Trigger, 2> triggers_ = {{{{}, -1}, {{}, 1}}};
    double last_value_ = 0;
    // Hosts that have loaded a project, or made an instance for one, then set their copies of all parameters, and send
    // the controllers' last values. That is no step, so the first block at least only sees where these stand.
    static constexpr double kRestAfterLoad = 0.1;  // seconds of audio
    double rest_ = kRestAfterLoad;                 // what is left of it
    std::atomic<int32_t> waiting_steps_ = 0;
    YEvent<YOnNotifyParams> steps_wait_;
};
