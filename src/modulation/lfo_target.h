#pragma once

#include "dsp/envelopes/envelope_computer.h"
#include "modulation/modes.h"

class YAudioPlugin;

// One parameter of the plug-in that a modulator drives, and the way it does. Values are the host's, from 0 to 1.
struct YLFOTarget {
    YLFOTarget();

    void StoreSettings(const YStoreContext& context, YAudioPlugin& plugin);  // both ways

    int32_t ParameterIndex = 0;  // in the host's list; -1: a project named one that the plug-in doesn't have
    YString ParameterName;       // finds it again when the list has changed
    bool ParameterEnabled = true;

    double Value = 0.5;     // at rest; of an interval the start
    double MaxValue = 0.5;  // the end of an interval
    double Range = 1;       // the width of the swing in the other modes
    YRangeMode RangeMode = YRangeMode::Interval;
    bool UseFirstRange = false;  // the four above are the first target's
    bool Invert = false;

    bool ShapeEnabled = false;
    YEnvelope Shape;               // bends the modulator's output, taken from 0 to 1, before it is mapped to the range
    YEnvelopeComputer ShapeCurve;  // built from it

    double ObservedMin = -1, ObservedMax = -1;  // while learning; -1: the parameter hasn't moved yet
    bool ClearedForLearning = false;            // only holds the place of the first parameter that will be learned
    double ValueBackup = -1;                    // the parameter's own value, for when the modulator stops; -1: none
};
