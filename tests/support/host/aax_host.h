/*
 * Drives an AAX plug-in through the same Host interface as the other formats, while the same
 * object plays the host-side interfaces that the plug-in calls back. A test's calls go in through
 * the public overrides. The plug-in's questions and reports arrive at the private ones, which for
 * instance answer from transport and container_type or record into bypass_packet. Maker, name and
 * stems come from what the library told the registry.
 */
#pragma once

#include <atomic>

#include "audio/formats/shell/create_plugin.h"
#include "support/host/aax_registry.h"
#include "support/host/host.h"

// An AAX host for the plug-in that this program is linked with, or for the one that `other` makes. The instance is
// initialised by Start, at 44100 Hz by whatever needs it earlier, and keeps its rate.
class AAXHost final : public Host,
                      AAX_IController,
                      AAX_ITransport,
                      AAX_IAutomationDelegate,
                      AAX_IMIDINode,
                      AAX_IViewContainer {
public:
    explicit AAXHost(int inputs = 2, int outputs = 2, YPluginCreator other = nullptr);

    std::string Name() override { return registry.names.back(); }
    std::string Maker() override { return registry.maker; }
    // A connected side chain counts as one more channel: 2 inputs become 3.
    int Inputs() override { return inputs_ + side_chain_connected; }
    // The registry drops the format of auxiliary stems, so each counts as two channels here: 2
    // outputs and 3 stems make 8.
    int Outputs() override { return outputs_ + 2 * static_cast<int>(component_->stems.size()); }
    int Latency() override { return latency_; }

    void Start(double sample_rate, int longest_block) override;
    void Stop() override {}
    void Process(float** inputs, float** outputs, int count) override;

    // One less than the plug-in's own list holds: with 10 parameters there, the indices here run
    // from 0 to 8.
    int ParameterCount() override { return static_cast<int>(Effect().Parameters().All().size()) - 1; }
    std::string ParameterName(int index) override;
    std::string ParameterText(int index) override;
    double GetParameter(int index) override;
    void SetParameter(int index, double value) override;

    std::vector<uint8_t> Save() override;
    bool Load(std::span<const uint8_t> chunk) override;

    std::optional<Size> EditorSize() override;
    bool OpenEditor(uintptr_t parent) override;
    void CloseEditor() override;
    void Idle() override;
    bool SendKey(char16_t, int, bool) override { return false; }

    // For what only this format has
    AAX_CEffectParameters& Effect();
    AAX_CEffectGUI& Gui();  // made if need be
    std::vector<uint8_t> SaveChunk(int32_t index);
    AAX_Result LoadChunk(int32_t index, std::vector<uint8_t> bytes);

    AAXRegistry registry;
    std::vector<std::string> edits;  // "touch 3", "set 3", "release 3", by id
    int32_t bypass_packet = 0;
    int32_t container_type = kSystemWindow;
    bool side_chain_connected = false, midi_fails = false;
    // Stands after registry and before gui because members are destroyed in reverse: the editor
    // goes first, then the effect, then what the library registered.
    std::unique_ptr<AAX_CEffectParameters> effect;
    std::unique_ptr<AAX_CEffectGUI> gui;

private:
    void Pass(int index, double value);

    void GetSampleRate(float* rate) override { *rate = static_cast<float>(sample_rate_); }
    void GetInputStemFormat(AAX_EStemFormat* format) override;
    void GetOutputStemFormat(AAX_EStemFormat* format) override;
    void SetSignalLatency(int32_t samples) override;
    // The field it is posted to is ignored, and a later packet replaces the value of an earlier
    // one.
    void PostPacket(int32_t, int32_t value) override { bypass_packet = value; }

    void GetCurrentTempo(double* tempo) override;
    void GetCurrentTickPosition(int64_t* ticks) override;
    void GetCurrentMeter(int32_t* numerator, int32_t* denominator) override;
    void GetCurrentLoopPosition(bool* looping, int64_t* start, int64_t* end) override;
    // value() throws when transport is empty, so a test must give the host one before the plug-in
    // asks.
    void IsTransportPlaying(bool* playing) override { *playing = transport.value().playing; }

    void TouchParameter(AAX_CParamID id) override;
    void SetParameterNormalizedValue(AAX_CParamID id, double value) override;
    void ReleaseParameter(AAX_CParamID id) override;

    std::span<const AAX_CMidiPacket> GetNodeBuffer() override;
    void PostMIDIPacket(const AAX_CMidiPacket& packet) override;

    int32_t GetType() override { return container_type; }
    // The window's number travels as a pointer, which is null while parent_ is 0.
    void* GetPtr() override { return reinterpret_cast<void*>(parent_); }
    AAX_Result SetViewSize(AAX_Point size) override;

    int32_t inputs_, outputs_;
    const AAXRegistry::Component* component_;
    std::atomic<bool> initialized_ = false;
    int latency_ = 0;
    uint64_t private_data_ = 0;
    std::vector<AAX_CMidiPacket> packets_;
    uintptr_t parent_ = 0;
};
