#pragma once

#include "audio/modulation/lfo/midi_reset.h"
#include "editor/panels/model_controls.h"

class YLFO;

// Which notes restart a modulator's oscillator. Without a parent it is a window of its own.
class YMIDIResetProcessorEditor final : public YPanel {
public:
    YMIDIResetProcessorEditor(YControl* parent, YLFO& lfo);

private:
    template <typename T>
    YModelVariable* Variable(T YMIDIResetProcessor::*field);
    void Refresh();

    YLFO& lfo_;
    YMIDIResetProcessor shown_;
    YModelControls controls_;
};
