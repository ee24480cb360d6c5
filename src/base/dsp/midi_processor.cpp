/*
 * Keeps a table of held notes and passes events on to attached processors, which may have attached
 * ones themselves. ProcessMIDIEvent decodes a message and calls the matching virtual operation;
 * for notes and the pedal this serves the listeners first and then updates the processor's own
 * counts. A note-off under the pedal is only counted as waiting, and lifting the pedal turns what
 * waits into ProcessNote calls. This relies on `released` not exceeding `held`, so a change to one
 * has to consider the other.
 */
#include "base/dsp/midi_processor.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

using Kind = YMIDINoteEvent::Kind;

namespace {

constexpr uint8_t kVolume = 7, kPan = 10, kSustainPedal = 64, kAllNotesOff = 123, kMonoModeOn = 126;

double Velocity(uint8_t byte) { return std::max((byte & 0x7F) - 1, 0) / 127.0; }

}  // namespace

bool YMIDIProcessor::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
    const uint8_t type = message[0] & 0xF0;
    const auto channel = static_cast<int8_t>(message[0] & 0x0F);
    // A note-on comes after everything else that the host has put on the same sample.
    if (offset > 0) --offset;
    // At offset 5 a note-on stays at 5 and the rest moves to 4. At 0 there is no room before it,
    // so the rest stays and the note-on moves to 1.
    if (type == 0x90) ++offset;
    const double time = offset * QuarterNotesPerSample() + position;
    const auto event = [&](int32_t note, Kind kind, uint8_t value) {
        return YMIDINoteEvent{offset, time, channel, static_cast<int8_t>(note), kind, Velocity(value)};
    };
    switch (type) {
        case 0x80:
        case 0x90:
            // A note-on with velocity 0 is a note-off in MIDI.
            ProcessNotePerform(
                event(message[1] & 0x7F, type == 0x90 && message[2] != 0 ? Kind::On : Kind::Off, message[2]), true);
            return true;
        case 0xA0: ProcessAftertouch(event(message[1] & 0x7F, Kind::Pressure, message[2])); return true;
        case 0xB0: {
            const int32_t value = message[2] & 0x7F;
            if (message[1] == kSustainPedal) {
                // Goes through the virtual call, not straight to ProcessSustainPedal, so that an
                // override sees the pedal like other controllers. The switch point is the middle:
                // 63 is up, 64 is down.
                ProcessMIDIController(offset, time, channel, kSustainPedal, value >= 64 ? 1 : 0);
                return true;
            }
            return ProcessMIDIController(offset, time, channel, message[1], value / 127.0);
        }
        case 0xC0: ProcessProgramChange(offset, time, channel, message[1]); return false;
        case 0xD0: ProcessAftertouch(event(-1, Kind::Pressure, message[1])); return true;
        case 0xE0:
            // The second data byte holds the upper seven bits: 0 and 0 give -1, 127 and 127 give
            // 16383 and thus 1.
            ProcessPitchBend(offset, time, channel, 2 * (message[2] * 128 + message[1]) / 16383.0 - 1);
            return true;
        default: return false;
    }
}

template <typename Work>
void YMIDIProcessor::ForEachListener(int8_t channel, Work work) {
    for (YMIDIProcessor* processor : attached_) {
        // The unknown channel reaches every active processor whatever its mask; otherwise bit 9 of
        // the mask, for example, admits channel 9. It is tested first because -1 has no bit of its
        // own.
        const bool listens = channel == kYUnknownChannel || (processor->channel_mask >> (channel & 31) & 1);
        if (processor->active && listens) work(*processor);
    }
}

int32_t YMIDIProcessor::HeldNoteCount() const { return std::reduce(channel_counts_.begin(), channel_counts_.end()); }

void YMIDIProcessor::ProcessPanic() {
    for (YMIDIProcessor* processor : attached_) {
        if (processor->active) processor->ProcessPanic();
    }
    Reset();
}

// Drops the counts without a ProcessNote call, so whoever needs to hear the ends of the notes has
// to use ProcessAllNotesOff. Pitch bend, volume and pan stay.
void YMIDIProcessor::Reset() {
    for (YMIDIProcessor* processor : attached_) {
        if (processor->active) processor->Reset();
    }
    notes_ = {};
    channel_counts_ = {};
    pedal_ = false;
}

void YMIDIProcessor::ProcessNotePerform(YMIDINoteEvent event, bool notify) {
    ForwardNote(event);
    ProcessNotePerformCore(event, notify);
}

// Listeners are notified even if the caller's own `notify` is false, since that flag concerns only
// its own ProcessNote.
void YMIDIProcessor::ForwardNote(const YMIDINoteEvent& event) {
    ForEachListener(event.channel, [&](YMIDIProcessor& listener) { listener.ProcessNotePerform(event, true); });
}

void YMIDIProcessor::ProcessNotePerformCore(YMIDINoteEvent event, bool notify) {
    // Both numbers are used as indices unchecked, so neither an unknown channel nor the note -1 of
    // channel pressure may get here.
    Note& note = notes_[event.channel][event.note];
    int32_t& count = channel_counts_[event.channel];
    if (event.kind != Kind::Off) {
        ++note.held;
        ++count;
    } else if (pedal_) {
        // The key is up but the note goes on, so `held` stays as it is. With two note-ons and
        // three note-offs under the pedal, `released` stops at 2, and lifting the pedal can't take
        // `held` below 0.
        note.released = std::min(note.released + 1, note.held);
    } else if (note.held > 0) {
        --note.held;
        --count;
        note.released = std::min(note.released, note.held);  // some may still wait, since the pedal is everybody's
    }
    // The counts are those after the event: the first note-on of a key reports 1, its note-off 0
    // without the pedal and still 1 with it.
    event.note_count = note.held;
    event.channel_count = count;
    event.sustained = pedal_;
    if (notify) ProcessNote(event);
}

void YMIDIProcessor::ReleaseNote(int32_t offset, double time, int32_t channel, int32_t note, bool by_pedal) {
    // The caller must have made sure that the note is held, as nothing here stops the counts at 0.
    const int32_t held = --notes_[channel][note].held;
    const int32_t count = --channel_counts_[channel];
    ProcessNote({offset, time, static_cast<int8_t>(channel), static_cast<int8_t>(note), Kind::Off, 0, held, count,
                 false, by_pedal});
}

void YMIDIProcessor::ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down) {
    ForwardSustainPedal(offset, time, channel, down);
    ProcessSustain(offset, time, channel, down);
}

void YMIDIProcessor::ForwardSustainPedal(int32_t offset, double time, int8_t channel, bool down) {
    ForEachListener(channel,
                    [&](YMIDIProcessor& listener) { listener.ProcessSustainPedal(offset, time, channel, down); });
}

void YMIDIProcessor::ProcessSustain(int32_t offset, double time, int8_t channel, bool down) {
    // The notes are stored by channel, so the unknown channel has to be resolved into all 16 of
    // them.
    if (channel == kYUnknownChannel) {
        for (int8_t each = 0; each < kChannels; ++each) ProcessSustain(offset, time, each, down);
        return;
    }
    // With sustain disabled, pressing the pedal acts like lifting it and ends the notes that wait.
    pedal_ = down && sustain_enabled;
    if (pedal_) return;
    for (int32_t note = 0; note < kNotes; ++note) {
        // The count is cleared before the first call, so `released` never exceeds `held` while
        // ProcessNote runs. Of three held notes with two waiting, one is left.
        for (int32_t n = std::exchange(notes_[channel][note].released, 0); n > 0; --n) {
            ReleaseNote(offset, time, channel, note, true);
        }
    }
}

void YMIDIProcessor::ProcessAllNotesOff(int32_t offset, double time) {
    // Neither mask nor activity is asked here, so a processor that was switched off while holding
    // notes ends them too.
    for (YMIDIProcessor* processor : attached_) processor->ProcessAllNotesOff(offset, time);
    for (int32_t channel = 0; channel < kChannels; ++channel) {
        for (int32_t note = 0; note < kNotes; ++note) {
            while (notes_[channel][note].held > 0) ReleaseNote(offset, time, channel, note, false);
        }
    }
    // `held` is 0 everywhere by now, but note-offs may still be waiting; this clears them together
    // with the pedal.
    Reset();
}

void YMIDIProcessor::ProcessAftertouch(const YMIDINoteEvent& event) {
    ForEachListener(event.channel, [&](YMIDIProcessor& listener) { listener.ProcessAftertouch(event); });
}

void YMIDIProcessor::ProcessProgramChange(int32_t offset, double time, int8_t channel, uint8_t program) {
    ForEachListener(channel,
                    [&](YMIDIProcessor& listener) { listener.ProcessProgramChange(offset, time, channel, program); });
}

void YMIDIProcessor::ProcessPitchBend(int32_t offset, double time, int8_t channel, double value) {
    pitch_bend_ = value;
    ForEachListener(channel,
                    [&](YMIDIProcessor& listener) { listener.ProcessPitchBend(offset, time, channel, value); });
}

bool YMIDIProcessor::ProcessMIDIController(int32_t offset, double time, int8_t channel, uint8_t controller,
                                           double value) {
    if (controller == kSustainPedal) {  // a derived class may keep it from the attached processors
        ProcessSustainPedal(offset, time, channel, value > 1e-10);
        return true;
    }
    bool used = false;
    ForEachListener(channel, [&](YMIDIProcessor& listener) {
        // Unlike ||, this calls the remaining listeners even after one has used the controller.
        used |= listener.ProcessMIDIController(offset, time, channel, controller, value);
    });
    switch (controller) {
        case kVolume: volume_ = value; return true;
        case kPan: pan_ = 2 * value - 1; return true;
        case kAllNotesOff:
        case kMonoModeOn: ProcessAllNotesOff(offset, time); return true;
        default: return used;
    }
}

// The channel must be 0 to 15, since it is merged into the status byte, and the velocity 0 to 1:
// 0.5 becomes 63.5, rounded to 64.
void YMIDIProcessor::GenerateNote(int32_t offset, int8_t channel, int8_t note, double velocity, bool on) {
    auto value = static_cast<uint8_t>(std::lround(velocity * 127));
    if (on) value = std::max<uint8_t>(value, 1);  // 0 would end the note
    const uint8_t message[4] = {static_cast<uint8_t>((on ? 0x90 : 0x80) | channel), static_cast<uint8_t>(note), value,
                                1};
    GenerateMIDIEvent(offset, message);
}
