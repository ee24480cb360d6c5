#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "core/events/event.h"
#include "core/list.h"
#include "core/threads/lock.h"
#include "dsp/midi_processor.h"
#include "plugin/automation_table.h"
#include "plugin/channel_mode.h"
#include "streams/xml/xml_item.h"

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
// it and does the work on the sound.
//
// Threads: ProcessBlock and the MIDI operations run on the host's audio thread. It only tries the state lock, and then
// takes the processing lock. Everything that changes the configuration takes state, editor and processing lock in this
// order.
class YAudioPlugin : public YMIDIProcessor, public YEventTarget {
public:
    YAudioPlugin();
    ~YAudioPlugin() override;

    // --- set by the format adapters, before processing is initialised ---
    void SetHostAdapter(YAudioPluginAdapter* adapter) { host_adapter_ = adapter; }
    void SetFormatName(const YString& name) { format_name_ = name; }
    void SetHostName(const YString& name) { host_name_ = name; }
    void SetHostInputs(int32_t per_group) { host_inputs_ = per_group; }  // channels that really come; -1: unknown
    void SetForcedChannels(int32_t per_group) { forced_channels_ = per_group; }  // -1: the plug-in's own
    void SetHostSampleRate(double rate) { host_sample_rate_ = rate; }
    void SetMaxBlockSize(int32_t samples) { longest_block_ = std::max(samples, 1); }  // longer ones work, but allocate
    void LimitToPairs();  // for hosts that know nothing wider than stereo

    // --- the audio thread ---
    void SetOffline(bool offline) { offline_ = offline; }  // the host renders faster than real time: wait, never silence
    YMIDIState& Transport() { return *this; }
    bool WantsTransport() const { return advance_song_position_; }
    void ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept;  // or adding
    bool ProcessMIDIEvent(int32_t offset, const uint8_t* message) override;
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
    void ProcessPanic() override;

    // --- what it is ---
    const YString& GetProductName() const { return product_name_; }
    const YString& GetMakerName() const { return maker_name_; }
    YString GetConfigurationName() const;
    int32_t GetFormatIndex() const;  // VST 0, VST3 1, AU 2, any other -1
    int32_t VersionNumber() const { return version_number_; }
    bool AcceptsMIDI() const { return accepts_midi_; }
    bool SendsMIDI() const { return sends_midi_; }
    const YStringList& InputChannelNames() const { return input_names_; }
    const YStringList& OutputChannelNames() const { return output_names_; }
    int32_t ChannelsPerGroup() const { return channels_per_group_; }
    int32_t GetInputGroupCount() const { return input_names_.Count() / channels_per_group_; }
    int32_t GetOutputGroupCount() const { return output_names_.Count() / channels_per_group_; }

    // --- the host's parameters, by their place in its list; no exception leaves these ---
    int32_t GetParameterCount() const { return automation_.Count(); }
    void SetParameter(int32_t index, double value, bool quiet);
    void SetParameterIfChanged(int32_t index, double value, bool quiet);
    double GetParameter(int32_t index);
    YString GetParameterName(int32_t index);
    YString GetParameterID(int32_t index);  // with the group that it stands in
    YString GetParameterValueName(int32_t index);
    YString GetParameterValueNameFrom01(int32_t index, double value);
    double ParseParameterValueName(int32_t index, const YString& text);
    YString GetParameterUnitsName(int32_t index);
    YParameterKind GetParameterType(int32_t index);
    double GetParameterDefaultValue(int32_t index);

    // The parameter of this id, or what it was called in older versions: `id` then receives today's. -1: none.
    int32_t FindParameterByName(const YString& name, YString* id = nullptr);
    // Any that may be randomised and has none of these texts in its id; -1: none.
    int32_t PickRandomParameter(const std::vector<YString>& excluded);

    void SendAutomationToHost(int32_t index, double value);
    void UpdateEditor();  // the editor's tick, every 100 ms: shows what the adapters have asked for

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

    // --- state ---
    virtual bool StoreToChunk(std::vector<uint8_t>& chunk) = 0;
    virtual bool LoadFromChunk(const uint8_t* data, size_t size) = 0;  // false: refused, nothing changed

    void SetBypass(bool on) { bypass_ = on; }
    bool IsBypassed() const { return bypass_; }

    void LoadPresetsDocument(const YString& path);  // keeps the old one when there is no valid file
    const YXMLItem& PresetsDocument() const { return presets_; }

    // --- configuration ---
    void InitProcessing();  // for the current rate, channels and settings; the sound starts from silence
    void UpdateLatency();   // tells the host when it changed
    int32_t ReportedLatency() const { return reported_latency_; }  // in samples of the host
    int32_t GetTailLength();  // likewise; -1: without end or unknown
    void SetUpsampling(int32_t factor);
    virtual bool AdjustOutputGain(double /*factor*/) { return false; }  // false: the effect has no parameter for it

    // Both locks of the audio thread, or none: a block in real time is silent rather than late when somebody changes the
    // settings. Offline it waits.
    class AudioGuard {
    public:
        explicit AudioGuard(YAudioPlugin& plugin);
        ~AudioGuard();
        AudioGuard(const AudioGuard&) = delete;
        AudioGuard& operator=(const AudioGuard&) = delete;
        explicit operator bool() const { return held_; }

    private:
        YAudioPlugin& plugin_;
        const bool held_;
    };
    // All three locks, for whoever changes the configuration.
    class ConfigurationGuard {
    public:
        explicit ConfigurationGuard(YAudioPlugin& plugin)
            : state_(plugin.state_lock_), editor_(plugin.editor_lock_), processing_(plugin.processing_lock_) {}

    private:
        YLockGuard state_, editor_, processing_;
    };

protected:
    friend class YAudioPluginProcessing;

    int32_t GetCoreOutputChannelCount() const;    // that are processed in each group; the others are silent
    int32_t GetEffectOutputChannelCount() const;  // of these, the ones that the effect gets

    // --- the effect, for which a derived class stands ---
    // Called while processing is initialised; the latency may change here.
    virtual void PrepareEffect(int32_t /*channels*/, double /*sample_rate*/) {}
    virtual int32_t GetEffectLatency() { return 0; }      // at the processing rate
    virtual int32_t GetEffectTailLength() { return -1; }  // likewise; -1: without end or unknown
    // Separate buffers, which it may change. Inputs are null for a plug-in without any.
    virtual void Process(float** inputs, float** outputs, int32_t count) = 0;
    virtual void OnParameterUpdate() {}  // after quiet changes of parameters

    void PrepareProcessing();  // InitProcessing for a holder of the three locks, who calls UpdateLatency afterwards

    // Around every change of the temporary adapters: first they go, then the new ones are complete.
    void DestroyTemporaryAutomationAdapters();
    void RebuildAutomationTable();

    YString product_name_, host_name_, format_name_;
    YString maker_name_ = "Korvane";
    int32_t version_number_ = 0;
    YStringList input_names_, output_names_;  // one a channel, the side-chain's behind the main ones
    int32_t channels_per_group_ = 2;
    bool accepts_midi_ = false, sends_midi_ = false;
    bool advance_song_position_ = true;  // needs the host's tempo and position

    int32_t upsampling_ = 1;
    bool high_quality_upsampling_ = true;
    bool filter_downsampling_ = true;  // in normal quality; an effect may do that itself
    bool gain_compensation_ = false;
    bool limiter_ = false;
    bool difference_output_ = false;  // what the effect has changed instead of its result
    YChannelMode channel_mode_ = YChannelMode::LeftRight;
    std::array<bool, kYGroupSize> surround_enabled_ = {true, true, true, true, true, true, true, true};
    int32_t longest_effect_block_ = INT32_MAX;  // the effect gets longer blocks in pieces
    int32_t gliding_block_size_ = 32;           // the same while parameters glide

    YAutomationTable automation_{*this};
    YAudioPluginAdapter* host_adapter_ = nullptr;
    YLock state_lock_, editor_lock_, processing_lock_;

private:
    int32_t forced_channels_ = -1;
    double host_sample_rate_ = 44100;
    std::atomic<int32_t> host_inputs_ = -1;
    std::atomic<int32_t> longest_block_ = 1024;
    std::atomic<bool> bypass_ = false;
    std::atomic<bool> offline_ = false;
    std::atomic<int32_t> automation_suppressed_ = 0;
    std::atomic<int32_t> reported_latency_ = 0;
    YXMLItem presets_{"presets"};

    std::unique_ptr<YAudioPluginProcessing> processing_;  // what only ProcessBlock needs
    YEvent<YOnNotifyParams> reinit_requested_;            // from the audio thread, after a panic
};
