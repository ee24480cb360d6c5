#pragma once

#include <deque>

#include "audio/modulation/lfo/lfo.h"
#include "audio/modulation/stored_list.h"

// All modulators of a plug-in. As a processor attached to it they hear the notes that are played, or the
// arpeggiator's in their place.
class YModulators final : public YMIDIProcessor {
public:
    YModulators(YAudioPlugin& plugin, int32_t count);

    // --- the audio thread, which holds the processing lock ---
    void PrepareForProcessingOnce();
    bool IsMoving() const;
    void ProcessBlock(YLFOBlock block);
    void ProcessNote(const YMIDINoteEvent& event) override;

    // --- the user's commands ---
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool on);  // of all at once; each keeps its own switch. Off gives the targets their values back.
    void DisableAllModulators();
    void RandomizeModulators();  // up to the first three; the others are off afterwards
    void RandomizeEnabled();

    void StoreLFO(const YStoreContext& context, YStoredRecords which);  // both ways, in a project
    void StorePreset(YXMLItem& preset) { StoreAll(YStoreContext::Saving(preset), YStoredRecords::All); }
    void LoadPreset(YXMLItem& preset);

    std::deque<YLFO> list;

private:
    void StoreAll(const YStoreContext& context, YStoredRecords which) { YStoreList(context, list, "LFO", which); }
    void RestoreRunningModulators();
    void ChangeAtOnce(const std::function<void()>& change);

    YAudioPlugin& plugin_;
    YShared<bool> enabled_ = true;
};
