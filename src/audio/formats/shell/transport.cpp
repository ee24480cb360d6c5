#include "audio/formats/shell/transport.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/midi_processor.h"

void YSetBar(YMIDIState& transport, int32_t numerator, int32_t denominator, std::optional<double> bar_start) {
    transport.numerator = numerator < 1 ? 4 : numerator;
    transport.denominator = denominator < 1 ? 4 : denominator;
    if (bar_start) {
        const int32_t beats = std::max(transport.denominator / 4, 1);  // to a quarter note
        transport.bar_start = std::floor(*bar_start * beats + 0.5) / beats;
    } else {
        const double bar = std::trunc(std::trunc(transport.position) / transport.numerator);
        transport.bar_start = bar * transport.numerator;
    }
}

void YSetPlaying(YMIDIState& transport, bool playing, double last) {
    constexpr double kJump = 2;  // the longest blocks of offline hosts stay below it
    const bool was_playing = transport.playing;
    transport.jumped = playing && std::fabs(transport.position - last) > kJump;
    if (!transport.jumped) transport.playing = playing;
    transport.play_state_changed = transport.playing != was_playing;
}
