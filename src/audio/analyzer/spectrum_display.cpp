/*
 * Turns settings into limited numbers once and applies them to spectra in three steps. The
 * prefilter multiplies a fetched spectrum; PostProcess tilts, amplifies, smooths and flattens it
 * to bars; ToLevels replaces magnitudes by heights on a decibel scale. YSpectrumCurve holds its
 * spectrum between the first two and normalizes between the last two, so the steps stay separate.
 */
#include "audio/analyzer/spectrum_display.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/core/decibels.h"
#include "base/dsp/envelopes/envelope_computer.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/math/vector_math.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr int32_t kBarsOfViewType[] = {0, 30, 10};

// The envelope says how far to lower each frequency, in dB.
std::optional<YSpectrum> PrefilterGains(const YEnvelope& envelope, double depth, double top) {
    // Without an effect there are no gains, and ApplyPrefilter skips its multiplication.
    if (envelope.points.empty() || envelope.IsFlat(0)) return std::nullopt;
    YEnvelopeComputer curve;
    curve.Build(envelope);
    YSpectrum gains;
    curve.ComputeBlock(gains.data(), kYLog20Hz, (top - kYLog20Hz) / kYSpectrumPoints, kYSpectrumPoints);
    for (float& gain : gains) gain = static_cast<float>(YDecibelsToGain(-depth * gain));
    return gains;
}

void FlattenToBars(YSpectrum& spectrum, int32_t count) {
    for (int32_t bar = 0; bar < count; ++bar) {
        // Both ends come from the same division, so that bars meet without gaps: 30 bars start at
        // 0, 34, 68 and so on, and are 34 or 35 points wide. A count of 0 changes nothing.
        const auto first = spectrum.begin() + kYSpectrumPoints * bar / count;
        const auto end = spectrum.begin() + kYSpectrumPoints * (bar + 1) / count;
        std::fill(first, end, float{*std::max_element(first, end)});
    }
}

}  // namespace

void YApplySlope(YSpectrum& spectrum, double slope, double top_log_frequency) {
    if (std::fabs(slope) < 0.0001) return;
    // From 20 Hz to 20 kHz are 9.97 octaves, 0.0097 a point. A slope of 3 thus adds 0.029 dB a
    // point and about 30 dB by the end.
    const double octaves_per_point = (top_log_frequency - kYLog20Hz) * std::log2(10.0) / kYSpectrumPoints;
    const double step = YDecibelsToGain(slope * octaves_per_point);
    double factor = 1;
    for (float& value : spectrum) {
        value = static_cast<float>(value * factor);
        factor *= step;
    }
}

// The limits are far beyond what the controls offer, and only keep a damaged project from overflowing a float.
YSpectrumDisplay::YSpectrumDisplay(const YAnalyzerSettings& settings, double sample_rate)
    : top_(std::log10(YSpectrumTop(sample_rate))),
      prefilter_(PrefilterGains(settings.Prefiltering, std::clamp(settings.Depth, -2.0, 2.0), top_)),
      slope_(std::clamp(settings.Slope, -24.0, 24.0)),
      gain_db_(std::clamp(settings.Gain, -100.0, 100.0)),
      kernel_(YSmoothingWidth(settings.Smoothness)),
      analytical_smoothing_(settings.MaximizedSmoothing),
      bar_count_(kBarsOfViewType[std::clamp(settings.ViewType, 0, 2)]),
      release_(static_cast<float>(std::sqrt(std::clamp(settings.Decay, 0.0, 1.0)))),
      normalize_(settings.Normalize),
      floor_db_(std::clamp(settings.ResolutiondB, -200, -1)) {}

void YSpectrumDisplay::ApplyPrefilter(YSpectrum& spectrum) const {
    if (prefilter_) YSignal_Multiply_F32(spectrum.data(), prefilter_->data(), spectrum.data(), kYSpectrumPoints);
}

void YSpectrumDisplay::PostProcess(YSpectrum& spectrum, bool smooth) const {
    YApplySlope(spectrum, slope_, top_);
    YVectorScale(spectrum.data(), kYSpectrumPoints, static_cast<float>(YDecibelsToGain(gain_db_)));
    if (smooth) {
        if (analytical_smoothing_) {
            kernel_.SmoothAnalytical(spectrum);
        } else {
            kernel_.Smooth(spectrum);
        }
    }
    // After the smoothing, which would otherwise blur the edges of the bars.
    FlattenToBars(spectrum, bar_count_);
}

void YSpectrumDisplay::ToLevels(YSpectrum& spectrum) const {
    // Zeros must go before the logarithm, which would make them infinite.
    YVectorClamp(spectrum.data(), kYSpectrumPoints, kYMinMagnitude, 1e30f);
    YSignal_Ln_F32(spectrum.data(), spectrum.data(), kYSpectrumPoints);
    // Brings natural logarithms to decibels and divides by the depth of the display. With a floor
    // of -60, 0.01 is -40 dB and gets 1 - 40 / 60 = 0.33; what lies under the floor becomes
    // negative.
    const auto scale = static_cast<float>(20 / std::numbers::ln10 / -floor_db_);
    for (float& value : spectrum) value = 1 + value * scale;
}
