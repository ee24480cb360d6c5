#pragma once

#include "audio/modulation/multi/multi_parameter_settings.h"
#include "audio/modulation/targets/target_list.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "base/presets/preset_manager.h"

// One value from 0 to 1 that drives many parameters: each through its range, or through the values of its banks. The
// targets follow the value at a set speed; as a switch or trigger they run from end to end in the switch time.
//
// The value only asks for something. Where the targets are and where they come to rest is kept apart from it, and no
// other mode changes that: so somebody who looks through the modes loses nothing.
//
// The plug-in's processing lock guards it; all but the audio thread's operations take it themselves. Commands that
// tell the host are called without a lock.
class YMultiParameter : public YEventTarget {
public:
    using TargetList = YParameterToEditContainer<YMultiParameterTarget>;

    YMultiParameter(YAudioPlugin& plugin, int32_t index);  // adds its 15 parameters to the host's list
    ~YMultiParameter() override { StopEvents(); }

    // --- the audio thread, which holds the lock ---
    void Prepare(double sample_rate);
    void PollSwitch();              // before each block: takes over what the value asks for
    bool IsMoving();                // then the block must come in pieces
    void Advance(int32_t samples);  // before each piece

    // --- the value ---
    double GetValue() const { return ValueInfo.value; }
    void SetValue(double value);  // tells the host
    bool ToggleSwitch();          // likewise; gives the new state, which for a trigger is off
    bool IsSwitchedOn() const;    // or on its way there
    void ApplyValue();            // writes the targets as they should stand now
    void Arrive();                // ends a movement: they stand at once where it leads
    // Around a change of all parameters, under the lock: the value moves no target, and counts as reached in the end.
    void Hold() { held_ = true; }
    void Settle();
    // In percent, as a bank's number or in the first target's units
    YString GetValueText();
    YString FormatValue(double value);
    std::optional<double> ParseValue(const YString& text);  // nothing: no value gives that

    // --- settings ---
    YMultiParameterOptions GetOptions() const;
    // In another mode the targets stay where they are, or go on to where they went. The value becomes that place, but 0 for
    // a trigger, so that the next 1 is a press. The caller tells the host.
    void SetOptions(YMultiParameterOptions options);
    YMultiParameterSettings CopySettings() const;
    void AssignSettings(YMultiParameterSettings settings);  // their movement goes on from its position
    void ResetSettings();

    // Both ways: projects and the clipboard. Loading throws for damaged banks, and then nothing has changed.
    void StoreSettings(const YStoreContext& context);
    void StorePreset(YXMLItem& preset) { StoreSettings(YStoreContext::Saving(*preset.GetOrAddSubItem("Data"))); }
    void LoadPreset(YXMLItem& preset);  // the targets go from where the old ones stood to where it leads
    YPresetOwner MakePresetOwner();
    bool IsInUse() const { return targets.IsAssigned() || targets.IsLearning(); }
    void TakeOutOfUse() { ResetSettings(); }

    // --- banks; these apply what they have changed ---
    void SaveBank(int32_t bank);  // takes the targets' parameters as they stand, or will stand after a glide
    void LoadBank(int32_t bank);
    void MoveBank(int32_t from, int32_t to);  // and loads it
    void ReverseBanks();
    void SortBanks(int32_t by_target, bool descending);

    TargetList targets;
    YParameterInfo ValueInfo, SpeedInfo, SwitchTimeInfo;  // ValueInfo is named as the host knows the multiparameter
    YEvent<YOnNotifyParams> OnEditorUpdate;               // posted: anything that an editor shows has changed

private:
    class ValueParameter;

    bool IsOnItsWay() const { return position_ && (rising_ || *position_ != goal_); }
    void Place();  // before the targets are driven or get another goal
    void StartSwitch(bool on);
    void PermuteBanks(const std::function<void(std::span<int32_t> order)>& arrange);

    YAudioPlugin& plugin_;
    YMultiParameterOptions options_;
    YSharedValue default_value_ = options_.DefaultValue;  // hosts read it without a lock

    double sample_rate_ = 44100;
    // From 0 to 1, in every mode: where the targets are, and where they come to rest. New targets have no position until
    // they are first driven, so nothing moves what was just learned.
    std::optional<double> position_;
    double goal_ = 0.5;
    bool rising_ = false;  // a trigger, which goes to 1 first
    // A glide that was stored on its way. It doesn't jump to its end when processing is prepared: hosts set their
    // copies of the targets after the load, and these are of the moment when it was stored.
    bool awaits_first_block_ = false;
    bool applying_ = false;  // a target may lead back here
    bool held_ = false;      // somebody else sets its targets
};
