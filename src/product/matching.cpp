/*
 * Computes the dB curve that brings one spectrum towards another, or makes room for it, and stores
 * the settings that steer this. Both spectra first go through Shape, which smooths them, sets
 * their loudest place to 0 dB and puts them on the matching axis, so that only their shapes are
 * compared. The difference is then limited to the chosen frequency range, optionally lowered until
 * nothing is amplified, and finally reshaped by the caller's transformation.
 */
#include "product/matching.h"

#include <algorithm>
#include <cmath>

#include "core/name_index.h"

namespace {

// Names are converted to and from YFAAlgorithm by position, so their order must follow that
// enumeration.
constexpr YEnumNameIndex kAlgorithms("Default", "Optimized");

double LoadNumber(const YXMLItem& item, const YString& name, double missing, double minimum, double maximum) {
    const YXMLItem* child = item.FindSubItem(name);
    // -1 stands for a missing child as well as a missing attribute; both give the `missing` value.
    const int32_t index = child ? child->FindAttributeIndex("value") : -1;
    return std::clamp(index < 0 ? missing : child->Attributes()[index].value.ToDouble(), minimum, maximum);
}

// The spectrum's shape in dB, its loudest place at 0, on the axis of the matching.
YSpectrum Shape(YSpectrum spectrum, const YGaussianKernel& kernel, double sample_rate) {
    kernel.Smooth(spectrum);
    const float loudest = *std::max_element(spectrum.begin(), spectrum.end());
    for (float& value : spectrum) {
        // With a loudest value of 0.5, 0.05 becomes -20 dB. A nearly silent spectrum isn't
        // divided, which avoids a division by zero, and the floor of -200 catches the logarithm of
        // 0.
        value = std::max(20 * std::log10(loudest > 1e-20f ? value / loudest : value), -200.0f);
    }
    const double top = sample_rate / 2;
    if (top >= 20000) return spectrum;

    // At low rates the analyzer's axis ends at half the rate.
    const YSpectrum analysed = spectrum;
    // Finds each matching frequency on the shorter logarithmic axis. 20 Hz gives place -0.5 and so
    // index 0; `top` and anything above it land past the end and repeat the last point. Reading
    // from a copy is needed because the spectrum is overwritten on the way.
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        const double place = std::log(frequency / 20) / std::log(top / 20) * kYSpectrumPoints - 0.5;
        spectrum[i] = analysed[std::clamp(static_cast<int32_t>(place + 0.5), 0, kYSpectrumPoints - 1)];
    }
    return spectrum;
}

}  // namespace

void YMatchingSettings::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (context.store) {
        item.SetAttributeInt("MaxAdaptionBars", MaxAdaptionBars);
        item.SetAttributeInt("NeverAmplify", NeverAmplify);
        item.SetAttributeInt("DisablePassNotch", DisablePassNotch);
        item.GetOrAddSubItem("AdaptionFrequencyMin")->SetAttributeDouble("value", AdaptionFrequencyMin);
        item.GetOrAddSubItem("AdaptionFrequencyMax")->SetAttributeDouble("value", AdaptionFrequencyMax);
        item.GetOrAddSubItem("SpaceInMixLimit")->SetAttributeDouble("value", SpaceInMixLimit);
        item.SetAttribute("AdaptionAlgorithm", kAlgorithms.ToName(static_cast<int>(AdaptionAlgorithm)));
        return;
    }
    const auto integer = [&](const YString& name, int64_t missing) {
        return item.HasAttribute(name) ? item.GetCachedAttribute().ToInteger() : missing;
    };
    // Clamped while still 64 bits wide, so that a huge stored number can't wrap when narrowed.
    MaxAdaptionBars = static_cast<int32_t>(std::clamp<int64_t>(integer("MaxAdaptionBars", 4), 1, 10));
    // The two switches and the algorithm keep their present value when absent, whereas the numbers
    // return to fixed defaults.
    NeverAmplify = integer("NeverAmplify", NeverAmplify) != 0;
    DisablePassNotch = integer("DisablePassNotch", DisablePassNotch) != 0;
    AdaptionFrequencyMin = LoadNumber(item, "AdaptionFrequencyMin", 20, 20, 20000);
    AdaptionFrequencyMax = LoadNumber(item, "AdaptionFrequencyMax", 20000, 20, 20000);
    SpaceInMixLimit = LoadNumber(item, "SpaceInMixLimit", -40, -100, 0);
    if (item.HasAttribute("AdaptionAlgorithm")) {
        AdaptionAlgorithm = static_cast<YFAAlgorithm>(kAlgorithms.Parse(item.GetCachedAttribute()));
    }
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
        // For the other goal, the source's excess over the limit becomes a ceiling for the target.
        // With a limit of -40 and a source at -10 the ceiling is -30, so a target at -5 gets -25
        // and one at -50 gets 0. A source below the limit gives a ceiling of 0, which changes
        // nothing.
        const float wanted =
            goal == YMatchingGoal::Equalize ? other[i] : std::min(now[i], limit - std::max(other[i], limit));
        curve[i] = wanted - now[i];
        largest = std::max(largest, std::fabs(curve[i]));
    }
    // Tested over the whole axis before the range is applied, so a curve that is flat within the
    // range can still be returned.
    if (largest < 0.01f) return std::nullopt;

    const double top = std::min(settings.AdaptionFrequencyMax, sample_rate / 2);
    const auto in_range = [&](int32_t i) {
        const double frequency = YFilterAdaption::MatchingAxis()[i];
        return frequency >= settings.AdaptionFrequencyMin && frequency <= top;
    };
    float extreme = 0;
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        if (!in_range(i)) curve[i] = 0;
    }
    if (settings.NeverAmplify) {
        // Shifts the whole curve so that its highest point is 0: +6 and -2 become 0 and -8. Points
        // outside the range move along with it.
        const float highest = *std::max_element(curve.begin(), curve.end());
        for (float& value : curve) value -= highest;
    }
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) {
        if (in_range(i)) extreme = std::max(extreme, std::fabs(curve[i]));
    }
    for (int32_t i = 0; extreme > 0 && i < kYSpectrumPoints; ++i) {
        if (!in_range(i)) continue;
        // The transformation sees amounts from 0 to 1, relative to the largest in range, and the
        // sign is put back afterwards. With an extreme of 12, a point at -6 is passed as 0.5; an
        // answer of 0.25 makes it -3. The loop is skipped when `extreme` is 0, which would
        // otherwise divide by zero.
        const double amount = extreme * transformation(std::fabs(curve[i]) / extreme);
        curve[i] = static_cast<float>(std::copysign(amount, curve[i]));
    }
    return curve;
}
