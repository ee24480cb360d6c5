#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <functional>
#include <span>
#include <vector>

#include "audio/plugin/effect/effect_editor.h"
#include "audio/plugin/effect/sound_report.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "audio/plugin/processing/channel_mode.h"
#include "audio/plugin/special/special_item.h"
#include "base/core/events/event.h"
#include "base/core/threads/lock.h"
#include "base/core/threads/shared.h"
#include "base/streams/xml/storable.h"

class YAutomationAdapter;

// One argument of an operation: an integer or a pointer, as the operation defines.
struct YArgument {
    YArgument() = default;
    YArgument(int64_t number) : kind(1), value(static_cast<uint64_t>(number)) {}
    YArgument(const void* pointer) : kind(1), value(reinterpret_cast<uintptr_t>(pointer)) {}

    template <typename T>
    T* Pointer() const {
        return reinterpret_cast<T*>(value);
    }
    int32_t Int() const { return static_cast<int32_t>(value); }

    uint32_t kind = 0;  // 0 empty, 1 a plain value
    uint64_t value = 0;
};
using YArgumentSet = std::array<YArgument, 4>;

// The one function that an effect library offers. A null object creates the effect first.
using YEffectInterface = int64_t (*)(void* object, int64_t operation, YArgumentSet* arguments);

// The one that the effect gets for its requests.
using YHostInterface = int64_t (*)(void* host, int64_t request, YArgumentSet* arguments);

enum class YOperation : int64_t {
    SetHost = 0,           // host, YHostInterface; returns the effect
    Delete = 1,            // waits for a block that is being processed
    Information = 2,       // returns the YPluginInfo
    ParameterChanged = 4,  // index, -1 for all
    OpenEditor = 5,        // the containers for its controls
    EditorClosed = 6,
    Object = 8,          // returns the effect
    StoreState = 11,     // YXMLItem
    LoadState = 12,      // YXMLItem
    Randomize = 15,      // pointer to the amount
    Prepare = 100,       // channel count, pointer to the sample rate
    ProcessBlock = 101,  // context, inputs, outputs, sample count
    Latency = 103,
    TailLength = 105,
    ProcessUpdate = 106,  // the editor's tick

    // Without a use here, but with an answer that hosts may count on
    InformationRead = 3,
    UpdatePresetCaptions = 7,  // the panel sees to its buttons itself
    Nothing = 13,
    AudioValue = 102,
    SetAudioValue = 104,
};

enum class YRequest : int64_t {
    FilterRebuild = 1,             // announces one; no host has a use for it
    ParametersLoaded = 2,          // a group of them
    ParameterChanged = 3,          // by the effect itself: index, -1 for all
    ReleaseDynamicParameters = 4,  // before their descriptions change
    CreateDynamicParameters = 5,   // from their descriptions, in place of the old ones
    RefreshParameters = 6,         // what they stand for was replaced
    LongestBlock = 7,              // has changed
};

// Takes what an effect measures of a channel inside a block.
using YPluginReport = std::function<void(int32_t channel, std::span<const float> samples)>;

// What an effect tells its host about itself. Built once by the effect's constructor.
struct YPluginInfo {
    YParameterInfo* descriptions = nullptr;  // the effect keeps them; indexed by its parameter index
    int32_t description_count = 0;
    // Of parameters that come and go, with the indices that follow. Hosts don't list them.
    std::vector<YParameterInfo*> dynamic_descriptions;
    YParameterInfo& Description(int32_t index) const {
        return index < description_count ? descriptions[index] : *dynamic_descriptions.at(index - description_count);
    }

    // The dynamic ones come and go with the dynamic descriptions, never while the tick analyses their samples.
    std::vector<YSpecialItem> special_items, dynamic_special_items;

    std::vector<YAutomationAdapter*> adapters;  // for parameters without a description; the effect's too
    int32_t input_group_count = 1;              // 2: with a side-chain
    int32_t longest_block = INT32_MAX;          // the effect gets longer ones in pieces
    bool needs_transport = false;               // the host's tempo and position, exact for each piece of a block

    // How the generated panel makes room for the effect's own controls.
    struct {
        bool scrolls = true;           // where the panel can
        bool side_containers = false;  // they get a second container, at the right
        bool narrow_right = false;     // which is only as wide as it must be
        bool split = false;            // with sliders the two sides are halves
    } panel;

    // Set by the host; empty without one
    YPluginReport gain_report;   // of the gain that the effect applies
    YPluginReport level_report;  // of the level that its detector sees
    // What the effect gets of a track. Set by the host before it prepares the effect.
    YShared<YChannelMode> channel_mode;

    std::atomic<bool> editor_open = true;  // off from when the host closes the editor until it opens it again
    // Set by the panel that shows the parameters: the one of this index has a new value. At the editor's tick.
    std::function<void(int32_t index)> update_editor;

    // The effect's processing must be rebuilt before the next block. Taken with exchange(false) before the rebuild,
    // so that a change arriving meanwhile asks for another.
    std::atomic<bool> full_update_pending = false;
};

// Transport of the host. Positions in quarter notes. Of a host that has reported none, all but the tempo is -1.
struct YTimingRecord {
    double tempo, position = -1, bar_start = -1;
    int32_t numerator = -1, denominator = -1;
};

// An effect, which knows only this protocol. Its host calls some operations through the interface function and the
// others, for speed, directly.
class YAudioEffectPlugin : public YEventTarget {
public:
    YAudioEffectPlugin();

    int64_t Dispatch(int64_t operation, YArgumentSet& arguments);

    virtual int32_t Prepare(int32_t channels, double sample_rate) = 0;
    // Tables of `channels` pointers each; inputs and outputs are separate buffers, and the effect may write to both.
    virtual void ProcessBlock(const YTimingRecord* timing, float** inputs, float** outputs, int32_t count) = 0;
    // An effect that runs at a multiple of the host's rate, before plain filters, may remove what lies above the host's
    // band itself. The factor comes before Prepare; the question with every block.
    virtual void SetUpsamplingFactor(int32_t /*factor*/) {}
    virtual bool NeedsDownsamplingFilter() { return true; }
    virtual int32_t GetLatency() { return 0; }
    virtual int32_t GetTailLength() { return -1; }
    virtual void FadeToNewSettings() {}  // see YProcessedEffect, as for the next two
    virtual YSoundReport ReportSound() { return {}; }
    virtual void GetPowers(std::span<const double> /*frequencies*/, std::span<double> powers) {
        std::ranges::fill(powers, 1.0);
    }
    virtual void ParameterChanged(int32_t /*index*/) {}              // any thread
    virtual void FullUpdate() {}                                     // after changes of parameters that ask for it
    virtual void StoreSettings(const YStoreContext& /*context*/) {}  // what it keeps beside its descriptions, both ways
    virtual void StoreGroupSettings(int32_t /*first_index*/, const YStoreContext& /*context*/) {}  // of one group
    virtual void OnSettingsLoaded() {}  // all of them or one group's; the full update follows
    // Takes what belongs to one song out of stored settings with which others will begin.
    virtual void ForgetSong(YXMLItem& /*settings*/) {}
    // For commands that judge its settings by the sound. While that isn't possible, a text that tells the user why.
    virtual YString WhyNotHeard() { return {}; }

    // The values of one group of parameters, which begins with the description of that index. Groups of the same kind
    // ("Band 1", "Band 2") can load each other's.
    void StoreGroup(int32_t first_index, YXMLItem& item);
    void LoadGroup(int32_t first_index, YXMLItem& item);

    void RandomizeSpecialItems();
    void RandomizeGroupPresets();
    void OnSpecialItemChanged();  // under the lock; an analysis that it needs follows on the tick

    void SetEditorFactory(YEffectEditorFactory factory) { editor_factory_ = factory; }  // none: no controls of its own

    void ApplyPendingUpdate() {
        if (info_.full_update_pending.exchange(false)) FullUpdate();
    }

    YPluginInfo& Info() { return info_; }
    // Serialises block processing, full updates and deletion: the plug-in's processing lock once the effect has a host.
    YLock& Lock() { return *lock_; }
    virtual void SetLock(YLock& processing_lock) { lock_ = &processing_lock; }  // before it is used

protected:
    // The host may take all its locks: never while processing, or with a lock held.
    void Request(YRequest request, int32_t index = -1);

    // For constructors: the group that begins there gets presets, which groups of the same name share.
    YGroupPresets& AddGroupPresets(int32_t first_index, const YString& name);

    YPluginInfo info_;

private:
    std::span<YParameterInfo> Descriptions() const {
        return {info_.descriptions, static_cast<size_t>(info_.description_count)};
    }
    std::span<YParameterInfo> GroupFrom(int32_t first_index) const;
    void StoreState(YXMLItem& item);
    void LoadState(YXMLItem& item);
    void Randomize(double amount);
    void AnalyseSamples();

    void* host_ = nullptr;
    YHostInterface host_interface_ = nullptr;
    YEffectEditorFactory editor_factory_ = nullptr;
    std::unique_ptr<YEffectEditor> editor_;
    YLock own_lock_;
    YLock* lock_ = &own_lock_;
    YEvent<YOnNotifyParams> analysis_due_;
};

// The body of an effect's interface function.
template <typename Effect>
int64_t YCallEffect(void* object, int64_t operation, YArgumentSet* arguments) {
    auto* effect = object ? static_cast<YAudioEffectPlugin*>(object) : new Effect;
    if (operation == static_cast<int64_t>(YOperation::Object)) return reinterpret_cast<int64_t>(effect);
    return effect->Dispatch(operation, *arguments);
}

struct YOnRequestParams {
    YEventProcessor* processor = nullptr;
    YRequest request;
    int32_t index;
};

// The plug-in's side: owns an effect.
class YAudioEffectPluginHost {
public:
    explicit YAudioEffectPluginHost(YEffectInterface effect);  // throws "Error creating plugin."
    ~YAudioEffectPluginHost() { Send(YOperation::Delete); }
    YAudioEffectPluginHost(const YAudioEffectPluginHost&) = delete;
    YAudioEffectPluginHost& operator=(const YAudioEffectPluginHost&) = delete;

    int64_t Send(YOperation operation, YArgument a0 = {}, YArgument a1 = {}, YArgument a2 = {}, YArgument a3 = {});
    YAudioEffectPlugin& Effect() { return *effect_; }

    YEvent<YOnRequestParams> OnRequest;  // of the effect, on its thread

private:
    YEffectInterface interface_;
    YAudioEffectPlugin* effect_ = nullptr;
};
