#pragma once

#include <cstdint>

#include "base/core/text/name_index.h"

// Which part of a stereo signal the effect processes, or which of up to 8 channels. The rest passes with the effect's
// latency. Mono is the middle signal, Stereo the difference of the sides.
enum class YChannelMode : int32_t {
    LeftRight,
    Left,
    Right,
    Mono,
    Stereo,
    MonoStereo,
    LeftRightNegative,
    LeftZeroRight,
    RightZeroLeft,
    MonoZeroStereo,
    StereoZeroMono,
    Surround
};

// As projects store them.
inline constexpr YEnumNameIndex kYChannelModeNames("Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo",
                                                   "Left + Right (neg)", "Left & zero Right", "Right & zero Left",
                                                   "Mono & zero Stereo", "Stereo & zero Mono", "Surround");

// What a mode does to a stereo pair before the effect gets it. Afterwards the pair is put together again.
struct YChannelModeSteps {
    void Take(float*& first, float*& second, int32_t count) const;  // the pair, and make it what the effect gets

    bool mid_side;  // encoded into middle and side
    bool exchange;  // the second channel becomes the first
    bool silence_second, invert_second;
    bool first_only;  // the effect gets one channel, and the second passes it by
};
const YChannelModeSteps& YGetChannelModeSteps(YChannelMode mode);

void YMidSideEncode(float* left, float* right, int32_t count);   // into middle and side
void YMidSideDecode(float* middle, float* side, int32_t count);  // and back
