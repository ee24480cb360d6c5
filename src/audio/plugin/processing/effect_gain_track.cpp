/*
 * Builds two gain curves for each block, the effect's own and a slower answer to it, and delays
 * both by the effect's lead. Note fills the first curve part by part; Finish derives the second
 * and starts the count anew. Gains must not be zero, since Finish divides by them.
 */
#include "audio/plugin/processing/effect_gain_track.h"

#include <algorithm>
#include <cmath>

#include "base/primitives/one_pole.h"

// Holds at least `lead` samples, because Reset writes that many into the delay.
YEffectGainTrack::Line::Line(int32_t longest_block, int32_t lead)
    : samples(static_cast<size_t>(std::max(longest_block, lead))) {
    delay.SetLength(lead);
}

YEffectGainTrack::YEffectGainTrack(double sample_rate, int32_t longest_block, int32_t lead, int32_t factor)
    : sample_rate_(sample_rate),
      lead_(lead),
      factor_(factor),
      gain_(longest_block, lead),
      answer_(longest_block, lead) {}

void YEffectGainTrack::Reset(double gain) {
    for (Line* line : {&gain_, &answer_}) {
        std::ranges::fill(line->samples, static_cast<float>(gain));
        line->delay.Write(line->samples.data(), lead_);
        line->end = gain;
    }
}

void YEffectGainTrack::Note(int32_t end, double gain) {
    // `end` counts from the start of the block, so rounding doesn't add up: with factor 2, ends 3
    // and 6 become 1 and 3.
    end /= factor_;
    const auto length = static_cast<size_t>(end);
    if (gain_.samples.size() < length) gain_.samples.resize(length);
    const double step = (gain - gain_.end) / std::max(end - noted_, 1);
    for (int32_t i = noted_; i < end; ++i) gain_.samples[i] = static_cast<float>(gain_.end + (i - noted_) * step);
    noted_ = end;
    gain_.end = gain;
}

void YEffectGainTrack::Finish(int32_t count, bool at_once) {
    constexpr double kAnswerTime = 0.07;  // seconds, for 63 % of the way
    noted_ = 0;
    answer_.samples.resize(gain_.samples.size());
    const double start = answer_.end, start_gain = gain_.samples[0];
    if (at_once) {
        for (int32_t i = 0; i < count; ++i) {
            // From answer 1 at gain 2, a gain of 4 gives answer 2.
            answer_.samples[i] = static_cast<float>(start / start_gain * gain_.samples[i]);
        }
        answer_.end *= gain_.end / start_gain;
    } else {
        const double kept = std::pow(YOnePoleCoefficient(kAnswerTime * sample_rate_), count);
        // Approaches by ratio: from 1 towards 4 with half kept, it reaches 4 * (1/4)^0.5 = 2.
        answer_.end = gain_.end * std::pow(start / gain_.end, kept);
        const double step = (answer_.end - start) / count;
        for (int32_t i = 0; i < count; ++i) answer_.samples[i] = static_cast<float>(start + i * step);
    }
    // Last, since it overwrites the curves; `end` stays undelayed for the next block.
    for (Line* line : {&gain_, &answer_}) line->delay.Process(line->samples.data(), line->samples.data(), count);
}
