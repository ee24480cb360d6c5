#pragma once

#include <functional>
#include <memory>

#include "base/values/value.h"
#include "ui/controls/basic/control_content.h"
#include "ui/controls/popup.h"

// The value that a control is given: a pointer lends it, a unique_ptr hands it over.
class YValueHandle {
public:
    YValueHandle(YValue* lent = nullptr) : value_(lent) {}
    template <typename Value>
    YValueHandle(std::unique_ptr<Value> owned) : value_(owned.get()), owned_(std::move(owned)) {}

    YValue* Get() const { return value_; }

private:
    YValue* value_;
    std::unique_ptr<YValue> owned_;
};

// One end of a range. A single value is the lower one.
enum class YLimit { Lower, Upper };

// Shows a value, or with a maximum value a range, and has the operations with which derived controls edit it. It keeps
// no number of its own: whoever changes the value behind its back calls Invalidate.
//
// Every change by the user posts OnNotify; loading or resetting the state raises OnAuxiliaryNotify.
class YControlValue : public YControlContent {
public:
    static constexpr int kMaxMenuItems = 2000;

    explicit YControlValue(YControl* parent, const YString& id = {}, YValueHandle value = {});

    bool menu_allowed = true;
    bool text_entry_allowed = true;
    bool shows_value_bar = false;  // behind the text, as long as the value is large

    YValue* GetValue(YLimit limit = YLimit::Lower) const { return (limit == YLimit::Lower ? value_ : maximum_).Get(); }
    YValue* GetMaximumValue() const { return maximum_.Get(); }
    void SetValue(YValueHandle value);  // cancels an open menu or prompt, as the next does
    void SetMaximumValue(YValueHandle maximum);
    virtual YContent GetExtraCaption() const;

    // What the user does. Without that value they do nothing.
    void Change(YLimit limit, const std::function<bool(YValue&)>& work);  // which answers whether it changed anything
    void StepValue(int steps, YLimit limit = YLimit::Lower);
    void SetNormalizedValue(double position, YLimit limit = YLimit::Lower);
    void SetDefaultValues();
    bool HasItemList() const;
    void StepItem(int delta);  // round and round
    bool CanShowValueMenu() const;
    void ShowValueMenu();
    void EditValueText(YLimit limit = YLimit::Lower);
    YControl* GetPopup() const { return popup_.Get(); }

    void LoadFromXml(YXMLItem& element) override;
    void RecalculateLayout() override;
    void Invalidate() override;  // reads the value anew
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    void ResetState() override;

protected:
    void PaintValueText(YDrawer& drawer, const YRect& rect);
    virtual void OnValueReplaced() {}

private:
    void Replace(YValueHandle& held, YValueHandle value);
    void ReadValues();
    void ChooseItem(int index);
    bool ResetValues();
    void AnnounceLoadedState();

    YValueHandle value_, maximum_;
    YPopup popup_;
};
