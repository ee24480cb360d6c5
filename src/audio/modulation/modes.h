#pragma once

#include <cstdint>

#include "base/core/text/name_index.h"

// The choices of modulators, multiparameters and note controllers, each with the names that projects store and editors
// show.

// Where a target's parameter swings while its modulator runs from one end to the other.
enum class YRangeMode : int32_t {
    UpAndDown,  // around the value, as far as the nearer end allows
    FullRange,  // the whole width, moved away from the ends
    UpOnly,
    DownOnly,
    Interval  // from the value to the maximum
};
inline constexpr YEnumNameIndex kYRangeModeNames("Up and down", "Full range", "Up only", "Down only", "Interval");

// What a modulator follows.
enum class YLFOMode : int32_t { Normal, Envelope, MIDIEnvelope, Random, Pitch };
inline constexpr YEnumNameIndex kYLFOModeNames("Normal", "Envelope", "MIDI Envelope", "Random", "Pitch");

enum class YLFOFollowerMode : int32_t { Linear, Squared, Logarithmic, Direct };  // from the level to the output
inline constexpr YEnumNameIndex kYLFOFollowerModeNames("Linear", "Squared", "Logarithmic", "Direct");

enum class YLFOEnvelopeMode : int32_t { MIDI, Audio };  // what triggers the envelope
inline constexpr YEnumNameIndex kYLFOEnvelopeModeNames("MIDI", "Audio");

enum class YLFOEnvelopeAction : int32_t { StartSingle, Start, StopSingle, Stop };  // of a trigger
inline constexpr YEnumNameIndex kYLFOEnvelopeActionNames("Start single", "Start", "Stop single", "Stop");

enum class YLFORandomMode : int32_t { Smooth, Steps };
inline constexpr YEnumNameIndex kYLFORandomModeNames("Smooth", "Steps");

enum class YMultiParameterMode : int32_t { Normal, Switch, Trigger, Banks };
inline constexpr YEnumNameIndex kYMultiParameterModeNames("Normal", "Switch", "Trigger", "Banks");

enum class YMultiParameterValueMode : int32_t { Percents, ByFirstParameter };  // the units that are shown
inline constexpr YEnumNameIndex kYMultiParameterValueModeNames("Percents", "By first parameter");

// What a played note does to a parameter: its pitch sets the value, or it switches between two.
enum class YNoteControllerMode : int32_t { Linear, Logarithmic, OnOff, OnOffAllOctaves, Switch, SwitchAllOctaves };
inline constexpr YEnumNameIndex kYNoteControllerModeNames("Linear", "Logarithmic", "On/Off", "On/Off (all octaves)",
                                                          "Switch", "Switch (all octaves)");
