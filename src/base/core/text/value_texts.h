#pragma once

#include "base/core/text/string.h"

// How the system writes the quantities of sound. Times and percentages are in unit_texts.h.

YString YFormatDecibel(double gain);       // of a linear gain: "-6.02 dB", "-20.0 dB", "silence"
YString YFormatDecibelValue(double gain);  // the same without the unit

YString YFormatFrequency(double hertz);         // "0.5000 Hz", "9.99 Hz", "99.9 Hz", "440 Hz", "10.0 kHz"
YString YFormatFrequencyLog(double logarithm);  // of the frequency's logarithm to the base of 10
YString YFormatFrequencyWithSeparator(double hertz, const YString& separator);
YString YFormatFrequencyLogWithSeparator(double logarithm, const YString& separator);

YString YFormatNoteName(double hertz);  // of the nearest note: 440 Hz is "A5". Empty for 0 Hz.
YString YFormatCents(double hertz);     // "A5 (+20 cents)"

YString YFormatPan(double position);  // -1 to 1: "50% left", "center", "99% right"
YString YFormatPhase(double cycles);  // in degrees and as a part of the cycle
