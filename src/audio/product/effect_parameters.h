#pragma once

#include <array>

#include "audio/plugin/parameters/parameter_info.h"
#include "audio/product/edition.h"

// The effect's parameters by their index in its descriptions. Only the linear-phase edition has a mode.
enum YEffectParameter : int32_t {
    kGeneralGroup,
    kMode,
    kDryWet = kLinearPhaseEdition ? 2 : 1,
    kGain,
    kSoftSaturation,
    kAnalyserGroup,
    kSmoothness,
    kAverageLength,
    kReserved1,  // without effect; hosts have stored the indices of what follows
    kReserved2,
    kReserved3,
    kReserved4,
    kReserved5,
    kEffectParameterCount,
};

using YEffectParameters = std::array<YParameterInfo, kEffectParameterCount>;
void YDescribeEffectParameters(YEffectParameters& parameters);
