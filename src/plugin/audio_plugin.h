#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "core/event.h"
#include "core/list.h"
#include "core/lock.h"
#include "dsp/midi_processor.h"
#include "plugin/automation_table.h"
#include "plugin/channel_mode.h"
#include "streams/xml_item.h"

// Audio travels in groups of 8 channels: channel c of group g is entry g * 8 + c. Group 1 of the inputs is the
// side-chain. A null entry is a channel that the host didn't give.
inline constexpr int32_t kYGroupSize = 8;
inline constexpr int32_t kYMaxGroups = 16;
inline constexpr int32_t kYMaxChannels = kYGroupSize * kYMaxGroups;

// What the plug-in asks of the format that hosts it. Called on any thread but the audio thread, except
// GenerateMIDIEvent.
class YAudioPluginAdapter {
public:
    virtual void SendAutomation(int32_t index, double value) = 0;
    virtual void SendAllAutomation() = 0;
    virtual void SendBypassAutomation(bool on) = 0;
    virtual void GenerateMIDIEvent(int32_t offset, const uint8_t* message) = 0;  // on the audio thread
    virtual void ReportLatency() = 0;
    virtual bool ChangeEditorSize(int32_t width, int32_t height) = 0;

protected:
    ~YAudioPluginAdapter() = default;
};

class YAudioPluginProcessing;

// One instance of a plug-in, whatever the host's format: the format adapters drive it, the effect adapter derives from
// it and does the work between PrepareForProcessingOnce and UpdateMeters.
//
// Threads: ProcessBlock and the MIDI operations run on the host's audio thread. It only tries the state lock (silence
// when it is busy) and then takes the processing lock. Everything that changes the configuration takes state, editor
// and processing lock in this order.
class YAudioPlugin : public YAudioPluginAutomation<YMIDIProcessor>, public YEventTarget {
public:
    using AutomationAdapter = YAutomationAdapter;

    YAudioPlugin();
    ~YAudioPlugin() override;

    // --- format adapters ---
    void SetHostAdapter(YAudioPluginAdapter* adapter) { host_adapter_ = adapter; }
    void SetFormatName(const YString& name) { format_name_ = name; }
    void SetHostName(const YString& name) { host_name_ = name; }
    void SetHostChannels(int32_t inputs, int32_t outputs) {  // per group; -1: unknown
        host_inputs_ = inputs;
        host_outputs_ = outputs;
    }
    void SetForcedChannels(int32_t per_group) { forced_channels_ = per_group; }  // -1: the plug-in's own
    void SetHostSampleRate(double rate) { host_sample_rate_ = rate; }
    void SetMaxBlockSize(int32_t samples);   // reserves; longer blocks still work
    void SetOffline(bool offline) { offline_ = offline; }  // the host renders faster than real time: wait, never silence
    void LimitToPairs();  // for hosts that know nothing wider than stereo; before processing is initialised
    YMIDIState& Transport() { return *this; }
    bool WantsTransport() const { return advance_song_position_; }
    bool AcceptsMIDI() const { return accepts_midi_; }
    bool SendsMIDI() const { return sends_midi_; }

    // Processes n samples. Replacing false adds to what the outputs hold.
    void ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept;

    const YString& GetIdentifierName() const { return identifier_name_; }
    const YString& GetShortName() const { return short_name_; }
    const YString& GetProductName() const { return product_name_; }
    const YString& GetMakerName() const { return maker_name_; }
    const YString& GetVersionText() const { return version_text_; }
    const YString& GetProductURL() const { return product_page_; }
    YString GetConfigurationName() const;
    int32_t GetFormatIndex() const;
    int32_t VersionNumber() const { return version_number_; }
    const YStringList& InputChannelNames() const { return input_names_; }
    const YStringList& OutputChannelNames() const { return output_names_; }
    int32_t ChannelsPerGroup() const { return channels_per_group_; }
    int32_t ReportedLatency() const { return reported_latency_; }  // in host samples
    bool IsBypassed() const { return bypass_; }

    // While one lives, the plug-in sends no automation and the formats ignore the host's echo.
    class AutomationSuppressor {
    public:
        explicit AutomationSuppressor(YAudioPlugin& plugin) : plugin_(plugin) { ++plugin_.automation_suppressed_; }
        ~AutomationSuppressor() { --plugin_.automation_suppressed_; }
        AutomationSuppressor(const AutomationSuppressor&) = delete;
        AutomationSuppressor& operator=(const AutomationSuppressor&) = delete;

    private:
        YAudioPlugin& plugin_;
    };
    bool IsAutomationSuppressed() const { return automation_suppressed_ > 0; }

    // --- the host's parameters, by global index; no exception leaves them ---
    int32_t GetParameterCount() override;
    void SetParameter(int32_t index, double value, bool quiet) override;
    void SetParameterIfChanged(int32_t index, double value, bool quiet) override;
    double GetParameter(int32_t index) override;
    YString GetParameterName(int32_t index) override;
    YString GetParameterID(int32_t index) override;
    YString GetParameterValueName(int32_t index) override;
    YString GetParameterValueNameFrom01(int32_t index, double value) override;
    double ParseParameterValueName(int32_t index, const YString& text) override;
    YString GetParameterUnitsName(int32_t index) override;
    YParameterKind GetParameterType(int32_t index) override;
    double GetParameterDefaultValue(int32_t index) override;
    YAutomationTable& Automation() { return automation_; }

    // --- state ---
    virtual bool StoreToChunk(std::vector<uint8_t>& chunk) = 0;
    virtual bool LoadFromChunk(const uint8_t* data, size_t size) = 0;  // false: refused, nothing changed

    // --- configuration ---
    virtual void InitProcessing();   // for the current rate, channels and upsampling
    virtual void ReinitProcessing();
    virtual void SetBypass(bool on) { bypass_ = on; }
    void SetUpsampling(int32_t factor);
    void UpdateLatency();            // tells the host when it changed
    int32_t GetTailLength();         // in samples of the host; -1 without end or unknown
    void AutomationTableChanged();   // after every change of the table, under the three locks

    // --- what the effect adapter gives ---
    // Called while processing is initialised; the effect's latency may change here.
    virtual void PrepareEffect(int32_t /*channels*/, double /*sample_rate*/) {}
    virtual int32_t GetEffectInputChannelCount();
    virtual int32_t GetEffectOutputChannelCount();
    virtual int32_t GetCoreInputChannelCount();
    virtual int32_t GetCoreOutputChannelCount();
    virtual int32_t GetInputGroupCount();
    virtual int32_t GetOutputGroupCount();
    virtual int32_t GetEffectLatency() { return 0; }      // at the processing rate
    virtual int32_t GetEffectTailLength() { return -1; }
    virtual double GetOutputClipLevel() { return -1; }
    virtual void Process(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/) {}
    virtual void ProcessUpdate() {}
    virtual void ComputeSubBlockSize(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/, bool /*replacing*/) {}
    virtual void PrepareForProcessingOnce(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/) {}
    virtual void UpdateMeters(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/) {}
    virtual void OnPassThroughChannel(float* /*samples*/, int32_t /*count*/, bool /*mid_side*/) {}
    virtual bool AdjustOutputGain(double /*factor*/) { return false; }
    virtual void SendAutomationToHost(int32_t index, double value);
    virtual bool IsParameterAutomatable(int32_t /*index*/) { return true; }

    // --- MIDI ---
    void ProcessPanic() override;
    bool ProcessMIDIEvent(int32_t offset, const uint8_t* message) override;
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;

    bool IsEditorOpen() const { return editor_open_; }

    // All three, in their order: for whoever changes the configuration.
    class ConfigurationGuard {
    public:
        explicit ConfigurationGuard(YAudioPlugin& plugin)
            : state_(plugin.state_lock_), editor_(plugin.editor_lock_), processing_(plugin.processing_lock_) {}

    private:
        YLockGuard state_, editor_, processing_;
    };
    YLock& StateLock() { return state_lock_; }
    YLock& EditorLock() { return editor_lock_; }
    YLock& ProcessingLock() { return processing_lock_; }

protected:
    friend class YAudioPluginProcessing;

    YString identifier_name_, short_name_, product_name_, version_text_, product_page_, host_name_, format_name_;
    YString maker_name_ = "Korvane";
    int32_t version_number_ = 0;
    YStringList input_names_, output_names_;  // one a channel, the side-chain's behind the main ones
    int32_t channels_per_group_ = 2;
    int32_t forced_channels_ = -1;
    int32_t host_inputs_ = -1, host_outputs_ = -1;
    double host_sample_rate_ = 44100;

    bool accepts_midi_ = false, sends_midi_ = false;
    bool advance_song_position_ = true;  // needs the host's tempo and position
    int32_t upsampling_ = 1;
    bool high_quality_upsampling_ = true;
    bool gain_compensation_ = false;
    bool limiter_ = false;
    bool difference_output_ = false;
    YChannelMode channel_mode_ = YChannelMode::LeftRight;
    std::array<bool, kYGroupSize> surround_enabled_ = {true, true, true, true, true, true, true, true};
    int32_t sub_block_size_ = INT32_MAX;           // longest run handed to Process
    int32_t interpolation_block_size_ = 256;       // the same while parameters glide

    std::atomic<bool> bypass_ = false;
    std::atomic<bool> offline_ = false;
    std::atomic<bool> editor_open_ = false;
    std::atomic<int32_t> automation_suppressed_ = 0;
    std::atomic<int32_t> reported_latency_ = 0;

    YAudioPluginAdapter* host_adapter_ = nullptr;
    YAutomationTable automation_;

private:
    int32_t ChannelLimit(int32_t mode_limit) const;

    std::unique_ptr<YAudioPluginProcessing> processing_;  // what only ProcessBlock needs
    YEvent<YOnNotifyParams> reinit_requested_;            // from the audio thread, after a panic

    YLock state_lock_, editor_lock_, processing_lock_;
};
