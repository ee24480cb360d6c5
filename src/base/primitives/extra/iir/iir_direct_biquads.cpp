/*
 * Makes and runs cascades of biquads that remember their last two inputs and outputs. Creation
 * sizes one record, whose Load normalizes the taps; Filter then sends the whole block through one
 * stage after another. The memory stays in the record, so a signal may be split over several
 * calls.
 */
#include <utility>

#include "base/primitives/extra/iir/iir_kinds.h"
#include "base/primitives/extra/iir/iir_record.h"

namespace {

constexpr int32_t kGivenTaps = 6, kKeptTaps = 5, kMemory = 4;  // of a stage

int32_t Load(const float* given, YSignal_IIRState* state) {
    float* taps = YIIRRecord<float>::Of(state).arrays.taps;
    for (int32_t stage = 0; stage < state->stageCount; ++stage, given += kGivenTaps) {
        const float a0 = given[3];
        if (a0 == 0) return kYSignalDivideByZero;
        // Drops a0: 2, 4, 2, 2, 1, 0.5 becomes 1, 2, 1, 0.5, 0.25. With a0 = 1 the taps are copied
        // unchanged.
        for (const int k : {0, 1, 2, 4, 5}) *taps++ = a0 == 1 ? given[k] : given[k] * (1 / a0);
    }
    return kYSignalOk;
}

void FilterStage(const float* source, float* destination, int32_t count, const float* taps, float* memory, int level) {
    const float b0 = taps[0], b1 = taps[1], b2 = taps[2], a1 = taps[3], a2 = taps[4];
    float &x2 = memory[0], &x1 = memory[1], &y2 = memory[2], &y1 = memory[3];
    for (int32_t i = 0; i < count; ++i) {
        const float x = source[i];
        // Both forms add the same five products; only the rounding differs by level.
        const float y = level == 4 ? (((b0 * x + b1 * x1) + b2 * x2) - a1 * y1) - a2 * y2
                                   : (((b1 * x1 + b2 * x2) - a1 * y1) - a2 * y2) + b0 * x;
        x2 = std::exchange(x1, x);
        y2 = std::exchange(y1, y);
        destination[i] = y;
    }
}

int32_t Filter(const float* source, float* destination, int32_t count, YSignal_IIRState* state, int level) {
    const YIIRArrays<float>& arrays = YIIRRecord<float>::Of(state).arrays;
    // From the second stage on the input is the previous stage's output, filtered in place;
    // FilterStage reads each sample before overwriting it.
    for (int32_t stage = 0; stage < state->stageCount; ++stage, source = destination) {
        FilterStage(source, destination, count, arrays.taps + stage * kKeptTaps, arrays.delay_line + stage * kMemory,
                    level);
    }
    return kYSignalOk;
}

}  // namespace

int32_t YSignal_IIRCreateDirectBiquad_F32(YSignal_IIRState** state, const float* taps, int32_t stages,
                                          const float* initial) {
    if (!taps || !state) return kYSignalNullPointer;
    if (stages < 1) return kYSignalBadIirOrder;
    const YIIRRecord<float> record{{{kYIIRDirectBiquads, stages}, Load, Filter}, {}};
    // Widened before multiplying, so a huge stage count cannot overflow here.
    const YIIRRecordSizes sizes{.taps = int64_t{stages} * kKeptTaps, .memory = int64_t{stages} * kMemory, .derived = 0};
    return YIIRCreateRecord(state, record, sizes, taps, initial);
}
