#pragma once

#include <bitset>
#include <deque>
#include <functional>
#include <memory>

#include "audio/modulation/features.h"
#include "audio/modulation/midi/midi_control.h"
#include "audio/modulation/multi/multi_parameter.h"

class YArp;
class YModulators;
struct YTimingRecord;

// All that moves a plug-in's parameters from inside: modulators, multiparameters and MIDI controllers, with the
// arpeggiator and the preset steps. The plug-in calls it; editors go to its parts.
class YModulation {
public:
    // Adds the parts' parameters to the host's list.
    YModulation(YAudioPlugin& plugin, const YPluginFeatures& features);
    ~YModulation();

    // Null where the plug-in has none
    YModulators* Modulators() { return modulators_.get(); }
    YArp* Arp() { return arp_.get(); }
    YPresetSteps* PresetSteps() { return preset_steps_.get(); }

    std::deque<YMultiParameter>& MultiParameters() { return multi_parameters_; }
    YMIDIControl& MIDI() { return *midi_; }

    // --- the audio thread, which holds the processing lock ---
    void Prepare(double sample_rate, int32_t channels);  // allocates
    void PrepareForProcessingOnce(int32_t samples);
    bool IsMoving();
    bool IsGliding();  // a multiparameter is on its way
    void Process(const YTimingRecord& timing, const float* const* inputs, int32_t samples);  // before each piece
    // While the arpeggiator is on, the attached processors hear neither the played notes nor the pedal.
    void ProcessNotePerform(const YMIDINoteEvent& event, bool notify);
    void ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down);

    // --- commands ---
    void OnUserChange(int32_t parameter, double value);  // for those that are learning
    bool IsLearning() const;                             // any of them
    void FinishLearn();                                  // all of them; until then they move nothing
    void ResolveTargets();                               // after the list of parameters has changed
    void MoveMultiParameter(int32_t from, int32_t to);   // its settings; those between make room
    void RandomizeModulatorsAndArp();

    // Both ways: what a preset keeps.
    void StoreSettings(const YStoreContext& context);
    // Gives a function that brings the present settings back, also those that a project leaves out.
    std::function<void()> Remember();

private:
    bool ArpIsOn() const;

    YAudioPlugin& plugin_;
    std::unique_ptr<YModulators> modulators_;
    std::deque<YMultiParameter> multi_parameters_;
    std::unique_ptr<YMIDIControl> midi_;
    std::unique_ptr<YArp> arp_;
    std::unique_ptr<YPresetSteps> preset_steps_;
    std::array<std::bitset<128>, 16> forwarded_notes_;  // by channel
};
