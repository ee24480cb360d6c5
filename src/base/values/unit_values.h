#pragma once

#include <cmath>

#include "base/values/number.h"
#include "base/values/units.h"

// Numbers in the units of audio work. What the variable holds stands behind each.

template <const YValueText& Text, typename T = double>
class YValueWithUnit : public YValueNumber<T> {
public:
    using YValueNumber<T>::YValueNumber;

protected:
    YString Format(double value) const override { return Text.format(value); }
    bool FromText(const YString& text) override {
        const double value = Text.parse(text);
        return !std::isnan(value) && this->SetValue(value);
    }
};

using YValuePercents = YValueWithUnit<kYPercentText>;  // 1 is 100 %
using YValuePercentsF = YValueWithUnit<kYPercentText, float>;
using YValueVolume = YValueWithUnit<kYVolumeText>;                     // a linear gain, 1 is 0 dB
using YValuePan = YValueWithUnit<kYPanText>;                           // -1 (left) to 1 (right)
using YValueTimeMS = YValueWithUnit<kYMillisecondsText>;               // seconds
using YValueDegreesFrom01 = YValueWithUnit<kYDegreesText>;             // 1 is 360°
using YValueSignalGeneratorShape = YValueWithUnit<kYSignalShapeText>;  // 0 to 15

class YValueGain : public YValueNumber<double> {  // decibels
public:
    YValueGain(YValueBinding<double> variable, double from, double to) : YValueNumber(variable, from, to) {
        format = "{+0.2} dB";
    }
};

class YValuePitch : public YValueNumber<double> {  // a ratio of frequencies, 1 is unchanged
public:
    YValuePitch(YValueBinding<double> variable, double from, double to) : YValueNumber(variable, from, to) {
        format = "{0;+.02}";
    }
};

class YValueStepDouble : public YValueNumber<double> {  // a multiple of the step
public:
    using YValueNumber::YValueNumber;

    void LoadDefinition(YXMLItem& item) override;

    double step = 0.01;

protected:
    double Limit(double value) const override;
};

class YValue2Pow : public YValueNumber<int32_t> {  // the exponent of the power of two that is shown
public:
    using YValueNumber::YValueNumber;

protected:
    YString Format(int64_t exponent) const override;
    bool FromText(const YString& text) override;
};

// Integers of which some have a name, which is understood as well.
class YValueWithNames : public YValueNumber<int32_t> {
public:
    using YValueNumber::YValueNumber;

protected:
    bool FromText(const YString& text) override;
};

class YValueMIDINote : public YValueWithNames {  // note 60 is "C5"
public:
    using YValueWithNames::YValueWithNames;

protected:
    YString Format(int64_t note) const override;
};

class YValueIntWithSpecialValue0 : public YValueWithNames {
public:
    YValueIntWithSpecialValue0(YValueBinding<int32_t> variable, int32_t from, int32_t to, int32_t special_value,
                               YString special_text)
        : YValueWithNames(variable, from, to), special_value_(special_value), special_text_(std::move(special_text)) {}

protected:
    YString Format(int64_t value) const override {
        return value == special_value_ ? special_text_ : YValueNumber::Format(value);
    }

private:
    int32_t special_value_;
    YString special_text_;
};
