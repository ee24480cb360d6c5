#pragma once

#include <deque>
#include <functional>

#include "base/core/threads/shared.h"
#include "ui/controls/form.h"
#include "ui/controls/values/control_value.h"
#include "ui/controls/variable.h"
#include "ui/gui/caption_button.h"

class YCheckBox;
struct YParameterInfo;

bool YUsesKnobs();
// Does nothing while the name is the same, so every refresh may call it.
void YShowName(YButton& button, const YString& name);

// Stands where a control expects a variable, for a setting that is read from a copy and changed by a command. Any
// number, switch or choice.
class YModelVariable {
public:
    YModelVariable(std::function<double()> read, std::function<void(double)> write)
        : read_(std::move(read)), write_(std::move(write)) {}

    operator double() const { return read_(); }
    void operator=(double value) {
        if (value != read_()) write_(value);
    }

private:
    std::function<double()> read_;  // while painting too, so it takes no lock
    std::function<void(double)> write_;
};

// The controls of one window or panel that show a model. An edit reaches the model at once, so no update from there can
// undo it. A member of that window.
class YModelControls : public YEventTarget {
public:
    YEvent<YOnNotifyParams> OnEdit;  // posted
    void Refresh();                  // all show what their variables are now

    // --- variables; they live as long as this ---
    YModelVariable* Variable(std::function<double()> read, std::function<void(double)> write);
    YModelVariable* Variable(YParameterInfo& info);  // the host hears of it
    template <typename T>
    YModelVariable* Variable(YShared<T>& field) {
        return Variable([&field] { return static_cast<double>(field.Get()); },
                        [&field](double value) { field = static_cast<T>(value); });
    }
    // A field of a record that the model gives out and takes back whole; `copy` is what the window shows of it.
    template <typename Model, typename Record, typename Argument, typename Field>
    YModelVariable* Variable(Record& copy, Model& model, Record (Model::*get)() const, void (Model::*set)(Argument),
                             Field field) {
        return Variable([&copy, field] { return static_cast<double>(std::invoke(field, copy)); },
                        [&copy, &model, get, set, field](double value) {
                            copy = (model.*get)();
                            YValueBinding<double>(&std::invoke(field, copy)).Set(value);
                            (model.*set)(copy);
                        });
    }

    // --- controls; they go into their parent's last layout ---
    YControlValue& AddValue(YControl& parent, const YControlText& text, YValueHandle value);  // of the user's kind
    // The host hears of it. Without a value the description says what it is like.
    YControlValue& AddParameter(YControl& parent, const YControlText& text, YParameterInfo& info,
                                YValueHandle value = {});
    YControlValue& AddSwitcher(YControl& parent, const YControlText& text, YValueHandle value);
    YControlValue& AddSelector(YControl& parent, const YControlText& text, YValueHandle value);
    YCheckBox& AddCheckBox(YControl& parent, const YControlText& text, YVariablePointer<int32_t> variable);

    YCaptionButton& AddCaptionSwitch(YControl& owner, const YControlText& text, YValueBinding<bool> variable);
    // The children of `switched`, unless that is null, can be used only while it is on.
    YCaptionButton& AddEnableSwitch(YControl& owner, YValueBinding<bool> variable, YControl* switched,
                                    const YString& help);

    template <typename Control>
    Control& Follow(Control& control) {  // one that was made elsewhere
        controls_.emplace_back(&control);
        return control;
    }
    void Attach(YControl& control, YParameterInfo& info);  // which it writes in place

private:
    struct Switch {
        YWeak<YCaptionButton> button;
        bool shown;
    };

    template <typename Control>
    Control& Describe(Control& control, const YControlText& text);
    YCaptionButton& AddSwitch(YControl& owner, std::unique_ptr<YCaptionButton> button, const YString& help);

    std::deque<YModelVariable> variables_;
    std::vector<YWeak<YControl>> controls_;
    std::vector<Switch> switches_;
};
