#pragma once

#include "audio/adapter/effect_adapter.h"

// What all products of the maker share beyond the effect: eight slots of settings (A to H) and the way of processing.
// The project keeps both.
class YKorvaneAudioEffectPlugin final : public YAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr YString kShortName = "Veltrim";  // of the product, which its editions share
    static constexpr int32_t kSlots = 8;
    static constexpr int32_t kMaxUpsampling = 4;

    // `effect` is the interface function of the edition of that name.
    YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition);
    ~YKorvaneAudioEffectPlugin() override { Retire(); }

    // Another instance with the same settings, rate and channels, but without host and editor. Throws.
    std::unique_ptr<YKorvaneAudioEffectPlugin> MakeTwin();

    // --- the user's commands: not on the audio thread, and with no lock held ---
    int32_t CurrentSlot() const { return current_slot_; }
    // The live settings stay behind in the current slot. One that was never used has the settings of a new instance.
    // False: its settings are refused, and nothing has changed.
    bool SelectSlot(int32_t slot);
    bool SelectPreviousSlot();
    std::optional<int32_t> FindUnusedSlot(int32_t first);  // from that one on, the next that was never selected

    // What changes from now on is only tried out: the current slot keeps the settings of now, also in what is saved. A
    // trial ends with one of the next three, or when other settings are loaded.
    void BeginTrial();
    bool IsTrial() const { return trial_ == LoadCount(); }
    void CancelTrial();              // back to the slot's settings
    void KeepTrial();                // in the current slot
    void KeepTrialIn(int32_t slot);  // which becomes the current one

    // Of the live settings. A copy that fails stays silent.
    void CopySettingsToClipboard();
    void PasteSettingsFromClipboard();  // throws as YClipboard::GetSettings

    // A program change selects a slot at the next tick.
    bool ProcessMIDIEvent(int32_t offset, const uint8_t* message) override;

private:
    void KeepLiveSettings();
    void LoadSlot(int32_t slot);
    void Store(const YStoreContext& context) override;
    void StoreSettings(const YStoreContext& context) override;

    const YEffectInterface effect_interface_;

    // Changed under the editor lock
    YShared<int32_t> current_slot_ = 0;   // its settings are the live ones
    YShared<int32_t> previous_slot_ = 1;  // before the first switch, A is compared with B
    std::array<YXMLItem, kSlots> slots_;
    YXMLItem initial_settings_;
    std::optional<uint32_t> trial_;  // LoadCount() when it began

    YShared<int32_t> program_ = 0;
    YEvent<YOnNotifyParams> program_changed_;
};
