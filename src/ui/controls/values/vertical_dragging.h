#pragma once

#include "ui/controls/values/value_gestures.h"

// A value that is dragged up and down. The right button sets its default; Shift or a double click asks for it as text,
// or with a menu when it has few items.
class YControlValueVerticalDragging : public YControlValue {
public:
    using YControlValue::YControlValue;

    // In place of dragging, for values with items.
    bool click_shows_menu = false;
    bool click_steps_items = false;  // left: the next, right: the previous

    int GetPixelsPerStep() const;  // the fewer items, the more

    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

protected:
    virtual bool IsTextEditPoint(YPoint /*point*/) const { return false; }
    void OnValueReplaced() override { gestures_.End(); }

private:
    bool ClicksAt(YPoint point, bool shift) const;  // rather than drags
    void OnLeftClick(const YSystemEvent& release);
    void Edit();

    YValueGestures gestures_{*this};
};

// The smallest value control: a box with the value's text over a bar.
class YValueButton : public YControlValueVerticalDragging {
public:
    // It looks like an edit field unless it is to look like a button.
    explicit YValueButton(YControl* parent, const YString& id = {}, YValueHandle value = {}, bool button_look = false);

    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptWidth; }
    void GenerateDoc(YXMLItem& doc) override;
};
