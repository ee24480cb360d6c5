#include "ui/graphs/graph_formats.h"

#include "base/core/text/format.h"
#include "base/core/text/value_texts.h"

YString YGraphFormatSignedDecibel(double decibels) { return YFormat("{+0.2} dB", decibels); }

YString YGraphFormatPowerDecibel(double root_of_gain) { return YFormatDecibel(root_of_gain * root_of_gain); }

YString YGraphFormatLoudnessUnits(double units) { return YFormat("{0.2} LU", units); }
