/*
 * Turns a channel mode into steps on a stereo pair and carries them out in place. Take leaves in
 * the first pointer what the effect processes first; YMidSideDecode later undoes the encoding.
 */
#include "audio/plugin/processing/channel_mode.h"

#include <utility>

#include "base/primitives/vector/vector.h"

const YChannelModeSteps& YGetChannelModeSteps(YChannelMode mode) {
    // Indexed by the mode's number, so the rows must keep the order of YChannelMode.
    static constexpr YChannelModeSteps kSteps[] = {
        // m/s   exch.  silent invert first
        {false, false, false, false, false},  // Left + Right
        {false, false, false, false, true},   // Left
        {false, true, false, false, true},    // Right
        {true, false, false, false, true},    // Mono
        {true, true, false, false, true},     // Stereo
        {true, false, false, false, false},   // Mono + Stereo
        {false, false, false, true, false},   // Left + Right (neg)
        {false, false, true, false, true},    // Left & zero Right
        {false, true, true, false, true},     // Right & zero Left
        {true, false, true, false, true},     // Mono & zero Stereo
        {true, true, true, false, true},      // Stereo & zero Mono
        {false, false, false, false, false},  // Surround
    };
    return kSteps[static_cast<size_t>(mode)];
}

// The swap exchanges the caller's pointers, not samples. It comes before the silencing, so that
// "Right & zero Left" silences the left channel, which is second by then.
void YChannelModeSteps::Take(float*& first, float*& second, int32_t count) const {
    if (mid_side) YMidSideEncode(first, second, count);
    if (exchange) std::swap(first, second);
    if (silence_second) YSignal_Zero_F32(second, count);
    if (invert_second) YSignal_MultiplyConstantInPlace_F32(-1, second, count);
}

// Halving here lets decoding do without a factor: 0.8 and 0.2 become 0.5 and 0.3, and their sum
// and difference give 0.8 and 0.2 again.
void YMidSideEncode(float* left, float* right, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float l = left[i], r = right[i];
        left[i] = (l + r) * 0.5f;
        right[i] = (l - r) * 0.5f;
    }
}

void YMidSideDecode(float* middle, float* side, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float m = middle[i], s = side[i];
        middle[i] = m + s;
        side[i] = m - s;
    }
}
