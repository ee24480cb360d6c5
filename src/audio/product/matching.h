#pragma once

#include <functional>
#include <optional>

#include "audio/analyzer/spectrum.h"
#include "audio/product/edition.h"
#include "audio/product/filter_adaption.h"
#include "base/core/text/name_index.h"
#include "base/dsp/filters/gaussian_kernel.h"
#include "base/streams/xml/storable.h"

inline constexpr YEnumNameIndex kYFAAlgorithmNames("Default", "Optimized");

enum class YMatchingGoal { Equalize, Separate };

// How the user wants bands to be placed; stored with the project.
struct YMatchingSettings {
    void Store(const YStoreContext& context);  // both ways
    bool operator==(const YMatchingSettings&) const = default;

    int32_t MaxAdaptionBars = 4;                                     // 1 to 10 bands
    double AdaptionFrequencyMin = 20, AdaptionFrequencyMax = 20000;  // Hz
    double SpaceInMixLimit = -40;  // dB: what Separate keeps the sum of both recordings under
    YFAAlgorithm AdaptionAlgorithm = YFAAlgorithm::Default;
    bool NeverAmplify = false;
    bool DisablePassNotch = !kLinearPhaseEdition;
};

// What an equalizer must add to the target, in dB at the points of YFilterAdaption::MatchingAxis: so that it resembles
// the source, or leaves room for it. Both spectra are compared by their shapes, not by their levels.
//
// `transformation` bends the amounts: it maps 0 to 1 on itself. Nothing is returned when there is nothing to do.
std::optional<YSpectrum> YComputeMatchingCurve(const YSpectrum& target, const YSpectrum& source, YMatchingGoal goal,
                                               const YMatchingSettings& settings, const YGaussianKernel& kernel,
                                               double sample_rate, const std::function<double(double)>& transformation);
