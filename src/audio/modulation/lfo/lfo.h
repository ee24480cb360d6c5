#pragma once

#include <optional>

#include "audio/modulation/lfo/lfo_sources.h"
#include "audio/modulation/lfo/sync_settings.h"
#include "audio/modulation/targets/target_list.h"
#include "audio/plugin/special/generator_parameters.h"
#include "base/dsp/generator/signal_generator.h"
#include "base/presets/preset_manager.h"

// A piece of a block, as all modulators get it.
struct YLFOBlock {
    // Where the first modulator of a group is at the start of the piece; in cycles.
    struct Leader {
        double phase, increment;
    };

    double tempo;                // quarter notes a minute; below 0: unknown
    double position;             // in quarter notes; below 0: unknown
    const float* const* inputs;  // in groups, the side-chain behind the main one
    int32_t samples;
    std::array<std::optional<Leader>, YLFOOptions::kSyncGroups> groups = {};
};

// One modulator: an oscillator, or the level, an envelope, a random curve or the pitch mixed with it, gives one value
// for each piece of a block, and that drives its targets.
//
// The plug-in's processing lock guards it; all but the audio thread's operations take it themselves. The public parts
// say so of themselves, or have it as their `lock`.
class YLFO : public YEventTarget {
public:
    using TargetList = YParameterToEditContainer<YLFOTarget>;

    YLFO(YAudioPlugin& plugin, int32_t index);  // adds its 140 parameters to the host's list
    ~YLFO() override { StopEvents(); }

    // --- the audio thread, which holds the lock ---
    void Prepare(double sample_rate, int32_t channels);  // allocates
    void PrepareForProcessingOnce();
    bool IsRunning() const { return IsEnabled() && !targets.IsLearning() && pauses_ == 0; }
    void ProcessNote(const YMIDIResetProcessor::Note& note);
    void ProcessBlock(YLFOBlock& block);

    // While one lives the modulator stands still, so that a change in many steps is never heard half made, and yet no
    // block waits for it.
    class Pause {
    public:
        explicit Pause(YLFO& lfo) : lfo_(lfo) { Count(1); }
        ~Pause() { Count(-1); }
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        void Count(int32_t change) const;

        YLFO& lfo_;
    };

    // --- the user's commands ---
    bool IsEnabled() const { return values[YLFOValue::Enabled] != 0; }
    // On takes the targets' values as their own, off gives these back. Tells the host.
    void SetEnabled(bool on);
    void Disable();    // gives back the values of those that it drives
    void Randomize();  // other targets, and a random preset; it is on afterwards
    void ResetSettings();

    YLFOOptions GetOptions() const;
    void SetOptions(YLFOOptions options);
    YFollowerSettings GetFollowerSettings() const;  // the follower's times are among the values
    void SetFollowerSettings(YFollowerSettings settings);
    YSideChainSettings GetSideChainSettings() const;  // and so is the side-chain's band
    void SetSideChainSettings(const YSideChainSettings& settings);
    YSideChainEqualizer& SideChainEqualizer() { return follower_.side_chain.equalizer; }
    YADSR& Envelope() { return envelope_.adsr; }
    bool HasSideChain() const { return plugin_.Description().GetInputGroupCount() > 1; }
    // For the editor, after a change that no parameter shows. The setters tell the host nothing: loads use them.
    void ReportValuesChanged() { plugin_.ReportValuesChanged(); }

    // Both ways. A preset has neither the switch nor the targets; projects and the clipboard have all.
    enum class Extent { Preset, All };
    void StoreSettings(const YStoreContext& context, Extent extent = Extent::All);
    void StorePreset(YXMLItem& preset) { StoreSettings(YStoreContext::Saving(preset), Extent::Preset); }
    void LoadPreset(YXMLItem& preset, Extent extent = Extent::Preset);  // tells the host
    YPresetManager& Presets() { return presets_; }                      // GUI thread
    bool IsInUse() const { return targets.IsAssigned() || targets.IsLearning(); }
    void TakeOutOfUse() { ResetSettings(); }

    // Through which the editors of shape and envelope tell the host
    YSpecialParameter& GeneratorParameters(YGeneratorRun run) {
        return *generator_parameters_.at(static_cast<size_t>(run));
    }
    YSpecialParameter& EnvelopeParameters() { return *envelope_parameters_; }

    TargetList targets;
    YLFOValues values;
    YSyncSettings Sync;
    YSignalGenerator Generator;
    YEvent<YOnNotifyParams> OnEditorUpdate;  // posted: anything that an editor shows has changed

private:
    void CreateParameters(const YString& group);
    YPresetOwner MakePresetOwner();
    void ApplyModulatorEnabled();
    void SwitchQuietly(bool on);
    double Oscillate(YLFOBlock& block);
    double ComputeOutput(YLFOBlock& block);
    void StoreModes(const YStoreContext& context, YLFOOptions& options);
    void StoreAdvanced(const YStoreContext& context);

    YAudioPlugin& plugin_;
    YLFOOptions options_;
    int32_t pauses_ = 0;
    bool applied_enabled_ = false;  // the switch as the targets' backups have followed it
    bool was_enabled_ = false;      // in the block before

    double sample_rate_ = 44100;
    size_t channels_ = 0;
    double phase_ = 0;
    YLFOFollower follower_;
    YLFOEnvelope envelope_;
    YLFORandom random_;
    YLFOPitch pitch_;

    std::vector<YSpecialParameter*> generator_parameters_;  // the plug-in's
    YSpecialParameter* envelope_parameters_ = nullptr;
    YEvent<YOnNotifyParams> recorded_;  // the host is told on the tick
    YPresetManager presets_{"YModulator", MakePresetOwner()};
};
