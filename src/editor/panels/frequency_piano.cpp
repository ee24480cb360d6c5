#include "editor/panels/frequency_piano.h"

#include <algorithm>
#include <cmath>

#include "base/core/text/string.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/piano.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr int32_t kTunedKey = 69, kLastKey = 127;

}  // namespace

YValueFrequencyTextEditorPiano::YValueFrequencyTextEditorPiano(YControl* parent, YEditTextDialog& dialog)
    : YContainer(parent, "NoteToFrequency"), dialog_(dialog), piano_(Add<YPiano>("Piano")) {
    SetClientControl(&piano_);
    piano_.flags.enable_save_state = false;
    piano_.OnKey.AddHandler<&YValueFrequencyTextEditorPiano::OnPianoKey>(*this);
    UpdatePianoFromText();

    auto& knob = Add<YKnob>("Tuning", std::make_unique<YValueFrequency>(&tuning_, 400, 480));
    knob.SetContent(YLineOfText(YTranslate("Tuning")));
    AddLayout<YLayoutLeft>().Add(knob);
}

void YValueFrequencyTextEditorPiano::UpdatePianoFromText() {
    const double frequency = kYFrequencyText.parse(dialog_.GetEditor().GetText());
    const double key = frequency > 0 ? std::floor(12 * std::log2(frequency / tuning_) + kTunedKey + 0.5) : 0;
    piano_.SetSelectionVariable(static_cast<int32_t>(std::clamp<double>(key, 0, kLastKey)));
}

void YValueFrequencyTextEditorPiano::OnPianoKey() {
    const double frequency = tuning_ * std::exp2((piano_.GetSelection() - kTunedKey) / 12.0);
    dialog_.GetEditor().SetText(YString::FromDouble(frequency, 4));
}

void YAddFrequencyPiano(YEditTextDialog& dialog) {
    dialog.AddLayout<YLayoutTop>().Add(dialog.Add<YValueFrequencyTextEditorPiano>(dialog));
}
