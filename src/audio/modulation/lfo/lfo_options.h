#pragma once

#include "audio/modulation/lfo/midi_reset.h"
#include "audio/modulation/modes.h"
#include "base/presets/preset_info.h"

// A modulator's switches and modes, which the host doesn't automate. A plain value.
struct YLFOOptions {
    static constexpr int32_t kSyncGroups = 4;

    YLFOMode Mode = YLFOMode::Normal;
    bool HiSpeed = false;  // ten times the frequency
    bool RestoreWhenDisabled = false;
    int32_t PhaseSyncGroup = 0;  // 1 to kSyncGroups: runs with the first modulator of that group
    bool AutomationR = false;    // plays "Automated value" instead of its own output
    bool AutomationW = false;    // records its output there
    YMIDIResetProcessor MIDIReset{};

    // Each mode's value may be projected: it is then taken as a phase, and the oscillator's value at that phase counts.
    YLFOFollowerMode FollowerMode = YLFOFollowerMode::Logarithmic;
    bool Maximize = false;  // the follower sees only whether the signal is above the threshold
    bool FollowerProject = false;

    YLFOEnvelopeMode TriggerSource = YLFOEnvelopeMode::Audio;
    YLFOEnvelopeAction ActionOn = YLFOEnvelopeAction::StartSingle, ActionOff = YLFOEnvelopeAction::StopSingle;
    bool EnvelopeProject = false;

    YLFORandomMode RandomMode = YLFORandomMode::Smooth;
    bool RandomProject = false;

    bool AutoTuneEnable = false;

    YPresetInfo current_preset = {};
};
