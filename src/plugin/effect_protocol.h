#pragma once

#include <array>
#include <atomic>
#include <vector>

#include "core/event.h"
#include "core/lock.h"
#include "plugin/parameter_info.h"
#include "streams/storable.h"

class YAutomationAdapter;

// One argument of an operation: an integer or a pointer, as the operation defines.
struct YArgument {
    YArgument() = default;
    YArgument(int64_t number) : kind(1), value(static_cast<uint64_t>(number)) {}
    YArgument(const void* pointer) : kind(1), value(reinterpret_cast<uintptr_t>(pointer)) {}

    template <typename T>
    T* Pointer() const { return reinterpret_cast<T*>(value); }
    int32_t Int() const { return static_cast<int32_t>(value); }

    uint32_t kind = 0;  // 0 empty, 1 a plain value
    uint64_t value = 0;
};
using YArgumentSet = std::array<YArgument, 4>;

// The one function that an effect library offers. A null object creates the effect first.
using YEffectInterface = int64_t (*)(void* object, int64_t operation, YArgumentSet* arguments);

enum class YOperation : int64_t {
    SetHost = 0,           // returns the effect
    Delete = 1,            // waits for a block that is being processed
    Information = 2,       // returns the YPluginInfo
    ParameterChanged = 4,  // index, -1 for all
    Object = 8,            // returns the effect
    StoreState = 11,       // YXMLItem
    LoadState = 12,        // YXMLItem
    Randomize = 15,        // pointer to the amount
    Prepare = 100,         // channel count, pointer to the sample rate
    ProcessBlock = 101,    // context, inputs, outputs, sample count
    Latency = 103,
    TailLength = 105,

    // Without a use here, but with an answer that hosts may count on
    InformationRead = 3,
    Nothing = 13,
    AudioValue = 102,
    SetAudioValue = 104,
    ProcessUpdate = 106,
};

// What an effect tells its host about itself. Built once by the effect's constructor.
struct YPluginInfo {
    YParameterInfo* descriptions = nullptr;  // the effect keeps them; indexed by its parameter index
    int32_t description_count = 0;
    std::vector<YAutomationAdapter*> adapters;  // for parameters without a description; the effect's too
    int32_t input_group_count = 1;              // 2: with a side-chain
    bool needs_transport = false;               // the host's tempo and position, exact for each piece of a block

    // The effect's processing must be rebuilt before the next block. Taken with exchange(false) before the rebuild,
    // so that a change arriving meanwhile asks for another.
    std::atomic<bool> full_update_pending = false;
};

// Transport of the host. Positions in quarter notes.
struct YTimingRecord {
    double tempo, position, bar_start;
};

// An effect, which knows only this protocol. Its host calls some operations through the interface function and the
// others, for speed, directly.
class YAudioEffectPlugin : public YEventTarget {
public:
    int64_t Dispatch(int64_t operation, YArgumentSet& arguments);

    virtual int32_t Prepare(int32_t channels, double sample_rate) = 0;
    // Tables of `channels` pointers each; inputs and outputs are separate buffers, and the effect may write to both.
    virtual void ProcessBlock(const YTimingRecord* timing, float** inputs, float** outputs, int32_t count) = 0;
    virtual int32_t GetLatency() { return 0; }
    virtual int32_t GetTailLength() { return -1; }
    virtual void ParameterChanged(int32_t /*index*/) {}  // any thread
    virtual void FullUpdate() {}                         // after changes of parameters that ask for it
    virtual void StoreSettings(const YStoreContext& /*context*/) {}  // what it keeps beside its descriptions, both ways

    YPluginInfo& Info() { return info_; }
    // Serialises block processing, full updates and deletion: the plug-in's processing lock once the effect has a host.
    YLock& Lock() { return *lock_; }
    virtual void SetLock(YLock& processing_lock) { lock_ = &processing_lock; }  // before it is used

protected:
    YPluginInfo info_;

private:
    void StoreState(YXMLItem& item);
    void LoadState(YXMLItem& item);
    void Randomize(double amount);

    YLock own_lock_;
    YLock* lock_ = &own_lock_;
};

// The body of an effect's interface function.
template <typename Effect>
int64_t YCallEffect(void* object, int64_t operation, YArgumentSet* arguments) {
    auto* effect = object ? static_cast<YAudioEffectPlugin*>(object) : new Effect;
    const bool wanted = operation == static_cast<int64_t>(YOperation::Object);
    return wanted ? reinterpret_cast<int64_t>(effect) : effect->Dispatch(operation, *arguments);
}

// The plug-in's side: owns an effect.
class YAudioEffectPluginHost {
public:
    explicit YAudioEffectPluginHost(YEffectInterface effect);  // throws "Error creating plugin."
    ~YAudioEffectPluginHost() { Send(YOperation::Delete); }
    YAudioEffectPluginHost(const YAudioEffectPluginHost&) = delete;
    YAudioEffectPluginHost& operator=(const YAudioEffectPluginHost&) = delete;

    int64_t Send(YOperation operation, YArgument a0 = {}, YArgument a1 = {}, YArgument a2 = {}, YArgument a3 = {});
    YAudioEffectPlugin& Effect() { return *effect_; }

private:
    YEffectInterface interface_;
    YAudioEffectPlugin* effect_ = nullptr;
};
