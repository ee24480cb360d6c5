#pragma once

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

protected:
    // Everything that a project keeps, both ways. Loading runs under the three locks and leaves processing to be
    // initialised.
    virtual void Store(const YStoreContext& context);

    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return Effect().GetLatency(); }
    int32_t GetEffectTailLength() override { return Effect().GetTailLength(); }
    void Process(float** inputs, float** outputs, int32_t count) override;
    void OnParameterUpdate() override { Effect().Info().full_update_pending = true; }

    YAudioEffectPlugin& Effect() { return host_.Effect(); }

private:
    void CreateChannelNames(int32_t input_groups);
    void CreateEffectParameters();
    void StoreChannelMode(const YStoreContext& context);
    void Save(YXMLItem& settings);
    void Load(YXMLItem& settings);

    YAudioEffectPluginHost host_;
    YGlobalConfiguration configuration_;
    YEditorSize editor_size_, easy_editor_size_;
};
