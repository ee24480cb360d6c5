#pragma once

#include "base/primitives/iir/iir.h"

// More kinds of filter states. They are made here; the operations of base/primitives/iir/iir.h for their type of taps
// load, run and release them. Statuses and `*state` are as with the create operations there; b0 may be 0.

// One section of any order from 0 on. `taps` are b0 to bN and a0 to aN; `initial` are N memory values, or null.
int32_t YSignal_IIRCreate_F32(YSignal_IIRState** state, const float* taps, int32_t order, const float* initial);
int32_t YSignal_IIRCreateDoubleTaps_F32(YSignal_IIRState** state, const double* taps, int32_t order,
                                        const double* initial);

// Biquads in direct form I, six taps a stage. `initial` are x[n-2], x[n-1], y[n-2], y[n-1] of each stage, or null.
int32_t YSignal_IIRCreateDirectBiquad_F32(YSignal_IIRState** state, const float* taps, int32_t stages,
                                          const float* initial);
