#include "audio/product/matching.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/core/decibels.h"
#include "base/streams/xml/store_limited.h"

namespace {

// A value with an element of its own.
void StoreValue(const YStoreContext& context, const YString& name, double& value, double missing, double minimum,
                double maximum) {
    if (!context.store) value = missing;
    YStoreAlways(YSubContext(context, name), "value", value);
    value = std::clamp(value, minimum, maximum);
}

// The spectrum's shape in dB, its loudest point at 0, on the axis of the matching.
YSpectrum Shape(YSpectrum spectrum, const YGaussianKernel& kernel, double sample_rate) {
    kernel.Smooth(spectrum);
    constexpr float kNothing = 1e-20f;  // too little to divide by
    const float loudest = *std::max_element(spectrum.begin(), spectrum.end());
    for (float& value : spectrum) {
        value = std::max(20 * std::log10(loudest > kNothing ? value / loudest : value), -200.0f);
    }
    const double top = YSpectrumTop(sample_rate);
    if (top >= 20000) return spectrum;

    // At low rates the analyzer's axis ends at half the rate.
    const YSpectrum analysed = spectrum;
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        const double point = std::log(frequency / 20) / std::log(top / 20) * kYSpectrumPoints - 0.5;
        spectrum[i] = analysed[std::clamp(static_cast<int32_t>(point + 0.5), 0, kYSpectrumPoints - 1)];
    }
    return spectrum;
}

// How loud a shape is beside another one, in dB. Each octave of pink noise counts the same.
double Level(const YSpectrum& shape) {
    double sum = 0;
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        sum += std::sqrt(YFilterAdaption::MatchingAxis()[i]) * YDecibelsToGain(shape[i]);
    }
    return YGainToDecibels(sum);
}

}  // namespace

void YMatchingSettings::Store(const YStoreContext& context) {
    if (!context.store) MaxAdaptionBars = 4;
    YStoreAlways(context, "MaxAdaptionBars", MaxAdaptionBars);
    MaxAdaptionBars = std::clamp(MaxAdaptionBars, 1, 10);
    YStoreAlways(context, "NeverAmplify", NeverAmplify);
    YStoreAlways(context, "DisablePassNotch", DisablePassNotch);
    StoreValue(context, "AdaptionFrequencyMin", AdaptionFrequencyMin, 20, 20, 20000);
    StoreValue(context, "AdaptionFrequencyMax", AdaptionFrequencyMax, 20000, 20, 20000);
    StoreValue(context, "SpaceInMixLimit", SpaceInMixLimit, -40, -100, 0);
    YStoreName(context, "AdaptionAlgorithm", AdaptionAlgorithm, kYFAAlgorithmNames);
}

std::optional<YSpectrum> YComputeMatchingCurve(const YSpectrum& target, const YSpectrum& source, YMatchingGoal goal,
                                               const YMatchingSettings& settings, const YGaussianKernel& kernel,
                                               double sample_rate,
                                               const std::function<double(double)>& transformation) {
    const YSpectrum now = Shape(target, kernel, sample_rate);
    const YSpectrum other = Shape(source, kernel, sample_rate);
    const auto limit = static_cast<float>(settings.SpaceInMixLimit);
    YSpectrum curve;
    float largest = 0;
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        const float wanted =
            goal == YMatchingGoal::Equalize ? other[i] : std::min(now[i], limit - std::max(other[i], limit));
        curve[i] = wanted - now[i];
        largest = std::max(largest, std::fabs(curve[i]));
    }
    if (largest < 0.01f) return std::nullopt;

    const auto& axis = YFilterAdaption::MatchingAxis();
    for (int32_t i = 1; i < kYSpectrumPoints; ++i) {
        if (axis[i] > YFilterAdaption::kHighestFitted * sample_rate) curve[i] = curve[i - 1];
    }

    // The curve is moved so that its median lies at 0 dB, and bands go where the recordings differ. But the result is
    // at most 3 dB louder or quieter than the target.
    if (goal == YMatchingGoal::Equalize) {
        YSpectrum sorted = curve;
        const auto median = sorted.begin() + kYSpectrumPoints / 2;
        std::nth_element(sorted.begin(), median, sorted.end());
        const double louder = Level(other) - Level(now);
        const auto offset = static_cast<float>(std::clamp<double>(*median, louder - 3, louder + 3));
        for (float& value : curve) value -= offset;
    }

    // Beyond the user's range nothing is wanted.
    const auto [bottom, top] = std::minmax(settings.AdaptionFrequencyMin, settings.AdaptionFrequencyMax);
    int32_t first = 0, end = kYSpectrumPoints;
    while (first < end && axis[first] < bottom) curve[first++] = 0;
    while (first < end && axis[end - 1] > top) curve[--end] = 0;
    if (settings.NeverAmplify) {
        const float highest = *std::max_element(curve.begin(), curve.end());
        for (float& value : curve) value -= highest;
    }

    const std::span range(curve.begin() + first, curve.begin() + end);
    float extreme = 0;
    for (const float value : range) extreme = std::max(extreme, std::fabs(value));
    if (extreme == 0) return curve;
    for (float& value : range) {
        value = std::copysign(static_cast<float>(extreme * transformation(std::fabs(value) / extreme)), value);
    }
    return curve;
}
