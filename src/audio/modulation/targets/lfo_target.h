#pragma once

#include "audio/modulation/targets/target_range.h"
#include "base/dsp/envelopes/envelope_computer.h"

class YAudioPlugin;

// One parameter of the plug-in that a modulator or multiparameter drives, and the way it does. A plain value.
struct YLFOTarget : YTargetRange {
    YLFOTarget();

    // The parameter's value for a position from 0 to 1, through the shape and a range: its own or the first target's.
    double Map(double position, const YTargetRange& range);

    void SetParameter(int32_t index, YAudioPlugin& plugin);  // binds it, and takes the backup
    void SwitchTo(bool on);                                  // as the user does; what is on can move
    bool ChooseRandomParameter(YAudioPlugin& plugin);        // and switches it on; false: there is none to choose
    bool ResolveParameterByName(YAudioPlugin& plugin);       // false: it is gone; the first one stands in
    void ExtendObservedRange(double value);                  // while learning
    void TakeObservedRange();                                // it becomes the target's own

    // Both ways
    void StoreSettings(const YStoreContext& context, YAudioPlugin& plugin);
    void StoreSettingsWithBackup(const YStoreContext& context, YAudioPlugin& plugin);

    int32_t ParameterIndex = 0;  // in the host's list; -1: a project named one that the plug-in doesn't have
    YString ParameterName;       // finds it again when the list has changed
    bool ParameterEnabled = true;

    bool UseFirstRange = false;
    bool Invert = false;

    bool ShapeEnabled = false;
    YEnvelope Shape;               // bends the position before it is mapped to the range
    YEnvelopeComputer ShapeCurve;  // built from it

    double ObservedMin = -1, ObservedMax = -1;  // while learning; -1: the parameter hasn't moved yet
    bool ClearedForLearning = false;            // stands in for the first parameter that will be learned
    double ValueBackup = -1;                    // the parameter's own value, for when the modulator stops; -1: none
};
