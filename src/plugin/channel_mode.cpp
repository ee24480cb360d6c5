/*
 * Describes each channel mode as a row of switches, and converts a stereo pair in place to middle
 * and side and back. The halving sits in the encoder alone, so decoding restores the encoded pair
 * up to rounding.
 */
#include "plugin/channel_mode.h"

const YChannelModeInfo& YGetChannelModeInfo(YChannelMode mode) {
    // Rows stand in the order of YChannelMode, whose value is the index; a new mode needs its row
    // at the same place, and Count has none.
    static constexpr YChannelModeInfo modes[] = {
        //                        in out  pair   m/s    exch.  silent invert pass
        {"Left + Right",          2, 2, false, false, false, false, false, false},
        {"Left",                  1, 2, false, false, false, false, false, true},
        {"Right",                 1, 2, false, false, true,  false, false, true},
        {"Mono",                  1, 2, true,  true,  false, false, false, true},
        {"Stereo",                1, 2, true,  true,  true,  false, false, true},
        {"Mono + Stereo",         2, 2, true,  true,  false, false, false, false},
        {"Left + Right (neg)",    2, 2, true,  false, false, false, true,  false},
        {"Left & zero Right",     1, 2, true,  false, false, true,  false, true},
        {"Right & zero Left",     1, 2, true,  false, true,  true,  false, true},
        {"Mono & zero Stereo",    1, 2, true,  true,  false, true,  false, true},
        {"Stereo & zero Mono",    1, 2, true,  true,  true,  true,  false, true},
        {"Surround",              8, 8, false, false, false, false, false, false},
    };
    return modes[static_cast<size_t>(mode)];
}

void YMidSideEncode(float* left, float* right, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        // Both samples are read before either is overwritten. Left 0.75 and right 0.25 become
        // middle 0.5 and side 0.25, which decode to 0.75 and 0.25.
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
