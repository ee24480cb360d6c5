#pragma once

#include <array>
#include <tuple>

#include "base/dsp/generator/shapes.h"
#include "base/streams/xml/storable.h"

// The signal generator's step sequencer: a period cut into equal steps, each with a height and a shape.
struct YStepSequence {
    static constexpr int32_t kMaxSteps = 32;

    YStepSequence();

    void RenderSteps(YPeriod& target, double scale) const;  // `scale` multiplies the heights
    void StoreSteps(const YStoreContext& context);

    std::array<float, kMaxSteps> StepValues;        // -1 to 1; new ones alternate
    std::array<uint8_t, kMaxSteps> StepTypes = {};  // below kYStepShapeCount
    int32_t StepCount = 8;
    bool StepBaseLowest = true;    // a step's shape rises from -1, else from 0
    int32_t StepQuantization = 1;  // the levels that an editor snaps to; 1: it doesn't
    double StepDepth = 0;          // how much of the period the steps replace

    // Every setting above: one that is missing here can be seen in an editor, but not heard.
    static constexpr auto AllSettings() {
        using S = YStepSequence;
        return std::tuple(&S::StepValues, &S::StepTypes, &S::StepCount, &S::StepBaseLowest, &S::StepQuantization,
                          &S::StepDepth);
    }
};
