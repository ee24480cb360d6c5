#pragma once

#include "base/core/events/event.h"
#include "ui/graphs/graph.h"

// A vertical marker that shows a value, 0 at the left end of the axis and 1 at the right, and can be dragged.
class YLineGraphVertical : public YGraph {
public:
    double* value = nullptr;  // not owned; without one there is no marker
    bool bold = false;
    YEvent<YOnNotifyParams> OnChanged;  // posted

    bool HitTest(int x) const;

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override;
    void EndGestures(YGraphEditor& editor) override;
    std::optional<YStdCursor> GetCursorAt(YGraphEditor& editor, YPoint point) override;

protected:
    virtual double ToNormalized(double own) const { return own; }
    virtual double FromNormalized(double fraction) const { return fraction; }

private:
    bool dragging_ = false;
};

// The same for the logarithm of a frequency, on an axis from 20 Hz to 20 kHz.
class YLineGraphVerticalLogFrequency : public YLineGraphVertical {
protected:
    double ToNormalized(double own) const override { return YGraphRange().Clamp(kYAudibleLogRange.FractionOf(own)); }
    double FromNormalized(double fraction) const override {
        return kYAudibleLogRange.Clamp(kYAudibleLogRange.At(fraction));
    }
};
