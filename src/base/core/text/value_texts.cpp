#include "base/core/text/value_texts.h"

#include <cmath>

#include "base/core/decibels.h"
#include "base/core/text/format.h"
#include "base/core/text/unit_texts.h"

namespace {

constexpr double kNothing = 1e-20;  // a gain, position or phase below it counts as 0

// Halves go up, -0.5 to 0.
int64_t Round(double value) {
    const double whole = std::floor(value);
    return static_cast<int64_t>(whole) + (value - whole >= 0.5);
}

YString FormatDecibel(double gain, const YString& fine, const YString& coarse) {
    if (std::abs(gain) < kNothing) return "silence";
    const double decibels = YGainToDecibels(gain);
    return YFormat(std::abs(decibels) < 10 ? fine : coarse, decibels);
}

// Notes count from one that lies 100 octaves below the note 0 of MIDI, which keeps them positive.
constexpr int64_t kLowestOctave = -100;

double NoteOf(double hertz) { return 12 * std::log2(hertz / 440) + 69 - 12 * kLowestOctave; }

bool IsNote(double note) { return note >= -0.5 && std::isfinite(note); }

YString NameOf(int64_t note) {
    static constexpr YString kNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    return kNames[note % 12] + YString::FromInt(note / 12 + kLowestOctave);
}

}  // namespace

YString YFormatDecibel(double gain) { return FormatDecibel(gain, "{0;.2} dB", "{0;.1} dB"); }

YString YFormatDecibelValue(double gain) { return FormatDecibel(gain, "{0;.2}", "{0;.1}"); }

YString YFormatFrequency(double hertz) { return YFormatFrequencyWithSeparator(hertz, " "); }

YString YFormatFrequencyLog(double logarithm) { return YFormatFrequency(std::pow(10, logarithm)); }

YString YFormatFrequencyWithSeparator(double hertz, const YString& separator) {
    const double size = YSizeForDecimals(hertz);
    if (size < 1e-5) return YFormat("0{0}Hz", separator);
    if (size < 1) return YFormat("{0;.4}{1}Hz", hertz, separator);
    if (size < 10) return YFormat("{0;.2}{1}Hz", hertz, separator);
    if (size < 100) return YFormat("{0;.1}{1}Hz", hertz, separator);
    if (size < 10000) return YFormat("{0}{1}Hz", Round(hertz), separator);
    return YFormat("{0;.1}{1}kHz", hertz * 0.001, separator);
}

YString YFormatFrequencyLogWithSeparator(double logarithm, const YString& separator) {
    return YFormatFrequencyWithSeparator(std::pow(10, logarithm), separator);
}

YString YFormatNoteName(double hertz) {
    const double note = NoteOf(hertz);
    return IsNote(note) ? NameOf(Round(note)) : YString();
}

YString YFormatCents(double hertz) {
    const double note = NoteOf(hertz);
    if (!IsNote(note)) return {};
    const int64_t nearest = Round(note);
    return YFormat("{0} ({1+} cents)", NameOf(nearest), Round((note - static_cast<double>(nearest)) * 100));
}

YString YFormatPan(double position) {
    if (std::abs(position) < kNothing) return "center";
    const int64_t percent = static_cast<int64_t>(std::abs(position) * 100);
    return position < 0 ? YFormat("{0}% left", percent) : YFormat("{0}% right", percent);
}

YString YFormatPhase(double cycles) {
    const YString degree(char16_t{0x00B0});
    if (std::abs(cycles) < kNothing) return YFormat("0{0} (0%)", degree);
    return YFormat("{0}{1} ({2.1}%)", Round(cycles * 360), degree, cycles * 100);
}
