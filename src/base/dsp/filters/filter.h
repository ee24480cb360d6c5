#pragma once

#include <array>
#include <cstdint>

#include "base/core/text/string.h"

namespace YAudioFilters {

enum class FilterType : int32_t {
    Peak,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    OnePoleLowPass,
    OnePoleHighPass,
    BandPass,
    Notch,
    AllPass,
    OnePoleAllPass,
};

inline constexpr int32_t kBandFilterTypes = 9;  // the first nine can be chosen for a band

// "Low-pass (12 dB/oct)": the slope belongs to `passes` sections; types without one have only their name.
YString GetFilterTypeText(FilterType type, int32_t passes, const YString& separator);
YString GetFilterTypeName(FilterType type);           // as it is stored
FilterType ParseFilterTypeName(const YString& name);  // ignores case; Peak for an unknown name

// One designed section: what was asked for, and the coefficients, divided by a0 and with kYDenormalGuard added.
//
// Every design has a version that no other one has; the states that run the section compare it and load the new
// coefficients at their next block, without a click.
template <typename T>
struct Filter {
    // Peak, shelf and pass sections after the Audio EQ Cookbook, from cos_w and alpha; `amplitude` is 10^(gain / 40).
    // Callers that work from frequency and Q take Design. Throws "Invalid filter type." for the one-pole types.
    void DesignBiquad(double amplitude);
    void RenewVersion();  // for whoever sets the coefficients

    double cos_w = 1;  // w = 2 pi frequency / sample rate
    double alpha = 0;  // sin w / (2 Q)
    uint32_t version = 0;
    FilterType type = FilterType::Peak;
    T gain_db = 0, frequency = 0, sample_rate = 0, q = 0;
    T b0 = 1, b2 = 0, minus_a2 = 0, b1 = 0, minus_a1 = 0;
};

// A biquad has no meaning from half the sample rate on: what is wanted there is designed at this frequency.
inline constexpr double kHighestDesign = 0.49;  // of the sample rate
void Design(Filter<double>& filter, FilterType type, double gain_db, double frequency, double sample_rate, double q);

// Two all-pass chains (the even and the odd sections) whose outputs are a quarter wave apart, for 44.1 kHz.
void DesignPhaseSplitter(std::array<Filter<double>, 8>& sections);

}  // namespace YAudioFilters
