/*
 * Computes one modulation position per block and drives the targets with it. ProcessBlock takes
 * the position from the automated value or from ComputeOutput, which always advances the
 * oscillator and then, depending on the mode, mixes it with a follower, envelope, random or pitch
 * source. The plug-in's processing lock guards the state shared with the commands. Switching on
 * takes backups of the targets' values and switching off restores them, so the commands keep the
 * switch and the backups in step.
 */
#include "audio/modulation/lfo/lfo.h"

#include "audio/plugin/parameters/parameter.h"
#include "audio/plugin/processing/channel_groups.h"
#include "audio/plugin/special/envelope_parameters.h"

using V = YLFOValue;

namespace {

// Also right for negative phases: -0.25 becomes 0.75.
double Wrap(double phase) { return phase - std::floor(phase); }

}  // namespace

YLFO::YLFO(YAudioPlugin& plugin, int32_t index) : targets(plugin, TargetList::Release::Restore), plugin_(plugin) {
    // The generator, the envelope and the equalizer get the plug-in's own lock, so their changes
    // exclude the audio thread as the changes made here do.
    Generator.lock = Envelope().lock = &plugin.ProcessingLock();
    SideChainEqualizer().SetDesignLock(plugin.ProcessingLock());
    CreateParameters("LFO " + YString::FromInt(index + 1));
    targets.OnEditorUpdate.AddForwardTo(OnEditorUpdate);
    // ProcessBlock posts this after storing the value, so the host is told outside the block's
    // processing, with the value that is current by then.
    recorded_.AddHandler(*this, [this] {
        const int32_t parameter = values.Info(V::Automated).parameter->FirstIndex();
        // Not the plug-in's own SendAutomationToHost: what learns takes that for a move of the user's.
        plugin_.YHostParameters::SendAutomationToHost(parameter, values[V::Automated]);
    });
}

void YLFO::CreateParameters(const YString& group) {
    const auto create = [&](YParameterInfo& info, int32_t order_key) -> ParameterBaseCustom& {
        ParameterBaseCustom& parameter = plugin_.CreateCustomParameter(info, group, order_key);
        parameter.ForwardEditorUpdates(OnEditorUpdate);
        return parameter;
    };
    // Walks the enumeration from first to last, both included, so a value inserted between the two
    // becomes a parameter as well, and moving one changes the order of creation.
    const auto create_values = [&](V first, V last) {
        for (auto i = static_cast<int32_t>(first); i <= static_cast<int32_t>(last); ++i) {
            YParameterInfo& info = values.Info(static_cast<V>(i));
            create(info, info.order_key);
        }
    };
    const auto add = [&](std::unique_ptr<YSpecialParameter> run) {
        run->OnEditorUpdate.AddForwardTo(OnEditorUpdate);
        return &plugin_.AddParameters(std::move(run));
    };
    const auto owner = [&](const YString& name) {
        return YSpecialOwner{YJoinWithDash(group, name), kYOrderModulator, &plugin_.ProcessingLock(), {}};
    };

    create(values.Info(V::Enabled), kYOrderFirst).OnChanged.AddHandler<&YLFO::ApplyModulatorEnabled>(*this);
    targets.CreateRangeParameters(group, {kYOrderFirst, kYOrderMultiParameter, kYOrderFirst}, true);
    create_values(V::Frequency, V::Frequency);
    for (YParameterInfo* info : {&Sync.type, &Sync.length, &Sync.phase}) create(*info, kYOrderSync);
    for (const YGeneratorRun run :
         {YGeneratorRun::Main, YGeneratorRun::StepValues, YGeneratorRun::StepTypes, YGeneratorRun::Transformations}) {
        generator_parameters_.push_back(add(YCreateGeneratorParameters(Generator, run, owner("Shape"))));
    }
    create_values(V::SideChain, V::EnvelopeInterval);
    envelope_parameters_ = add(YCreateADSRParameters(Envelope(), YADSRParameters::Main, owner("Envelope")));
    create_values(V::RandomModulation, V::AutoTuneDepth);
}

// --- the audio thread ---

void YLFO::Prepare(double sample_rate, int32_t channels) {
    sample_rate_ = sample_rate;
    channels_ = static_cast<size_t>(channels);
    // Otherwise the first block after a new start could take an old state for a switch-off and
    // restore the targets.
    was_enabled_ = false;
    follower_.Prepare(sample_rate, channels);
    envelope_.Prepare(sample_rate);
    random_.Prepare(sample_rate);
    pitch_.Prepare(sample_rate);
}

// Looks for the change from on to off. A pause returns before was_enabled_ is updated, so a change
// that lasts beyond the pause is still noticed afterwards.
void YLFO::PrepareForProcessingOnce() {
    if (pauses_ > 0) return;
    const bool enabled = IsEnabled();
    if (was_enabled_ && !enabled && options_.RestoreWhenDisabled) targets.RestoreTargetValues();
    was_enabled_ = enabled;
}

void YLFO::ProcessNote(const YMIDIResetProcessor::Note& note) {
    if (options_.MIDIReset.Resets(note)) phase_ = Wrap(options_.MIDIReset.Phase);
    envelope_.ProcessNote(note, options_);
}

void YLFO::ProcessBlock(YLFOBlock& block) {
    // Writing wins over reading when both are set. During playback ComputeOutput does not run, so
    // the phase and the sources stand still.
    const bool plays_back = options_.AutomationR && !options_.AutomationW;
    const double position = plays_back ? values[V::Automated] : (ComputeOutput(block) + 1) / 2;
    if (options_.AutomationW) {
        // Stored directly, without going through the parameter; the handler of recorded_ tells the
        // host. Only the stored value is clamped, while the targets get the position as computed.
        values.Info(V::Automated).value = std::clamp(position, 0.0, 1.0);
        recorded_.PostOnce({});
    }
    targets.Drive(position);
}

// The oscillator's value at the start of the piece; it moves on to its end.
double YLFO::Oscillate(YLFOBlock& block) {
    // In cycles per sample: a frequency of 2 at 48000 Hz moves a piece of 480 samples on by 0.02
    // of a cycle.
    double increment = values[V::Frequency] * (options_.HiSpeed ? 10 : 1) / sample_rate_;
    if (options_.PhaseSyncGroup > 0) {
        auto& leader = block.groups[options_.PhaseSyncGroup - 1];
        // The first oscillator of the group to arrive becomes the leader, and the others take over
        // its phase and speed. Groups count from 1, as 0 means none.
        if (!leader) leader = {phase_, increment};
        phase_ = leader->phase;
        increment = leader->increment;
    }
    // The host's tempo replaces the speed from above, the group's included. One cycle per bar at
    // tempo 120 and 48000 Hz gives 0.25 * 120 / (60 * 48000), a cycle of 96000 samples. A negative
    // tempo leaves the speed as it was.
    if (Sync.enabled && block.tempo >= 0) {
        const double per_quarter_note = Sync.CyclesPerBar() / 4;
        increment = per_quarter_note * block.tempo / (60 * sample_rate_);
        // The phase follows the song position only without MIDI reset, because otherwise each
        // piece would overwrite the phase that ProcessNote has set.
        if (block.position >= 0 && !options_.MIDIReset.Enabled) {
            phase_ = Wrap(Sync.phase.value + block.position * per_quarter_note);
        }
    }
    Generator.Update();
    const double value = Generator.Read(phase_);
    phase_ = Wrap(phase_ + block.samples * increment);
    return value;
}

// From -1 to 1.
double YLFO::ComputeOutput(YLFOBlock& block) {
    // Runs in every mode, even where the mix leaves it out, so the phase keeps moving when the
    // mode changes.
    const double oscillator = Oscillate(block);
    // At 0 the mode's own source is heard alone, at 1 the oscillator alone.
    const auto mixed = [&](double own, V modulation) { return std::lerp(own, oscillator, values[modulation]); };
    // Takes a source value that starts at 0. Projected, it is a place in the drawn shape,
    // beginning at the phase and spanning the interval; otherwise 0 to 1 is stretched to -1 to 1,
    // and more than 1 is cut off.
    const auto swing = [&](double value, bool project, V phase, V interval) -> double {
        return project ? Generator.Read(values[phase] + value * values[interval]) : std::min(2 * value - 1, 1.0);
    };
    const bool side_chain = values[V::SideChain] != 0 && HasSideChain();
    // The side chain's channels follow the first group of inputs, so the pointer skips that group.
    // HasSideChain is asked first, as the setting alone does not mean that those inputs exist.
    const YLFOInput input = {
        values, options_, {block.inputs + (side_chain ? kYGroupSize : 0), channels_}, block.samples};
    switch (options_.Mode) {
        case YLFOMode::Envelope:
            return mixed(
                swing(follower_.Process(input), options_.FollowerProject, V::FollowerPhase, V::FollowerInterval),
                V::FollowerModulation);
        case YLFOMode::MIDIEnvelope:
            return mixed(
                swing(envelope_.Process(input), options_.EnvelopeProject, V::EnvelopePhase, V::EnvelopeInterval),
                V::EnvelopeModulation);
        case YLFOMode::Random:
            return mixed(swing(random_.Process(input, block.position), options_.RandomProject, V::RandomPhase,
                               V::RandomInterval),
                         V::RandomModulation);
        case YLFOMode::Pitch: return mixed(2 * pitch_.Process(input) - 1, V::PitchModulation);
        default: return oscillator;
    }
}

// --- commands ---

void YLFO::Pause::Count(int32_t change) const {
    const YLockGuard lock(lfo_.plugin_.ProcessingLock());
    // A count and not a flag, so that pauses may overlap; switching is looked at again once it is
    // back at 0.
    lfo_.pauses_ += change;
}

// On whichever thread the switch was set.
void YLFO::ApplyModulatorEnabled() {
    const YLockGuard lock(plugin_.ProcessingLock());
    const bool on = IsEnabled();
    // The same state set twice must do nothing: backups taken while the modulation runs would hold
    // values that it has already moved.
    if (on == applied_enabled_) return;
    applied_enabled_ = on;
    if (on) {
        targets.TakeBackups();
    } else {
        targets.RestoreTargetValues(TargetList::Restored::All);
    }
}

void YLFO::SetEnabled(bool on) {
    YAutomationAdapter& parameter = *values.Info(V::Enabled).parameter;
    {
        const YLockGuard lock(plugin_.ProcessingLock());  // no block runs between the switch and the backups
        // The change handler, ApplyModulatorEnabled, takes the same lock again, so the lock has to
        // allow that on one thread.
        parameter.SetParameter(0, on, false);
    }
    parameter.SendAllAutomation();
}

// Setting both flags together makes a later ApplyModulatorEnabled find nothing to do. The caller
// holds the lock and deals with the backups itself, and the host is not told.
void YLFO::SwitchQuietly(bool on) {
    values.Info(V::Enabled).value = applied_enabled_ = on;
    OnEditorUpdate.PostOnce({});
}

void YLFO::Disable() {
    const YLockGuard lock(plugin_.ProcessingLock());
    if (IsEnabled()) targets.RestoreTargetValues();
    SwitchQuietly(false);
}

// The order matters. The old targets get their values back before they are replaced, and the new
// ones are backed up only once those that do not resolve are gone. The last lock joins the backups
// to the switch, so no block drives a target that has no backup. The pause hides the time in
// between from PrepareForProcessingOnce.
void YLFO::Randomize() {
    const Pause pause(*this);
    Disable();
    targets.RandomizeTargets();
    presets_.GenerateRandomPreset();
    targets.RemoveUnresolvedTargets();
    const YLockGuard lock(plugin_.ProcessingLock());
    targets.TakeBackups();
    SwitchQuietly(true);
}

// The shape, the envelope, the synchronisation and the MIDI reset stay.
void YLFO::ResetSettings() {
    const YLockGuard lock(plugin_.ProcessingLock());
    targets.Reset();
    values.Reset();
    // Everything not named here returns to its default.
    SetOptions({.MIDIReset = options_.MIDIReset});
    SetFollowerSettings({});
    SetSideChainSettings({});
    SwitchQuietly(false);
    // Without this the next block would see a switch from on to off and restore targets once more.
    was_enabled_ = false;
    phase_ = 0;
    follower_.Reset();
}

YLFOOptions YLFO::GetOptions() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return options_;
}

void YLFO::SetOptions(YLFOOptions options) {
    // Oscillate uses the group as an index, so a number outside the range turns into no group.
    if (options.PhaseSyncGroup < 0 || options.PhaseSyncGroup > options.kSyncGroups) options.PhaseSyncGroup = 0;
    const YLockGuard lock(plugin_.ProcessingLock());
    // The old options end up in the parameter, which outlives the guard, so whatever they own is
    // freed after the lock is released.
    std::swap(options_, options);
    OnEditorUpdate.PostOnce({});
}

YFollowerSettings YLFO::GetFollowerSettings() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return follower_.follower.Settings();
}

void YLFO::SetFollowerSettings(YFollowerSettings settings) {
    const YLockGuard lock(plugin_.ProcessingLock());
    follower_.follower.Setup(std::move(settings));
}

YSideChainSettings YLFO::GetSideChainSettings() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return follower_.side_chain.Settings();
}

void YLFO::SetSideChainSettings(const YSideChainSettings& settings) {
    const YLockGuard lock(plugin_.ProcessingLock());
    follower_.side_chain.SetSettings(settings);
}
