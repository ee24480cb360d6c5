#include "audio/modulation/lfo/modulators.h"

#include "base/streams/xml/store_limited.h"

YModulators::YModulators(YAudioPlugin& plugin, int32_t count) : plugin_(plugin) {
    for (int32_t i = 0; i < count; ++i) list.emplace_back(plugin, i);
    plugin.Attach(*this);
}

// --- the audio thread ---

void YModulators::PrepareForProcessingOnce() {
    if (enabled_) std::ranges::for_each(list, &YLFO::PrepareForProcessingOnce);
}

bool YModulators::IsMoving() const { return enabled_ && std::ranges::any_of(list, &YLFO::IsRunning); }

void YModulators::ProcessBlock(YLFOBlock block) {
    if (!enabled_) return;
    // A number that no host can mean counts as unknown, and so does NaN.
    constexpr double kMaxPlausible = 1e12;
    if (!(block.tempo < kMaxPlausible)) block.tempo = -1;
    if (!(block.position < kMaxPlausible)) block.position = -1;
    for (YLFO& modulator : list) {
        if (modulator.IsRunning()) modulator.ProcessBlock(block);
    }
}

void YModulators::ProcessNote(const YMIDINoteEvent& event) {
    const bool on = event.kind == YMIDINoteEvent::Kind::On;
    if (!on && event.sustained) return;  // it ends again, with the pedal
    const bool alone = HeldNoteCount() == (on ? 1 : 0);
    for (YLFO& modulator : list) modulator.ProcessNote({on, alone, event.channel + 1, event.note, event.value});
}

// --- commands ---

// While all stand still, and without a glide to the new values.
void YModulators::ChangeAtOnce(const std::function<void()>& change) {
    {
        std::deque<YLFO::Pause> pauses;
        for (YLFO& modulator : list) pauses.emplace_back(modulator);
        change();
        plugin_.JumpToParameters();
    }
    if (!plugin_.IsAutomationSuppressed()) plugin_.ReportValuesChanged();
}

void YModulators::RestoreRunningModulators() {
    for (YLFO& modulator : list) {
        if (modulator.IsEnabled()) modulator.targets.RestoreTargetValues();
    }
}

void YModulators::SetEnabled(bool on) {
    const YLockGuard lock(plugin_.ProcessingLock());
    enabled_ = on;
    if (!on) RestoreRunningModulators();
}

void YModulators::DisableAllModulators() {
    ChangeAtOnce([this] { std::ranges::for_each(list, &YLFO::Disable); });
}

void YModulators::RandomizeModulators() {
    ChangeAtOnce([this] {
        std::ranges::for_each(list, &YLFO::Disable);
        const size_t count = YRandomGenerator::Next() % std::min<size_t>(list.size(), 4);
        for (size_t i = 0; i < count; ++i) list[i].Randomize();
    });
}

void YModulators::RandomizeEnabled() {
    ChangeAtOnce([this] {
        RestoreRunningModulators();
        for (YLFO& modulator : list) {
            if (modulator.IsEnabled()) modulator.Randomize();
        }
    });
}

// --- storage ---

void YModulators::StoreLFO(const YStoreContext& context, YStoredRecords which) {
    const YStoreContext own = YSubContext(context, "LFOs");
    StoreAll(own, which);
    YStoreFlag(own, "Enabled", enabled_, true);
}

void YModulators::LoadPreset(YXMLItem& preset) {
    ChangeAtOnce([&] { StoreAll(YStoreContext::Loading(preset), YStoredRecords::All); });
}
