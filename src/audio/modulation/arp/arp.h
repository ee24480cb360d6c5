#pragma once

#include <span>

#include "audio/modulation/arp/arp_pattern.h"
#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/parameters/parameter_info.h"

// The arpeggiator: plays a pattern of the notes that are held on MIDI channel 1, in time with the host, to the plug-in's
// attached processors and its MIDI output.
//
// The plug-in's processing lock guards it; all but the audio thread's operations take it themselves.
class YArp {
public:
    explicit YArp(YAudioPlugin& plugin);  // adds its seven parameters to the host's list

    // --- the audio thread, which holds the lock ---
    void Reset();  // what still sounds ends with the next block
    void TakeNote(const YMIDINoteEvent& event);
    void Process(int32_t samples);  // once a block, at the processing rate

    bool IsEnabled() const { return Enabled.value != 0; }
    void SetEnabled(bool on);  // tells the host
    YArpPattern GetPattern() const;
    void SetPattern(const YArpPattern& pattern);
    void Randomize();  // the pattern
    // For the editor, after a change that no parameter shows. SetPattern tells the host nothing: loads use it.
    void ReportValuesChanged() { plugin_.ReportValuesChanged(); }
    int32_t CurrentStep() const { return played_step_; }

    void StoreSettings(const YStoreContext& context, bool with_enabled);  // both ways
    void StorePreset(YXMLItem& preset) { StoreSettings(YStoreContext::Saving(preset), false); }
    void LoadPreset(YXMLItem& preset);  // tells the host

    YParameterInfo Enabled, Steps, Rate, Octaves, NoteLength, Shuffle, SequenceLength;
    YEvent<YOnNotifyParams> OnStep;          // posted
    YEvent<YOnNotifyParams> OnEditorUpdate;  // posted: the host, a load or chance has changed it

private:
    struct Step {
        int32_t offset;       // in the block
        double time, length;  // in quarter notes
        double samples;       // of a quarter note
    };
    struct Pick {
        int32_t held;  // the note that it comes from
        int32_t semitones;
    };

    void Run(int32_t samples);
    void PlayStep(const Step& step);
    Pick PickNote(int32_t row, std::span<const int8_t> held);
    int32_t NextOfRun(int32_t row, int32_t notes);
    void Play(const Step& step, int32_t note, double velocity, double length);
    void EndNotesBefore(int64_t offset);
    void Send(const YMIDINoteEvent& event);

    YAudioPlugin& plugin_;
    YArpPattern pattern_;

    double position_ = 0, next_step_time_ = 0;  // in quarter notes
    int32_t step_ = 0;
    YShared<int32_t> played_step_ = 0;
    std::array<int32_t, YArpPattern::kRowCount - YArpPattern::kUp> counters_ = {};
    bool restart_ = false;
    std::array<double, 128> velocities_;  // of each note's last note-on
    // Sorted by offset, and never more than were reserved. Hosts may ignore an offset beyond the block, so a note-off
    // waits here for the block that it belongs to.
    std::vector<YMIDINoteEvent> note_offs_;
};
