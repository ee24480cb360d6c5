#pragma once

#include "audio/analyzer/frequency_areas.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/control/control.h"

class YEdit;
class YListBox;

// "Area settings": adds, deletes and edits frequency areas. They are an editor's copy, which outlives the window, as
// their presets do. Every change counts at once, and raises OnNotify.
class YAreasWindow final : public YWindow {
public:
    YAreasWindow(YControl* owner, YFrequencyAreas& areas, YPresetManager& presets);

    void Refresh();  // after the areas have been replaced

private:
    void AddGlobalsPanel();
    void AddList();
    void AddPropertiesPanel();

    YFrequencyAreas::Area* Selected() const;
    void ShowSelected();
    void OnAreaEdited();
    void OnChecked();
    void AddArea();
    void DeleteArea();

    YFrequencyAreas& areas_;
    YFrequencyAreas::Area shown_;  // the controls edit a copy of the selected one, which may move or go at any time
    YListBox* list_ = nullptr;
    YControl* properties_ = nullptr;
    YEdit* name_ = nullptr;
    YPresetControls presets_;
};
