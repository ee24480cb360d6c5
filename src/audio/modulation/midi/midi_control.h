#pragma once

#include <deque>

#include "audio/modulation/features.h"
#include "audio/modulation/midi/controllers.h"
#include "audio/modulation/midi/preset_steps.h"
#include "audio/modulation/midi/timed_writes.h"
#include "audio/modulation/stored_list.h"

// Plays a plug-in's parameters and presets from its MIDI input.
class YMIDIControl {
public:
    // A message that an editor may learn.
    struct alignas(int32_t) Heard {
        int16_t channel;  // 1 to 16; 0: unknown
        int16_t number;   // of the controller, a YControllerSource, or the note
    };

    YMIDIControl(YAudioPlugin& plugin, const YPluginFeatures& features);  // adds the controllers to the host's list

    // --- the audio thread, which holds the processing lock; channels count from 1, 0 is an unknown one ---
    void Prepare();
    void DispatchMIDIController(int32_t offset, int32_t channel, int32_t number, double value);  // 0 to 1
    void ProcessPitchBend(int32_t offset, int32_t channel, double bend);                         // -1 to 1
    void ProcessNote(const YMIDINoteEvent& event);
    YTimedWrites& Writes() { return writes_; }

    // Switches on the controller of that parameter, or gives it a free one, and returns its index; -1 in a plug-in
    // without any. Throws when none is free.
    int32_t AssignControllerToParameter(const YString& name);
    void ResolveParameters();  // after the list of parameters has changed

    // Both ways
    void StoreSwitches(const YStoreContext& context);  // they belong to the project, not to a preset
    void StoreControllers(const YStoreContext& context, YStoredRecords which = YStoredRecords::InUse);
    void LoadPreset(YXMLItem& preset);  // of the controllers alone; tells the host
    // A new instance has both switches off. The controllers that a preset brings play there all the same, but not once
    // the user has switched others off.
    void RememberUnwanted();  // before a preset or slot replaces them
    void PlayWhatPresetBrings();

    std::deque<YMIDIController> controllers;
    std::deque<YNoteController> note_controllers;
    YShared<bool> ControllersEnabled = false, NoteControllersEnabled = false;
    YPresetSteps* preset_steps = nullptr;  // its owner's; null in a plug-in without presets

    // Posted, once for however many messages come before the tick: the handler asks for the last one.
    YEvent<YOnNotifyParams> OnMIDIControllerReceived, OnMIDINoteReceived;
    Heard LastController() const { return last_controller_; }
    Heard LastNote() const { return last_note_; }
    YEvent<YOnNotifyParams> OnEditorUpdate;  // posted: the host or a load has changed a controller

private:
    void DriveControllers(int32_t offset, int32_t channel, int32_t number, double value);
    void Track(int32_t offset, const YNoteController& controller);
    void Switch(const YMIDINoteEvent& event, const YNoteController& controller);
    bool FollowMove(int32_t number, double value);  // false: it is held still, or let go
    void Announce(YShared<Heard>& last, YEvent<YOnNotifyParams>& event, int32_t channel, int32_t number);

    YAudioPlugin& plugin_;
    YTimedWrites writes_{plugin_};
    bool controllers_unwanted_ = false, note_controllers_unwanted_ = false;  // the user has switched some off
    int32_t held_notes_ = 0;
    int32_t tracked_note_ = 0;
    std::array<double, kYPitchBend + 1> distances_from_rest_ = {};  // by controller
    YShared<Heard> last_controller_{Heard{1, 0}}, last_note_{Heard{1, 0}};
};
