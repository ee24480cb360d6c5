#pragma once

#include <span>

#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"
#include "plugin/effect_protocol.h"

// Turns an effect, which knows only the effect protocol, into a whole plug-in: gives its parameters to the host, names
// its channels, runs it and keeps its state.
class YAudioEffectPluginToAudioPluginAdapter : public YAudioPlugin {
public:
    // An edition of a product. Derived classes load the default settings when they are complete.
    YAudioEffectPluginToAudioPluginAdapter(YEffectInterface effect, const YString& edition, const YString& product);
    ~YAudioEffectPluginToAudioPluginAdapter() override { StopEvents(); }

    bool StoreToChunk(std::vector<uint8_t>& chunk) override;
    bool LoadFromChunk(const uint8_t* data, size_t size) override;

    // The user's own start for new instances. False: there is none, or it could not be written.
    bool LoadDefaultSettings();  // before processing is initialised
    bool SetDefaultSettingsToCurrent();

    // --- the user's commands; the host is told what they have changed ---
    void StorePreset(YXMLItem& preset);  // what sounds, without what belongs to the instance
    bool LoadPreset(YXMLItem& preset);   // false: refused, nothing changed
    void SwitchBypass(bool on);
    void GenerateRandomSettings(double amount);  // moves all by up to this part of their range; 1 ignores the old ones

    bool AdjustOutputGain(double factor) override;

protected:
    // Both ways. Loading runs under the three locks and leaves processing to be initialised.
    virtual void Store(const YStoreContext& context);  // everything that a project keeps
    void StoreSettings(const YStoreContext& context);  // what a preset keeps of it

    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return Effect().GetLatency(); }
    int32_t GetEffectTailLength() override { return Effect().GetTailLength(); }
    void Process(float** inputs, float** outputs, int32_t count) override;
    void OnParameterUpdate() override { Effect().Info().full_update_pending = true; }

    // What the effect measures inside a block, on the audio thread
    virtual void ReportGain(int32_t /*channel*/, std::span<const float> /*gains*/) {}
    virtual void ReportLevel(int32_t /*channel*/, std::span<const float> /*levels*/) {}

    YAudioEffectPlugin& Effect() { return host_.Effect(); }

private:
    using Storing = void (YAudioEffectPluginToAudioPluginAdapter::*)(const YStoreContext&);

    void CreateChannelNames(int32_t input_groups);
    void CreateEffectParameters(int32_t first_index, int32_t end_index);
    void RecreateDynamicParameters();
    void AnswerRequest(const YOnRequestParams& request);
    void RebuildEffectParameters();
    void ReadLongestBlock();
    void StoreChannelMode(const YStoreContext& context);
    void Save(YXMLItem& settings);
    void Load(YXMLItem& settings, Storing store);
    void LoadWhileRunning(YXMLItem& settings, Storing store);

    YAudioEffectPluginHost host_;
    YGlobalConfiguration configuration_;
    YEditorSize editor_size_, easy_editor_size_;
};
