#pragma once

#include "base/dsp/meters/meter_source.h"

namespace YMeters {

// An interval: the lowest and the highest sample of all channels in each column, with -1 to 1 shown as 0 to 1.
class YWaveformSource : public YSource {
public:
    YWaveformSource() : YSource(0, WildSamples::Limit) {}

private:
    void Clear() override;
    void Measure(const float* const* channels, int count, int channel_count) override;
    YHistoryPoint FinishPoint() override;
    void Publish() override;

    YHistoryPoint Interval() const { return {(lowest_ + 1) / 2, (highest_ + 1) / 2}; }

    float lowest_ = 0, highest_ = 0;
    bool column_is_empty_ = true;
};

}  // namespace YMeters
