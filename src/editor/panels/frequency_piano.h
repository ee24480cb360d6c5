#pragma once

#include "base/values/frequency.h"
#include "ui/controls/basic/panel.h"

class YPiano;

// The keyboard in the dialog that asks for a frequency: a key writes its frequency into the dialog's text, which is
// the only place where that is held.
class YValueFrequencyTextEditorPiano final : public YContainer {
public:
    explicit YValueFrequencyTextEditorPiano(YControl* parent, YEditTextDialog& dialog);

private:
    void UpdatePianoFromText();
    void OnPianoKey();

    YEditTextDialog& dialog_;
    YPiano& piano_;
    double tuning_ = 440;  // Hz, of the A above the middle C
};

void YAddFrequencyPiano(YEditTextDialog& dialog);  // for YAddPianoToDialog
