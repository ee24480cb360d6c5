#pragma once

#include "base/core/text/string.h"

// How a quantity is written, and read from what a user types. A typed number counts in the unit that is shown. A text
// without any meaning gives NaN, and the value stays.
struct YValueText {
    YString (*format)(double value);
    double (*parse)(const YString& text);
};

extern const YValueText kYPercentText;       // 0.5 is "50.0%"
extern const YValueText kYMillisecondsText;  // 0.5 is "500 ms"
extern const YValueText kYHertzText;         // 440 is "440 Hz"; also reads "2.5 kHz" and "2.5k"
extern const YValueText kYFrequencyText;     // the same, but 0 and less have no meaning
extern const YValueText kYFrequencyLogText;  // the same of its logarithm to the base of 10
extern const YValueText kYVolumeText;        // of a linear gain: 0.5 is "-6.02 dB"
extern const YValueText kYPowerGainText;     // of a gain that is applied twice: 0.5 is "-12.0 dB"
extern const YValueText kYPanText;           // -0.5 is "50% left"
extern const YValueText kYDegreesText;       // of a part of the cycle: 0.5 is "180°"
extern const YValueText kYSignalShapeText;   // 5.25 is "75% Sine, 25% Harmonics"; read as a number
