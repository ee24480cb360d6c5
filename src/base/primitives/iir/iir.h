#pragma once

#include <cstdint>

// Recursive filters: cascades of biquad stages over blocks of float samples.
//
// A state keeps a filter's taps and its memory. Create it once, load new taps whenever the filter is redesigned (the
// memory stays, so the sound goes on without a click), filter block after block, release it in the end.
//  - ...DoubleTaps_F32 computes in double precision and rounds each output once: everything that is heard.
//  - the plain ..._F32 family computes in single precision: enough for what is only measured.
//
// `taps` are six a stage: b0, b1, b2, a0, a1, a2 of (b0 + b1 z^-1 + b2 z^-2) / (a0 + a1 z^-1 + a2 z^-2). Neither a0 nor
// b0 may be 0. Source and destination may be the same array. One thread at a time for each state; filtering and loading
// allocate nothing. All return a YSignalStatus (status.h) and change nothing when they refuse their arguments, but for
// one case: taps refused at some stage leave the stages before it with their new taps.
struct YSignal_IIRState;

// `initial` are the two memory values of each stage, or null for silence. `*state` is null when a tap is refused, and
// keeps its old value when memory is exhausted.
int32_t YSignal_IIRCreateBiquadDoubleTaps_F32(YSignal_IIRState** state, const double* taps, int32_t stages,
                                              const double* initial);
int32_t YSignal_IIRSetDoubleTaps_F32(const double* taps, YSignal_IIRState* state);
int32_t YSignal_IIRFilterDoubleTaps_F32(const float* source, float* destination, int32_t count,
                                        YSignal_IIRState* state);
int32_t YSignal_IIRFreeDoubleTaps_F32(YSignal_IIRState* state);

int32_t YSignal_IIRCreateBiquad_F32(YSignal_IIRState** state, const float* taps, int32_t stages, const float* initial);
int32_t YSignal_IIRSetTaps_F32(const float* taps, YSignal_IIRState* state);
int32_t YSignal_IIRFilter_F32(const float* source, float* destination, int32_t count, YSignal_IIRState* state);
int32_t YSignal_IIRFree_F32(YSignal_IIRState* state);

// Releases a state of the kinds 13 and 14, which no function here creates.
int32_t YSignal_IIRFreeKind13_F32(YSignal_IIRState* state);

// A chain of one-stage double-tap states over one or more channels, for equalizers. Its sections work at the same time:
// with AVX ten of them take little longer than one. Up to rounding the samples come out as if every state of a channel
// in turn had filtered the block (the first from the source, the others in place), with `offset` added behind every
// state (1e-15f keeps denormals away; 0 adds nothing). The bits depend neither on the level nor on the blocks in which
// the signal comes.
//
// `states` holds `sections` states for the first channel, then as many for the second, and so on; none may occur twice.
// `sources[c]` and `destinations[c]` may be the same array. No sections: the source is copied. States of several stages
// or a null state are refused.
int32_t YSignal_IIRFilterChainDoubleTaps_F32(const float* const* sources, float* const* destinations, int32_t count,
                                             int32_t channels, YSignal_IIRState* const* states, int32_t sections,
                                             float offset);

// Silences a double-tap state: its memory becomes 0, its taps stay.
int32_t YSignal_IIRResetDoubleTaps_F32(YSignal_IIRState* state);
// Gives a double-tap state the taps and the memory of another one of as many stages.
int32_t YSignal_IIRCopyDoubleTaps_F32(YSignal_IIRState* source, YSignal_IIRState* destination);
// Scales the sum and the difference of each stage's two memory values: what its poles make ring at the low and at the
// high end of the spectrum.
int32_t YSignal_IIRScaleMemoryDoubleTaps_F32(double sum_factor, double difference_factor, YSignal_IIRState* state);
