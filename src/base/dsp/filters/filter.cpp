/*
 * Turns a filter type, gain, frequency and Q into coefficients already divided by a0, and maps
 * types to their stored and displayed names. Design notes the request in the filter, then takes
 * either the one-pole formulas or the biquad ones. Both paths draw a new version number, by which
 * a FilterState notices that its coefficients are out of date. The name functions all read one
 * table that runs parallel to the enum.
 */
#include "base/dsp/filters/filter.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>

#include "base/core/exception.h"
#include "base/core/text/case_folding.h"
#include "base/dsp/denormal_guard.h"

namespace YAudioFilters {

namespace {

struct TypeTexts {
    YString stored, title;
    int32_t slope;  // of one section, in dB per octave; 0 where the type has none
};
// Indexed by the value of FilterType, so the rows must keep the order of the enum.
// ParseFilterTypeName relies on that order too when it turns a row number back into a type.
constexpr TypeTexts kTypeTexts[] = {
    {"Peak", "Peak", 0},           {"LowShelf", "Low-shelf", 0},  {"HighShelf", "High-shelf", 0},
    {"LowPass", "Low-pass", 12},   {"HighPass", "High-pass", 12}, {"LowPass6", "Low-pass", 6},
    {"HighPass6", "High-pass", 6}, {"BandPass", "Band-pass", 0},  {"Notch", "Notch", 0},
    {"AllPass", "All-pass", 12},   {"AllPass6", "All-pass", 6},
};
const TypeTexts& TextsOf(FilterType type) { return kTypeTexts[static_cast<size_t>(type)]; }

// Expects values already divided by a0. The feedback pair is stored negated, so that a filter loop
// only has to add.
template <typename T>
void SetCoefficients(Filter<T>& filter, double b0, double b1, double b2, double a1, double a2) {
    filter.b0 = static_cast<T>(b0) + kYDenormalGuard;
    filter.b2 = static_cast<T>(b2) + kYDenormalGuard;
    filter.minus_a2 = static_cast<T>(-a2) + kYDenormalGuard;
    filter.b1 = static_cast<T>(b1) + kYDenormalGuard;
    filter.minus_a1 = static_cast<T>(-a1) + kYDenormalGuard;
}

// `w` is in radians per sample and the pole lies at e^-w. The low-pass has gain 1 at 0 Hz, since
// (1 - e) / (1 - e) = 1; the high-pass has it at half the sample rate and a zero at 0 Hz. The
// all-pass numerator e - z^-1 mirrors the denominator, so the magnitude is 1 everywhere while 0 Hz
// comes out inverted.
void DesignOnePole(Filter<double>& filter, double w) {
    const double e = std::exp(-w);
    filter.RenewVersion();
    filter.minus_a1 = e + kYDenormalGuard;
    filter.b2 = filter.minus_a2 = 0;
    switch (filter.type) {
        case FilterType::OnePoleLowPass:
            filter.b0 = 1 - e + kYDenormalGuard;
            filter.b1 = 0;
            break;
        case FilterType::OnePoleHighPass:
            filter.b0 = (1 + e) / 2 + kYDenormalGuard;
            filter.b1 = kYDenormalGuard - (1 + e) / 2;
            break;
        default:
            filter.b0 = e + kYDenormalGuard;
            filter.b1 = kYDenormalGuard - 1.0;
            break;
    }
}

}  // namespace

// The slope counts for all passes together: two sections of LowPass with a space as separator give
// "Low-pass (24 dB/oct)".
YString GetFilterTypeText(FilterType type, int32_t passes, const YString& separator) {
    const TypeTexts& texts = TextsOf(type);
    if (texts.slope == 0) return texts.title;
    return texts.title + separator + "(" + YString::FromInt(texts.slope * passes) + " dB/oct)";
}

YString GetFilterTypeName(FilterType type) { return TextsOf(type).stored; }

// Looks only at the types a band may have, so "AllPass" gives Peak just as an unknown name does.
FilterType ParseFilterTypeName(const YString& name) {
    for (int32_t i = 0; i < kBandFilterTypes; ++i) {
        if (YCompareNoCase(kTypeTexts[i].stored, name) == 0) return static_cast<FilterType>(i);
    }
    return FilterType::Peak;
}

template <typename T>
void Filter<T>::RenewVersion() {
    // The counter belongs to the template instance: double and float designs count separately,
    // which fits the separate versions in FilterState. The first number handed out is 1, leaving 0
    // for a filter that was never designed.
    static std::atomic<uint32_t> newest = 0;
    version = ++newest;
}

template <typename T>
void Filter<T>::DesignBiquad(double amplitude) {
    RenewVersion();
    const double A = amplitude, c = cos_w, a = alpha;
    // These starting values are the whole notch, and the denominator of each type but the peak and
    // the shelves. The cases below replace only what differs.
    double b_0 = 1, b_1 = -2 * c, b_2 = 1;
    double a_0 = 1 + a, a_1 = -2 * c, a_2 = 1 - a;
    switch (type) {
        case FilterType::Peak:
            // At the centre the gain is A / (1 / A) = A^2, hence the 40 in 10^(gain / 40): 6 dB
            // gives A = 1.41 and a gain of about 2. At 0 Hz both sums are 2 - 2c, so the gain
            // there is 1.
            b_0 = 1 + a * A;
            b_2 = 1 - a * A;
            a_0 = 1 + a / A;
            a_2 = 1 - a / A;
            break;
        case FilterType::LowShelf:
        case FilterType::HighShelf: {
            // The high shelf is the low one with the frequency axis turned round.
            const double side = type == FilterType::LowShelf ? 1 : -1;
            // With `side` at -1 the signs of the cosine and of both middle coefficients flip,
            // which moves the gain A^2 from 0 Hz to half the sample rate.
            const double slope = 2 * std::sqrt(A) * a;
            const double near = (A - 1) * c * side, far = (A + 1) * c * side;
            b_0 = A * (A + 1 - near + slope);
            b_1 = 2 * A * side * (A - 1 - far);
            b_2 = A * (A + 1 - near - slope);
            a_0 = A + 1 + near + slope;
            a_1 = -2 * side * (A - 1 + far);
            a_2 = A + 1 + near - slope;
            break;
        }
        case FilterType::LowPass:
            b_0 = b_2 = (1 - c) / 2;
            b_1 = 1 - c;
            break;
        case FilterType::HighPass:
            b_0 = b_2 = (1 + c) / 2;
            b_1 = -(1 + c);
            break;
        case FilterType::BandPass:
            b_0 = a;
            b_1 = 0;
            b_2 = -a;
            break;
        case FilterType::Notch: break;
        case FilterType::AllPass:
            // The denominator in reverse order (b_1 already equals a_1), which makes the magnitude
            // 1 at every frequency and leaves only the phase shift.
            b_0 = 1 - a;
            b_2 = 1 + a;
            break;
        default: throw YException("Invalid filter type.", YErrorCategory::InvalidArgument);
    }
    SetCoefficients(*this, b_0 / a_0, b_1 / a_0, b_2 / a_0, a_1 / a_0, a_2 / a_0);
}

// The members are defined in this source file, so a Filter of another number type would need its
// own line here to link.
template struct Filter<double>;
template struct Filter<float>;

void Design(Filter<double>& filter, FilterType type, double gain_db, double frequency, double sample_rate, double q) {
    filter.type = type;
    filter.frequency = frequency;
    filter.sample_rate = sample_rate;
    filter.q = q;
    double w = frequency * 2 * std::numbers::pi / sample_rate;
    // The one-pole types leave before the limit on w, and gain_db, cos_w and alpha keep whatever
    // an earlier design put there.
    if (type == FilterType::OnePoleLowPass || type == FilterType::OnePoleHighPass ||
        type == FilterType::OnePoleAllPass) {
        DesignOnePole(filter, w);
        return;
    }
    // At half the sample rate sin w, and with it alpha, reaches 0, and beyond it turns negative,
    // which would put the poles on or outside the unit circle. At 44100 Hz a wish for 24000 Hz is
    // designed at 21609 Hz, while filter.frequency still holds 24000.
    w = std::min(w, kHighestDesign * 2 * std::numbers::pi);
    filter.gain_db = gain_db;
    filter.cos_w = std::cos(w);
    filter.alpha = std::sin(w) / (2 * q);
    filter.DesignBiquad(std::pow(10, gain_db / 40));
}

void DesignPhaseSplitter(std::array<Filter<double>, 8>& sections) {
    static constexpr struct {
        double frequency, q;
    } kStages[8] = {
        {11629.519168, 0.089854}, {14284.124297, 0.186869}, {13678.52373, 0.282245}, {16529.744963, 0.106929},
        {10391.091572, 0.365443}, {15265.468762, 0.432385}, {72.411621, 0.289566},   {222.787805, 0.342432},
    };
    for (size_t i = 0; i < sections.size(); ++i) {
        Design(sections[i], FilterType::AllPass, 0, kStages[i].frequency, 44100, kStages[i].q);
    }
}

}  // namespace YAudioFilters
