#pragma once

#include <vector>

#include "ui/gui/control/control.h"

namespace YMeters {
class Panel;
class YTimeGraph;
}  // namespace YMeters

// The window in which the user chooses the speed and the axes of a panel's time graphs, and which of them show in what
// colour. It edits them in place, and belongs to the panel.
class YMetersTimeGraphSettings : public YWindow {
public:
    YMetersTimeGraphSettings(YControl* owner, YMeters::Panel& meters);

    void Refresh();  // after the settings have changed without it

private:
    void AddValueControls();
    void AddSwitch(const YString& id, const YString& text, bool& variable, const YString& help_topic);
    YControl& AddPanel(const YString& name, const YString& help);
    void AddGroupsPanel();
    void AddGraphsPanel();
    void AddGraphRow(YControl& panel, YMeters::YTimeGraph& graph);
    void Follow(YControl& control);

    void ShowGroup(const YString& group);
    void SoloGroup(const YString& group);

    YMeters::Panel& meters_;
    std::vector<YMeters::YTimeGraph*> graphs_;  // those that are offered
    std::vector<YControl*> editors_;
};
