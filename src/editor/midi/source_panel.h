#pragma once

#include "audio/modulation/midi/midi_control.h"
#include "editor/panels/model_controls.h"

// Which MIDI message something listens to: a channel, and a controller or a note. While "Learn" is on, each message
// that arrives becomes that one.
class YMIDISourcePanel final : public YPanel {
public:
    enum class Kind { Controller, Note };

    YMIDISourcePanel(YControl* parent, Kind kind, YMIDIControl& midi, YValueBinding<int32_t> channel,
                     YValueBinding<int32_t> number);

    void StartLearning();
    void Refresh() { controls_.Refresh(); }

private:
    void Learn(YMIDIControl::Heard heard);

    YValueBinding<int32_t> channel_, number_;
    bool learning_ = false;
    YModelControls controls_;
};
