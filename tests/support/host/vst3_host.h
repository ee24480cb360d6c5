#pragma once

#include <map>
#include <mutex>
#include <thread>

#include "audio/formats/vst3/counted.h"
#include "audio/formats/vst3/view_abi.h"
#include "support/host/host.h"

// What foreign hosts do beside handing our values back. Each has cost users what they had done in the editor.
struct HostHabits {
    bool repeats = false;        // with every block: of each parameter what it last set or was told
    bool loads_at_play = false;  // what it has stored, which it does after an edit only: nothing else is news to it
    bool reloads = false;        // gets and sets the state inside restartComponent
    bool rests = false;          // calls for no block while the song stands still
    bool locks = false;          // while it loads, reads or has its main thread process: see `hangs`
};

class VST3Host final : public Host {
public:
    // `path` is that of the bundle.
    static std::unique_ptr<VST3Host> FromFile(const std::string& path);

    // The plug-in is the first class of the factory. The library stays loaded as long as its instances.
    explicit VST3Host(Vst3::IPluginFactory& factory, std::shared_ptr<void> library = nullptr);
    ~VST3Host() override;

    std::string Name() override { return class_.name; }
    std::string Maker() override;
    int Inputs() override { return CountChannels(Vst3::kInput); }
    int Outputs() override { return CountChannels(Vst3::kOutput); }
    int Latency() override { return static_cast<int>(processor->getLatencySamples()); }

    void Start(double sample_rate, int longest_block) override;
    void Stop() override;
    void Process(float** inputs, float** outputs, int count) override;
    void PlaySong(bool plays) override;

    // Those that can be automated, without the bypass switch
    int ParameterCount() override { return static_cast<int>(parameters_.size()); }
    std::string ParameterName(int index) override;
    std::string ParameterText(int index) override;
    double GetParameter(int index) override {
        const Lock lock(*this);
        return controller->getParamNormalized(parameters_[index].id);
    }
    void SetParameter(int index, double value) override { SetParameterById(parameters_[index].id, value); }

    std::vector<uint8_t> Save() override;
    bool Load(std::span<const uint8_t> chunk) override;

    std::optional<Size> EditorSize() override;
    bool OpenEditor(uintptr_t parent) override;
    void CloseEditor() override;
    void Idle() override;
    void ResizeEditor(Size size) override;
    bool SendKey(char16_t character, int virtual_key, bool down) override;

    // For what only this format has
    void TakeUp(const HostHabits& habits);                  // while no editor is open
    std::vector<uint8_t> State();                           // at this moment, whatever the host would save
    void SetParameterById(Vst3::ParamID id, double value);  // with the next block; at once while the plug-in is stopped
    std::shared_ptr<Vst3::IComponent> component;
    std::shared_ptr<Vst3::IAudioProcessor> processor;
    std::shared_ptr<Vst3::IEditController> controller;
    std::shared_ptr<Vst3::IComponentHandler> handler;
    Vst3::IPlugView* View();  // made if need be, and kept until the editor is closed; null: there is none
    std::vector<std::shared_ptr<Vst3::ITimerHandler>> timers;
    std::vector<std::string> edits;  // "begin 3", "perform 3", "end 3", by id
    int state_changes = 0;           // beyond the edits
    int reasons_to_save = 0;         // each makes it ask before it closes the project
    int hangs = 0;                   // restarts that wait for a lock which it holds itself; its audio threads need none
    bool takes_midi = true;
    bool maps_controllers = false;  // sends them, the aftertouch and the bend as parameters, as most hosts do

private:
    class Handler;
    class Frame;
    class Lock {
    public:
        explicit Lock(VST3Host& host) : host_(host) {
            if (host.IsMainThread()) was_locked_ = std::exchange(host.is_locked_, host.habits_.locks);
        }
        ~Lock() {
            if (host_.IsMainThread()) host_.is_locked_ = was_locked_;
        }

    private:
        VST3Host& host_;
        bool was_locked_ = false;
    };

    bool IsMainThread() const { return std::this_thread::get_id() == main_thread_; }
    bool Initialize(const char16_t* name);
    int CountChannels(Vst3::BusDirection direction);
    std::vector<Vst3::AudioBusBuffers> Arrange(Vst3::BusDirection direction, float** channels);
    Vst3::ProcessContext GetContext() const;
    std::vector<std::pair<Vst3::ParamID, double>> TakeChangesForBlock(int count);
    void Activate();
    void Deactivate();

    void NoteForController(Vst3::ParamID id, double value);
    bool IsTimeToRepeat(int count);
    void Store();
    void LoadStored();
    void StoreEdits();
    bool IsReasonToSave(Vst3::ParamID id, double value);  // an edit
    void Reload();

    std::shared_ptr<void> library_;
    std::shared_ptr<Vst3::IPluginFactory> factory_;
    Vst3::PClassInfo class_;
    std::vector<Vst3::ParameterInfo> parameters_;
    std::shared_ptr<Vst3::IPlugView> view_;
    Vst3::ProcessSetup setup_;
    bool running_ = false;

    HostHabits habits_;
    bool is_reloading_ = false;
    bool is_locked_ = false;  // by the main thread
    std::vector<uint8_t> stored_;
    int since_repetition_ = 0;  // in samples
    Vst3::ParamID last_edited_ = UINT32_MAX;
    std::map<Vst3::ParamID, double> edited_to_;  // at first the values from before any edit
    const std::thread::id main_thread_ = std::this_thread::get_id();

    std::mutex mutex_;
    std::vector<std::pair<Vst3::ParamID, double>> changes_;  // for the next block
    std::map<Vst3::ParamID, double> for_controller_;         // with the next idle call: what it was told, and the lanes
};
