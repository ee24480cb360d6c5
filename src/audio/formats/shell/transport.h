#pragma once

#include <cstdint>
#include <optional>

struct YMIDIState;

// What the formats derive from a host's transport before they hand it to the plug-in. Positions in quarter notes.

// The time signature, and where the bar begins: hosts report that a little beside the beat, or leave it out; then it
// follows from the transport's position. A signature that makes no sense counts as 4/4.
void YSetBar(YMIDIState& transport, int32_t numerator, int32_t denominator, std::optional<double> bar_start);

// Whether the host plays, and whether the transport's position continues `last`. The first block after a jump keeps the
// old playing state.
void YSetPlaying(YMIDIState& transport, bool playing, double last);
