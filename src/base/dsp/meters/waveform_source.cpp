/*
 * Widens one interval over all channels and runs until FinishPoint closes the column, and gives
 * the same interval as the current reading.
 */
#include "base/dsp/meters/waveform_source.h"

#include <algorithm>

#include "base/primitives/vector/vector.h"

namespace YMeters {

void YWaveformSource::Clear() {
    lowest_ = highest_ = 0;
    column_is_empty_ = true;
}

void YWaveformSource::Measure(const float* const* channels, int count, int channel_count) {
    // Starting from a real sample instead of 0 keeps a column that lies between 0.2 and 0.4 from
    // reaching down to 0.
    if (column_is_empty_) lowest_ = highest_ = channels[0][0];
    column_is_empty_ = false;
    for (int c = 0; c < channel_count; ++c) {
        float lowest = 0, highest = 0;
        YSignal_MinMax_F32(channels[c], count, &lowest, &highest);
        lowest_ = std::min(lowest_, lowest);
        highest_ = std::max(highest_, highest);
    }
}

YHistoryPoint YWaveformSource::FinishPoint() {
    // The bounds stay for Publish; the next Measure replaces them.
    column_is_empty_ = true;
    return Interval();
}

void YWaveformSource::Publish() { overall_ = {Interval().value, Interval().second}; }

}  // namespace YMeters
