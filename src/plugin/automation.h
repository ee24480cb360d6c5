#pragma once

#include <atomic>

#include "core/event.h"
#include "core/string.h"

class YAudioPlugin;

enum class YParameterKind : int32_t { Continuous = 1, Integer = 2, Enumeration = 3, OnOff = 4 };

// The parameter operations, mixed into two classes: the plug-in serves the host's flat list by global index, an
// adapter its own run of that list by local index. Values are normalised to 0..1.
template <typename Base>
class YAudioPluginAutomation : public Base {
public:
    virtual int32_t GetParameterCount() { return 0; }
    virtual void OnParameterUpdate() {}
    virtual void SetParameter(int32_t /*index*/, double /*value*/, bool /*quiet*/) {}
    virtual void SetParameterIfChanged(int32_t index, double value, bool quiet) {
        const double difference = value - GetParameter(index);
        if (difference >= 1e-20 || difference <= -1e-20) SetParameter(index, value, quiet);
    }
    virtual double GetParameter(int32_t /*index*/) { return 0; }
    virtual YString GetParameterName(int32_t /*index*/) { return {}; }
    virtual YString GetParameterID(int32_t index) { return GetParameterName(index); }
    virtual YString GetName(int32_t /*index*/) { return {}; }
    virtual YString GetParameterValueName(int32_t /*index*/) { return {}; }
    virtual YString GetParameterValueNameFrom01(int32_t /*index*/, double /*value*/) { return {}; }
    virtual double ParseParameterValueName(int32_t /*index*/, const YString& text) { return text.ToDouble(); }
    virtual YString GetParameterUnitsName(int32_t /*index*/) { return {}; }
    virtual bool IsParameterInterpolated(int32_t /*index*/) { return false; }
    virtual void SetParameterInterpolation(int32_t /*index*/, bool /*on*/) {}
    virtual YParameterKind GetParameterType(int32_t /*index*/) { return YParameterKind::Continuous; }
    virtual double GetParameterDefaultValue(int32_t /*index*/) { return 0.5; }
};

// Serves a run of the host's parameters: one for a plain parameter, seventy for the equalizer's bands. The automation
// table gives it its first index; that index is part of every project that a host has saved.
class YAutomationAdapter : public YAudioPluginAutomation<YEventTarget> {
public:
    virtual void UpdateEditor() {}
    virtual bool IsRandomizable() { return true; }
    virtual bool IsParameterRandomizable(int32_t /*index*/) { return true; }
    virtual void Randomize(double amount);

    int32_t Count() const { return count_; }
    int32_t FirstIndex() const { return first_index_; }
    int32_t OrderKey() const { return order_key_; }
    bool IsTemporary() const { return temporary_; }  // not a host parameter, ordered behind all others
    const YString& Identifier() const { return identifier_; }

    // For an adapter that its owner has made before there was a plug-in.
    void Bind(YAudioPlugin& plugin, int32_t order_key) {
        plugin_ = &plugin;
        order_key_ = order_key;
    }

    // Asks for UpdateEditor at the editor's next tick. Any thread; allocates and locks nothing.
    void NeedUpdateEditor() { editor_update_needed_ = true; }
    void UpdateEditorIfNeeded() {
        if (editor_update_needed_.exchange(false)) UpdateEditor();
    }

    // To the host; nothing is sent while the plug-in's automation is suppressed.
    void SendAutomation(int32_t index);
    void SendAutomationValue(int32_t index, double value);
    void SendAutomationValueWithChange(int32_t index, double value);  // also when the value equals the last one
    void SendAllAutomation();

protected:
    explicit YAutomationAdapter(int32_t count = 1) : count_(count) {}

    YString GetName(int32_t) override { return name_; }

    YAudioPlugin* plugin_ = nullptr;
    YString identifier_;  // first part of the parameters' ids
    YString name_;
    int32_t count_;
    int32_t order_key_ = 0;
    bool temporary_ = false;

private:
    friend class YAutomationTable;

    int32_t first_index_ = 0;
    std::atomic<bool> editor_update_needed_ = false;
};
