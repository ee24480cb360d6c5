#pragma once

#include "audio/product/product_settings.h"
#include "ui/gui/control/control.h"

class YEnvelopeEditorControl;

// "Auto-equalizer settings": how the matching places bands. It edits an editor's copy, which outlives it. Cancel, Escape
// and the close button put back what it began with; OK and a click elsewhere keep the edits.
class YMatchingWindow final : public YWindow {
public:
    YMatchingWindow(YControl* owner, YEditedSettings& settings);

    void Refresh();  // after the settings have been replaced

private:
    void AddNumbers();
    void AddSwitches();
    bool OnCloseRequest() override;
    void OnCancel();

    YEditedSettings& settings_;
    YEditedSettings before_;
    YEnvelopeEditorControl* transformation_ = nullptr;
};
