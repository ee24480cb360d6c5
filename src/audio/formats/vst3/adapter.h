#pragma once

#include <array>
#include <memory>
#include <thread>
#include <vector>

#include "audio/formats/shell/plugin_instance.h"
#include "audio/formats/vst3/announced_values.h"
#include "audio/formats/vst3/counted.h"
#include "audio/formats/vst3/no_units.h"

namespace Vst3 {

// A new instance with one reference, which is the caller's. Null when anything fails.
FUnknown* CreateVST3Instance(YPluginCreator create_plugin);

// One plug-in as a VST 3 host sees it: component and edit controller in one object, so that both see the same
// parameters at once.
//
// Threads: process, getLatencySamples and getTailSamples belong to the host's audio thread, all else to its
// user-interface thread. Hosts are not strict about the latter; the plug-in's own locks order them.
class YAudioPluginVST3Adapter final
    : public Counted<IEditController, IComponent, IAudioProcessor, IMidiMapping, NoUnits>,
      public YAudioPluginAdapter {
public:
    explicit YAudioPluginVST3Adapter(YPluginCreator create_plugin);

    tresult queryInterface(const char* iid, void** object) override;

    // Component and controller alike
    tresult initialize(FUnknown* context) override;
    tresult terminate() override;
    tresult setState(IBStream* stream) override;
    tresult getState(IBStream* stream) override;

    // --- IComponent ---
    tresult getControllerClassId(char*) override { return kNotImplemented; }
    tresult setIoMode(int32_t) override { return kNotImplemented; }
    int32_t getBusCount(int32_t type, int32_t direction) override;
    tresult getBusInfo(int32_t type, int32_t direction, int32_t index, BusInfo& info) override;
    tresult getRoutingInfo(RoutingInfo&, RoutingInfo&) override { return kNotImplemented; }
    tresult activateBus(int32_t type, int32_t direction, int32_t index, TBool state) override;
    tresult setActive(TBool state) override;

    // --- IAudioProcessor ---
    tresult setBusArrangements(SpeakerArrangement* inputs, int32_t input_count, SpeakerArrangement* outputs,
                               int32_t output_count) override;
    tresult getBusArrangement(int32_t direction, int32_t index, SpeakerArrangement& arrangement) override;
    tresult canProcessSampleSize(int32_t size) override { return size == kSample32 ? kResultTrue : kResultFalse; }
    uint32_t getLatencySamples() override { return static_cast<uint32_t>(plugin_->ReportedLatency()); }
    tresult setupProcessing(ProcessSetup& setup) override;
    tresult setProcessing(TBool) override { return kNotImplemented; }
    tresult process(ProcessData& data) override;
    uint32_t getTailSamples() override;

    // --- IEditController ---
    tresult setComponentState(IBStream*) override;
    int32_t getParameterCount() override;
    tresult getParameterInfo(int32_t index, ParameterInfo& info) override;
    tresult getParamStringByValue(ParamID id, ParamValue value, TChar* text) override;
    tresult getParamValueByString(ParamID id, TChar* text, ParamValue& value) override;
    ParamValue normalizedParamToPlain(ParamID, ParamValue value) override { return value; }
    ParamValue plainParamToNormalized(ParamID, ParamValue value) override { return value; }
    ParamValue getParamNormalized(ParamID id) override;
    tresult setParamNormalized(ParamID id, ParamValue value) override;
    tresult setComponentHandler(IComponentHandler* handler) override;
    IPlugView* createView(const char* name) override;

    // --- IMidiMapping ---
    tresult getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, ParamID& id) override;

    // --- YAudioPluginAdapter ---
    void SendAutomation(int32_t index, double) override;
    void SendAllAutomation() override;
    void ReportValuesChanged() override;
    void SendBypassAutomation(bool) override;
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
    void ReportLatency() override;
    bool ChangeEditorSize(int32_t width, int32_t height) override {
        return instance_.RequestEditorSize({width, height});
    }

private:
    class YEditor;

    ~YAudioPluginVST3Adapter() override { instance_.Destroy(); }

    // The plug-in's own parameters have their indices.
    static constexpr ParamID kFirstControllerID = 10000, kBypassID = 0x7FFF;
    static bool IsController(ParamID id) {
        return id >= kFirstControllerID && id < kFirstControllerID + kCountCtrlNumber;
    }
    bool IsPluginParameter(ParamID id) { return id < static_cast<ParamID>(plugin_->GetParameterCount()); }

    bool HasValue(ParamID id) { return IsPluginParameter(id) || id == kBypassID; }
    static uint32_t MessageID(ParamID id) { return id == kBypassID ? YHostMessages::kBypass : id; }
    void TakeNewlyAnnounced();

    struct ParameterChange {
        ParamID id;
        ParamValue value;
        int32_t offset;  // counts only for MIDI controllers
    };
    static constexpr size_t kMaxEarlierPoints = 1024;  // of controllers in a block, beside the last of each

    std::vector<SpeakerArrangement>& Arrangements(int32_t direction) {
        return direction == kInput ? input_arrangements_ : output_arrangements_;
    }
    void SetHandler(IComponentHandler* handler);
    std::shared_ptr<IComponentHandler> Handler();
    void Restart(IComponentHandler& handler, int32_t flags);
    void CallHost();  // with all that waits for it
    void TellArdourOfLatency();

    void ProcessBlock(ProcessData& data);
    void ReadParameterChanges(IParameterChanges& changes);
    void FollowTransport(const ProcessContext& context, int32_t count);
    void ApplyParameterChange(const ParameterChange& change);
    void ProcessEvents(IEventList& events);
    void ProcessAudio(ProcessData& data);
    void SendMIDI(IEventList* events);

    YPluginInstance instance_;
    YAudioPlugin* const plugin_ = &instance_.Plugin();
    YLock handler_lock_;
    std::shared_ptr<IComponentHandler> handler_;
    std::atomic<bool> hears_of_state_ = false;             // the host, beyond what parameters have
    std::shared_ptr<IComponentHandler2> ardours_handler_;  // set before any block; null in other hosts
    std::atomic<YEditor*> attached_view_ = nullptr;
    std::array<YSharedValue, kCountCtrlNumber> controllers_;  // as the host last set them; only it reads them
    YAnnouncedValues announced_{plugin_->GetParameterCount()};
    std::atomic<int64_t> last_block_ = 0;  // in milliseconds
    const std::thread::id main_thread_ = std::this_thread::get_id();
    std::atomic<bool> ardour_awaits_latency_ = false;
    bool initialized_ = false;
    std::atomic<bool> activating_ = false;
    std::atomic<bool> restarting_ = false;  // the host, at our word
    std::vector<uint8_t> restart_state_;    // that it has fetched meanwhile

    double sample_rate_ = 44100;
    std::vector<SpeakerArrangement> input_arrangements_, output_arrangements_;  // of the audio buses
    int32_t channels_ = 0;  // per group, as processing was last prepared for

    // The audio thread's
    double own_position_ = 0;                         // in the song, for hosts that don't tell; quarter notes
    double last_position_ = 0;                        // of the block before
    std::vector<ParameterChange> parameter_changes_;  // that the plug-in hasn't got yet
    std::vector<Event> midi_output_;
};

}  // namespace Vst3
