#pragma once

#include "audio/modulation/multi/multi_parameter_settings.h"
#include "audio/modulation/targets/target_list.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "base/presets/preset_manager.h"

// One value from 0 to 1 that drives many parameters: each through its range, or through the values of its banks. The
// targets follow the value at a set speed; as a switch or trigger they run from end to end in the switch time.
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
    void PollSwitch();              // before each block
    bool IsMoving();                // then the block must come in pieces
    void Advance(int32_t samples);  // before each piece

    // --- the value ---
    double GetValue() const { return ValueInfo.value; }
    void SetValue(double value);  // tells the host
    bool ToggleSwitch();          // likewise; gives the new state, which for a trigger is off
    bool IsSwitchedOn() const;    // or on its way there
    void ApplyValue();            // writes the targets as they should stand now
    void Arrive();                // ends a movement: they stand at once where it leads
    // In percent, as a bank's number or in the first target's units
    YString GetValueText();
    YString FormatValue(double value);
    std::optional<double> ParseValue(const YString& text);  // nothing: no value gives that

    // --- settings ---
    YMultiParameterOptions GetOptions() const;
    // Another mode begins where the old one has brought the targets. If they had arrived they stay there, so that somebody
    // who only looks through the modes loses nothing. But a value that would start a trigger becomes 0, and the caller tells
    // the host.
    void SetOptions(YMultiParameterOptions options);
    YMultiParameterSettings CopySettings() const;
    void AssignSettings(YMultiParameterSettings settings);  // their movement goes on from its position
    void ResetSettings();

    // Both ways: projects and the clipboard. Loading throws for damaged banks, and then nothing has changed.
    void StoreSettings(const YStoreContext& context);
    void StorePreset(YXMLItem& preset) { StoreSettings(YStoreContext::Saving(*preset.GetOrAddSubItem("Data"))); }
    void LoadPreset(YXMLItem& preset);  // the targets glide to its value
    YPresetOwner MakePresetOwner();
    bool IsInUse() const { return targets.IsAssigned(); }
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

    bool HasArrived() const;
    void EndGlide();  // but no switch's movement
    bool StartSwitch();
    void RunSwitch(int32_t samples);
    void HeadForValue();  // as a switch or trigger, if the targets stand neither at the value nor where it leads
    void PermuteBanks(const std::function<void(std::span<int32_t> order)>& arrange);

    YAudioPlugin& plugin_;
    YMultiParameterOptions options_;
    YSharedValue default_value_ = options_.DefaultValue;  // hosts read it without a lock

    double sample_rate_ = 44100;
    double position_ = 0.5;  // 0 to 1: how far the targets are, in every mode, on their way to where the value leads
    // A glide that was stored on its way. It doesn't jump to its end when processing is prepared: hosts set their
    // copies of the targets after the load, and these are of the moment when it was stored.
    bool awaits_first_block_ = false;
    int32_t switch_direction_ = 0;  // 1 or -1 while it moves
    bool applying_ = false;         // a target may lead back here
};
