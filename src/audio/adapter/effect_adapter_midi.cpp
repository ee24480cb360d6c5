#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"

// The way of MIDI messages to the controllers, which count channels from 1, and to the arpeggiator.

using Adapter = YAudioEffectPluginToAudioPluginAdapter;

void Adapter::ProcessNotePerform(YMIDINoteEvent event, bool notify) { modulation_->ProcessNotePerform(event, notify); }

void Adapter::ProcessNote(const YMIDINoteEvent& event) { modulation_->MIDI().ProcessNote(event); }

void Adapter::ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down) {
    modulation_->ProcessSustainPedal(offset, time, channel, down);
}

void Adapter::ProcessAftertouch(const YMIDINoteEvent& event) {
    YAudioPlugin::ProcessAftertouch(event);
    modulation_->MIDI().DispatchMIDIController(event.offset, event.channel + 1, kYAftertouch, event.value);
}

void Adapter::ProcessPitchBend(int32_t offset, double time, int8_t channel, double value) {
    YAudioPlugin::ProcessPitchBend(offset, time, channel, value);
    modulation_->MIDI().ProcessPitchBend(offset, channel + 1, value);
}

bool Adapter::ProcessMIDIController(int32_t offset, double time, int8_t channel, uint8_t controller, double value) {
    YAudioPlugin::ProcessMIDIController(offset, time, channel, controller, value);
    modulation_->MIDI().DispatchMIDIController(offset, channel + 1, controller, value);
    return true;
}
