#pragma once

#include <cstdint>

// What every signal primitive returns. Negative: nothing was written. Positive: a warning, the results stand.
enum YSignalStatus : int32_t {
    kYSignalOk = 0,
    kYSignalBadMode = -5,      // no comparison of that number
    kYSignalBadLength = -6,    // length below 1
    kYSignalNullPointer = -8,  // a needed pointer is null
    kYSignalNoMemory = -9,
    kYSignalDivideByZero = -10,  // a filter's leading coefficient is 0
    kYSignalBadFftOrder = -15,
    kYSignalBadFftFlag = -16,   // normalisation flag not recognised
    kYSignalWrongKind = -17,    // a context record of another kind
    kYSignalBadIirOrder = -25,  // below 1
    kYSignalOverflow = 12,      // warning: a result beyond the largest number
    kYSignalUnderflow = 17,     // warning: a result below the smallest normal number
    kYSignalPole = 18,          // warning: the logarithm or the reciprocal of 0
    kYSignalDomain = 19,        // warning: the logarithm of a negative value
    kYSignalUnsupported = 36,   // by this processor
    kYSignalNoCacheSize = 37,
};
