#pragma once

#include <span>

#include "adapter/randomizer.h"
#include "modulation/features.h"
#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"
#include "plugin/effect_protocol.h"

class YModulation;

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
    bool LoadPreset(YXMLItem& preset);   // false: refused, nothing changed
    void SwitchBypass(bool on);

    bool AdjustOutputGain(double factor) override;

    YAudioEffectPluginHost& EffectHost() { return host_; }  // for the editor
    YXMLItem& MeterSettings() { return meter_settings_; }  // see dsp/meters/meter_settings.h; under the state lock

protected:
    // Both ways. Loading runs under the three locks and leaves processing to be initialised.
    virtual void Store(const YStoreContext& context);          // everything that a project keeps
    virtual void StoreSettings(const YStoreContext& context);  // what a preset keeps of it

    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return Effect().GetLatency(); }
    int32_t GetEffectTailLength() override { return Effect().GetTailLength(); }
    void PrepareForProcessingOnce(int32_t count) override;
    bool MovesParameters() override;
    void Process(float** inputs, float** outputs, int32_t count) override;
    void OnParameterUpdate() override { Effect().Info().full_update_pending = true; }

    // What the effect measures inside a block, on the audio thread
    virtual void ReportGain(int32_t /*channel*/, std::span<const float> /*gains*/) {}
    virtual void ReportLevel(int32_t /*channel*/, std::span<const float> /*levels*/) {}

private:
    using Storing = void (YAudioEffectPluginToAudioPluginAdapter::*)(const YStoreContext&);

    void CreateChannelNames(int32_t input_groups);
    void CreateEffectParameters(int32_t first_index, int32_t end_index);
    void CreateSpecialParameters(std::span<YSpecialItem> items, bool temporary);
    void RecreateDynamicParameters();
    void AnswerRequest(const YOnRequestParams& request);
    void RebuildEffectParameters();
    void ReadLongestBlock();
    void StoreChannelMode(const YStoreContext& context);
    void Save(YXMLItem& settings);
    void Load(YXMLItem& settings, Storing store);
    void LoadWhileRunning(YXMLItem& settings, Storing store);

    YAudioEffectPluginHost host_;
    std::unique_ptr<YModulation> modulation_;
    YRandomizer randomizer_{*this};
    YGlobalConfiguration configuration_;
    YEditorSize editor_size_, easy_editor_size_;
    YXMLItem meter_settings_{"Meters"};  // outlives every editor
};
