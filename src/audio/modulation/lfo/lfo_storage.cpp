#include "audio/modulation/lfo/lfo.h"
#include "base/streams/xml/store_limited.h"

void YLFO::StoreSettings(const YStoreContext& context, Extent extent) {
    std::optional<Pause> never_half_loaded;
    if (!context.store) never_half_loaded.emplace(*this);
    YLFOOptions options = GetOptions();
    values.Store(context, YLFOValue::Frequency);
    YStoreFlag(context, "HiSpeed", options.HiSpeed, false);
    YStoreFlag(context, "RestoreWhenDisabled", options.RestoreWhenDisabled, false);
    YStoreInteger(context, "PhaseSyncGroup", options.PhaseSyncGroup, 0);
    YStoreName(context, "Mode", options.Mode, kYLFOModeNames, YLFOMode::Normal);
    if (HasSideChain()) values.Store(context, YLFOValue::SideChain);
    YStoreFlag(context, "AutomationR", options.AutomationR, false);
    YStoreFlag(context, "AutomationW", options.AutomationW, false);
    options.current_preset.Store(context);

    TargetList::Targets list = targets.CopyLearned();
    if (extent == Extent::All) {
        values.Store(context, YLFOValue::Enabled);
        TargetList::StoreTargets(context, list, [this](YLFOTarget& target, const YStoreContext& its) {
            target.StoreSettingsWithBackup(its, plugin_);
        });
    }
    options.MIDIReset.StoreSettings(YSubContext(context, "MIDIReset"));
    StoreModes(context, options);
    Generator.Store(YSubContext(context, "Signal"));
    Sync.StoreSettings(YSubContext(context, "Sync"));
    if (context.store) return;

    targets.Assign(std::move(list));
    SetOptions(std::move(options));
    const YLockGuard lock(plugin_.ProcessingLock());
    applied_enabled_ = IsEnabled();
    plugin_.JumpToParameters();
}

// What a missing attribute means is how modulators worked before it existed: projected, and with a linear follower.
void YLFO::StoreModes(const YStoreContext& context, YLFOOptions& options) {
    const auto with_values = [&](const YString& subitem) {
        const YStoreContext own = YSubContext(context, subitem);
        values.Store(own, subitem);
        return own;
    };
    const YStoreContext follower = with_values("Envelope");
    if (!context.store && follower.item->HasAttribute("Enabled")) {  // from before there were modes
        options.Mode = follower.item->GetCachedAttribute().ToInteger() ? YLFOMode::Envelope : YLFOMode::Normal;
    }
    YStoreFlag(follower, "Project", options.FollowerProject, true);
    YStoreFlag(follower, "Maximize", options.Maximize, false);
    YStoreName(follower, "FollowerMode", options.FollowerMode, kYLFOFollowerModeNames, YLFOFollowerMode::Linear);
    StoreAdvanced(follower);

    const YStoreContext envelope = YSubContext(context, "MIDIEnvelope");
    Envelope().Store(envelope);
    YStoreName(envelope, "ActionOn", options.ActionOn, kYLFOEnvelopeActionNames, YLFOEnvelopeAction::StartSingle);
    YStoreName(envelope, "ActionOff", options.ActionOff, kYLFOEnvelopeActionNames, YLFOEnvelopeAction::StopSingle);

    const YStoreContext gate = with_values("AudioEnvelope");
    YStoreName(gate, "Threshold", options.TriggerSource, kYLFOEnvelopeModeNames, YLFOEnvelopeMode::Audio);
    YStoreFlag(gate, "Project", options.EnvelopeProject, true);

    const YStoreContext random = with_values("Random");
    YStoreName(random, "Mode", options.RandomMode, kYLFORandomModeNames, YLFORandomMode::Smooth);
    YStoreFlag(random, "Project", options.RandomProject, true);

    YStoreFlag(with_values("Pitch"), "AutoTuneEnable", options.AutoTuneEnable, false);
}

void YLFO::StoreAdvanced(const YStoreContext& context) {
    YFollowerSettings follower;
    YSideChainSettings side_chain;
    if (context.store || context.item->HasSubItem("Advanced")) {
        const YStoreContext advanced = YSubContext(context, "Advanced");
        follower = GetFollowerSettings();
        follower.Store(advanced);
        side_chain = GetSideChainSettings();
        side_chain.Store(advanced);
        SideChainEqualizer().StoreSideChain(YSubContext(advanced, "SideChainEq"));
    }
    if (context.store) return;
    SetFollowerSettings(std::move(follower));
    SetSideChainSettings(side_chain);
}

void YLFO::LoadPreset(YXMLItem& preset, Extent extent) {
    StoreSettings(YStoreContext::Loading(preset), extent);
    plugin_.ReportValuesChanged();
}

YPresetOwner YLFO::MakePresetOwner() {
    YPresetOwner owner = YPresetOwner::Of(*this);
    owner.current = &options_.current_preset;
    owner.current_lock = &plugin_.ProcessingLock();
    return owner;
}
