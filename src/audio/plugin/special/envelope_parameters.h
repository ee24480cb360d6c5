#pragma once

#include <memory>

#include "audio/plugin/special/special_parameter.h"

class YADSR;
class YEnvelope;

enum class YADSRParameters {
    Main,  // 11: the stages, sustain, smoothing and shapes
    All,   // 21: every setting, in their own order
};
std::unique_ptr<YSpecialParameter> YCreateADSRParameters(YADSR& adsr, YADSRParameters which, YSpecialOwner owner);

// X, Y, curvature and smoothness of the first five points.
std::unique_ptr<YSpecialParameter> YCreateEnvelopeParameters(YEnvelope& envelope, YSpecialOwner owner);
