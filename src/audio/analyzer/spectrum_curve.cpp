/*
 * Keeps a spectrum that rises at once and falls slowly, shapes a copy of it and turns that into
 * heights for drawing. Update fills the magnitudes, Scale divides them and derives the levels, and
 * FindPeaks reads both, so it belongs after Scale. The sampler reads single columns off such
 * levels.
 */
#include "audio/analyzer/spectrum_curve.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"

float YSpectrumSampler::operator()(double position) const {
    const double point = std::clamp(position, 0.0, 1.0) * (kYSpectrumPoints - 1);
    // Leaves room for i + 1: position 1 gives point 1023, i = 1022 and a fraction of 1, which is
    // the last point.
    const int32_t i = std::min(static_cast<int32_t>(point), kYSpectrumPoints - 2);
    if (density_ <= 1) return std::lerp(levels_[i], levels_[i + 1], static_cast<float>(point - i));
    if (density_ <= 3) return std::max(levels_[i], levels_[i + 1]);
    // A density of 8 reaches 4 points to either side, nine in all.
    const int32_t reach = static_cast<int32_t>(std::min<double>(density_, kYSpectrumPoints)) / 2;
    return *std::max_element(levels_.begin() + std::max(i - reach, 0),
                             levels_.begin() + std::min(i + reach + 1, kYSpectrumPoints));
}

float YSpectrumCurve::Update(YSpectrum fetched, const YSpectrumDisplay& display) {
    display.ApplyPrefilter(fetched);
    // The release applies once a call: at 0.5 a held value halves with an update unless the new
    // one is higher.
    for (int32_t i = 0; i < kYSpectrumPoints; ++i) held_[i] = std::max(fetched[i], held_[i] * display.Release());
    // An editor over silence has next to nothing to do, and what falls never becomes denormal.
    constexpr float kSilence = 2 * kYMinMagnitude;
    if (YVectorMaxAbs(held_.data(), kYSpectrumPoints) < kSilence) {
        magnitudes_ = held_ = {};
        return 0;
    }
    magnitudes_ = held_;
    display.PostProcess(magnitudes_);
    return YVectorMaxAbs(magnitudes_.data(), kYSpectrumPoints);
}

void YSpectrumCurve::Scale(float maximum, const YSpectrumDisplay& display) {
    // Divides in place, so a second call without Update in between would divide again. What is
    // nearly silent isn't raised to full height.
    if (display.Normalizes() && maximum > 1e-6f) YVectorScale(magnitudes_.data(), kYSpectrumPoints, 1 / maximum);
    levels_ = magnitudes_;
    display.ToLevels(levels_);
}

std::vector<YSpectrumCurve::Peak> YSpectrumCurve::FindPeaks(const YSpectrumDisplay& display) const {
    constexpr size_t kMaxPeaks = 4;
    const YSpectrum& m = magnitudes_;
    const float top = YVectorMaxAbs(m.data(), kYSpectrumPoints);
    if (top <= kYMinMagnitude) return {};

    const auto frequency = [span = display.TopLogFrequency() - kYLog20Hz](int32_t point) {
        return std::pow(10, kYLog20Hz + (point + 0.5) * span / kYSpectrumPoints);
    };
    std::vector<Peak> peaks;
    for (int32_t k = 2; k < kYSpectrumPoints - 2; ++k) {
        // A peak must exceed two neighbours on both sides, so a plateau gives none.
        if (m[k] <= std::max({0.1f * top, m[k - 2], m[k - 1], m[k + 1], m[k + 2]})) continue;
        const int32_t towards = levels_[k + 1] > levels_[k - 1] ? 1 : -1;  // the higher neighbour
        const double near = levels_[k] - levels_[k + towards], far = levels_[k] - levels_[k - towards];
        peaks.push_back({std::lerp(frequency(k), frequency(k + towards), far > 0 ? near / far : 0.0), levels_[k]});
    }
    // Of equal levels the lower frequency stays first.
    std::ranges::stable_sort(peaks, std::ranges::greater(), &Peak::level);
    peaks.resize(std::min(peaks.size(), kMaxPeaks));
    return peaks;
}
