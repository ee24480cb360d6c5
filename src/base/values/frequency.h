#pragma once

#include "base/values/unit_values.h"

// Adds a piano to the dialog in which a user types a frequency. The user interface sets it; null without one.
extern void (*YAddPianoToDialog)(YEditTextDialog& dialog);

// A frequency in hertz on a linear scale.
class YValueFrequencyLinear : public YValueWithUnit<kYHertzText> {
public:
    using YValueWithUnit::YValueWithUnit;

    const YCharFilter& GetCharFilter() const override { return YCharFilter::FrequencyFilter; }
    void AddTextEditorControls(YEditTextDialog& dialog) override;
};

// A frequency in hertz on a logarithmic scale. Its buttons step in hertz, the mouse along the scale.
class YValueFrequency : public YValueFrequencyLinear {
public:
    YValueFrequency(YValueBinding<double> variable, double from, double to);

    bool StepBy(int steps) override { return StepAlongScale(steps); }
    double GetNormalized() const override;
    bool SetNormalized(double position) override { return SetValue(GetFrequencyAt(position)); }
    YValueContent GetContentAt(double position) const override { return ToContent(Format(GetFrequencyAt(position))); }

private:
    double GetFrequencyAt(double position) const;
};

// The logarithm of a frequency in hertz, to the base of 10; the range is one of logarithms, too.
class YValueFrequencyLog : public YValueWithUnit<kYFrequencyLogText> {
public:
    using YValueWithUnit::YValueWithUnit;

    const YCharFilter& GetCharFilter() const override { return YCharFilter::FrequencyFilter; }
    void AddTextEditorControls(YEditTextDialog& dialog) override;
};
