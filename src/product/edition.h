#pragma once

#include "equalizer/band.h"

// The two plug-ins are built from the same sources; what differs is decided here. VELTRIM_LINEAR_PHASE comes from
// the build: 1 for VeltrimLinearPhase, 0 for Veltrim.
inline constexpr bool kLinearPhaseEdition = VELTRIM_LINEAR_PHASE != 0;

inline constexpr YBandQScale kProductQScale{kLinearPhaseEdition ? 10.0 : 20.0};
