#pragma once

#include "ui/gui/control/control.h"

class YEnvelopeEditorControl;
struct YEditedSettings;

// "Auto-equalizer settings": how the matching places bands. It edits an editor's copy, which outlives it; Cancel keeps
// the edits as OK does.
class YMatchingWindow final : public YWindow {
public:
    YMatchingWindow(YControl* owner, YEditedSettings& settings);

    void Refresh();  // after the settings have been replaced

private:
    void AddNumbers();
    void AddSwitches();

    YEditedSettings& settings_;
    YEnvelopeEditorControl* transformation_ = nullptr;
};
