#pragma once

#include "base/dsp/filters/smoothing.h"
#include "base/dsp/meters/k_weighting.h"
#include "base/dsp/meters/meter_source.h"

namespace YMeters {

// The stereo width of the first two channels over the last 0.4 s, from the peaks of their sum and their difference:
// 0 for mono, 0.75 where both are equally strong, 1 for opposite channels.
class YWidthSource : public YSource {
public:
    YWidthSource() : YSource(1, WildSamples::SilenceTheRun) {}

    YString GetValueText(double value) const override;

    YShared<bool> prefiltering = false;

private:
    void Prepare() override;
    void Clear() override;
    void Measure(const float* const* channels, int count, int channel_count) override;
    YHistoryPoint FinishPoint() override { return {static_cast<float>(Average())}; }
    void Publish() override { overall_ = {Average(), hold_.value, maximum_}; }

    double Average() const;

    YKWeighting k_weighting_;
    int window_length_ = 1;
    YMovingSum squares_;
    double maximum_ = 0;
    Hold hold_;
};

}  // namespace YMeters
