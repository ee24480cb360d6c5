#pragma once

#include <atomic>
#include <future>
#include <mutex>
#include <thread>

#include "audio/formats/vst2/abi.h"
#include "support/host/host.h"

class VST2Host final : public Host {
public:
    using EntryPoint = Vst2::AEffect* (*)(Vst2::audioMasterCallback);

    static std::unique_ptr<VST2Host> FromFile(const std::string& path);

    // `version` is what the host says that it is. The library stays loaded as long as its instances.
    explicit VST2Host(EntryPoint entry, int32_t version = 2400, std::shared_ptr<void> library = nullptr);
    ~VST2Host() override;

    std::string Name() override { return GetText(Vst2::effGetEffectName, 0, 32); }
    std::string Maker() override { return GetText(Vst2::effGetVendorString, 0, 64); }
    int Inputs() override { return effect_->numInputs; }
    int Outputs() override { return effect_->numOutputs; }
    int Latency() override { return effect_->initialDelay; }

    void Start(double sample_rate, int longest_block) override;
    void Stop() override { Call(Vst2::effMainsChanged, 0, 0); }
    void Process(float** inputs, float** outputs, int count) override;

    int ParameterCount() override { return effect_->numParams; }
    std::string ParameterName(int index) override { return GetText(Vst2::effGetParamName, index, 25); }
    std::string ParameterText(int index) override { return GetText(Vst2::effGetParamDisplay, index, 25); }
    double GetParameter(int index) override { return effect_->getParameter(effect_, index); }
    void SetParameter(int index, double value) override;

    std::vector<uint8_t> Save() override;
    bool Load(std::span<const uint8_t> chunk) override;

    std::optional<Size> EditorSize() override;
    bool OpenEditor(uintptr_t parent) override;
    void CloseEditor() override;
    void Idle() override;
    bool SendKey(char16_t character, int virtual_key, bool down) override {
        return Call(down ? Vst2::effEditKeyDown : Vst2::effEditKeyUp, character, virtual_key);
    }

    // For what only this format has
    Vst2::AEffect& Effect() { return *effect_; }
    intptr_t Call(Vst2::EffectOpcode opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr,
                  float opt = 0) {
        return effect_->dispatcher(effect_, opcode, index, value, ptr, opt);
    }
    std::string GetText(Vst2::EffectOpcode opcode, int32_t index, size_t room);
    bool wants_midi = false;
    std::atomic<int> value_changes = 0;  // that it was told of without a parameter

    // Some hosts load a state that they already had whenever they start to play, and then set copies of the parameters,
    // which they made when the user clicked.
    std::vector<double> CopyParameters();
    void LoadWithCopies(std::span<const uint8_t> state, std::span<const double> copies);

    // What other threads tell the host waits for its own: the one that opened the editor, or else that made it. Idle
    // listens too. Known has told values at once.
    void Listen();
    bool IsCalled();

private:
    static intptr_t Answer(Vst2::AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt);
    const Vst2::VstTimeInfo* GetTime();
    void Pass(int index, double value) { effect_->setParameter(effect_, index, static_cast<float>(value)); }
    std::future<bool> Hear(std::function<bool()> news);

    std::shared_ptr<void> library_;
    const int32_t version_;
    Vst2::AEffect* effect_;
    Vst2::VstTimeInfo time_;

    std::atomic<std::thread::id> own_thread_ = std::this_thread::get_id();
    std::mutex unheard_lock_;
    std::vector<std::packaged_task<bool()>> unheard_;
};
