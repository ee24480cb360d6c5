#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "core/event.h"
#include "core/lock.h"
#include "plugin/parameter_info.h"
#include "streams/storable.h"

class YAutomationAdapter;

// One argument of an operation: an integer, a pointer or a function address, as the operation defines.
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
    SetHost = 0,           // host object, request function; returns the effect
    Delete = 1,            // waits for a block that is being processed
    Information = 2,       // returns the YPluginInfo
    InformationRead = 3,
    ParameterChanged = 4,  // index, -1 for all
    OpenEditor = 5,
    EditorClosed = 6,
    UpdatePresetCaptions = 7,
    Object = 8,            // answered by the interface function itself
    StoreState = 11,       // YXMLItem
    LoadState = 12,        // YXMLItem
    Randomize = 15,        // pointer to the amount
    Prepare = 100,         // channel count, pointer to the sample rate
    ProcessBlock = 101,    // context, inputs, outputs, sample count
    AudioValue = 102,
    Latency = 103,
    SetAudioValue = 104,
    TailLength = 105,
    ProcessUpdate = 106,
};

enum class YRequest : int64_t {
    FilterRebuild = 1,
    ParametersLoaded = 2,
    ParameterChanged = 3,  // index, -1 for all
    DestroyTemporaryAdapters = 4,
    ParameterSetChanged = 5,
    RefreshParameters = 6,
    MaximumBlockChanged = 7,
};

enum YPluginFlags : uint32_t {
    kYPluginSongPosition = 0x40,  // the song position advances between sub-blocks
    kYPluginOrderedList = 0x80,
    kYPluginDynamicList = 0x100,
    kYPluginLevelReport = 0x400,
    kYPluginGainReport = 0x800,
};

// An object of the effect with parameters of its own beside the plain descriptions.
struct YSpecialItem {
    // Kinds 0 to 5 are model objects with editors (signal generators, envelopes); they come with those editors.
    static constexpr int32_t kNone = -1;
    static constexpr int32_t kAdapter = 6;

    int32_t kind = kNone;
    YString name;                           // of its subitem in the state; empty: not stored by the framework
    YAutomationAdapter* adapter = nullptr;  // kind kAdapter; the effect keeps it
    int32_t order_key = 0;
};

// What an effect tells its host about itself. Built once by the effect's constructor.
struct YPluginInfo {
    uint32_t flags = 0x122;
    YParameterInfo* descriptions = nullptr;  // the effect keeps them; indexed by its parameter index
    int32_t description_count = 0;
    std::vector<YSpecialItem> special_items;
    int32_t input_group_count = 1;  // 2: with a side-chain
    int32_t maximum_block = INT32_MAX;

    // The effect's processing must be rebuilt before the next block. Taken with exchange(false) before the rebuild,
    // so that a change arriving meanwhile asks for another.
    std::atomic<bool> full_update_pending = false;
};

// What the effect may read of the plug-in that holds it, once it is bound.
struct YPluginParameterTable {
    YLock* state_lock = nullptr;
    const std::atomic<bool>* editor_open = nullptr;
};

// Transport of the host, as far as it is known; -1 where it isn't.
struct YTimingRecord {
    double tempo = -1, position = -1, bar_start = -1;
    int64_t reserved = -1;
};

// The effect's side of the protocol.
class YPlugin : public YEventTarget {
public:
    YPlugin() = default;
    ~YPlugin() override = default;

    virtual int64_t Dispatch(int64_t operation, YArgumentSet* arguments);

    virtual void* SetHost(void* host, YEffectInterface request);
    virtual void OnInformationRead() {}
    virtual void SyncParameterValues();
    virtual void ParameterChanged(int32_t /*index*/) {}
    virtual void FullUpdate() {}
    virtual void* CreateEditor(void** /*container*/) { return nullptr; }
    virtual void EditorClosed() {}
    virtual bool StoreState(YXMLItem& item);
    virtual bool LoadState(YXMLItem& item);
    // What the effect keeps beside its descriptions, both ways.
    virtual void StoreSettings(const YStoreContext& /*context*/) {}
    virtual void UpdatePresetCaptions() {}
    virtual void OnSettingsLoaded() {}
    virtual int32_t Randomize(double amount);

    // Requests to the host; nothing happens while there is none.
    void NotifyFilterRebuild() { SendRequest(YRequest::FilterRebuild); }
    void NotifyParametersLoaded() { SendRequest(YRequest::ParametersLoaded); }
    void NotifyParameterChanged(int32_t index) { SendRequest(YRequest::ParameterChanged, index); }

    YPluginInfo& Info() { return info_; }
    // Serialises block processing, full updates and deletion: the plug-in's processing lock once the effect is bound.
    YLock& Lock() { return *lock_; }
    void Bind(YLock& processing_lock, YPluginParameterTable* table) {
        lock_ = &processing_lock;
        table_ = table;
    }

protected:
    int64_t SendRequest(YRequest request, int64_t argument = 0);

    YPluginInfo info_;
    YPluginParameterTable* table_ = nullptr;

private:
    void* host_ = nullptr;
    YEffectInterface request_ = nullptr;
    YLock own_lock_;
    YLock* lock_ = &own_lock_;
};

// An effect that processes audio. Prepare to GetTailLength are also called directly by the adapter.
class YAudioEffectPlugin : public YPlugin {
public:
    int64_t Dispatch(int64_t operation, YArgumentSet* arguments) override;

    virtual int32_t Prepare(int32_t channels, double sample_rate) = 0;
    // Tables of `channels` pointers each; inputs and outputs are separate buffers, and the effect may write to both.
    virtual void ProcessBlock(const YTimingRecord* timing, float** inputs, float** outputs, int32_t count) = 0;
    virtual void ProcessUpdate() {}
    virtual int32_t GetAudioValue() { return 1; }
    virtual int32_t GetLatency() { return 0; }
    virtual int32_t GetTailLength() { return -1; }
    virtual void SetAudioValue(int32_t /*value*/) {}
};

// The plug-in's side: holds the effect, sends operations and answers requests.
class YAudioEffectPluginHost : public YEventTarget {
public:
    using Handler = std::function<void(int32_t index)>;

    explicit YAudioEffectPluginHost(YEffectInterface effect) : interface_(effect) {}
    ~YAudioEffectPluginHost() override;  // deletes the effect

    int64_t Send(YOperation operation, YArgument a0 = {}, YArgument a1 = {}, YArgument a2 = {}, YArgument a3 = {});
    void SetHandler(YRequest request, Handler handler);

    YAudioEffectPlugin* GetPluginObject();
    YPluginInfo* Info() const { return info_; }

private:
    friend class YPluginSystem;

    int64_t DispatchRequest(int64_t request, YArgumentSet* arguments);
    static int64_t RequestCallback(void* host, int64_t request, YArgumentSet* arguments);

    YEffectInterface interface_;
    void* object_ = nullptr;
    YPluginInfo* info_ = nullptr;
    std::array<Handler, 8> handlers_;
};

// Creates effects. The interface function is the product's, or that of a test.
class YPluginSystem {
public:
    explicit YPluginSystem(YEffectInterface effect) : interface_(effect) {}

    // 0, or 4 without an interface function, 5 when no effect came back, 6 when it has no information block.
    int32_t CreatePlugin(std::unique_ptr<YAudioEffectPluginHost>& host) const;

private:
    YEffectInterface interface_;
};
