#pragma once

#include <memory>

#include "audio/plugin/special/special_parameter.h"

class YSignalGenerator;

// The runs of a signal generator's parameters, in the order of the host's list. A modulator has the first four.
enum class YGeneratorRun : int32_t {
    Main,             // shape, custom morph, step sequencer, smoothness
    StepValues,       // 32
    StepTypes,        // 32
    Transformations,  // phase, skew, full skew, halve
    ShapeHarmonics,   // level and phase of each of the 7
    Harmonics,        // 10 settings of the harmonics generator, then level and phase of the first 64
};

// A change leaves a rebuild pending in the generator, one of the harmonics generator's settings an analysis too.
std::unique_ptr<YSpecialParameter> YCreateGeneratorParameters(YSignalGenerator& generator, YGeneratorRun run,
                                                              YSpecialOwner owner);
