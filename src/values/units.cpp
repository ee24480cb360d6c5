#include "values/units.h"

#include <algorithm>
#include <cmath>

#include "core/text/format.h"
#include "core/text/unit_texts.h"
#include "core/text/value_texts.h"

namespace {

double ParseFrequency(const YString& text) { return text.ToDouble() * (text.FindNoCase("kHz") < 0 ? 1 : 1000); }

double ParseFrequencyLog(const YString& text) {
    const double hertz = ParseFrequency(text);
    return hertz > 0 ? std::log10(hertz) : NAN;
}

double ParseVolume(const YString& text) {
    return text.FindNoCase("silence") < 0 ? std::pow(10, text.ToDouble() / 20) : 0;
}

double ParsePan(const YString& text) {
    const double position = text.ToDouble() / 100;
    return text.FindNoCase("left") < 0 ? position : -std::abs(position);
}

// The shapes of the signal generator, which blends each into the next.
constexpr YString kShapes[] = {
    "Exponential", "Triangle",       "Sine power 8", "Sine power 4",     "Sine square", "Sine",
    "Harmonics",   "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root", "Rectangle",
    "Saw",         "Full saw",       "Noise",        "Mess",
};

YString FormatShape(double position) {
    position = std::clamp(position, 0.0, std::size(kShapes) - 1.0);
    const auto first = std::min(static_cast<size_t>(position), std::size(kShapes) - 2);
    const auto percent = static_cast<int32_t>((position - static_cast<double>(first)) * 100 + 0.5);
    if (percent == 0) return kShapes[first];
    if (percent == 100) return kShapes[first + 1];
    return YFormat("{0}% {1}, {2}% {3}", 100 - percent, kShapes[first], percent, kShapes[first + 1]);
}

}  // namespace

const YValueText kYPercentText = {YFormatPercent, [](const YString& text) { return text.ToDouble() / 100; }};
const YValueText kYMillisecondsText = {YFormatTimeMs, [](const YString& text) { return text.ToDouble() / 1000; }};
const YValueText kYFrequencyText = {YFormatFrequency, ParseFrequency};
const YValueText kYFrequencyLogText = {YFormatFrequencyLog, ParseFrequencyLog};
const YValueText kYVolumeText = {YFormatDecibel, ParseVolume};
const YValueText kYPanText = {YFormatPan, ParsePan};
const YValueText kYDegreesText = {YFormatPhase, [](const YString& text) { return text.ToDouble() / 360; }};
const YValueText kYSignalShapeText = {FormatShape, [](const YString& text) { return text.ToDouble(); }};
