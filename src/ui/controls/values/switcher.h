#pragma once

#include "ui/controls/values/control_value.h"

// For a value with few items: its text, which opens the menu, and two arrows that step it.
class YSwitcher : public YControlValue {
public:
    explicit YSwitcher(YControl* parent, const YString& id = {}, YValueHandle value = {});

    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptWidth; }
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    void AddArrow(const YString& id, YStdIcon icon, int direction);
    void Step(int direction);
    bool HandleKey(const YSystemEvent& event);
};
