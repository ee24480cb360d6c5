#pragma once

#include "audio/equalizer/soft_saturation.h"
#include "audio/plugin/effect/gain_ramp.h"

// What follows the sections of an equalizer in a block: a gain and a soft saturation, which glide from one value to another.
struct YOutputStage {
    YGainRamp::Line gain, saturation{0, 0};

    YOutputStage From(int32_t sample) const { return {gain.From(sample), saturation.From(sample)}; }
    YOutputStage StillAt(int32_t sample) const { return {{gain.At(sample), 0}, {saturation.At(sample), 0}}; }
    void Apply(float* samples, int32_t count) const {
        gain.Apply(samples, count);
        YSaturateSoftly({samples, samples + count}, saturation.start, saturation.At(count));
    }
};
