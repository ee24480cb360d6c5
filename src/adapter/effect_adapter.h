#pragma once

#include <memory>

#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"
#include "plugin/effect_protocol.h"

// Turns an effect, which knows only the effect protocol, into a whole plug-in: gives its parameters to the host, names
// its channels, runs it and keeps its state.
class YAudioEffectPluginToAudioPluginAdapter : public YAudioPlugin {
public:
    struct Identity {
        YString interface_name;  // also the key of its configuration files
        YString product_name;
        YString edition_name;
        YString maker_name = "Korvane";
    };

    YAudioEffectPluginToAudioPluginAdapter() = default;
    ~YAudioEffectPluginToAudioPluginAdapter() override;

    void Initialize(YEffectInterface effect, const Identity& identity);  // throws "Error creating plugin."

    YAudioEffectPlugin& Effect() { return *effect_; }

    bool StoreToChunk(std::vector<uint8_t>& chunk) override;
    bool LoadFromChunk(const uint8_t* data, size_t size) override;

    // The user's own start for new instances. False: there is none, or it could not be written.
    bool LoadDefaultSettings();
    bool SetDefaultSettingsToCurrent();

    void InitProcessing() override;
    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return effect_ ? effect_->GetLatency() : 0; }
    int32_t GetEffectTailLength() override { return effect_ ? effect_->GetTailLength() : -1; }
    void ComputeSubBlockSize(float** inputs, float** outputs, int32_t count, bool replacing) override;
    void Process(float** inputs, float** outputs, int32_t count) override;
    void OnParameterUpdate() override { effect_->FullUpdate(); }
    bool AdjustOutputGain(double factor) override;

protected:
    // Everything that a project keeps, both ways. Loading runs under the three locks and leaves processing to be
    // initialised.
    virtual void Store(const YStoreContext& context);

    // Without what belongs to the instance: the settings that presets hold.
    void StoreSettings(const YStoreContext& context);

private:
    void CreateChannelNames(int32_t input_groups);
    void CreateEffectParameters();
    void StoreChannelMode(const YStoreContext& context);

    std::unique_ptr<YAudioEffectPluginHost> host_;
    YAudioEffectPlugin* effect_ = nullptr;
    YPluginParameterTable parameter_table_;
    int32_t gliding_block_size_ = 32;  // samples; older projects glide in steps of 256
    YEditorSize editor_size_, easy_editor_size_;
};
