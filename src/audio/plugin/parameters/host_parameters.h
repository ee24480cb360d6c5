#pragma once

#include <atomic>
#include <vector>

#include "audio/plugin/parameters/automation_table.h"
#include "base/core/list.h"
#include "base/core/threads/lock.h"
#include "base/core/threads/shared.h"

class ParameterBaseCustom;
class YAudioPluginAdapter;
struct YParameterInfo;

// A plug-in's parameters by their index in the host's list, and the way back to the host. Any thread may call these
// functions; none of them throws.
class YHostParameters {
public:
    void SetHostAdapter(YAudioPluginAdapter* adapter);  // before anything else

    // While the plug-in is being built: parameters of its own beside the effect's.
    template <typename Adapter>
    Adapter& AddParameters(std::unique_ptr<Adapter> adapter) {
        Adapter& added = *adapter;
        automation_.Add(std::move(adapter));
        return added;
    }
    ParameterBaseCustom& CreateCustomParameter(YParameterInfo& info, const YString& group, int32_t order_key);

    int32_t GetParameterCount() const { return automation_.Count(); }
    int32_t GetTotalParameterCount() const { return automation_.TotalCount(); }  // with those that hosts don't list
    void SetParameter(int32_t index, double value, bool quiet);
    void SetParameterIfChanged(int32_t index, double value, bool quiet);
    double GetParameter(int32_t index);
    // Whether it stands where a multiparameter or controller has put it, not the user or a command.
    bool IsDriven(int32_t index);
    // MIDI moves parameters on the audio thread. The host hears of it once they rest.
    void NoteMIDIMove() { midi_has_moved_ = true; }
    bool TakeMIDIMoves() { return midi_has_moved_.exchange(false); }  // whether there were any since the last call
    YString GetParameterName(int32_t index);
    YString GetParameterID(int32_t index);  // with the group that it stands in
    YString GetParameterValueName(int32_t index);
    YString GetParameterValueNameFrom01(int32_t index, double value);
    double ParseParameterValueName(int32_t index, const YString& text);
    YString GetParameterUnitsName(int32_t index);
    YParameterKind GetParameterType(int32_t index);
    double GetParameterDefaultValue(int32_t index);
    virtual bool IsParameterAutomatable(int32_t /*index*/) { return true; }  // by the plug-in's own modulators

    // The parameter of this id, or what it was called in older versions: `id` then receives today's. -1: none.
    int32_t FindParameterByName(const YString& name, YString* id = nullptr);
    // Any that may be randomised and has none of these texts in its id; -1: none.
    int32_t PickRandomParameter(const std::vector<YString>& excluded);

    virtual void JumpToParameters() {}        // the next block takes them as they are, without a glide
    void RandomizeParameters(double amount);  // quietly, by up to this part of their scales; 1 ignores the old values

    virtual void SendAutomationToHost(int32_t index, double value);  // what the user has changed
    void SendAllAutomationToHost();
    void ReportValuesChanged();  // as YAudioPluginAdapter has it

    // While one lives, the plug-in sends no automation. Its owner tells the host of all values afterwards.
    class AutomationSuppressor {
    public:
        explicit AutomationSuppressor(YHostParameters& plugin) : plugin_(plugin) { ++plugin_.automation_suppressed_; }
        ~AutomationSuppressor() { --plugin_.automation_suppressed_; }
        AutomationSuppressor(const AutomationSuppressor&) = delete;
        AutomationSuppressor& operator=(const AutomationSuppressor&) = delete;

    private:
        YHostParameters& plugin_;
    };
    bool IsAutomationSuppressed() const { return automation_suppressed_ > 0; }

protected:
    ~YHostParameters() = default;

    void ForgetParameterIDs();  // whenever the table changes
    void NoteDriven(int32_t index);

    YAutomationTable automation_{*this};
    YAudioPluginAdapter* host_adapter_ = nullptr;

private:
    YLock ids_lock_;
    YStringList ids_;  // by index; built when a name is first looked for
    std::atomic<int32_t> automation_suppressed_ = 0;
    std::vector<YSharedValue> driven_values_;  // by index; empty before there is a host adapter
    std::atomic<bool> midi_has_moved_ = false;
};
