#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "audio/plugin/parameters/host_order.h"
#include "base/core/text/string.h"
#include "base/core/threads/shared.h"
#include "base/values/units.h"

class YAutomationAdapter;
class YBitmap;
struct YGroupPresets;
struct YValueContent;

enum class YParameterType : uint32_t { None, Float, Int, Enum, Bool, Button, Text, Group, Tab };

// What a description asks of the plug-in, of randomisation and of the generated panels.
enum YParameterFlags : uint32_t {
    kYParameterHost = 0x1,  // the host sees it
    kYParameterLargeLabel = 0x2,
    kYParameterHidden = 0x4,        // in no generated panel
    kYParameterInterpolated = 0x8,  // glides over the sub-blocks of a block while it moves
    kYParameterFullUpdate = 0x20,   // a change makes the effect rebuild its processing
    kYParameterRandomisable = 0x40,
    kYParameterCaption = 0x100,
    kYParameterEnabled = 0x400,
    kYParameterEndsGroup = 0x800,
    kYParameterCollapsible = 0x1000,
    kYParameterRandomInteger = 0x4000,  // randomisation rounds a continuous value
    kYParameterOutputGain = 0x20000,
    kYParameterMainPanel = 0x40000,
    kYParameterAdvancedPanel = 0x80000,
    kYParameterPanelLayout = 0x100000,
    kYParameterSeparateLabel = 0x200000,
    kYParameterOwnSection = 0x400000,   // in the generated manual
    kYParameterTopGroup = 0x1000000,    // on a group: starts a top-level group
    kYParameterTrimmedKey = 0x2000000,  // the key in group storage has no leading or trailing digits
    kYParameterDefaults = kYParameterHost | kYParameterFullUpdate | kYParameterRandomisable | kYParameterCaption |
                          kYParameterEnabled | kYParameterMainPanel | kYParameterSeparateLabel | kYParameterOwnSection |
                          kYParameterTopGroup | kYParameterTrimmedKey,
};

// How a continuous value lies on the normalised scale.
enum class YParameterCurve : uint8_t { Linear, Square, FourthPower };

// How the generated panels show a description.
struct YParameterLook {
    struct Place {
        int32_t columns = 0;    // of labelled controls in the grid that begins here; 0: the grid goes on
        int32_t move_by = 0;    // shown so many positions later than it is described; negative: earlier
        int32_t span = 1;       // columns
        int32_t ratio = 100;    // a group's share of its row
        bool same_row = false;  // a group stands beside the one before it
    };
    Place sliders, knobs, buttons;  // by the kind of control that the editor uses for values
    void SetPlaces(const Place& place) { sliders = knobs = buttons = place; }

    bool selector = false;                    // an enumeration shows all its values at once
    const YValueContent* contents = nullptr;  // in place of its names, one for each; the effect keeps them
    bool in_caption = false;                  // a switch stands in the caption of its group
    bool switch_button = false;               // or is a button, not a check box
    bool folder = false;                      // a text is the path of one
    bool top_level = false;                   // a group leaves the tab page or the group that those before it are in
    const YBitmap* icon = nullptr;            // at its right; the effect keeps it
};

// "Band 1 - Gain", or the one that isn't empty.
YString YJoinWithDash(const YString& first, const YString& second);

// An effect's description of one of its parameters, with the current value in place. Effects keep an array of them,
// filled once by the setters; parameter objects, generated panels and storage read and write the value here.
//
// All numeric types keep their value as a double: an integer, an index, 0 or 1.
struct YParameterInfo {
    void SetFloat(YString name, YString id, YString help, double minimum, double maximum, double default_value,
                  YString format = {}, const YValueText* value_text = nullptr);
    void SetInt(YString name, YString id, YString help, int32_t minimum, int32_t maximum, YString format = {});
    void SetEnum(YString name, YString id, YString help, std::vector<YString> value_names, int32_t default_index);
    void SetBool(YString name, YString id, YString help);
    void SetGroup(YString name, YString help, bool same_row = false, YString id = {});

    bool Has(uint32_t flag) const { return (flags & flag) != 0; }
    bool IsSwitch() const { return type == YParameterType::Bool || type == YParameterType::Group; }
    int32_t ValueCount() const { return static_cast<int32_t>(value_names.size()); }  // of an enumeration
    YString GetEnumValueName(int32_t index) const;
    int32_t FindEnumValue(const YString& value_name) const;  // -1: none
    YString GetFullName() const;                             // "group - short name", or the one that isn't empty
    double ClampValue(double of_value) const;                // into the range
    // By up to this part of the range; 1 ignores the old value. Only `force` changes one that isn't randomisable.
    void Randomize(double amount, bool force = false);
    void AssignFrom(const YParameterInfo& other);  // what it stands for, and its value; not its order key or look

    // The host's scale from 0 to 1. Switches, and groups with one, are 0 or 1.
    double FromNormalised(double normalised) const;
    double ToNormalised(double of_value) const;
    YString GetValueText(double of_value) const;
    double ParseValueText(const YString& of_value) const;

    // What the host sees: the parameter's value, or the switch of a group.
    double GetValue() const;
    void SetValue(double new_value);

    // What the effect works with: the gliding value while one glides, else the value.
    double GetEffectiveValue() const { return interpolating ? interpolated : value; }

    uint32_t flags = kYParameterDefaults;
    YParameterType type = YParameterType::None;
    YString name;
    YString id;  // the stored attribute is "parameter" + id
    YString help;
    YString short_name;
    YString group_name;
    YString format;                          // of the value's text, as the formatter takes it
    const YValueText* value_text = nullptr;  // where a format isn't enough
    int32_t order_key = kYOrderFirst;        // a YHostOrder

    double minimum = 0, maximum = 1, default_value = 0;
    YSharedValue value;
    YSharedValue interpolated;
    YShared<bool> interpolating;
    YParameterCurve curve = YParameterCurve::Linear;
    std::vector<YString> value_names;
    YString text;                               // of a text parameter
    std::atomic<bool>* group_switch = nullptr;  // of a group that can be switched off; the effect keeps it
    YAutomationAdapter* parameter = nullptr;    // the host's view of it; controls send their changes through it

    YParameterLook look;
    YShared<bool> collapsed;                       // of a collapsible group
    std::function<void(int32_t index)> on_click;   // of a button; GUI thread
    std::shared_ptr<YGroupPresets> group_presets;  // see YAudioEffectPlugin::AddGroupPresets
};
