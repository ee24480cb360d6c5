#pragma once

#include "audio/equalizer/equalizer_base.h"

// The two plug-ins are built from the same sources; what differs is decided here. VELTRIM_LINEAR_PHASE comes from
// the build: 1 for VeltrimLinearPhase, 0 for Veltrim.
inline constexpr bool kLinearPhaseEdition = VELTRIM_LINEAR_PHASE != 0;

inline constexpr YEqualizerKind kProductEqualizer{
    .band_count = 10,
    .q_scale = {kLinearPhaseEdition ? 10.0 : 20.0},
    .slope_factor = kLinearPhaseEdition ? 2 : 1,
};
