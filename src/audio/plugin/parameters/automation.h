#pragma once

#include <atomic>

#include "audio/plugin/parameters/host_order.h"
#include "base/core/text/string.h"

class YHostParameters;

enum class YParameterKind : int32_t { Continuous = 1, Integer = 2, Enumeration = 3, OnOff = 4 };

// Serves a run of the host's parameters: one for a plain parameter, seventy for the equalizer's bands. The automation
// table gives it its first index; that index is part of every project that a host has saved. The indices here count
// from the first one. Values are normalised to 0..1.
class YAutomationAdapter {
public:
    virtual ~YAutomationAdapter() = default;
    YAutomationAdapter(const YAutomationAdapter&) = delete;
    YAutomationAdapter& operator=(const YAutomationAdapter&) = delete;

    // Quiet: the effect is not told; whoever sets the value does that when all values are set.
    virtual void SetParameter(int32_t index, double value, bool quiet) = 0;
    virtual double GetParameter(int32_t index) = 0;
    virtual void GetParameters(double* values) {  // all of them; the audio thread looks at them before each block
        for (int32_t i = 0; i < count_; ++i) values[i] = GetParameter(i);
    }
    virtual YString GetParameterName(int32_t index) = 0;
    virtual YString GetName(int32_t /*index*/) { return {}; }  // of the group that the parameter stands in
    virtual YString GetParameterValueName(int32_t index) {
        return GetParameterValueNameFrom01(index, GetParameter(index));
    }
    virtual YString GetParameterValueNameFrom01(int32_t /*index*/, double /*value*/) { return {}; }
    virtual double ParseParameterValueName(int32_t /*index*/, const YString& text) { return text.ToDouble(); }
    virtual YString GetParameterUnitsName(int32_t /*index*/) { return {}; }
    virtual YParameterKind GetParameterType(int32_t /*index*/) { return YParameterKind::Continuous; }
    virtual double GetParameterDefaultValue(int32_t /*index*/) { return 0.5; }

    // Whether the parameter glides over a block in which it moves. While it does, a quiet value is a step of the glide,
    // and any other value is where it shall be afterwards.
    virtual bool IsParameterInterpolated(int32_t /*index*/) { return false; }
    virtual void SetParameterInterpolation(int32_t /*index*/, bool /*on*/) {}

    // Quietly moves the parameters by up to this part of the scale; 1 ignores the old values.
    virtual void Randomize(double amount);
    virtual bool IsRandomizable() { return true; }
    virtual bool IsParameterRandomizable(int32_t /*index*/) { return true; }

    // Tells the host what the plug-in itself has changed, unless the plug-in's automation is suppressed.
    void SendAutomation(int32_t index) { SendAutomationValue(index, GetParameter(index)); }
    void SendAutomationValue(int32_t index, double value);
    void SendAutomationValueWithChange(int32_t index, double value);  // hosts ignore a value that they have already
    void SendAllAutomation();
    void ReportValuesChanged();  // as YAudioPluginAdapter has it
    void JumpToParameters();     // as YHostParameters has it

    // Asks for UpdateEditor at the editor's next tick. Any thread, the audio thread too.
    void NeedUpdateEditor() { editor_update_needed_ = true; }
    virtual void UpdateEditor() {}

    int32_t Count() const { return count_; }
    int32_t FirstIndex() const { return first_index_; }

protected:
    explicit YAutomationAdapter(int32_t count = 1, int32_t order_key = kYOrderFirst)
        : count_(count), order_key_(order_key) {}

private:
    friend class YAutomationTable;

    int32_t count_;
    int32_t order_key_;  // a YHostOrder
    int32_t first_index_ = 0;
    YHostParameters* plugin_ = nullptr;  // none until a table has it
    std::atomic<bool> editor_update_needed_ = false;
};
