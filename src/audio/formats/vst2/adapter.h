#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "audio/formats/shell/plugin_instance.h"
#include "audio/formats/vst2/abi.h"
#include "audio/formats/vst2/midi_output.h"

namespace Vst2 {

// Makes an instance for a host, which owns it from then on and ends it with effClose. Null when the host gives no
// version, or when anything fails.
AEffect* CreateVST2Instance(audioMasterCallback host, YPluginCreator create_plugin, uint32_t code);

// One plug-in as a VST 2 host sees it: the host's calls arrive in its record, the plug-in's wishes go back through the
// host's callback.
//
// Threads: the host processes audio, sends MIDI and often sets parameters on its audio thread; the rest comes from
// others. The plug-in's own locks order them.
class YAudioPluginVSTAdapter final : public YAudioPluginAdapter, public YEventTarget {
public:
    YAudioPluginVSTAdapter(audioMasterCallback host, int32_t host_version, YPluginCreator create_plugin, uint32_t code);
    ~YAudioPluginVSTAdapter() override { instance_.Destroy(); }

    AEffect& Record() { return record_; }

    void SendAutomation(int32_t index, double) override;
    void SendAllAutomation() override;
    void ReportValuesChanged() override;
    void SendBypassAutomation(bool) override { ReportValuesChanged(); }  // the host has none, but its project ours
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override { midi_output_.Add(offset, message); }
    void ReportLatency() override;
    bool ChangeEditorSize(int32_t width, int32_t height) override {
        return instance_.RequestEditorSize({width, height});
    }

private:
    intptr_t Dispatch(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt);
    intptr_t CallHost(HostOpcode opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr, float opt = 0) {
        return state_ == State::Closed ? 0 : host_(&record_, opcode, index, value, ptr, opt);
    }

    void ConnectRecord();
    void Close();  // and deletes this
    void Resume();
    void SetSampleRate(double rate);
    bool SetSpeakerArrangement(const VstSpeakerArrangement* inputs, const VstSpeakerArrangement* outputs);

    void Process(float** inputs, float** outputs, int32_t count);
    void ProcessEvents(const VstEvents& events);
    const VstTimeInfo* GetTime(int32_t wanted) {
        return reinterpret_cast<const VstTimeInfo*>(CallHost(audioMasterGetTime, 0, wanted));
    }
    void SetPosition(const VstTimeInfo& time);
    void FollowTransport(int32_t count);

    void Deliver();  // what waits for the host
    void DeliverSize();
    void DeliverForSilentHost();
    void RunDelivery();
    intptr_t GetEditorRect(ERect** rect);

    void SetParameter(int32_t index, float value);
    intptr_t GetChunk(void** data);
    bool SetChunk(std::span<const uint8_t> chunk);
    void ChooseParameterNames();
    bool GetPinProperties(const YStringList& names, int32_t index, VstPinProperties& pin) const;
    int32_t CanDo(std::string_view what) const;

    YPluginInstance instance_;
    YAudioPlugin* const plugin_ = &instance_.Plugin();
    const audioMasterCallback host_;
    AEffect record_;
    // From the first resume on. To tell of changes earlier would confuse the host.
    std::atomic<bool> host_knows_record_ = false;

    double sample_rate_ = 44100;
    int32_t host_inputs_ = 0, host_outputs_ = 0;  // pointers in the host's tables
    int32_t channels_ = 0;                        // per group, as processing was last prepared for

    double own_position_ = 0;   // in the song, for hosts that don't tell; quarter notes
    double last_position_ = 0;  // of the host while it played

    MIDIOutput midi_output_;
    std::vector<uint8_t> chunk_;        // the host reads it after the call
    std::vector<uint8_t> hosts_state_;  // that it has last fetched or loaded
    std::atomic<bool> editor_is_open_ = false;
    std::atomic<bool> passed_over_state_ = false;  // and the values that belong to it haven't come yet
    std::atomic<bool> passes_over_values_ = false;

    YStringList parameter_names_;

    ERect editor_rect_;  // the host reads it after the call
    std::atomic<int64_t> last_idle_ = 0;

    enum class State { Open, Delivering, Closed };  // Delivering: on a thread of its own
    std::atomic<State> state_ = State::Open;
};

}  // namespace Vst2
