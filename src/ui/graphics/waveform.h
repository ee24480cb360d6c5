#pragma once

#include "ui/graphics/bitmap.h"

class YAudioSampleBuffer;

// How a sample becomes a height.
enum class YWaveformMapping : int32_t { Value, Magnitude, Square, Decibels80, Decibels120 };

struct YWaveformView {
    bool vertical = false;                   // then time runs upwards
    int first = 0, last = -1;                // the samples shown; cut to the buffer
    float top_value = 1, bottom_value = -1;  // the heights at the two edges; upright, top is left
    YColor odd_color{}, even_color{};        // of several channels
    YColor mono_color = kYBlack;
    YWaveformMapping mapping = YWaveformMapping::Value;

    bool operator==(const YWaveformView&) const = default;
};

// Renders all channels over each other into the target, which should be transparent white. Throws when that is empty.
void YDrawWaveform(const YAudioSampleBuffer& audio, YBitmap& target, const YWaveformView& view);
