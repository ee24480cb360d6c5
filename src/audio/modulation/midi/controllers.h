#pragma once

#include <optional>

#include "audio/modulation/targets/target_range.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "base/dsp/midi_processor.h"
#include "base/streams/xml/storable.h"

class YAudioPlugin;

// Beside the 128 continuous controllers, these have numbers too.
enum YControllerSource : int32_t {
    kYAftertouch = 128,
    kYPitchBend,
    kYNoteVelocity,  // of note-ons and note-offs
    kYNoteOnVelocity,
};

// Channels count from 1 here. 0 stands for all of them: as a setting, and in a message whose channel is unknown.
inline bool YIsOnChannel(int32_t setting, int32_t heard) { return setting == 0 || heard == 0 || setting == heard; }

// What drives one parameter of the plug-in from MIDI. An editor may write the public fields at any time. Values are the
// host's, from 0 to 1.
class YControllerBase {
public:
    int32_t GetParameterIndex() const { return parameter_index_; }  // -1: the plug-in has none of that name
    YString GetParameterName() const;
    void SetParameterName(YString name);  // the parameter's id
    void ResolveParameter() { SetParameterName(GetParameterName()); }

    bool IsInUse() const { return Enabled.value != 0; }
    void TakeOutOfUse() { Enabled.value = 0; }
    bool Hears(int32_t channel) const { return IsInUse() && YIsOnChannel(Channel, channel); }

    YParameterInfo Enabled, Value, MaxValue;
    YShared<int32_t> Channel = 0;  // 1 to 16; 0: all

protected:
    YControllerBase(YAudioPlugin& plugin, const YString& prefix);

    static void Describe(YParameterInfo& info, const YString& name, double default_value);
    static void DescribeSwitch(YParameterInfo& info, const YString& name);
    void StoreCommonSettings(const YStoreContext& context, double missing_max_value);

    YAudioPlugin& plugin_;

private:
    YString parameter_name_;  // under the processing lock
    YShared<int32_t> parameter_index_ = 0;
};

// Moves its parameter over a range as a controller, the aftertouch, the pitch bend or the velocity moves.
class YMIDIController : public YControllerBase {
public:
    YMIDIController(YAudioPlugin& plugin, int32_t index);

    std::array<YParameterInfo*, 5> Descriptions() { return {&Enabled, &Value, &MaxValue, &Range, &Invert}; }
    YTargetRange GetRange() const { return {Value.value, MaxValue.value, Range.value, RangeMode}; }
    double ComputeValue(double received) const;  // its parameter's, for a message's from 0 to 1
    void Assign(const YString& parameter_name);  // its whole scale, to the modulation wheel of any channel
    void StoreSettings(const YStoreContext& context);

    YParameterInfo Range, Invert;
    YShared<YRangeMode> RangeMode = YRangeMode::Interval;
    YShared<int32_t> Controller = 1;  // its number, or a YControllerSource
};

// Lets its parameter follow the pitch of the played notes, or switches it between two values with one of them.
class YNoteController : public YControllerBase {
public:
    YNoteController(YAudioPlugin& plugin, int32_t index);

    std::array<YParameterInfo*, 3> Descriptions() { return {&Enabled, &Value, &MaxValue}; }
    bool TracksPitch() const { return Mode == YNoteControllerMode::Linear || Mode == YNoteControllerMode::Logarithmic; }
    double ComputeTrackedValue(int32_t note, double bend) const;  // the bend in semitones; beyond 20 kHz above MaxValue
    std::optional<double> ComputeSwitchedValue(int32_t note, bool on, double present) const;  // nothing: it stays
    void StoreSettings(const YStoreContext& context);

    YShared<YNoteControllerMode> Mode = YNoteControllerMode::Logarithmic;
    YShared<int32_t> Note = 48;  // the one that switches
};
