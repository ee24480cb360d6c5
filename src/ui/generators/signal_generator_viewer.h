#pragma once

#include <optional>

#include "ui/gui/endless_drag.h"

class YSignalGenerator;

// Draws one period of a generator that no other thread touches. Dragging sideways and the wheel shift the phase, a
// double click resets it; each posts OnNotify and Changed.
class YSignalGeneratorViewer : public YControl {
public:
    YSignalGeneratorViewer(YControl* parent, const YString& id, const YSignalGenerator* generator);

    double* Phase = nullptr;  // -1 to 1; null: nothing can be edited
    YEvent<YOnNotifyParams> Changed;

    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;

private:
    void SetPhase(double phase);

    const YSignalGenerator* generator_;
    std::optional<YEndlessDrag> drag_;
    std::vector<YPointF> points_;  // kept for their memory
};
