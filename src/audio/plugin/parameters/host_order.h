#pragma once

#include <cstdint>

// Where parameters stand in the host's list: a lower number comes first, and parameters of one number keep the order in
// which they were added. Projects know a parameter by its index in that list, so these numbers never change, and each new
// parameter gets a line of its own at the end.
enum YHostOrder : int32_t {
    kYOrderFirst = 0,  // the effect's own parameters, its bands, and how each modulator begins
    kYOrderMultiParameter = 3,
    kYOrderModulator = 5,
    kYOrderFollowerBandpass = 6,
    kYOrderFollowerLevel = 9,
    kYOrderRandomizer = 10,  // and what moves the modulators' rates
    kYOrderPitch = 50,
    kYOrderPitchDetection = 51,
    kYOrderPitchRange = 54,
    kYOrderPitchStabilization = 55,
    kYOrderSideChain = 61,
    kYOrderFollowerHold = 62,
    kYOrderFurtherTargets = 71,  // all but the first of a multiparameter or modulator
    kYOrderMIDI = 73,            // controllers, preset triggers and the arpeggiator
    kYOrderPitchSpeed = 74,
    kYOrderSync = 75,
    kYOrderAutomatedValue = 76,
    kYOrderShapeDetails = 78,
    kYOrderMultiParameterSpeed = 80501,
};
