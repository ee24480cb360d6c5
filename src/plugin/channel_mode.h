#pragma once

#include <cstdint>

#include "core/string.h"

// Which part of a stereo signal the effect processes (or which of up to 8 channels). The rest passes with the effect's
// latency. Mono is the middle signal, Stereo the difference of the sides.
enum class YChannelMode : int32_t {
    LeftRight, Left, Right, Mono, Stereo, MonoStereo, LeftRightNegative, LeftZeroRight, RightZeroLeft, MonoZeroStereo,
    StereoZeroMono, Surround, Count
};

struct YChannelModeInfo {
    YString name;
    int32_t inputs, outputs;  // at most so many are processed
    bool pair;                // acts on a stereo pair as a whole
    // How the pair reaches the effect: encoded into middle and side, exchanged, the second one silenced or inverted.
    bool mid_side, exchange, silence_second, invert_second;
    bool pass_second;  // the second channel passes the effect by
};
const YChannelModeInfo& YGetChannelModeInfo(YChannelMode mode);

void YMidSideEncode(float* left, float* right, int32_t count);   // into middle and side
void YMidSideDecode(float* middle, float* side, int32_t count);  // and back
