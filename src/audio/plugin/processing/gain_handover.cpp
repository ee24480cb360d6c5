/*
 * Multiplies the output by what the effect's gain still lacks of a new factor, until the effect's
 * glide has come through the delay.
 */
#include "audio/plugin/processing/gain_handover.h"

#include <algorithm>
#include <cmath>

double YGainHandover::MissingAt(int32_t sample) const {
    const double way = glide_ > 0 ? static_cast<double>(played_ + sample - delay_) / glide_ : 0;
    // With a factor of 4, half way through the glide the effect gives 2.5, so 1.6 is missing.
    return factor_ / std::lerp(1, factor_, std::clamp(way, 0.0, 1.0));
}

void YGainHandover::Begin(double factor, int32_t delay) {
    // This must come before the resets, as it reads the old delay, glide and position.
    factor_ = factor * MissingAt(0);  // of one that has not ended
    delay_ = delay;
    glide_ = played_ = 0;
}

void YGainHandover::Apply(float* const* outputs, int32_t channels, int32_t count, int32_t glide) {
    if (factor_ == 1) return;
    if (glide_ == 0) glide_ = std::max(glide, 1);
    for (int32_t i = 0; i < count; ++i) {
        const auto missing = static_cast<float>(MissingAt(i));
        for (int32_t c = 0; c < channels; ++c) outputs[c][i] *= missing;
    }
    played_ += count;
    if (played_ >= delay_ + glide_) factor_ = 1;
}
