#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "audio/plugin/parameters/automation.h"
#include "base/core/events/event.h"
#include "base/values/units.h"

// How a setting lies on the host's scale from 0 to 1, and how it is written.
struct YSpecialScale {
    double ToSetting(double normalised) const;
    double ToNormalised(double setting) const;

    double low, high;
    const YValueText* text;
    double power = 1;
    bool whole = false;  // only whole numbers
};
inline constexpr YSpecialScale kYUnipolarScale = {0, 1, &kYPercentText}, kYBipolarScale = {-1, 1, &kYPercentText};

// Whose object a special parameter stands for, and where it is in the host's list.
struct YSpecialOwner {
    YString group;
    int32_t order_key = kYOrderFirst;
    YSynchronizer* lock = nullptr;  // guards the object
    std::function<void()> changed;  // under the lock, on the thread that has changed it; may be empty
};

// A run of the host's parameters that are the settings of one object: a signal generator, an ADSR, an envelope. Its
// editor listens to OnEditorUpdate, and sends what the user changes with SendAutomation.
class YSpecialParameter final : public YAutomationAdapter {
public:
    struct Row {
        YString name;
        YSpecialScale scale;
        std::function<std::optional<double>()> get;  // nothing: at present the object has no such setting
        std::function<void(double)> set;             // also has the object rebuild what depends on it
        bool notifies = true;
    };
    struct Behaviour {
        std::vector<Row> rows = {};
        std::function<void(double amount)> randomize = {};  // empty: it stays as it is
        std::function<bool()> glides = {};                  // empty: never
    };

    YSpecialParameter(YSpecialOwner owner, Behaviour behaviour);

    void SetParameter(int32_t index, double value, bool quiet) override;
    double GetParameter(int32_t index) override;
    void GetParameters(double* values) override;
    YString GetName(int32_t) override { return owner_.group; }
    YString GetParameterName(int32_t index) override { return behaviour_.rows[index].name; }
    YString GetParameterValueNameFrom01(int32_t index, double value) override;
    double ParseParameterValueName(int32_t index, const YString& text) override;
    bool IsParameterInterpolated(int32_t) override { return behaviour_.glides && behaviour_.glides(); }
    void Randomize(double amount) override;
    void UpdateEditor() override { OnEditorUpdate.PostOnce({}); }

    YEvent<YOnNotifyParams> OnEditorUpdate;

private:
    void Notify();

    YSpecialOwner owner_;
    Behaviour behaviour_;
};
