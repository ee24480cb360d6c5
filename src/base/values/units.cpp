#include "base/values/units.h"

#include <algorithm>
#include <cmath>

#include "base/core/decibels.h"
#include "base/core/text/unit_texts.h"
#include "base/core/text/value_texts.h"
#include "base/dsp/generator/shapes.h"

namespace {

double ParseHertz(const YString& text) { return text.ToDouble() * (text.FindNoCase("k") < 0 ? 1 : 1000); }

double ParseFrequency(const YString& text) {
    const double hertz = ParseHertz(text);
    return hertz > 0 ? hertz : NAN;
}

double ParseFrequencyLog(const YString& text) { return std::log10(ParseFrequency(text)); }

double ParseVolume(const YString& text) {
    return text.FindNoCase("silence") < 0 ? YDecibelsToGain(text.ToDouble()) : 0;
}

double ParsePan(const YString& text) {
    const double position = text.ToDouble() / 100;
    return text.FindNoCase("left") < 0 ? position : -std::abs(position);
}

}  // namespace

const YValueText kYPercentText = {YFormatPercent, [](const YString& text) { return text.ToDouble() / 100; }};
const YValueText kYMillisecondsText = {YFormatTimeMs, [](const YString& text) { return text.ToDouble() / 1000; }};
const YValueText kYHertzText = {YFormatFrequency, ParseHertz};
const YValueText kYFrequencyText = {YFormatFrequency, ParseFrequency};
const YValueText kYFrequencyLogText = {YFormatFrequencyLog, ParseFrequencyLog};
const YValueText kYVolumeText = {YFormatDecibel, ParseVolume};
const YValueText kYPowerGainText = {[](double gain) { return YFormatDecibel(gain * gain); },
                                    [](const YString& text) { return std::sqrt(ParseVolume(text)); }};
const YValueText kYPanText = {YFormatPan, ParsePan};
const YValueText kYDegreesText = {YFormatPhase, [](const YString& text) { return text.ToDouble() / 360; }};
const YValueText kYSignalShapeText = {YGetShapeText, [](const YString& text) { return text.ToDouble(); }};
