#pragma once

#include "ui/controls/values/value_gestures.h"

// A slider, whose track the style paints and measures. With a maximum value it edits an interval: the right button or
// Alt then means the upper limit.
class YTracker : public YControlValue {
public:
    explicit YTracker(YControl* parent, const YString& id = {}, YValueHandle value = {});

    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptWidth; }
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    void OnValueReplaced() override { gestures_.End(); }
    void OnButtonDown(const YSystemEvent& press);
    bool EditsTextAt(YPoint point, bool shift) const;
    YLimit UpperIf(bool wanted) const { return wanted && GetMaximumValue() ? YLimit::Upper : YLimit::Lower; }

    YValueGestures gestures_{*this};
};
