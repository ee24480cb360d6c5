#pragma once

#include <algorithm>
#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "audio/plugin/editor_host.h"
#include "audio/plugin/host_adapter.h"
#include "audio/plugin/host_setup.h"
#include "audio/plugin/parameters/host_parameters.h"
#include "audio/plugin/plugin_description.h"
#include "audio/plugin/plugin_locks.h"
#include "audio/plugin/processing/processed_effect.h"
#include "audio/plugin/processing/processing_settings.h"
#include "base/core/events/event.h"
#include "base/dsp/midi_processor.h"
#include "base/streams/xml/xml_item.h"

class YAudioPluginProcessing;
class YPresetLibrary;

// One instance of a plug-in, whatever the host's format: the format adapters drive it, the effect adapter derives from
// it and stands for the effect. It only joins its parts; whatever is a subject of its own has a class of its own.
class YAudioPlugin : public YMIDIProcessor,
                     public YEventTarget,
                     public YPluginLocks,
                     public YHostParameters,
                     protected YProcessedEffect {
public:
    YAudioPlugin();
    ~YAudioPlugin() override;

    const YPluginDescription& Description() const { return description_; }
    void LimitToPairs() { description_.LimitToPairs(); }
    YHostSetup& HostSetup() { return host_setup_; }

    // --- the audio thread ---
    YMIDIState& Transport() { return *this; }
    // `replacing`: the outputs are overwritten; else the sound is added to them.
    void ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) noexcept;
    bool ProcessMIDIEvent(int32_t offset, const uint8_t* message) override;
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
    void ProcessPanic() override;

    // Sets a parameter for a modulator, multiparameter or controller; the host isn't told. The value counts at once
    // and ends the parameter's glide: a glide lasts a block, so the sound would depend on the host's block size. Any
    // thread. An index that names no parameter is ignored.
    void DriveParameter(int32_t index, double value);
    virtual bool IsGliding() { return false; }  // a multiparameter has yet to drive others to their end
    void JumpToParameters() override;

    // --- state ---
    virtual bool StoreToChunk(std::vector<uint8_t>& chunk) = 0;
    virtual bool LoadFromChunk(const uint8_t* data, size_t size) = 0;  // false: refused, nothing changed

    virtual void SetBypass(bool on) { bypass_ = on; }
    bool IsBypassed() const { return bypass_; }

    // The presets file of that name is read only when somebody asks for the document; while there is none, the one
    // that is compiled in stands for it. One thread at a time.
    void LoadPresetsDocument(const YString& presets_name);
    std::shared_ptr<const YXMLItem> PresetsDocument();

    // --- configuration ---
    void InitProcessing();  // for the current rate, channels and settings; the effect starts from silence
    // Makes a change of settings under the three locks. The sound goes on, and fades into the new one: only what needs other
    // filters or buffers initialises processing. A change that throws must undo itself.
    enum class Scope { Processing, All };  // of the settings
    void Reconfigure(const std::function<void()>& change, Scope scope = Scope::All);
    void UpdateLatency();                                          // tells the host when it changed
    int32_t ReportedLatency() const { return reported_latency_; }  // in samples of the host
    int32_t GetTailLength();                                       // likewise; -1: without end or unknown
    int32_t Upsampling() const { return settings_.upsampling; }    // under the processing lock
    void SetUpsampling(int32_t factor);
    YProcessingSettings ProcessingSettings();
    void ChangeProcessing(const std::function<void(YProcessingSettings&)>& change);
    void ListenForGain(bool on);  // the AGC, for a while, whatever the user's switch says; no project keeps that
    void SetGlidingBlockSize(int32_t samples);
    // The output gain that makes the result as loud as the input. 0 while the AGC is off or has heard too little
    double CompensationGain();
    void ListenAnew();                                             // the AGC forgets what it has heard so far
    virtual bool SetOutputGain(double /*gain*/) { return false; }  // false: the effect has no parameter for it
    double GetOutputGain() override { return 1; }

    // --- the editor ---
    void SetEditorHost(std::unique_ptr<YEditorHost> host) { editor_host_ = std::move(host); }  // by its maker
    YEditorHost* EditorHost() const { return editor_host_.get(); }                             // null: it has none
    bool ChangeEditorSize(YEditorSize size);                                                   // asks the host
    void UpdateEditor();  // the editor's tick, every 100 ms: shows what the adapters have asked for

protected:
    void Retire();  // first in the destructor of every derived class: the editor and the handlers use its members

    // Reconfigure in two steps: blocks wait only for ChangeSound, and not for what else the work does.
    void WhileNobodySaves(const std::function<void()>& work);
    void ChangeSound(const std::function<void()>& change, Scope scope = Scope::All);

    // Around every change of the temporary adapters: the first call removes the old ones, and the second one follows
    // when the new ones have been added.
    void DestroyTemporaryAutomationAdapters();
    void RebuildAutomationTable();

    YPluginDescription description_;
    YProcessingSettings settings_;

private:
    void PrepareProcessing();

    YHostSetup host_setup_;
    std::atomic<bool> bypass_ = false;
    std::atomic<int32_t> reported_latency_ = 0;
    std::unique_ptr<YPresetLibrary> preset_library_;

    std::unique_ptr<YAudioPluginProcessing> processing_;
    YEvent<YOnNotifyParams> reinit_requested_;  // from the audio thread, after a panic
    std::unique_ptr<YEditorHost> editor_host_;
};
