#include "ui/graphs/axis/axis_renderers.h"

#include <cmath>

#include "base/core/text/format.h"

namespace {

struct FrequencyMark {
    double hertz;
    const char* label;
    int parts;  // into which the way to the next mark is divided
};

// clang-format off
constexpr FrequencyMark kFrequencyMarks[] = {
    {20,    "20",  3},
    {50,    "50",  5},
    {100,   "100", 1},
    {200,   "200", 3},
    {500,   "500", 5},
    {1000,  "1k",  1},
    {2000,  "2k",  3},
    {5000,  "5k",  5},
    {10000, "10k", 1},
    {20000, "20k", 1},
};
// clang-format on

// So that the ends of a range are its ends, however their logarithms were rounded.
double PlaceOf(double hertz, YGraphRange logarithms) {
    constexpr double kRoundingError = 1e-12;
    const double place = logarithms.FractionOf(std::log10(hertz));
    return std::abs(place - std::round(place)) < kRoundingError ? std::round(place) : place;
}

}  // namespace

YAxisRendererVolumedB::YAxisRendererVolumedB() {
    std::vector<Entry> entries = {{YTranslate("silence"), 0}};
    for (int decibels = -120; decibels <= 0; decibels += 6) {
        entries.push_back({YFormat("{0} dB", decibels), std::pow(10.0, decibels / 40.0)});
    }
    SetEntries(std::move(entries), true);
}

YAxisRendererFrequencyLog::YAxisRendererFrequencyLog(YGraphRange logarithms) {
    std::vector<Entry> entries;
    for (size_t i = 0; i < std::size(kFrequencyMarks); ++i) {
        const FrequencyMark& mark = kFrequencyMarks[i];
        Entry entry = {YString::Widen(mark.label), PlaceOf(mark.hertz, logarithms)};
        for (int part = 1; part < mark.parts; ++part) {
            const double hertz = std::lerp(mark.hertz, kFrequencyMarks[i + 1].hertz, 1.0 * part / mark.parts);
            entry.minor_values.push_back(PlaceOf(hertz, logarithms));
        }
        if (logarithms.Span() > 0 && entry.value >= 0 && entry.value <= 1) entries.push_back(std::move(entry));
    }
    SetEntries(std::move(entries), true);
}

void YAxisRendererPercents::SetRange(int from, int to, int step) {
    SetEntries(NumberEntries(from, to, step, {1.0 * from, 1.0 * to}, "%"));
}

void YAxisRendererIntegers::SetRange(int from, int to) {
    SetEntries(NumberEntries(from, to, 1, {1.0 * from, 1.0 * to}, {}));
}

const YAxisRendererList& YAxisRendererLevelGeneralized::Current() const {
    // In the order of the types.
    static const YAxisRendererList kScales[] = {
        YAxisRendererList(),
        YAxisRendererVolumedB(),
        YAxisRendererVolumedBValues(-80, 0, 10, "dB"),
        YAxisRendererVolumedBValues(-40, 0, 10, "dB"),
        YAxisRendererVolumedBValues(-18, 9, 3, "LU"),
        YAxisRendererVolumedBValues(-36, 18, 6, "LU"),
        YAxisRendererVolumedBValues(-54, 27, 9, "LU"),
    };
    const auto index = static_cast<size_t>(type);
    return kScales[index < std::size(kScales) ? index : 0];
}
