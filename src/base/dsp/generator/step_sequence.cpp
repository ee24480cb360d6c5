/*
 * Draws a sequence of shaped steps over one period and stores its settings, using only the first
 * StepCount entries of the arrays.
 */
#include "base/dsp/generator/step_sequence.h"

#include "base/dsp/generator/stored_tables.h"
#include "base/streams/xml/store_limited.h"

YStepSequence::YStepSequence() {
    for (int32_t i = 0; i < kMaxSteps; ++i) StepValues[i] = i % 2 == 0 ? 1 : -1;
}

void YStepSequence::RenderSteps(YPeriod& target, double scale) const {
    const double base = StepBaseLowest ? -1 : 0;
    for (int32_t step = 0; step < StepCount; ++step) {
        const int32_t start = kYPeriodLength * step / StepCount;
        // Measured from the next start, so that rounding leaves no gap: three steps start at 0,
        // 2730 and 5461 and are 2730, 2731 and 2731 long.
        const int32_t length = kYPeriodLength * (step + 1) / StepCount - start;
        const YStepShape& shape = YGetStepShapeTable(StepTypes[step]);
        // From a base of -1, a scaled value of 0.5 is a height of 1.5.
        const double height = StepValues[step] * scale - base;
        for (int32_t i = 0; i < length; ++i) {
            target[start + i] = static_cast<float>(base + height * shape[shape.size() * i / length]);
        }
    }
}

void YStepSequence::StoreSteps(const YStoreContext& context) {
    // Comes first, because a loaded count decides how many entries the arrays below read.
    YStoreAlwaysLimited(context, "StepItemCount", StepCount, 1, kMaxSteps);
    YStoreAlwaysLimited(context, "StepDepth", StepDepth, 0.0, 1.0);
    YStoreFlag(context, "StepBaseLowest", StepBaseLowest, true);
    YStoreLimited(context, "StepQuantization", StepQuantization, 1, 0, 1024);
    YStoreFloatArray(context, "Item", std::span(StepValues).first(StepCount), -1, 1);
    YStoreByteArray(context, "Types", std::span(StepTypes).first(StepCount), kYStepShapeCount - 1);
}
