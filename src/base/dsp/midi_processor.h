#pragma once

#include <array>
#include <cstdint>
#include <vector>

// Transport of the host, brought up to date before each block.
struct YMIDIState {
    double tempo = 120;    // quarter notes a minute
    double position = 0;   // of the block's first sample, in quarter notes
    double bar_start = 0;  // of the current bar, likewise
    int32_t numerator = 4, denominator = 4;
    double sample_rate = 44100;               // at which the plug-in processes
    double cycle_start = -1, cycle_end = -1;  // the host's loop; -1 without one
    bool reported = true;                     // false: the host has said nothing of this for the block
    bool playing = false;
    bool jumped = false;              // the position does not continue that of the block before
    bool play_state_changed = false;  // with this block

    double QuarterNotesPerSample() const { return tempo / (sample_rate * 60); }
};

inline constexpr int8_t kYUnknownChannel = -1;  // of a VST 3 host's controllers: any of the 16 may be meant

struct YMIDINoteEvent {
    enum class Kind : uint8_t { Off, On, Pressure };

    int32_t offset;  // samples from the start of the block
    double time;     // the same moment in quarter notes
    int8_t channel;  // 0 to 15
    int8_t note;     // -1: pressure of the whole channel
    Kind kind;
    double value;  // velocity or pressure, 0 to 1

    // Filled when the event has been counted
    int32_t note_count = 0;     // how many of this note are held
    int32_t channel_count = 0;  // how many notes of the channel
    bool sustained = false;     // the pedal is down
    bool by_pedal = false;      // the pedal went up and ends a note whose key went up before
};

// Turns MIDI messages into calls of the operations below, which derived classes override, and keeps count of the held
// notes, so that note-offs, pedal and all-notes-off fit together. On the audio thread; allocates nothing.
class YMIDIProcessor : public YMIDIState {
public:
    virtual ~YMIDIProcessor() = default;

    // A raw message of three bytes. False when nobody had a use for it.
    virtual bool ProcessMIDIEvent(int32_t offset, const uint8_t* message);

    // An attached processor gets all that this one gets, as far as it is active and listens to the channel. It stays
    // its owner's. Not while messages come.
    void Attach(YMIDIProcessor& processor) { attached_.push_back(&processor); }
    uint32_t channel_mask = ~0u;  // a bit for each
    bool active = true;
    bool sustain_enabled = true;

    void Reset();                 // forgets all held notes
    virtual void ProcessPanic();  // for when something is stuck

    virtual void ProcessNotePerform(YMIDINoteEvent event, bool notify);  // forwards and counts the note
    // A note of this processor's own, when `notify` was set; also the end of one by the pedal or by "all notes off".
    virtual void ProcessNote(const YMIDINoteEvent& /*event*/) {}
    virtual void ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down);
    virtual void ProcessAftertouch(const YMIDINoteEvent& event);
    virtual void ProcessProgramChange(int32_t offset, double time, int8_t channel, uint8_t program);
    virtual void ProcessPitchBend(int32_t offset, double time, int8_t channel, double value);  // -1 to 1
    virtual bool ProcessMIDIController(int32_t offset, double time, int8_t channel, uint8_t controller, double value);

    // ProcessNotePerform and ProcessSustainPedal in two steps, for a processor that plays the attached ones other notes
    // than it gets itself: the first step forwards the event, the second does all else.
    void ForwardNote(const YMIDINoteEvent& event);
    void ProcessNotePerformCore(YMIDINoteEvent event, bool notify);
    void ForwardSustainPedal(int32_t offset, double time, int8_t channel, bool down);
    void ProcessSustain(int32_t offset, double time, int8_t channel, bool down);

    // What came last on any channel
    double PitchBend() const { return pitch_bend_; }
    double Volume() const { return volume_; }
    double Pan() const { return pan_; }  // -1 to 1

    bool IsHeld(int32_t channel, int32_t note) const { return notes_[channel][note].held > 0; }
    int32_t HeldNoteCount() const;  // of all channels

    // MIDI output.
    void GenerateNote(int32_t offset, int8_t channel, int8_t note, double velocity, bool on);
    virtual void GenerateMIDIEvent(int32_t /*offset*/, const uint8_t* /*message*/) {}

private:
    static constexpr int32_t kChannels = 16, kNotes = 128;
    struct Note {
        int32_t held = 0;      // note-ons that no note-off has ended yet
        int32_t released = 0;  // note-offs that wait for the pedal
    };

    template <typename Work>
    void ForEachListener(int8_t channel, Work work);
    void ProcessAllNotesOff(int32_t offset, double time);
    void ReleaseNote(int32_t offset, double time, int32_t channel, int32_t note, bool by_pedal);

    std::array<std::array<Note, kNotes>, kChannels> notes_ = {};
    std::array<int32_t, kChannels> channel_counts_ = {};
    bool pedal_ = false;  // one for all channels
    double pitch_bend_ = 0, volume_ = 0.5, pan_ = 0;
    std::vector<YMIDIProcessor*> attached_;
};
