/*
 * Measures stereo width run by run and smooths it as a root mean square over 0.4 s. Measure makes
 * one width of each run and feeds it to the window, the maximum and the hold; Average then
 * supplies both the graph points and the bar.
 */
#include "base/dsp/meters/width_source.h"

#include "base/core/text/unit_texts.h"
#include "base/dsp/vector_block.h"

namespace YMeters {
namespace {

constexpr double kFullWidth = 0.75;

// With a sum of 1 and a difference of 0.5 the result is 0.75 * 0.5 = 0.375; with the two swapped
// it is 0.75 + 0.25 * 0.5 = 0.875. The first test also keeps silence from dividing 0 by 0.
double ToWidth(double sum_peak, double difference_peak) {
    if (std::max(sum_peak, difference_peak) <= 0.0001) return 0;
    if (difference_peak > sum_peak) return kFullWidth + (1 - kFullWidth) * (1 - sum_peak / difference_peak);
    return kFullWidth * difference_peak / sum_peak;
}

}  // namespace

void YWidthSource::Prepare() {
    window_length_ = std::max(1, static_cast<int>(0.4 * SampleRate()));
    squares_.SetLength(window_length_);
    k_weighting_.SetFormat(2, SampleRate());
}

void YWidthSource::Clear() {
    squares_.SetLength(window_length_);
    maximum_ = 0;
    hold_ = {};
}

void YWidthSource::Measure(const float* const* channels, int count, int channel_count) {
    if (channel_count < 2) return;
    float sum[kRun], difference[kRun];
    for (int i = 0; i < count; ++i) {
        sum[i] = channels[0][i] + channels[1][i];
        difference[i] = channels[0][i] - channels[1][i];
    }
    float* const both[] = {sum, difference};
    if (prefiltering) k_weighting_.Process(both, both, count);
    const double width = ToWidth(YVectorMaxAbs(sum, count), YVectorMaxAbs(difference, count));

    float squares[kRun];
    // One square per sample makes a run count by its length in the average.
    std::fill_n(squares, count, static_cast<float>(width * width));
    squares_.Feed(squares, count);
    maximum_ = std::max(maximum_, width);
    hold_.Track(width, count, SampleRate());
}

// Rounding may leave a running sum slightly below 0, and its root would be NaN.
double YWidthSource::Average() const { return std::sqrt(std::max(0.0, squares_.Sum() / window_length_)); }

YString YWidthSource::GetValueText(double value) const {
    if (value < 0.001) return "mono";
    if (value > kFullWidth) return "out";
    return YFormatPercent(value / kFullWidth);
}

}  // namespace YMeters
