#pragma once

#include <array>

#include "audio/formats/aax/sdk.h"
#include "audio/formats/shell/plugin_instance.h"

namespace Aax {

class YAAXGUI;
class YAudioPluginAAXAdapter;

// Projects find the plug-in and its chunk by it: it never changes.
constexpr AAX_CTypeID kManufacturerCode = YFourCharacters("Krvn");

// What the host fills in for each block. The fields that a component hasn't described are null.
struct RenderContext {
    enum Field : int32_t { kInputs, kSideChain, kOutputs, kLength, kBypass, kMIDIIn, kMIDIOut, kAdapter };

    float** inputs;
    const int32_t* side_chain;  // its index in `inputs`, behind the main channels
    float** outputs;            // the main channels, then two for each further bus
    const int32_t* length;
    const int32_t* bypass;
    AAX_IMIDINode *midi_in, *midi_out;
    YAudioPluginAAXAdapter** adapter;
};

// One plug-in as an AAX host sees it. A parameter's id is its index in decimal digits.
//
// Threads: the render callback belongs to the host's audio thread, and asks only the transport and the MIDI nodes. All
// that the plug-in has to tell waits for TimerWakeup, so the host is never called under one of our locks.
class YAudioPluginAAXAdapter final : public AAX_CEffectParameters, public YAudioPluginAdapter {
public:
    static AAX_CEffectParameters* Create(YPluginCreator create_plugin);  // null when anything fails
    static void YAAXProcessCallback(void* const* contexts, void* const* end);
    ~YAudioPluginAAXAdapter() override;

    // --- AAX_CEffectParameters ---
    void TimerWakeup() override;
    AAX_Result ResetFieldData(int32_t field, void* data, uint32_t size) override;

    AAX_Result GetParameterName(AAX_CParamID id, std::string* name) override;
    AAX_Result GetParameterNameOfLength(AAX_CParamID id, std::string* name, int32_t length) override;
    AAX_Result GetParameterDefaultNormalizedValue(AAX_CParamID id, double* value) override;
    AAX_Result GetParameterStringFromValue(AAX_CParamID id, double value, std::string* text, int32_t length) override;
    AAX_Result GetParameterNormalizedValue(AAX_CParamID id, double* value) override;
    AAX_Result SetParameterNormalizedValue(AAX_CParamID id, double value) override;
    AAX_Result SetParameterNormalizedRelative(AAX_CParamID id, double delta) override;
    AAX_Result UpdateParameterNormalizedValue(AAX_CParamID id, double value, int32_t source) override;

    AAX_Result GetNumberOfChunks(int32_t* count) override;
    AAX_Result GetChunkIDFromIndex(int32_t index, AAX_CTypeID* id) override;
    AAX_Result GetChunkSize(AAX_CTypeID id, int32_t* size) override;
    AAX_Result GetChunk(AAX_CTypeID id, AAX_SPlugInChunk* chunk) override;
    AAX_Result SetChunk(AAX_CTypeID id, const AAX_SPlugInChunk* chunk) override;

    // --- YAudioPluginAdapter ---
    void SendAutomation(int32_t index, double) override;
    void SendAllAutomation() override;
    void ReportValuesChanged() override { instance_.SendChangedValues(); }
    void SendBypassAutomation(bool) override { instance_.messages.Set(YHostMessages::kBypass); }
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
    void ReportLatency() override { instance_.messages.LatencyChanged(); }
    bool ChangeEditorSize(int32_t width, int32_t height) override {
        return instance_.RequestEditorSize({width, height});
    }

private:
    friend class YAAXGUI;

    explicit YAudioPluginAAXAdapter(YPluginCreator create_plugin);
    AAX_Result EffectInit() override;
    void CreateParameters();
    void PreparePlugin();
    void PrepareChunkData();

    // `work(index)` for a parameter of the plug-in's; fails for any other id and for exceptions.
    template <typename Work>
    AAX_Result WithIndex(AAX_CParamID id, Work work);
    AAX_Result HearValue(AAX_CParamID id, double value);
    void CallHost();

    void Process(const RenderContext& context);
    void GetPlaybackInfo();
    void ProcessAudio(const RenderContext& context);
    void Silence(const RenderContext& context, int32_t first_channel) const;
    std::span<float*> OutputBus(const RenderContext& context, int32_t bus) const;

    YPluginInstance instance_;
    YAudioPlugin& plugin_ = instance_.Plugin();
    YAAXGUI* gui_ = nullptr;
    int32_t base_chunks_ = 0;
    std::vector<uint8_t> chunk_;  // between GetChunkSize and GetChunk

    int32_t inputs_ = 0, outputs_ = 0;  // the host's main channels
    int32_t channels_ = 0;              // of a bus that the plug-in serves

    // The audio thread's
    double last_position_ = 0;                       // of the block before, in quarter notes
    std::array<AAX_CMidiPacket, 1024> midi_output_;  // what a block makes beyond these is lost
    size_t midi_output_count_ = 0;
};

}  // namespace Aax
