#include "audio/modulation/lfo/midi_reset.h"

#include "base/streams/xml/store_limited.h"

bool YMIDIResetProcessor::Resets(const Note& note) const {
    if (!Enabled || (Channel != 0 && Channel != note.channel) || note.number < MinNote || note.number > MaxNote) {
        return false;
    }
    if (!note.on) return NoteOff && (note.alone || !NoteOffOnlyLast);  // few keyboards give a release a velocity
    return NoteOn && (note.alone || !NoteOnOnlyFirst) && note.velocity >= MinVelocity && note.velocity <= MaxVelocity;
}

void YMIDIResetProcessor::StoreSettings(const YStoreContext& context) {
    YStoreFlag(context, "Enabled", Enabled, false);
    YStoreFlag(context, "NoteOn", NoteOn, true);
    YStoreFlag(context, "NoteOnOnlyFirst", NoteOnOnlyFirst, false);
    YStoreFlag(context, "NoteOff", NoteOff, false);
    YStoreFlag(context, "NoteOffOnlyLast", NoteOffOnlyLast, false);
    YStoreLimited(context, "MinVelocity", MinVelocity, 0.0, 0, 1);
    YStoreLimited(context, "MaxVelocity", MaxVelocity, 1.0, 0, 1);
    YStoreLimited(context, "Channel", Channel, 0, 0, 16);
    YStoreLimited(context, "MinNote", MinNote, 0, 0, 127);
    YStoreLimited(context, "MaxNote", MaxNote, 127, 0, 127);
    YStoreLimited(context, "Phase", Phase, 0.0, 0, 1);
}
