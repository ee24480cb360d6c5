#pragma once

#include <span>

#include "audio/adapter/active_presets.h"
#include "audio/adapter/editor_layout.h"
#include "audio/adapter/meter_feed.h"
#include "audio/adapter/randomizer.h"
#include "audio/modulation/features.h"
#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/configuration.h"
#include "audio/plugin/effect/effect_protocol.h"
#include "base/presets/preset_manager.h"

class YModulation;

// What a project, and each of its slots, may hold: hundreds of drawn shapes. It is far more than a preset, so that a
// project with a large preset, to which the user has added, can still be loaded. Eight of them fit into a document.
inline constexpr YXMLSize kYLargestSettings{
    .levels = 100, .elements = 100'000, .attributes = 240'000, .characters = 3'000'000};

// Turns an effect, which knows only the effect protocol, into a whole plug-in: gives its parameters to the host, names
// its channels, runs it and keeps its state.
class YAudioEffectPluginToAudioPluginAdapter : public YAudioPlugin {
public:
    // An edition of a product. Derived classes load the default settings when they are complete.
    YAudioEffectPluginToAudioPluginAdapter(YEffectInterface effect, const YString& edition, const YString& product,
                                           const YPluginFeatures& features = {});
    ~YAudioEffectPluginToAudioPluginAdapter() override;

    YAudioEffectPlugin& Effect() { return host_.Effect(); }
    YModulation& Modulation() { return *modulation_; }
    YRandomizer& Randomizer() { return randomizer_; }
    YPresetManager& Presets() { return presets_; }  // GUI thread

    bool StoreToChunk(std::vector<uint8_t>& chunk) override;
    bool LoadFromChunk(const uint8_t* data, size_t size) override;

    // The user's own start for new instances. False: there is none, or it could not be written.
    bool LoadDefaultSettings();  // before processing is initialised
    bool SetDefaultSettingsToCurrent();

    void SendAutomationToHost(int32_t index, double value) override;  // and to whatever is learning

    // --- MIDI, on the audio thread ---
    void ProcessNotePerform(YMIDINoteEvent event, bool notify) override;
    void ProcessNote(const YMIDINoteEvent& event) override;
    void ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down) override;
    void ProcessAftertouch(const YMIDINoteEvent& event) override;
    void ProcessPitchBend(int32_t offset, double time, int8_t channel, double value) override;
    bool ProcessMIDIController(int32_t offset, double time, int8_t channel, uint8_t controller, double value) override;

    // --- the user's commands; the host is told what they have changed ---
    void StorePreset(YXMLItem& preset);  // what sounds, without what belongs to the instance
    // False: refused, nothing changed. The user's own settings may be larger than a preset from anywhere.
    bool LoadPreset(YXMLItem& preset, const YXMLSize& limit = kYLargestPreset);
    void SwitchBypass(bool on);

    void ApplyActivePreset(int32_t index);  // and asks for the easy screen; throws for a damaged one

    bool HasOutputGain() { return FindOutputGain() >= 0; }
    bool SetOutputGain(double gain) override;
    double GetOutputGain() override;
    int32_t OutputGainIndex() { return Effect().Info().descriptions[FindOutputGain()].parameter->FirstIndex(); }
    YString OutputGainKey() { return "parameter" + Effect().Info().descriptions[FindOutputGain()].id; }  // in settings

    YAudioEffectPluginHost& EffectHost() { return host_; }  // for the editor
    const YGlobalConfiguration& Configuration() const { return configuration_; }
    YEditorLayout& EditorLayout() { return editor_layout_; }  // GUI thread
    // As base/dsp/meters/meter_settings.h describes them; under the editor lock
    YXMLItem& MeterSettings() { return meter_settings_; }
    uint32_t LoadCount() const { return load_count_; }  // of projects, presets and slots
    YMeterFeed& MeterFeed() { return meter_feed_; }
    YActivePresets& ActivePresets() { return active_presets_; }  // GUI thread

protected:
    // All of it or nothing; inside WhileNobodySaves. Throws for more than the limit.
    void LoadSettings(YXMLItem& settings, const YXMLSize& limit);
    void SendAllValues();  // afterwards

    // Both ways. Loading runs under the three locks and leaves processing to be initialised.
    virtual void Store(const YStoreContext& context);          // everything that a project keeps
    virtual void StoreSettings(const YStoreContext& context);  // what a preset keeps of it

    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return Effect().GetLatency(); }
    int32_t GetEffectTailLength() override { return Effect().GetTailLength(); }
    void FadeToNewSettings() override;
    YSoundReport ReportSound() override { return Effect().ReportSound(); }
    void GetPowers(std::span<const double> frequencies, std::span<double> powers) override {
        Effect().GetPowers(frequencies, powers);
    }
    void PrepareForProcessingOnce(int32_t count) override;
    bool MovesParameters() override;
    bool IsGliding() override;
    void Process(float** inputs, float** outputs, int32_t count) override;
    void FeedFinalOutputMeters(const float* const* outputs, int32_t channels, int32_t count) override;
    bool NeedsDownsamplingFilter() override { return Effect().NeedsDownsamplingFilter(); }
    void OnParameterUpdate() override { Effect().Info().full_update_pending = true; }

    // What the effect measures inside a block, on the audio thread
    virtual void ReportGain(int32_t channel, std::span<const float> gains) { meter_feed_.FeedGain(channel, gains); }
    virtual void ReportLevel(int32_t channel, std::span<const float> levels) { meter_feed_.FeedLevel(channel, levels); }

private:
    using Storing = void (YAudioEffectPluginToAudioPluginAdapter::*)(const YStoreContext&);

    void CreateChannelNames(int32_t input_groups);
    void CreateEffectParameters(int32_t first_index, int32_t end_index);
    void CreateSpecialParameters(std::span<YSpecialItem> items, bool temporary);
    void RecreateDynamicParameters();
    void AnswerRequest(const YOnRequestParams& request);
    void RebuildEffectParameters();
    void ReadLongestBlock();
    YPresetOwner MakePresetOwner();
    void StoreChannelMode(const YStoreContext& context);
    void Save(YXMLItem& settings);
    void RequireLiveSize(const YXMLSize& limit);  // throws for more
    void Load(YXMLItem& settings, Storing store, const YXMLSize& limit);
    int32_t FindOutputGain();  // the effect's index; -1: none

    YAudioEffectPluginHost host_;
    std::unique_ptr<YModulation> modulation_;
    YRandomizer randomizer_{*this};
    YPresetInfo current_preset_;  // under the editor lock
    YPresetManager presets_;
    YGlobalConfiguration configuration_;
    YEditorLayout editor_layout_;
    YXMLItem meter_settings_{"Meters"};  // outlives every editor
    std::atomic<uint32_t> load_count_ = 0;
    YMeterFeed meter_feed_;
    YActivePresets active_presets_;
};
