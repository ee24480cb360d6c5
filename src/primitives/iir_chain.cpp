#include "primitives/iir_state.h"
#include "primitives/status.h"
#include "primitives/vector_levels.h"

namespace {

YSIGNAL_BODY int32_t FilterChain(const float* const* sources, float* const* destinations, int32_t count,
                                 int32_t channels, YSignal_IIRState* const* states, int32_t sections, float offset) {
    if (!sources || !destinations || (sections > 0 && !states)) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    for (int32_t c = 0; c < channels; ++c) {
        if (!sources[c] || !destinations[c]) return kYSignalNullPointer;
    }
    for (int32_t s = 0; s < channels * sections; ++s) {
        if (!states[s]) return kYSignalNullPointer;
        if (states[s]->kind != kYIIRDoubleTaps || states[s]->stageCount != 1) return kYSignalWrongKind;
    }
    for (int32_t c = 0; c < channels; ++c) {
        const float* source = sources[c];
        float* destination = destinations[c];
        if (sections < 1) YSIGNAL_AT(Level, YSignal_Move_F32)(source, destination, count);
        for (int32_t s = 0; s < sections; ++s, source = destination) {
            YSIGNAL_AT(Level, YSignal_IIRFilterDoubleTaps_F32)(source, destination, count, *states++);
            YSIGNAL_AT(Level, YSignal_AddConstantInPlace_F32)(offset, destination, count);
        }
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_IIRFilterChainDoubleTaps_F32, FilterChain,
               (const float* const* sources, float* const* destinations, int32_t count, int32_t channels,
                YSignal_IIRState* const* states, int32_t sections, float offset),
               (sources, destinations, count, channels, states, sections, offset))
