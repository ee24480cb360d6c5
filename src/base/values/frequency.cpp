/*
 * Gives the frequency values what depends on their scale: the sizes of their steps, the
 * logarithmic mapping of positions, and the piano in the text dialog.
 */
#include "base/values/frequency.h"

#include <algorithm>
#include <cmath>

void (*YAddPianoToDialog)(YEditTextDialog& dialog) = nullptr;

namespace {

void AddPiano(YEditTextDialog& dialog, double lowest, double highest) {
    const bool audible = highest > 20 && lowest < 20000;
    if (audible && YAddPianoToDialog) YAddPianoToDialog(dialog);
}

}  // namespace

void YValueFrequencyLinear::AddTextEditorControls(YEditTextDialog& dialog) { AddPiano(dialog, minimum, maximum); }

void YValueFrequencyLog::AddTextEditorControls(YEditTextDialog& dialog) {
    // The limits are logarithms, while AddPiano compares hertz.
    AddPiano(dialog, std::pow(10, minimum), std::pow(10, maximum));
}

YValueFrequency::YValueFrequency(YValueBinding<double> variable, double from, double to)
    : YValueFrequencyLinear(variable, from, to) {
    const double hundredth = (to - from) * 0.01;
    // From 20 to 20000 the steps are 1 and 100; from 20 to 70 they are 0.5 and 5.
    fine_step = std::min(hundredth, 1.0);
    coarse_step = hundredth < 1 ? 10 * fine_step : 100;
}

double YValueFrequency::GetNormalized() const {
    // Equal limits would divide by log(1) = 0.
    return maximum == minimum ? 1 : LimitPosition(std::log(GetValue() / minimum) / std::log(maximum / minimum));
}

double YValueFrequency::GetFrequencyAt(double position) const {
    // Halfway from 20 to 20000 lies 20 * sqrt(1000), about 632.
    return minimum * std::pow(maximum / minimum, LimitPosition(position));
}
