#pragma once

#include "base/streams/xml/storable.h"

// Which notes send a modulator's oscillator back to a phase. While it is on, the song's position doesn't set the phase.
struct YMIDIResetProcessor {
    // A note that begins or ends. `alone`: no other one is held.
    struct Note {
        bool on, alone;
        int32_t channel;  // 1 to 16
        int32_t number;
        double velocity;
    };

    bool Resets(const Note& note) const;
    void StoreSettings(const YStoreContext& context);  // both ways

    bool Enabled = false;
    bool NoteOn = true, NoteOnOnlyFirst = false;
    bool NoteOff = false, NoteOffOnlyLast = false;
    double MinVelocity = 0, MaxVelocity = 1;
    int32_t MinNote = 0, MaxNote = 127;
    int32_t Channel = 0;  // 0: all
    double Phase = 0;     // in cycles
};
